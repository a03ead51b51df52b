#include "TestCase.h"

#include "SampleDocument.h"
#include "hv_utils/hvu_limits.h"

#include <random>

/// Drawing files damaged at random open as a sound document or not at all. DAMAGED_FILES sets their
/// number, DAMAGE_SEED the first one.
class DrawingDamageTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void opensWhateverIsLeft();
    void undoTakesBackWhatWasImported();

private:
    void writeDamaged(int seed) const;

    QTemporaryDir m_folder;
    QString m_path;
    QByteArray m_whole;
};

namespace {

using Random = std::mt19937;

int below(Random& random, qsizetype limit)
{
    return int(random() % quint32(qMax<qsizetype>(limit, 1)));
}

/// The value of one attribute becomes something that a reader may stumble over.
void spoilAttribute(QByteArray& file, Random& random)
{
    static const QByteArrayList values{"",    "-1",  "0",          "1",           "32767", "32768",
                                       "1e9", "nan", "2147483647", "-2147483648", "&lt;",  "\x01"};
    const int quote = int(file.indexOf("=\"", below(random, file.size()))) + 2;
    const int end = int(file.indexOf('"', quote));
    if (quote > 1 && end > 0)
        file.replace(quote, end - quote, values[below(random, values.size())]);
}

/// The packed bytes are changed inside their Base64 text, so that the damage reaches the decoders.
void spoilPacked(QByteArray& file, Random& random)
{
    const int start = int(file.indexOf('>', below(random, file.size()))) + 1;
    const int end = int(file.indexOf('<', start));
    if (start < 1 || end - start < 8) return;
    QByteArray packed = QByteArray::fromBase64(file.mid(start, end - start));
    if (packed.isEmpty()) return;
    if (QByteArray content = qUncompress(packed); !content.isEmpty() && random() % 2) {
        for (int i = below(random, 4); i >= 0; --i)
            content[below(random, content.size())] = char(random());
        packed = qCompress(content);
    } else {
        packed[below(random, packed.size())] = char(random());
    }
    file.replace(start, end - start, packed.toBase64());
}

void damage(QByteArray& file, Random& random)
{
    const int place = below(random, file.size());
    const int length = below(random, 40);
    switch (random() % 7) {
    case 0:
        file.truncate(place);
        break;
    case 1:
        file.remove(place, length);
        break;
    case 2:
        file.insert(place, file.mid(below(random, file.size()), length));
        break;
    case 3:
        file[place] = char(random());
        break;
    case 4:
        spoilAttribute(file, random);
        break;
    default:
        spoilPacked(file, random);
        break;
    }
}

int count()
{
    return qMax(300, qEnvironmentVariableIntValue("DAMAGED_FILES"));
}

int firstSeed()
{
    return qEnvironmentVariableIntValue("DAMAGE_SEED");
}

} // namespace

void DrawingDamageTest::initTestCase()
{
    QLoggingCategory::setFilterRules("*.debug=false\n*.warning=false");
    m_path = m_folder.filePath("drawing.vrk");
    SampleDocument sample;
    QVERIFY(sample.manager.saveToFile(m_path));
    QFile file(m_path);
    QVERIFY(file.open(QIODevice::ReadOnly));
    m_whole = file.readAll();
}

void DrawingDamageTest::writeDamaged(int seed) const
{
    Random random(static_cast<quint32>(seed));
    QByteArray content = m_whole;
    for (int i = below(random, 3); i >= 0 && !content.isEmpty(); --i) damage(content, random);
    QFile file(m_path);
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(content);
}

void DrawingDamageTest::opensWhateverIsLeft()
{
    LayerMgr manager(nullptr);
    int opened = 0;
    for (int seed = firstSeed(); seed < firstSeed() + count(); ++seed) {
        writeDamaged(seed);
        const bool sound = manager.loadFromFile(m_path);
        const QByteArray place = "seed " + QByteArray::number(seed);
        if (TEDocument* document = manager.currentDocument()) {
            ++opened;
            QVERIFY2(HVUtils::isUsableImageSize(document->size()), place);
            QVERIFY2(document->isChanged() != sound, place);
            // Huge sizes are allowed, but reading all their pixels would take the day.
            document->merge(document->rect() & QRect(0, 0, 200, 200), true);
            manager.deleteDocument(document->id());
        } else {
            QVERIFY2(!sound, place);
        }
        QCoreApplication::sendPostedEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    QVERIFY(opened > count() / 4);
}

void DrawingDamageTest::undoTakesBackWhatWasImported()
{
    SampleDocument sample;
    const QStringList before = sample.dump();
    for (int seed = firstSeed(); seed < firstSeed() + count() / 3; ++seed) {
        writeDamaged(seed);
        sample.manager.importFromFile(m_path);
        sample.document->merge(sample.document->rect(), true);
        UndoStack::instance()->stack()->undo();
        QVERIFY2(sample.dump() == before, "seed " + QByteArray::number(seed));
        QCoreApplication::sendPostedEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

static const TestCase<DrawingDamageTest> drawingDamageTest("DrawingDamageTest");
#include "DrawingDamageTest.moc"
