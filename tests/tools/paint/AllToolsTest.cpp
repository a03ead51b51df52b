#include "TestCase.h"

#include "PaintHost.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/PenTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/shapes/ShapeTool.h"
#include "tools/text/TextTool.h"

#include <QAction>

/// A picture painted with one tool after the other.
class AllToolsTest : public QObject
{
    Q_OBJECT

private:
    /// One thing that a user might do next, sensible or not.
    static void work(PaintHost& host, QRandomGenerator& random)
    {
        const QPointF pos(random.bounded(160) - 20, random.bounded(130) - 20);
        const Qt::MouseButton button = random.bounded(4) ? Qt::LeftButton : Qt::MiddleButton;
        TEDocument* document = host.document();
        const int layer = document->layersCount() ? random.bounded(document->layersCount()) : 0;
        switch (random.bounded(25)) {
        case 0: {
            const QList<Tool*> tools = host->toolPlainList();
            Tool* tool = tools.at(random.bounded(int(tools.size())));
            if (dynamic_cast<AbstractEventListener*>(tool)) tool->activate();
            break;
        }
        case 1:
        case 2:
        case 3:
            host.press(pos, button);
            break;
        case 4:
        case 5:
            host.release(pos, button);
            break;
        case 6:
            host.key('A' + random.bounded(26), Qt::NoModifier, QChar('a' + random.bounded(26)));
            break;
        case 7:
            host.key(random.bounded(2) ? Qt::Key_Return : Qt::Key_Backspace);
            break;
        case 8:
            host.steps()->undo();
            break;
        case 9:
            host.steps()->redo();
            break;
        case 10:
            if (document->layersCount() < 4) host->createNewLayer();
            break;
        case 11:
            document->selectedLayer().setChecked(false);
            document->layer(layer).setChecked(true);
            break;
        case 12:
            if (document->layer(layer).isVisible()) {
                UndoStack::instance()->offLayer(document->layer(layer));
            } else {
                UndoStack::instance()->onLayer(document->layer(layer));
            }
            break;
        case 13:
            if (document->layer(layer).isLocked()) {
                UndoStack::instance()->unlockLayer(document->id(), layer);
            } else {
                UndoStack::instance()->lockLayer(document->id(), layer);
            }
            break;
        case 14:
            host.setZoom(random.bounded(2) ? 50 : 100);
            break;
        case 15: {
            // Held for the next clicks, or let go.
            QKeyEvent shift(random.bounded(2) ? QEvent::KeyPress : QEvent::KeyRelease,
                            Qt::Key_Shift, Qt::NoModifier);
            QApplication::sendEvent(host.canvas(), &shift);
            break;
        }
        case 16:
            for (const QAction* action : host->tool<ShadingTool>()->toolActions().actions())
                if (action->shortcut() == ShadingTool::FILL_FORE_SHORTCUT)
                    const_cast<QAction*>(action)->trigger();
            break;
        default:
            host.move(pos);
        }
    }

private slots:
    void whateverIsDoneTheCanvasShowsTheDocument()
    {
        QTimer closer;
        connect(&closer, &QTimer::timeout, this, [] {
            for (QWidget* open :
                 {QApplication::activePopupWidget(), QApplication::activeModalWidget()})
                if (open) open->close();
        });
        closer.start(1);
        const int count = qEnvironmentVariableIntValue("SEQUENCES");
        const int first = qEnvironmentVariableIntValue("FIRST");
        for (int seed = first; seed < first + std::max(count, 20); ++seed) {
            QRandomGenerator random(seed);
            PaintHost host({120, 90});
            for (int step = 0; step < 80; ++step) work(host, random);
            host->deactivateCurrentTool();
            const auto isShown = [&] {
                return host.canvas()->input() ==
                       host.document()->merge(host.document()->rect(), true);
            };
            QVERIFY2(isShown(), qPrintable(QString("sequence %1").arg(seed)));
            while (host.steps()->canUndo()) host.steps()->undo();
            QVERIFY2(isShown(), qPrintable(QString("sequence %1, undone").arg(seed)));
            QCOMPARE(host.document()->merge(host.document()->rect(), true).pixel(60, 45), 0u);
        }
    }

    void undoAndRedoGoThroughTheWholePicture()
    {
        PaintHost host;
        const auto picture = [&] { return host.document()->merge(host.document()->rect(), false); };
        const auto shown = [&] { return host.canvas()->input().copy(); };
        QList<QImage> pictures = {picture()};
        const auto take = [&](const QString& uuid) { host->toolsMap().value(uuid)->activate(); };

        take(GradientTool::UUID);
        host.drag({{10, 10}, {150, 120}});
        take(PenTool::UUID);
        host.drag({{20, 100}, {60, 20}, {100, 100}, {20, 50}});
        take(ShadingTool::UUID);
        host.click({60, 60});
        take(ShapeTool::UUID);
        host.drag({{110, 20}, {180, 60}});
        take(BrushTool::UUID);
        host.drag({{20, 130}, {180, 130}});
        take(TextTool::UUID);
        host.drag({{190, 140}, {70, 70}});
        for (const char letter : {'H', 'i'}) host.key(letter, Qt::ShiftModifier, QChar(letter));

        const QImage finished = picture();
        QCOMPARE(host.steps()->count(), 7);
        while (host.steps()->canUndo()) {
            pictures.insert(1, picture());
            host.steps()->undo();
        }
        QCOMPARE(picture(), pictures.takeFirst());
        for (const QImage& expected : std::as_const(pictures)) {
            host.steps()->redo();
            QCOMPARE(picture(), expected);
        }
        QCOMPARE(picture(), finished);
        host->deactivateCurrentTool();
        QCOMPARE(shown(), finished);
    }
};

static const TestCase<AllToolsTest> allToolsTest("AllToolsTest");
#include "AllToolsTest.moc"
