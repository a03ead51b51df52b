#include "TestCase.h"

#include "DialogAnswers.h"
#include "UserInput.h"
#include "app/PaintTool.h"
#include "canvas/PaintCanvas.h"
#include "documents/TEDocument.h"
#include "documents/UndoStack.h"
#include "layers/LayerMgr.h"
#include "options/Option.h"
#include "subsystems/CoreMouseEventFilter.h"
#include "tools/ToolWidgetFlags.h"
#include "tools/paint/BrushTool.h"
#include "tools/text/TextTool.h"
#include "tools/view/Scale.h"
#include "vector/VectorLayer.h"
#include "widgets/StatusTip.h"

#include <QTabBar>
#include <QToolTip>

namespace {

struct NumberOption : Option
{
    void serialize(QDataStream* stream) const override { *stream << value; }
    void deserialize(QDataStream* stream) override { *stream >> value; }
    int value = 7;
};

/// A tool that only says whether it is active; the letter is its uuid.
template <char Letter>
struct Probe : Tool
{
    using Tool::Tool;
    QString toolName() const override { return uuid(); }
    QPixmap toolIcon() const override { return QPixmap(); }
    QString uuid() const override { return QString(Letter); }
    QString category() const override { return "Probes"; }
    void setup(ToolHandler* handler) override
    {
        handler->registerTool(uuid(), this, true);
        handler->registerOption(&option);
        if (Letter == 'I') handler->noAutoActivation(uuid());
        if (Letter == 'S') handler->notAutoDeactivate(uuid());
    }
    void onActivate() override { active = true; }
    void onDeactivate() override { active = false; }

    bool active = false;
    NumberOption option;
};

} // namespace

class PaintToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintTool> m_host;
    Probe<'A'>* m_a = nullptr;
    Probe<'B'>* m_b = nullptr;

    TEDocument* document() const { return m_host->layerManager()->currentDocument(); }

    void stroke(const QPoint& from, const QPoint& to)
    {
        Mouse().drag(m_host->viewport()->canvas(), {from, to});
    }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintTool>(nullptr);
        m_a = m_host->createTool<Probe<'A'>>();
        m_b = m_host->createTool<Probe<'B'>>();
    }

    void cleanup()
    {
        UndoStack::instance()->setStack(nullptr);
        while (m_host->hasDocuments()) m_host->removeDocument(m_host->currentDocumentId());
        m_host.reset();
    }

    void oneToolIsActiveAtATime()
    {
        m_a->activate();
        m_b->activate();
        QVERIFY(!m_a->active);
        QVERIFY(m_b->active);
        m_host->layerManager()->activate();
        QCOMPARE(m_host->currentToolUuid(), "B");
        QVERIFY(m_b->active);

        auto* selection = m_host->createTool<Probe<'S'>>();
        selection->activate();
        m_a->activate();
        QVERIFY(selection->active);
        QCOMPARE(m_host->currentToolUuid(), "A");
    }

    void temporaryToolBringsBackTheInterruptedOne()
    {
        auto* importing = m_host->createTool<Probe<'I'>>();
        m_a->activate();
        m_b->activateInStack();
        m_b->activateInStack();
        QVERIFY(!m_a->active);
        m_b->deactivateInStack();
        QVERIFY(m_a->active);
        QCOMPARE(m_host->currentToolUuid(), "A");

        auto* third = m_host->createTool<Probe<'C'>>();
        m_b->activateInStack();
        third->activateInStack();
        third->deactivate();
        QCOMPARE(m_host->currentToolUuid(), "B");
        m_b->deactivate();
        QCOMPARE(m_host->currentToolUuid(), "A");

        m_b->activateInStack();
        importing->activate();
        importing->deactivate();
        QVERIFY2(m_host->currentToolUuid().isEmpty(), "an ordinary activation ends the waiting");

        importing->activate();
        m_b->activateInStack();
        m_b->deactivateInStack();
        QVERIFY(m_host->currentToolUuid().isEmpty());
    }

    void eachDocumentKeepsItsToolAndOptions()
    {
        m_host->createNewDocument(QSize(40, 30));
        const int first = m_host->currentDocumentId();
        m_a->activate();
        m_a->option.value = 11;
        m_host->createNewDocument(QSize(20, 20));
        const int second = m_host->currentDocumentId();
        QVERIFY2(m_a->active, "the tool in use stays");
        QCOMPARE(m_a->option.value, 7);
        m_b->activate();
        m_a->option.value = 22;

        m_host->switchDocument(first);
        QVERIFY(m_a->active);
        QVERIFY(!m_b->active);
        QCOMPARE(m_a->option.value, 11);
        m_b->activateInStack();
        m_host->switchDocument(second);
        QVERIFY(!m_a->active);
        QVERIFY(m_b->active);
        QCOMPARE(m_a->option.value, 22);
        m_host->switchDocument(first);
        QVERIFY2(m_a->active, "the tool that a temporary one had interrupted");

        m_host->removeDocument(first);
        QCOMPARE(m_host->currentDocumentId(), second);
        m_host->switchToNextDocument();
        QCOMPARE(m_host->currentDocumentId(), second);
    }

    void firstDocumentAndTextsAreFollowedByTheBrush()
    {
        const QString brush = m_host->tool<BrushTool>()->uuid();
        m_host->createNewDocument(QSize(40, 30));
        QCOMPARE(m_host->currentToolUuid(), brush);
        m_host->tool<TextTool>()->activate();
        const int first = m_host->currentDocumentId();
        m_host->createNewDocument(QSize(40, 30));
        QCOMPARE(m_host->currentToolUuid(), brush);
        m_host->switchDocument(first);
        QCOMPARE(m_host->currentToolUuid(), TextTool::UUID);
    }

    void toolThatInterruptsItselfComesBack()
    {
        m_a->activate();
        m_a->activateInStack();
        m_a->deactivateInStack();
        QVERIFY(m_a->active);
        QCOMPARE(m_host->currentToolUuid(), "A");
    }

    void closingABackgroundDocumentChangesNothing()
    {
        m_host->createNewDocument(QSize(40, 30));
        const int first = m_host->currentDocumentId();
        m_host->createNewDocument(QSize(20, 20));
        const int second = m_host->currentDocumentId();
        m_host->createNewDocument(QSize(10, 10));
        m_host->switchDocument(second);
        m_a->activate();
        m_a->option.value = 5;
        m_host->removeDocument(first);
        QCOMPARE(m_host->currentDocumentId(), second);
        QVERIFY(m_a->active);
        QCOMPARE(m_a->option.value, 5);
    }

    void newDocumentsAreCleanUnlessTheyHoldTheOnlyCopy()
    {
        m_host->createNewDocument(QSize(40, 30), false);
        QCOMPARE(document()->size(), QSize(40, 30));
        QCOMPARE(document()->layersCount(), 0);
        QVERIFY(!m_host->currentDocumentIsChanged());

        QImage picture(5, 4, QImage::Format_ARGB32_Premultiplied);
        picture.fill(Qt::red);
        m_host->createNewDocument(picture);
        QCOMPARE(m_host->merged(m_host->currentDocumentId()).pixel(4, 3), qRgb(255, 0, 0));
        QVERIFY(m_host->currentDocumentIsChanged());
    }

    void newDocumentsHaveThePreferredBackground()
    {
        QWidget* preferences = nullptr;
        for (const auto& [flags, widget] : m_host->layerManager()->toolWidgets())
            if (flags & ToolWidgetFlags::PreferencesTab) preferences = widget;
        QVERIFY(preferences);
        const auto corner = [this] {
            return m_host->merged(m_host->currentDocumentId()).pixel(0, 0);
        };
        QVERIFY(preferences->setProperty("preferenceBackground", 1));
        m_host->createNewDocument(QSize(640, 480));
        QCOMPARE(document()->name(), "Untitled");
        QCOMPARE(corner(), qRgb(255, 255, 255));
        preferences->setProperty("preferenceBackground", 0);
        m_host->createNewDocument(QSize(640, 480));
        QCOMPARE(document()->name(), "Untitled2");
        QCOMPARE(corner(), 0u);
    }

    void strokeIsOneStepAndTheCanvasFollowsUndo()
    {
        m_host->createNewDocument(QSize(200, 100));
        m_host->tool<Scale>()->setScale(100);
        m_host->tool<BrushTool>()->activate();
        m_host->setUndoStack(document()->undoStack());
        stroke({50, 50}, {120, 50});

        QCOMPARE(document()->undoStack()->count(), 1);
        const auto shown = [this] { return m_host->viewport()->canvas()->input().pixel(80, 50); };
        QCOMPARE(shown(), qRgb(0, 0, 0));
        document()->undoStack()->undo();
        QCOMPARE(shown(), 0u);
        document()->undoStack()->redo();
        QCOMPARE(shown(), qRgb(0, 0, 0));
    }

    void undoTakesTheTipAlong()
    {
        m_host->createNewDocument({100, 80});
        showPointerTip("Undo brings it back.");
        QTRY_VERIFY(QToolTip::isVisible());
        m_host->undo();
        QTRY_VERIFY(!QToolTip::isVisible());
    }

    void strokeEndsWithItsTool()
    {
        m_host->createNewDocument(QSize(200, 100));
        m_host->setUndoStack(document()->undoStack());
        m_host->tool<BrushTool>()->activate();
        Mouse().press(m_host->viewport()->canvas(), {50, 50});
        m_a->activate();
        QCOMPARE(document()->undoStack()->count(), 1);
        document()->undoStack()->undo();
        QCOMPARE(m_host->viewport()->canvas()->input().pixel(50, 50), 0u);
    }

    void droppedPicturesJoinTheDocument()
    {
        QStringList imported;
        const auto import = [&](const QString& fileName, bool newDocument) {
            imported << fileName + (newDocument ? " new" : "");
            if (fileName == "broken.png") return false;
            m_host->createNewLayer();
            return true;
        };
        m_host->setImageImporter({[](const QString&) { return QSize(8, 6); }, import}, {"png"});
        QSignalSpy placed(m_host.get(), &PaintTool::imageImported);
        QSignalSpy opened(m_host.get(), &PaintTool::documentOpenRequest);

        m_host->processDrops({"a.png", "b.png"});
        QCOMPARE(opened.size(), 2);
        QVERIFY(m_host->openPicture("a.png"));
        QCOMPARE(document()->size(), QSize(8, 6));
        QVERIFY(placed.isEmpty());
        m_host->setUndoStack(document()->undoStack());
        m_host->processDrops({"b.png", "c.png"});
        QCOMPARE(imported, QStringList({"a.png new", "b.png", "c.png"}));
        QCOMPARE(placed.size(), 2);
        QCOMPARE(document()->selectedLayer().index(), 2);

        // What can't be read leaves no step, and what was undone can still be done again.
        document()->undoStack()->undo();
        DialogAnswers answers;
        m_host->processDrops({"broken.png", "missing.vrk"});
        QCOMPARE(answers.texts, QStringList(2, "The file doesn't exist."));
        QVERIFY(document()->undoStack()->canRedo());
        QCOMPARE(placed.size(), 2);
    }

    /// Reading a large one takes a while.
    void aPictureThatOpensHasItsName()
    {
        QString whileReading;
        const auto import = [&](const QString&, bool) {
            whileReading = m_host->viewport()->findChild<QTabBar*>()->tabText(1);
            return true;
        };
        m_host->setImageImporter({[](const QString&) { return QSize(8, 6); }, import}, {"png"});
        m_host->createNewDocument({20, 20});
        QVERIFY(m_host->openPicture("a.png"));
        QCOMPARE(whileReading, "a.png");
    }

    /// Reading a large one takes a while.
    void nothingOfOthersLiesOverAPictureThatOpens()
    {
        m_host->createNewDocument({20, 20});
        QPainterPath path;
        path.addRect(5, 5, 10, 10);
        VectorLayer shape;
        shape.addNewPath(path);
        document()->updateVector(shape.serealize(), document()->rect());
        m_host->layerManager()->updateChain();
        const auto shown = [&] { return m_host->viewport()->canvas()->vectorInput(); };
        QVERIFY(shown() != emptyOverlay());

        QByteArray whileReading;
        const auto import = [&](const QString&, bool) {
            whileReading = shown();
            return true;
        };
        m_host->setImageImporter({[](const QString&) { return QSize(8, 6); }, import}, {"png"});
        QVERIFY(m_host->openPicture("a.png"));
        QCOMPARE(whileReading, emptyOverlay());
    }
};

static const TestCase<PaintToolTest> paintToolTest("PaintToolTest");
#include "PaintToolTest.moc"
