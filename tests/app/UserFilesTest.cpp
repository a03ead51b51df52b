#include "TestCase.h"

#include "DialogAnswers.h"
#include "FileContent.h"
#include "FullDisk.h"
#include "FullMemory.h"
#include "SampleDocument.h"
#include "app/GnomeSession.h"
#include "app/MainWindow.h"
#include "app/PaintTool.h"
#include "canvas/InnerPaintCanvas.h"
#include "documents/Drawing.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "files/PasteResolverTool.h"
#include "layers/LayerMgr.h"

#include <QClipboard>
#include <QDBusObjectPath>
#include <QDBusVirtualObject>
#include <QProcess>

#include <sys/fsuid.h>

// Whatever goes wrong when somebody saves, closes, quits or opens: the files on the disk and the
// changed marks are what he would expect.

namespace {

constexpr QSize SIZE(40, 30);

void write(const QString& path, const QByteArray& bytes)
{
    QFile file(path);
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(bytes);
}

/// The colour that a drawing file is filled with.
QColor colourOf(const QString& path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    const auto drawing = Drawing::read(&file);
    return drawing && !drawing->layers.isEmpty() ? drawing->layers.last().image.pixelColor(0, 0)
                                                 : QColor();
}

/// While it lives, nothing can be written into the folder, not even by root.
class ReadOnlyFolder
{
public:
    explicit ReadOnlyFolder(const QString& path)
        : m_path(path)
        , m_before(QFile::permissions(path))
    {
        QFile::setPermissions(path, QFile::Permissions(0x5555));
        setfsuid(NOBODY);
    }
    ~ReadOnlyFolder()
    {
        setfsuid(geteuid());
        QFile::setPermissions(m_path, m_before);
    }

private:
    static constexpr uid_t NOBODY = 65534;
    QString m_path;
    QFile::Permissions m_before;
};

/// GNOME's side of a log-out, on a bus of its own.
class SessionManager : public QDBusVirtualObject
{
public:
    SessionManager()
    {
        m_daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
        m_daemon.waitForReadyRead();
        m_address = m_daemon.readLine().trimmed();
        connection("gnome").registerVirtualObject("/", this, QDBusConnection::SubPath);
        connection("gnome").registerService("org.gnome.SessionManager");
    }
    ~SessionManager() override
    {
        for (const QString& name : std::as_const(m_names)) QDBusConnection::disconnectFromBus(name);
        m_daemon.kill();
        m_daemon.waitForFinished();
    }

    QDBusConnection connection(const QString& name)
    {
        if (m_names.contains(name)) return QDBusConnection(name);
        m_names.append(name);
        return QDBusConnection::connectToBus(m_address, name);
    }
    void send(const QString& question, const QString& sender = "gnome")
    {
        const QString interface = "org.gnome.SessionManager.ClientPrivate";
        connection(sender).send(QDBusMessage::createSignal("/client", interface, question) << 0u);
    }

    bool handleMessage(const QDBusMessage& call, const QDBusConnection& bus) override
    {
        calls.append({call.path(), call.member(), call.arguments().value(0)});
        const QVariant place = QVariant::fromValue(QDBusObjectPath("/client"));
        return bus.send(call.member() == "RegisterClient" ? call.createReply(place)
                                                          : call.createReply());
    }
    QString introspect(const QString&) const override { return {}; }

    QList<QVariantList> calls;

private:
    QProcess m_daemon;
    QString m_address;
    QStringList m_names;
};

enum class Obstacle { None, FullDisk, ReadOnlyFolder };
enum class Way { Save, SaveAs, CloseAndSave, QuitAndSave };

} // namespace

Q_DECLARE_METATYPE(Obstacle)
Q_DECLARE_METATYPE(Way)

class UserFilesTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<MainWindow> m_window;

    PaintTool* host() const { return m_window->paintTool(); }
    TEDocument* document() const { return host()->layerManager()->currentDocument(); }
    int documentCount() const { return int(host()->layerManager()->documents().size()); }
    QString path(const QString& name) const { return m_folder->filePath(name); }

    void fill(const QColor& colour)
    {
        QImage image(SIZE, QImage::Format_ARGB32_Premultiplied);
        image.fill(colour);
        document()->update(image, image.rect());
    }

    /// A drawing that was saved in one colour and then filled with another.
    int changedDrawing(const QString& name, const QColor& saved, const QColor& now)
    {
        host()->createNewDocument(SIZE);
        fill(saved);
        DialogAnswers answers({path(name)});
        [&] { QVERIFY(m_window->onSaveAs()); }();
        fill(now);
        return host()->currentDocumentId();
    }

private slots:
    void init()
    {
        m_folder = std::make_unique<QTemporaryDir>();
        m_window = std::make_unique<MainWindow>();
        m_window->skipWelcomeScreen();
        m_window->show();
    }

    void cleanup()
    {
        for (const TEDocument* document : host()->layerManager()->documents())
            host()->layerManager()->document(document->id())->setChanged(false);
        m_window->close();
        m_window.reset();
    }

    void savingNeverHarmsTheOldFile_data()
    {
        QTest::addColumn<Way>("way");
        QTest::addColumn<Obstacle>("obstacle");
        const std::pair<const char*, Way> ways[] = {{"save", Way::Save},
                                                    {"save as", Way::SaveAs},
                                                    {"close", Way::CloseAndSave},
                                                    {"quit", Way::QuitAndSave}};
        const std::pair<const char*, Obstacle> obstacles[] = {
            {"", Obstacle::None},
            {", full disk", Obstacle::FullDisk},
            {", read-only folder", Obstacle::ReadOnlyFolder}};
        for (const auto& [name, way] : ways)
            for (const auto& [problem, obstacle] : obstacles)
                QTest::addRow("%s%s", name, problem) << way << obstacle;
    }

    void savingNeverHarmsTheOldFile()
    {
        QFETCH(const Way, way);
        QFETCH(const Obstacle, obstacle);
        const int id = changedDrawing("a.vrk", Qt::red, Qt::green);
        const QByteArray before = contentOf(path("a.vrk"));
        const bool asks = way == Way::CloseAndSave || way == Way::QuitAndSave;

        QList<DialogAnswers::Answer> answers;
        if (asks) answers.append(QMessageBox::Save);
        if (way == Way::SaveAs) answers.append({path("a.vrk"), QMessageBox::Yes});
        const qsizetype expectedDialogs = answers.size() + (obstacle == Obstacle::None ? 0 : 1);
        DialogAnswers dialogs(answers);
        {
            std::optional<FullDisk> disk;
            std::optional<ReadOnlyFolder> folder;
            if (obstacle == Obstacle::FullDisk) disk.emplace(100);
            if (obstacle == Obstacle::ReadOnlyFolder) folder.emplace(m_folder->path());
            if (way == Way::Save) m_window->onSave();
            if (way == Way::SaveAs) m_window->onSaveAs();
            if (way == Way::CloseAndSave) m_window->onCloseDocument(id);
            if (way == Way::QuitAndSave) m_window->close();
        }
        QCOMPARE(dialogs.texts.size(), expectedDialogs);
        if (obstacle == Obstacle::None) {
            QCOMPARE(colourOf(path("a.vrk")), QColor(Qt::green));
            QCOMPARE(documentCount(), asks ? 0 : 1);
            QVERIFY(!m_window->isWindowModified());
        } else {
            QVERIFY(dialogs.texts.last().startsWith("a.vrk can't be saved.\n"));
            QCOMPARE(contentOf(path("a.vrk")), before);
            QCOMPARE(documentCount(), 1);
            QVERIFY(m_window->isWindowModified());
            QVERIFY(m_window->isVisible());
        }
        QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files), QStringList("a.vrk"));
    }

    /// While the program works, input piles up and then comes all at once.
    void savesEachDrawingForWhichItIsCalled()
    {
        const int first = changedDrawing("a.vrk", Qt::red, Qt::green);
        changedDrawing("b.vrk", Qt::red, Qt::green);
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        QWindow* window = m_window->windowHandle();
        QTest::keyClick(window, Qt::Key_S, Qt::ControlModifier);
        host()->switchDocument(first);
        QTest::keyClick(window, Qt::Key_S, Qt::ControlModifier);
        QCOMPARE(colourOf(path("b.vrk")), QColor(Qt::green));
        QCOMPARE(colourOf(path("a.vrk")), QColor(Qt::green));
    }

    /// Whenever it happens, the old file and the picture are as before.
    void memoryRunsOutWhileSaving()
    {
        if (!FullMemory::isPossible()) QSKIP("The sanitizers need the memory");
        constexpr QSize LARGE(3000, 2000);
        changedDrawing("a.vrk", Qt::red, Qt::red);
        const QByteArray before = contentOf(path("a.vrk"));
        document()->setSize(LARGE);
        document()->update(pattern(LARGE), QRect(QPoint(), LARGE));
        constexpr qint64 STEP = 6 << 20;
        int refused = 0;
        for (qint64 room = 2 * STEP; refused < 100; room += STEP) {
            DialogAnswers dialogs;
            const bool isSaved = [&] {
                const FullMemory memory(room);
                return m_window->onSave();
            }();
            if (isSaved) break;
            ++refused;
            QCOMPARE(dialogs.texts.size(), 1);
            QVERIFY(dialogs.texts.first().startsWith("a.vrk can't be saved.\nThere is not enough"));
            QCOMPARE(contentOf(path("a.vrk")), before);
            QVERIFY(m_window->isWindowModified());
        }
        QVERIFY(refused > 0 && !m_window->isWindowModified());
        QFile file(path("a.vrk"));
        QVERIFY(file.open(QIODevice::ReadOnly));
        QCOMPARE(Drawing::read(&file)->layers.last().image, pattern(LARGE));
    }

    void memoryRunsOutWhileOpening_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<bool>("isImport");
        QTest::newRow("drawing") << "a.vrk" << false;
        QTest::newRow("import") << "a.vrk" << true;
        QTest::newRow("picture") << "a.png" << false;
    }

    /// Whenever it happens, the program says it, and everything is as before.
    void memoryRunsOutWhileOpening()
    {
        if (!FullMemory::isPossible()) QSKIP("The sanitizers need the memory");
        QFETCH(const QString, name);
        QFETCH(const bool, isImport);
        constexpr QSize LARGE(3000, 2000);
        changedDrawing("a.vrk", Qt::red, Qt::red);
        document()->setSize(LARGE);
        for (const Qt::GlobalColor colour : {Qt::green, Qt::cyan, Qt::magenta, Qt::blue}) {
            host()->createNewLayer();
            document()->update(filled(LARGE, colour), QRect(QPoint(), LARGE));
        }
        QVERIFY(m_window->onSave());
        QVERIFY(filled(LARGE, Qt::blue).save(path("a.png")));
        m_window->onCloseCurrentDocument();
        if (isImport) host()->createNewDocument(LARGE / 2);
        constexpr qint64 STEP = 12 << 20;
        int refused = 0;
        for (qint64 room = 2 * STEP; refused < 100; room += STEP) {
            DialogAnswers dialogs;
            {
                const FullMemory memory(room);
                if (isImport) {
                    host()->processDrops({path(name)});
                } else {
                    m_window->onOpenFile(path(name));
                }
            }
            if (dialogs.texts.isEmpty()) break;
            ++refused;
            QCOMPARE(dialogs.texts.size(), 1);
            QVERIFY(dialogs.texts.first().contains("There is not enough memory"));
            QCOMPARE(documentCount(), isImport ? 1 : 0);
            if (isImport) QCOMPARE(document()->layersCount(), 1);
        }
        QVERIFY(refused > 0);
        QCOMPARE(document()->layersCount(), name == "a.png" ? 1 : isImport ? 6 : 5);
        const QSize size = isImport ? LARGE / 2 : LARGE;
        QCOMPARE(document()->merge(document()->rect(), true), filled(size, Qt::blue));
        QCOMPARE(m_window->findChild<InnerPaintCanvas*>()->input().pixelColor(9, 9), Qt::blue);
    }

    void openingWhatIsNoWholeDrawingOrPicture_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("newDocuments");
        QTest::newRow("text") << "text.vrk" << 0;
        QTest::newRow("half a drawing") << "half.vrk" << 1;
        QTest::newRow("missing drawing") << "missing.vrk" << 0;
        QTest::newRow("text as a picture") << "text.png" << 0;
        QTest::newRow("half a picture") << "half.png" << 0;
    }

    /// A warning, nothing that looks like a document of that file, and the next Save writes to
    /// where its own document belongs.
    void openingWhatIsNoWholeDrawingOrPicture()
    {
        QFETCH(const QString, name);
        QFETCH(const int, newDocuments);
        changedDrawing("good.vrk", Qt::red, Qt::green);
        QVERIFY(m_window->onSave());
        const QByteArray drawing = contentOf(path("good.vrk"));
        write(path("text.vrk"), "dear diary");
        write(path("text.png"), "dear diary");
        write(path("half.vrk"), drawing.left(drawing.size() / 2));
        write(path("half.png"), QByteArray("\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0", 18));
        const QByteArray before = contentOf(path(name));

        {
            DialogAnswers warning({QMessageBox::Ok});
            m_window->onOpenFile(path(name));
            QCOMPARE(warning.texts.size(), 1);
        }
        QCOMPARE(documentCount(), 1 + newDocuments);

        DialogAnswers saving;
        if (newDocuments == 0) fill(Qt::blue);
        m_window->onSave();
        QCOMPARE(saving.texts.size(), newDocuments); // What was saved of the file asks for a name.
        QCOMPARE(contentOf(path(name)), before);
        QCOMPARE(colourOf(path("good.vrk")), QColor(newDocuments ? Qt::green : Qt::blue));
    }

    void backgroundTabSavesItsOwnDocument()
    {
        const int first = changedDrawing("first.vrk", Qt::red, Qt::green);
        const int second = changedDrawing("second.vrk", Qt::blue, Qt::yellow);
        DialogAnswers answers({QMessageBox::Save});
        m_window->onCloseDocument(first);
        QCOMPARE(colourOf(path("first.vrk")), QColor(Qt::green));
        QCOMPARE(colourOf(path("second.vrk")), QColor(Qt::blue));
        QVERIFY(!host()->layerManager()->document(first));
        QVERIFY(host()->documentIsChanged(second));
        QVERIFY(m_window->isWindowModified());
    }

    /// An opacity without Return behind it is in the file, and never gets into another document.
    void valuesStillBeingTypedCount()
    {
        const int first = changedDrawing("a.vrk", Qt::red, Qt::green);
        const int second = changedDrawing("b.vrk", Qt::blue, Qt::yellow);
        host()->switchDocument(first);
        m_window->activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
        const auto type = [this](const QString& number) {
            for (auto* field : m_window->findChildren<QSpinBox*>("sbOpacity")) {
                if (!field->isVisible()) continue;
                field->setFocus();
                field->selectAll();
                QTest::keyClicks(field, number);
                return field;
            }
            return static_cast<QSpinBox*>(nullptr);
        };
        const auto opacity = [this](int id) {
            return host()->layerManager()->document(id)->layer(0).opacity();
        };

        QSpinBox* field = type("4");
        QVERIFY(field);
        QVERIFY(m_window->onSave());
        QCOMPARE(opacity(first), 0.04);
        QVERIFY(!host()->documentIsChanged(first));
        QTest::keyClicks(field, "0");
        DialogAnswers answers({QMessageBox::Cancel});
        m_window->onCloseDocument(first);
        QCOMPARE(answers.texts.size(), 1);
        QCOMPARE(opacity(first), 0.4);

        type("50");
        host()->switchDocument(second);
        QCOMPARE(opacity(first), 0.5);
        QCOMPARE(opacity(second), 1.0);
        // What is typed next is for the tools.
        QVERIFY(!qobject_cast<QSpinBox*>(m_window->focusWidget()));
        QVERIFY(!qobject_cast<QLineEdit*>(m_window->focusWidget()));
    }

    void returnKeySavesBeforeClosing()
    {
        const int id = changedDrawing("a.vrk", Qt::red, Qt::green);
        QTimer::singleShot(
            0, this, [] { QTest::keyClick(QApplication::activeModalWidget(), Qt::Key_Return); });
        m_window->onCloseDocument(id);
        QCOMPARE(colourOf(path("a.vrk")), QColor(Qt::green));
    }

    void cancelAtQuitKeepsAll()
    {
        const int first = changedDrawing("first.vrk", Qt::red, Qt::green);
        const int second = changedDrawing("second.vrk", Qt::blue, Qt::yellow);
        const int third = changedDrawing("third.vrk", Qt::cyan, Qt::magenta);
        const int fourth = changedDrawing("fourth.vrk", Qt::cyan, Qt::magenta);
        DialogAnswers answers({QMessageBox::Discard, QMessageBox::Save, QMessageBox::Cancel});
        QVERIFY(!m_window->close());
        QVERIFY(m_window->isVisible());
        QCOMPARE(answers.texts.size(), 3);
        QCOMPARE(documentCount(), 4);
        QVERIFY(host()->documentIsChanged(first) && !host()->documentIsChanged(second));
        QVERIFY(host()->documentIsChanged(third));
        QCOMPARE(host()->currentDocumentId(), fourth);
        QCOMPARE(colourOf(path("first.vrk")), QColor(Qt::red));
        QCOMPARE(colourOf(path("second.vrk")), QColor(Qt::yellow));
    }

    /// Another program may still keep the session.
    void logOutAsksOnceAndClosesNothing()
    {
        const int id = changedDrawing("a.vrk", Qt::red, Qt::green);
        DialogAnswers answers(
            {QMessageBox::Cancel, QMessageBox::Discard, QMessageBox::Cancel, QMessageBox::Discard});
        QVERIFY(!m_window->mayLogOut());
        QVERIFY(m_window->mayLogOut());
        QVERIFY(m_window->isVisible() && host()->documentIsChanged(id));
        UndoStack::instance()->changeLayerName(document()->layer(0), "later");
        m_window->endSession();
        QVERIFY(!m_window->close());
        QVERIFY(m_window->mayLogOut());
        m_window->endSession();
        QVERIFY(m_window->close());
        QCOMPARE(answers.texts.size(), 4);
    }

    /// It shows the user itself what would be lost.
    void gnomeIsToldBeforeItLogsOut()
    {
        changedDrawing("a.vrk", Qt::red, Qt::green);
        SessionManager gnome;
        GnomeSession::join(m_window.get(), gnome.connection("program"));
        QTRY_VERIFY(m_window->findChild<GnomeSession*>());

        const DialogAnswers answers;
        gnome.send("EndSession", "stranger");
        gnome.send("QueryEndSession");
        QTRY_COMPARE(gnome.calls.size(), 2);
        gnome.send("EndSession");
        QTRY_COMPARE(gnome.calls.size(), 3);
        QVERIFY(m_window->onSave());
        gnome.send("QueryEndSession");
        QTRY_COMPARE(gnome.calls.size(), 4);
        const QList<QVariantList> expected = {
            {"/org/gnome/SessionManager", "RegisterClient", QGuiApplication::desktopFileName()},
            {"/client", "EndSessionResponse", false},
            {"/client", "EndSessionResponse", true},
            {"/client", "EndSessionResponse", true}};
        QCOMPARE(gnome.calls, expected);
        QVERIFY(answers.texts.isEmpty());
    }

    /// The document has no change yet.
    void whatStillFloatsIsWorkToLose()
    {
        changedDrawing("a.vrk", Qt::red, Qt::green);
        QVERIFY(m_window->onSave());
        QVERIFY(!m_window->finishEditsAndFindWorkToLose());
        QApplication::clipboard()->setImage(filled({5, 5}, Qt::blue));
        const ActionList actions = host()->tool<PasteResolverTool>()->toolActions();
        for (QAction* action : actions.actions())
            if (action->text() == "Paste in Current Layer") action->trigger();
        QVERIFY(m_window->finishEditsAndFindWorkToLose());
    }

    void noLogOutWhileADialogIsOpen()
    {
        changedDrawing("a.vrk", Qt::red, Qt::green);
        bool mayLogOut = true;
        const DialogAnswers answers({[&](QWidget* dialog) {
            const DialogAnswers message({QMessageBox::Ok});
            mayLogOut = m_window->mayLogOut();
            dialog->close();
        }});
        m_window->onNew();
        QVERIFY(!mayLogOut);
    }

    void drawingThatIsOpenShowsItsTab()
    {
        const int first = changedDrawing("first.vrk", Qt::red, Qt::green);
        changedDrawing("second.vrk", Qt::blue, Qt::yellow);
        m_window->onOpenFile(m_folder->path() + "/./first.vrk");
        QCOMPARE(documentCount(), 2);
        QCOMPARE(host()->currentDocumentId(), first);
        QVERIFY(host()->documentIsChanged(first));

        QFile::remove(path("first.vrk"));
        DialogAnswers answers({QMessageBox::Ok});
        m_window->onOpenFile(path("missing.vrk"));
        QCOMPARE(answers.texts, QStringList("The file doesn't exist."));
    }

    /// Both are there then, and the old one knows that it is nowhere else.
    void drawingThatWasReplacedOpensBesideTheOldOne()
    {
        const int old = changedDrawing("a.vrk", Qt::red, Qt::red);
        QVERIFY(m_window->onSave());
        changedDrawing("other.vrk", Qt::blue, Qt::blue);
        QVERIFY(m_window->onSave());
        QVERIFY(QFile::remove(path("a.vrk")) && QFile::copy(path("other.vrk"), path("a.vrk")));
        m_window->onOpenFile(path("a.vrk"));
        QCOMPARE(documentCount(), 3);
        QCOMPARE(document()->merge({0, 0, 1, 1}, true).pixelColor(0, 0), QColor(Qt::blue));
        QVERIFY(host()->documentIsChanged(old) && !m_window->isWindowModified());
        m_window->onOpenFile(path("a.vrk"));
        QCOMPARE(documentCount(), 3);

        host()->switchDocument(old);
        DialogAnswers saving;
        QVERIFY(!m_window->onSave());
        QCOMPARE(saving.texts, QStringList("Save Project"));
        QCOMPARE(colourOf(path("a.vrk")), QColor(Qt::blue));
    }

    /// Two documents never share a file without their user's knowledge.
    void fileTakenOverBySaveAsIsNoLongerTheOtherDocuments()
    {
        const int first = changedDrawing("a.vrk", Qt::red, Qt::green);
        QVERIFY(m_window->onSave());
        host()->createNewDocument(SIZE);
        fill(Qt::blue);
        {
            DialogAnswers replacing({path("a.vrk"), QMessageBox::Yes});
            QVERIFY(m_window->onSaveAs());
        }
        QVERIFY2(host()->documentIsChanged(first), "closing it would lose it");
        host()->switchDocument(first);
        DialogAnswers saving;
        QVERIFY(!m_window->onSave());
        QCOMPARE(saving.texts, QStringList("Save Project"));
        QCOMPARE(colourOf(path("a.vrk")), QColor(Qt::blue));
    }

    /// Another window of the program may have the same drawing open.
    void askBeforeWorkOfOthersIsReplaced()
    {
        changedDrawing("a.vrk", Qt::red, Qt::green);
        changedDrawing("other.vrk", Qt::blue, Qt::blue);
        host()->switchDocument(host()->layerManager()->documents().first()->id());
        QVERIFY(QFile::remove(path("a.vrk")));
        QVERIFY(QFile::copy(path("other.vrk"), path("a.vrk")));
        {
            // The answer No leads to another name.
            DialogAnswers answers({QMessageBox::No, path("b.vrk")});
            QVERIFY(m_window->onSave());
            QVERIFY(answers.isDone());
        }
        QCOMPARE(colourOf(path("a.vrk")), QColor(Qt::blue));
        QCOMPARE(colourOf(path("b.vrk")), QColor(Qt::green));
        const DialogAnswers none;
        fill(Qt::yellow);
        QVERIFY(m_window->onSave());
        QVERIFY(none.texts.isEmpty());
        QCOMPARE(colourOf(path("b.vrk")), QColor(Qt::yellow));
    }

    void typedSuffixDecidesUnlessLayersWouldGo_data()
    {
        QTest::addColumn<bool>("plain");
        QTest::addColumn<QString>("typed");
        QTest::addColumn<QString>("written");
        QTest::newRow("picture") << true << "lake.png"
                                 << "lake.png";
        QTest::newRow("layers") << false << "lake.png"
                                << "lake.vrk";
        QTest::newRow("no suffix") << true << "trip 12.5"
                                   << "trip 12.5.vrk";
        QTest::newRow("capitals") << true << "lake.VRK"
                                  << "lake.VRK";
    }

    void typedSuffixDecidesUnlessLayersWouldGo()
    {
        QFETCH(const bool, plain);
        QFETCH(const QString, typed);
        QFETCH(const QString, written);
        host()->createNewDocument(SIZE);
        if (!plain) host()->createNewLayer();
        fill(Qt::red);
        DialogAnswers answers({path(typed)});
        QVERIFY(m_window->onSave());
        QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files), QStringList(written));
        QVERIFY(!m_window->isWindowModified());
        m_window->onCloseCurrentDocument();
        m_window->onOpenFile(path(written));
        QCOMPARE(documentCount(), 1);
        QCOMPARE(document()->merge({0, 0, 1, 1}, true).pixelColor(0, 0), QColor(Qt::red));
    }

    void onlyWhatOpensAgainIsSaved_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QColor>("colour");
        QTest::addColumn<bool>("hasLayers");
        QTest::addColumn<QString>("loss");
        const QColor clear(255, 0, 0, 100);
        QTest::newRow("PNG") << "a.png" << clear << false << "";
        QTest::newRow("photo") << "a.jpg" << QColor(Qt::red) << false << "";
        QTest::newRow("clear photo") << "a.jpg" << clear << false << "Its clear parts are white.";
        QTest::newRow("few colors") << "a.gif" << QColor(Qt::red) << false << "";
        QTest::newRow("half clear GIF") << "a.gif" << clear << false << "GIF files hold 256 colors";
        QTest::newRow("PDF") << "a.pdf" << QColor(Qt::red) << true << "Tessaro can't open files";
        QTest::newRow("layers") << "a.png" << QColor(Qt::red) << true << "It shows layers";
    }

    /// Closing doesn't forget the rest either.
    void onlyWhatOpensAgainIsSaved()
    {
        QFETCH(const QString, name);
        QFETCH(const QColor, colour);
        QFETCH(const bool, hasLayers);
        QFETCH(const QString, loss);
        host()->createNewDocument(SIZE);
        fill(colour);
        if (hasLayers) host()->createNewLayer();
        DialogAnswers answers({QMessageBox::Save,
                               DialogAnswers::chooseFile(path(name), QFileInfo(name).suffix()),
                               QMessageBox::Ok});
        m_window->onCloseCurrentDocument();
        QVERIFY(QFile::exists(path(name)));
        QCOMPARE(documentCount(), loss.isEmpty() ? 0 : 1);
        if (loss.isEmpty()) return;
        QVERIFY(m_window->isWindowModified());
        QVERIFY(answers.texts.last().startsWith(name + " is saved. " + loss));
    }

    void pictureFilesLackWhatLiesBeyondTheEdge_data()
    {
        QTest::addColumn<QRect>("place");
        QTest::addColumn<bool>("isMissed");
        QTest::newRow("stroke over the edge") << QRect(30, 10, 20, 10) << false;
        QTest::newRow("large paste") << QRect(QPoint(), SIZE * 2) << true;
        QTest::newRow("moved away") << QRect(QPoint(-35, 0), SIZE) << true;
    }

    void pictureFilesLackWhatLiesBeyondTheEdge()
    {
        QFETCH(const QRect, place);
        QFETCH(const bool, isMissed);
        host()->createNewDocument(SIZE);
        document()->update(filled(place.size(), Qt::red), place);
        const DialogAnswers answers({path("a.png"), QMessageBox::Ok});
        QCOMPARE(m_window->onSave(), !isMissed);
        QCOMPARE(m_window->isWindowModified(), isMissed);
        QCOMPARE(answers.isDone(), isMissed);
        if (isMissed) QVERIFY(answers.texts.last().startsWith("a.png is saved. It lacks what"));
    }

    /// Whichever way the picture came.
    void savingBeginsBesideTheFile()
    {
        m_folder = std::make_unique<QTemporaryDir>(QDir::homePath() + "/user");
        const QDir folder(m_folder->path());
        QVERIFY(folder.mkpath("drawings") && folder.mkpath("photos"));
        changedDrawing("drawings/a.vrk", Qt::red, Qt::green);
        const int drawing = host()->currentDocumentId();
        QVERIFY(filled(SIZE, Qt::red).save(path("photos/owl.png")));
        m_window->openAndSetupProject(path("photos/owl.png"));
        const auto start = [this] {
            QString result;
            DialogAnswers answers({[&](QWidget* window) {
                const auto* dialog = qobject_cast<QFileDialog*>(window);
                result = dialog->directory().dirName() + "/" +
                         dialog->findChild<QLineEdit*>("fileNameEdit")->text();
                window->close();
            }});
            m_window->onSaveAs();
            return result;
        };
        QCOMPARE(start(), "photos/owl");
        host()->switchDocument(drawing);
        QCOMPARE(start(), "drawings/a");
        // An attachment is gone tomorrow, and so is what lies beside it.
        const QTemporaryDir mail;
        QVERIFY(QFile::copy(path("photos/owl.png"), mail.filePath("b.png")));
        m_window->openAndSetupProject(mail.filePath("b.png"));
        QCOMPARE(start(), "photos/b");
        QVERIFY(QFile::copy(path("drawings/a.vrk"), mail.filePath("c.vrk")));
        m_window->openAndSetupProject(mail.filePath("c.vrk"));
        QCOMPARE(start(), "photos/c");
    }

    void importedPictureIsNeverOverwritten()
    {
        QImage picture(SIZE, QImage::Format_RGB32);
        picture.fill(Qt::red);
        QVERIFY(picture.save(path("photo.png")));
        const QByteArray before = contentOf(path("photo.png"));
        m_window->onOpenFile(path("photo.png"));
        QCOMPARE(document()->name(), "photo.png");
        QVERIFY(!m_window->isWindowModified());
        fill(Qt::green);
        DialogAnswers answers({path("photo")});
        QVERIFY(m_window->onSave());
        QCOMPARE(answers.texts, QStringList("Save Project"));
        QCOMPARE(contentOf(path("photo.png")), before);
        QCOMPARE(colourOf(path("photo.vrk")), QColor(Qt::green));
    }
};

static const TestCase<UserFilesTest> userFilesTest("UserFilesTest");
#include "UserFilesTest.moc"
