#include "TestCase.h"

#include "DialogAnswers.h"
#include "FileContent.h"
#include "PeakMemory.h"
#include "SampleDocument.h"
#include "documents/Drawing.h"
#include "documents/StoredText.h"
#include "hv_utils/hvu_limits.h"
#include "hv_utils/hvu_stream.h"
#include "layers/TabLMWidget.h"

#include <QFontDatabase>
#include <QToolTip>
#include <QXmlStreamReader>

#ifdef Q_OS_UNIX
#include "FullDisk.h"

#include <sys/stat.h>
#endif

/// Drawing files as the user saves, opens and imports them.
class DrawingFileTest : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void readsAnOlderFile();
    void writesTheSameForm();
    void bringsBackWhatItKeeps();
    void hidesGroupsAlone();
    void keepsLayersThatLieFarApart();
    void readsLargePictures_data();
    void readsLargePictures();
    void opensFlatWhatItCannotShow();
    void takesNotAnyNumberOfLayers();
    void copiesWhatHasNotChanged();
    void trustsNoFormerFile_data();
    void trustsNoFormerFile();
    void unseenSignsLeaveTextsEditable();
    void makersOfFontsLeaveTextsEditable();
    void centredTextsStayCentred();
    void failedSavesLeaveTheOldFile();
    void formerFilesThatAreNoFilesAnyMore();
    void smallFilesTakeLittleMemory_data();
    void smallFilesTakeLittleMemory();
    void fragmentsOpenWithoutAName_data();
    void fragmentsOpenWithoutAName();
    void strangersAreNoDocuments_data();
    void strangersAreNoDocuments();
    void importIsOneStep();
    void importShrinksLargerDrawings();
    void importKeepsTextsUnlessTheyShrink_data();
    void importKeepsTextsUnlessTheyShrink();
    void importWithoutDocumentOpens();

private:
    QString path(const QString& name) const { return m_folder->filePath(name); }
    QString write(const QByteArray& content) const
    {
        QFile file(path("file.vrk"));
        if (file.open(QIODevice::WriteOnly)) file.write(content);
        return file.fileName();
    }

    std::unique_ptr<QTemporaryDir> m_folder;
};

/// A text as a stream holds it.
static QByteArray inStream(const QString& text)
{
    QByteArray bytes;
    HVUtils::OutStream stream(&bytes);
    stream << text;
    return bytes;
}

static QImage noise(const QSize& size)
{
    QImage image(size, QImage::Format_ARGB32_Premultiplied);
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
            image.setPixel(x, y, qPremultiply(quint32(x * 7919 + y * 104729) * 2654435761U));
    return image;
}

static void closeAll(LayerMgr& manager)
{
    while (manager.currentDocument()) manager.deleteDocument(manager.currentImageList());
}

void DrawingFileTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
}

void DrawingFileTest::readsAnOlderFile()
{
    LayerMgr manager(nullptr);
    qobject_cast<TabLMWidget*>(manager.toolWidgets()[1].second)->setBackground(1);
    QSignalSpy added(&manager, &LayerMgr::documentAdded);
    QVERIFY(manager.loadFromFile(testData("sample.vrk")));
    const TEDocument* document = manager.currentDocument();
    QCOMPARE(added.size(), 1);
    QCOMPARE(document->name(), QString("sample"));
    QCOMPARE(document->size(), QSize(4, 3));
    QCOMPARE(document->dpi(), 72);
    QCOMPARE(document->layersCount(), 3);
    QCOMPARE(document->layer(0).name(), QString("Background & more"));
    QCOMPARE(document->layer(0).toImage().pixelColor(2, 1), QColor(120, 80, 10));
    const LayerAdapter stain = document->layer(1);
    QVERIFY(!stain.isVisible());
    QCOMPARE(stain.opacity(), 0.5);
    QCOMPARE(stain.type(), 0);
    QCOMPARE(stain.realRect(), QRect(-1, 1, 2, 2));
    QCOMPARE(stain.toImage().pixelColor(0, 2), QColor(Qt::red));
    QCOMPARE(stain.toImage().pixelColor(0, 1).alpha(), 0);
    QVERIFY(document->layer(2).realData().isNull());
    closeAll(manager);
}

void DrawingFileTest::writesTheSameForm()
{
    // Everything but the packed bytes, which depend on the versions of the libraries.
    const auto outline = [](const QByteArray& content) {
        QString text = QString::fromUtf8(content);
        return text.replace(QRegularExpression(">[A-Za-z0-9+/=\\s]*</(image|vector)>"), "></\\1>");
    };
    LayerMgr manager(nullptr);
    QVERIFY(manager.loadFromFile(testData("sample.vrk")));
    QVERIFY(manager.saveToFile(path("again.vrk")));
    closeAll(manager);
    QString expected = outline(contentOf(testData("sample.vrk")));
    expected.replace("id=\"7\"", "id=\"0\"").replace("type=\"1\"", "type=\"0\"");
    QCOMPARE(outline(contentOf(path("again.vrk"))), expected);

    QXmlStreamReader xml(contentOf(path("again.vrk")));
    while (xml.name() != u"image") QVERIFY(xml.readNext() != QXmlStreamReader::Invalid);
    const QByteArray packed = QByteArray::fromBase64(xml.readElementText().toLatin1());
    QCOMPARE(QImage::fromData(qUncompress(packed), "PNG").size(), QSize(4, 3));
}

void DrawingFileTest::bringsBackWhatItKeeps()
{
    SampleDocument sample;
    sample.layer(SampleDocument::Small).setName(QString("a\x01<\"\n\x7f& ") + QChar(0xffff) + "ü");
    sample.layer(SampleDocument::Small).setOpacity(1.0 / 3);
    sample.layer(SampleDocument::Small).setCompositionMode(QPainter::CompositionMode_Multiply);
    sample.document->updateMerge(sample.document->rect());
    sample.document->setChanged(true);
    const QImage picture = sample.document->merge(sample.document->rect(), true);
    const QRect textRect = sample.layer(SampleDocument::TextOverPixels).realRect();
    QVERIFY(sample.manager.saveToFile(path("a.b.vrk")));
    QCOMPARE(sample.document->name(), QString("a.b"));

    QVERIFY(sample.manager.loadFromFile(path("a.b.vrk")));
    TEDocument* read = sample.manager.currentDocument();
    QVERIFY(read != sample.document);
    QCOMPARE(read->merge(read->rect(), true), picture);
    QCOMPARE(read->name(), QString("a.b"));
    QCOMPARE(read->layersCount(), int(SampleDocument::COUNT));
    QCOMPARE(read->layer(SampleDocument::Small).compositionMode(),
             QPainter::CompositionMode_Multiply);
    QCOMPARE(read->layer(SampleDocument::Small).name(), QString("a<\"& ü"));
    QVERIFY(qAbs(read->layer(SampleDocument::Small).opacity() - 1.0 / 3) < 1e-14);
    QCOMPARE(read->layer(SampleDocument::TextOverPixels).realRect(), textRect);
    LayerAdapter group = read->layer(SampleDocument::Group);
    QCOMPARE(group.name(), QString("the group"));
    QCOMPARE(group.opacity(), 0.75);
    QCOMPARE(group.groupItemsCount(), 3);
    QCOMPARE(group.item()->layers().first()->name(), QString("hidden below"));
    QVERIFY(!group.item()->layers().first()->isVisible());
    LayerAdapter text = read->layer(SampleDocument::TextOverPixels);
    QCOMPARE(text.text().text(), QString("Ag"));
    text.setText(Text());
    QCOMPARE(text.dataForRect({10, 10, 30, 30}), pattern({30, 30}, 3));
    QVERIFY(read->layer(SampleDocument::Locked).isLocked());
    QVERIFY(!read->layer(SampleDocument::Small).isLocked());
    QCOMPARE(read->layer(SampleDocument::Shape).vectorLayer()->currentShapePath().boundingRect(),
             QRectF(10, 10, 20, 10));
    // A hidden layer is stored with its pixels.
    LayerAdapter hidden = read->layer(SampleDocument::Hidden);
    QVERIFY(!hidden.isVisible());
    hidden.setVisible(true);
    QCOMPARE(hidden.realData(), pattern({20, 20}, 2));
}

void DrawingFileTest::hidesGroupsAlone()
{
    SampleDocument sample;
    const QStringList whole = sample.dump();
    LayerAdapter group = sample.layer(SampleDocument::Group);
    group.setVisible(false);
    const QStringList hidden = sample.dump();
    QVERIFY(sample.manager.saveToFile(path("a.vrk")));
    const QByteArray content = contentOf(path("a.vrk"));
    // Once a group was hidden with its top layer.
    QByteArray older = content;
    older.replace(" hides_alone=\"true\"", "");
    older.replace("<member name=\"layer 5\" visible=\"true\"",
                  "<member name=\"layer 5\" visible=\"false\"");
    QCOMPARE(older.size(), content.size() - 19 + 1);
    for (const QByteArray& file : {content, older}) {
        QVERIFY(sample.manager.loadFromFile(write(file)));
        sample.document = sample.manager.currentDocument();
        QCOMPARE(sample.dump(), hidden);
        sample.layer(SampleDocument::Group).setVisible(true);
        QCOMPARE(sample.dump(), whole);
    }
}

/// Each can be reached from the document, but no picture could hold both.
void DrawingFileTest::keepsLayersThatLieFarApart()
{
    SampleDocument sample;
    const QList<int> layers{SampleDocument::Full, SampleDocument::Small};
    sample.layer(layers[0]).update(pattern({20, 20}), {-20000, 0, 20, 20});
    sample.layer(layers[1]).update(pattern({20, 20}, 1), {20000, 0, 20, 20});
    const QStringList before = sample.dump();
    const DialogAnswers boxes;
    sample.document->mergeLayers(layers);
    QCOMPARE(boxes.texts.size(), 1);
    QCOMPARE(sample.dump(), before);

    sample.document->groupLayers(layers);
    const QStringList grouped = sample.dump();
    QVERIFY(sample.manager.saveToFile(path("a.vrk")));
    QVERIFY(sample.manager.loadFromFile(path("a.vrk")));
    sample.document = sample.manager.currentDocument();
    QCOMPARE(sample.dump(), grouped);
}

void DrawingFileTest::readsLargePictures_data()
{
    QTest::addColumn<QByteArray>("before");
    QTest::addColumn<QByteArray>("after");
    QTest::newRow("as written") << QByteArray() << QByteArray();
    QTest::newRow("mark in a name") << QByteArray("name=\"\"") << QByteArray("name=\"a>b\"");
    QTest::newRow("blanks") << QByteArray("</image>") << QByteArray("\n </image>");
    QTest::newRow("comment") << QByteArray("</image>") << QByteArray("<!-- > --></image>");
    QTest::newRow("character") << QByteArray("</image>") << QByteArray("&#10;</image>");
}

/// They are read past the XML, which other programs may write in their own way.
void DrawingFileTest::readsLargePictures()
{
    QFETCH(QByteArray, before);
    QFETCH(QByteArray, after);
    const QImage clear = noise({90, 70});
    QImage opaque = clear.convertToFormat(QImage::Format_RGB32);
    opaque.reinterpretAsFormat(QImage::Format_ARGB32_Premultiplied);

    Drawing drawing;
    drawing.size = clear.size();
    for (const QImage& image : {clear, opaque}) {
        drawing.layers.append(DrawingLayer());
        drawing.layers.last().image = image;
        drawing.layers.last().rect = image.rect();
    }
    QBuffer file;
    QVERIFY(file.open(QIODevice::ReadWrite));
    QVERIFY(drawing.write(&file));
    if (!before.isEmpty()) file.buffer().replace(before, after);
    file.seek(0);
    const std::optional<Drawing> read = Drawing::read(&file);
    QVERIFY(read && !read->damaged && read->layers.size() == 2);
    QCOMPARE(read->layers[0].image, clear);
    QCOMPARE(read->layers[1].image, opaque);
}

/// Where the font is missing, and where a member is damaged, the item looks as it did.
void DrawingFileTest::opensFlatWhatItCannotShow()
{
    SampleDocument sample;
    const Text text = SampleDocument::text("Ag");
    const QImage picture = sample.document->merge(sample.document->rect(), true);
    QVERIFY(sample.manager.saveToFile(path("a.vrk")));
    const QByteArray whole = contentOf(path("a.vrk"));

    const QByteArray own = storedText(text).toBase64();
    QVERIFY(whole.contains(own));
    QByteArray foreign = storedText(text);
    const QString family = QFontInfo(text.font()).family();
    const qsizetype place = foreign.indexOf(inStream(family));
    QVERIFY(place > 0);
    foreign[place + inStream(family).size() - 1] = '~';
    const QByteArray unknownLetter = storedText(SampleDocument::text("\U0010fffd"));
    TEDocument* read = nullptr;
    for (const QByteArray& unusable : {foreign, unknownLetter}) {
        const bool sound =
            sample.manager.loadFromFile(write(QByteArray(whole).replace(own, unusable.toBase64())));
        QVERIFY(sound);
        read = sample.manager.currentDocument();
        QVERIFY(!read->layer(SampleDocument::TextOverPixels).isTextLayer());
        QVERIFY(read->layer(SampleDocument::Group).isGroup());
        QCOMPARE(read->merge(read->rect(), true), picture);
    }

    QByteArray spoiled = whole;
    const qsizetype pixels = whole.indexOf("<pixels", whole.indexOf("hidden below"));
    spoiled[whole.indexOf('>', pixels) + 30] = '_';
    QVERIFY(!sample.manager.loadFromFile(write(spoiled)));
    read = sample.manager.currentDocument();
    QVERIFY(!read->layer(SampleDocument::Group).isGroup());
    QCOMPARE(read->merge(read->rect(), true), picture);
}

void DrawingFileTest::takesNotAnyNumberOfLayers()
{
    for (const QByteArray element : {"<layer name='a'/>", "<member name='a'/>"}) {
        QBuffer file;
        file.setData("<layers width='4' height='3'><layer name='first'/>" + element.repeated(5001) +
                     "</layers>");
        QVERIFY(file.open(QIODevice::ReadOnly));
        const std::optional<Drawing> read = Drawing::read(&file);
        QVERIFY(read && read->damaged);
        QVERIFY(read->layers.size() <= 5000 && read->layers.first().members.isEmpty());
    }
}

/// Shown by a text that the program itself would write in another way.
void DrawingFileTest::copiesWhatHasNotChanged()
{
    SampleDocument sample({300, 300});
    sample.layer(SampleDocument::Full).update(noise({300, 300}), {0, 0, 300, 300});
    QVERIFY(sample.manager.saveToFile(path("a.vrk")));
    QByteArray content = contentOf(path("a.vrk"));
    const qsizetype start = content.indexOf('>', content.indexOf("<image")) + 1;
    const qsizetype size = content.indexOf('<', start) - start;
    const QByteArray foreign =
        qCompress(qUncompress(QByteArray::fromBase64(content.mid(start, size))), 9).toBase64();
    content.replace(start, size, foreign);

    QVERIFY(sample.manager.loadFromFile(write(content)));
    TEDocument* read = sample.manager.currentDocument();
    for (int i = 0; i < 2; ++i) {
        UndoStack::instance()->drawLayer(read->layer(1), pattern({20, 20}, i), {0, 0, 20, 20});
        QVERIFY(sample.manager.saveToFile(path("file.vrk")));
        QVERIFY(contentOf(path("file.vrk")).contains(foreign));
    }
    QVERIFY(sample.manager.saveToFile(path("b.vrk")));
    QVERIFY(contentOf(path("b.vrk")).contains(foreign));
    UndoStack::instance()->drawLayer(read->layer(0), pattern({1, 1}), {0, 0, 1, 1});
    QVERIFY(sample.manager.saveToFile(path("b.vrk")));
    QVERIFY(!contentOf(path("b.vrk")).contains(foreign));
}

void DrawingFileTest::trustsNoFormerFile_data()
{
    QTest::addColumn<QByteArray>("before");
    QTest::addColumn<QByteArray>("after");
    QTest::newRow("gone") << QByteArray() << QByteArray();
    QTest::newRow("moved on") << QByteArray("name=") << QByteArray(" name=");
    QTest::newRow("another picture") << QByteArray("AAA") << QByteArray("AAB");
}

void DrawingFileTest::trustsNoFormerFile()
{
    QFETCH(QByteArray, before);
    QFETCH(QByteArray, after);
    SampleDocument sample;
    QVERIFY(sample.manager.saveToFile(path("file.vrk")));
    const QByteArray saved = contentOf(path("file.vrk"));
    if (before.isEmpty()) {
        QFile::remove(path("file.vrk"));
    } else {
        QVERIFY(saved.contains(before));
        write(QByteArray(saved).replace(before, after));
    }
    QVERIFY(sample.manager.saveToFile(path("file.vrk")));
    QCOMPARE(contentOf(path("file.vrk")), saved);
}

/// Signs that are never seen need no font.
void DrawingFileTest::unseenSignsLeaveTextsEditable()
{
    for (const char* text : {"two\nlines", "a\u00a0\u202f\u2009\u3000b", "e\u0301",
                             "a\u00ad\u200b\u200db", "\u200ea\u2068b\u2069", "a\ufe0f\U000e0100"})
        QVERIFY2(readStoredText(storedText(SampleDocument::text(text))), text);
}

/// The system names them only as long as there are several, and not all machines have the same.
void DrawingFileTest::makersOfFontsLeaveTextsEditable()
{
    QStringList families = QFontDatabase::families(QFontDatabase::Latin).filter(" [").mid(0, 1);
    families.append(QFontInfo(QFont()).family());
    for (const QString& drawn : std::as_const(families)) {
        Text text = SampleDocument::text("Ag");
        text.setFont(QFont(drawn));
        const QString family = drawn.section(" [", 0, 0);
        for (const QString& name : {family, family + " [Nobody]"}) {
            const QByteArray stored = storedText(text).replace(inStream(drawn), inStream(name));
            QVERIFY2(readStoredText(stored), qPrintable(drawn + " as " + name));
        }
    }
}

/// Also those of files that say it by half.
void DrawingFileTest::centredTextsStayCentred()
{
    Text text = SampleDocument::text("Ag");
    for (const Qt::AlignmentFlag alignment : {Qt::AlignCenter, Qt::AlignHCenter}) {
        text.setAlignment(alignment);
        QCOMPARE(readStoredText(storedText(text))->alignment(), Qt::AlignCenter);
    }
}

void DrawingFileTest::failedSavesLeaveTheOldFile()
{
    SampleDocument sample({300, 300});
    QVERIFY(sample.manager.saveToFile(path("kept.vrk")));
    const QByteArray old = contentOf(path("kept.vrk"));
    UndoStack::instance()->drawLayer(sample.layer(0), pattern({200, 200}, 3), {0, 0, 200, 200});

    QVERIFY(!sample.manager.saveToFile(path("no such folder/other.vrk")));
    QVERIFY(!sample.manager.saveToFile(m_folder->path()));
#ifdef Q_OS_UNIX
    const bool saved = [&] {
        const FullDisk disk(rlim_t(old.size() / 2));
        return sample.manager.saveToFile(path("kept.vrk"));
    }();
    QVERIFY(!saved);
#endif
    QCOMPARE(contentOf(path("kept.vrk")), old);
    QCOMPARE(sample.document->name(), QString("kept*"));
    QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files | QDir::Hidden), QStringList("kept.vrk"));
}

/// Somebody would have to write into the pipe before it could be read.
void DrawingFileTest::formerFilesThatAreNoFilesAnyMore()
{
#ifdef Q_OS_UNIX
    SampleDocument sample;
    QVERIFY(sample.manager.saveToFile(path("file.vrk")));
    const QByteArray saved = contentOf(path("file.vrk"));
    QFile::remove(path("file.vrk"));
    QCOMPARE(mkfifo(qPrintable(path("file.vrk")), 0600), 0);
    QVERIFY(sample.manager.saveToFile(path("file.vrk")));
    QCOMPARE(contentOf(path("file.vrk")), saved);
#endif
}

void DrawingFileTest::smallFilesTakeLittleMemory_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<qint64>("size");
    const QByteArray head = "<document><layers width='10' height='10'>";
    const QByteArray picture = "<image width='9' height='9'>";
    const qint64 most = 2 * HVUtils::largestImageMemory();
#ifndef __SANITIZE_ADDRESS__ // which marks an eighth of all that is asked for
    QTest::newRow("hole") << head << most;
#endif
    QTest::newRow("larger than any memory") << head << (qint64(1) << 42);

    // The marks stand for the long text, as they do while the file is read.
    QByteArray marks = head;
    const QByteArray longText = picture + QByteArray(8 << 20, 'A') + "</image>";
    for (int i = 0; i < 400; ++i)
        marks += "<layer>" + picture + QByteArray("#0#").repeated(1000) + "</image></layer>";
    QTest::newRow("marks") << marks + "<layer>" + longText + "</layer></layers></document>"
                           << qint64(0);

    Text text = SampleDocument::text(QString(30, 'M') + QString("\n").repeated(20));
    QFont font = text.font();
    font.setPixelSize(900);
    text.setFont(font);
    const QByteArray stored = "<text>" + storedText(text).toBase64() + "</text>";
    const qint64 pixels = qint64(text.rect().width()) * text.rect().height();
    const QByteArray item =
        "<layer><member name='a' visible='true' opacity='1'>" + stored + "</member></layer>";
    QTest::newRow("texts") << head + item.repeated(int(most / (pixels * 4)) * 2) +
                                  "</layers></document>"
                           << qint64(0);
}

/// Whatever they claim.
void DrawingFileTest::smallFilesTakeLittleMemory()
{
    QFETCH(const QByteArray, content);
    QFETCH(const qint64, size);
    const QString name = write(content);
    if (size > 0 && !QFile::resize(name, size)) QSKIP("The disk takes no such file");
    QFile file(name);
    QVERIFY(file.open(QIODevice::ReadOnly));
    peakMemory();
    const qint64 before = HVUtils::residentMemory();
    const std::optional<Drawing> drawing = Drawing::read(&file);
    QVERIFY(peakMemory() - before < (200 << 20));
    if (!drawing) return;
    qint64 bytes = 0;
    for (const DrawingLayer& layer : drawing->layers)
        for (const DrawingLayer& member : layer.members)
            if (member.text)
                bytes += 4LL * member.text->rect().width() * member.text->rect().height();
    QVERIFY(bytes <= 2 * HVUtils::largestImageMemory());
}

void DrawingFileTest::fragmentsOpenWithoutAName_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<int>("layers");
    const QByteArray whole = contentOf(testData("sample.vrk"));
    QTest::newRow("cut in the second layer")
        << whole.left(whole.indexOf("x_offset=\"-1") + 60) << 2;
    QTest::newRow("cut after the size") << whole.left(whole.indexOf("<layer name")) << 0;
    QByteArray spoiled = whole;
    spoiled[spoiled.indexOf("height=\"3\">") + 40] = 'A';
    QTest::newRow("spoiled picture") << spoiled << 3;
    QTest::newRow("picture far away")
        << QByteArray(whole).replace("x_offset=\"-1\"", "x_offset=\"2000000000\"") << 3;
    QTest::newRow("picture of gigabytes")
        << QByteArray(whole).replace("width=\"2\" height=\"2\"", "width=\"99999\" height=\"99999\"")
        << 3;
}

void DrawingFileTest::fragmentsOpenWithoutAName()
{
    QFETCH(QByteArray, content);
    QFETCH(int, layers);
    LayerMgr manager(nullptr);
    QSignalSpy added(&manager, &LayerMgr::documentAdded);
    QVERIFY(!manager.loadFromFile(write(content)));
    QCOMPARE(added.size(), 1);
    QVERIFY(manager.currentDocument()->isChanged());
    QCOMPARE(manager.currentDocument()->name(), QString("Untitled*"));
    QCOMPARE(manager.currentDocument()->layersCount(), layers);
    closeAll(manager);
}

void DrawingFileTest::strangersAreNoDocuments_data()
{
    QTest::addColumn<QByteArray>("content");
    const QByteArray whole = contentOf(testData("sample.vrk"));
    QTest::newRow("empty") << QByteArray();
    QTest::newRow("text") << QByteArray("Dear Sir or Madam,");
    QTest::newRow("other XML") << QByteArray("<svg><layer name='a'/><image width='5'/></svg>");
    QTest::newRow("no width") << QByteArray(whole).replace("width=\"4\"", "");
    QTest::newRow("negative height") << QByteArray(whole).replace("height=\"3\"", "height=\"-3\"");
    QTest::newRow("too wide") << QByteArray(whole).replace("width=\"4\"", "width=\"32768\"");
    // The largest sides fit together into a very large machine.
    if (!HVUtils::isUsableImageSize({32767, 32767}))
        QTest::newRow("too much memory") << QByteArray(whole).replace(
            "width=\"4\" height=\"3\"", "width=\"32767\" height=\"32767\"");
}

void DrawingFileTest::strangersAreNoDocuments()
{
    QFETCH(QByteArray, content);
    LayerMgr manager(nullptr);
    QVERIFY(!manager.loadFromFile(write(content)));
    QVERIFY(!manager.loadFromFile(path("missing.vrk")));
    QVERIFY(manager.documents().isEmpty());
}

void DrawingFileTest::importIsOneStep()
{
    SampleDocument sample;
    const QStringList before = sample.dump();
    QVERIFY(sample.manager.importFromFile(testData("sample.vrk")));
    QCOMPARE(sample.document->layersCount(), int(SampleDocument::COUNT) + 3);
    QCOMPARE(sample.document->size(), QSize(80, 60));
    QVERIFY(sample.document->isChanged());
    const LayerAdapter stain = sample.layer(SampleDocument::COUNT + 1);
    QCOMPARE(stain.name(), QString("stain"));
    QCOMPARE(stain.opacity(), 0.5);
    QVERIFY(!stain.isVisible());
    QCOMPARE(stain.realRect(), QRect(-1, 1, 2, 2));
    QCOMPARE(UndoStack::instance()->stack()->count(), 1);
    const QStringList after = sample.dump();
    UndoStack::instance()->stack()->undo();
    QCOMPARE(sample.dump(), before);
    UndoStack::instance()->stack()->redo();
    QCOMPARE(sample.dump(), after);
}

void DrawingFileTest::importShrinksLargerDrawings()
{
    SampleDocument large({400, 100});
    large.layer(SampleDocument::Small).setCompositionMode(QPainter::CompositionMode_Multiply);
    large.document->removeLayer(SampleDocument::Full);
    QVERIFY(large.manager.saveToFile(path("large.vrk")));
    large.manager.slotSetImageList(large.manager.generateDocumentId(),
                                   LayerList({filled({200, 200}, Qt::white)}));
    QVERIFY(large.manager.importFromFile(path("large.vrk")));
    const TEDocument* document = large.manager.currentDocument();
    QCOMPARE(document->layer(SampleDocument::Small).realRect(), QRect(15, 10, 6, 5));
    QCOMPARE(
        document->layer(SampleDocument::Shape).vectorLayer()->currentShapePath().boundingRect(),
        QRectF(5, 5, 10, 5));
    UndoStack::instance()->undo();
    UndoStack::instance()->redo();
    QCOMPARE(document->layer(SampleDocument::Small).compositionMode(),
             QPainter::CompositionMode_Multiply);
}

void DrawingFileTest::importKeepsTextsUnlessTheyShrink_data()
{
    QTest::addColumn<QSize>("size");
    QTest::addColumn<bool>("staysText");
    QTest::newRow("as large") << QSize(80, 60) << true;
    QTest::newRow("smaller") << QSize(40, 60) << false;
}

void DrawingFileTest::importKeepsTextsUnlessTheyShrink()
{
    QFETCH(QSize, size);
    QFETCH(bool, staysText);
    SampleDocument sample;
    QVERIFY(sample.manager.saveToFile(path("text.vrk")));
    const QImage before = sample.document->merge(sample.document->rect(), false);
    sample.manager.slotSetImageList(sample.manager.generateDocumentId(),
                                    LayerList({filled(size, Qt::transparent)}));
    TEDocument* document = sample.manager.currentDocument();
    QVERIFY(sample.manager.importFromFile(path("text.vrk")));
    const LayerAdapter text = document->layer(1 + SampleDocument::TextOverPixels);
    QCOMPARE(text.isTextLayer(), staysText);
    QCOMPARE(text.text().text(), staysText ? "Ag" : "");
    if (staysText) {
        QCOMPARE(document->merge(document->rect(), false), before);
    } else {
        QTRY_VERIFY(QToolTip::text().startsWith("Texts of the drawing have come as pixels"));
    }
}

void DrawingFileTest::importWithoutDocumentOpens()
{
    LayerMgr manager(nullptr);
    QVERIFY(manager.importFromFile(testData("sample.vrk")));
    QCOMPARE(manager.currentDocument()->name(), QString("sample"));
    closeAll(manager);
}

static const TestCase<DrawingFileTest> drawingFileTest("DrawingFileTest");
#include "DrawingFileTest.moc"
