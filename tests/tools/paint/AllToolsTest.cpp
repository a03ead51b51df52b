/*
 * Runs the paint, selection and text tools against a document and canvas held by a PaintHost, and
 * judges them by pixels. Random input sequences must leave the canvas equal to the merged
 * document, both as worked and after undoing everything. Fixed pieces of work, one per data row,
 * must change nothing far beyond the picture's edge and must undo and redo exactly. A fixed
 * session is then walked back and forth through its undo steps, and cursors are measured at their
 * largest settings.
 */
#include "TestCase.h"

#include "PaintHost.h"
#include "documents/UndoMacro.h"
#include "tools/PathReceiver.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"
#include "tools/paint/EraserTool.h"
#include "tools/paint/GradientTool.h"
#include "tools/paint/PenTool.h"
#include "tools/paint/RedEyeTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/select/RectSelector.h"
#include "tools/shapes/ShapeTool.h"
#include "tools/text/TextTool.h"

#include <QAction>

namespace {

using Work = std::function<void(PaintHost&)>;

/// Over the right edge of the picture and back.
const QList<QPointF> TRIANGLE = {{150, 40}, {260, 140}, {150, 140}, {150, 40}};

} // namespace

/// A picture painted with one tool after the other.
class AllToolsTest : public QObject
{
    Q_OBJECT

private:
    /// One thing that a user might do next, sensible or not.
    static void work(PaintHost& host, QRandomGenerator& random)
    {
        // Gives x from -20 to 139 and y from -20 to 109, so on the 120 by 90 picture used here
        // input also lands outside each of its edges.
        const QPointF pos(random.bounded(160) - 20, random.bounded(130) - 20);
        const Qt::MouseButton button = random.bounded(4) ? Qt::LeftButton : Qt::MiddleButton;
        TEDocument* document = host.document();
        const int layer = document->layersCount() ? random.bounded(document->layersCount()) : 0;
        // Of the 25 numbers, 0 to 16 have cases and the eight from 17 to 24 fall to the default, a
        // move. With three numbers for a press and two for a release, strokes get time to grow,
        // and presses and releases need not pair up.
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
            document->setChecked({layer});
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
        // Steps may open a menu or dialog whose own event loop would hold up the test for good.
        // The timer keeps firing inside that loop and closes whatever is open.
        QTimer closer;
        connect(&closer, &QTimer::timeout, this, [] {
            for (QWidget* open :
                 {QApplication::activePopupWidget(), QApplication::activeModalWidget()})
                if (open) open->close();
        });
        closer.start(1);
        const int count = qEnvironmentVariableIntValue("SEQUENCES");
        const int first = qEnvironmentVariableIntValue("FIRST");
        // At least 20 seeds run, whatever SEQUENCES says. A failure names its seed, so FIRST=137
        // without SEQUENCES starts there and runs 137 to 156.
        for (int seed = first; seed < first + std::max(count, 20); ++seed) {
            QRandomGenerator random(seed);
            PaintHost host({120, 90});
            for (int step = 0; step < 80; ++step) work(host, random);
            // The last step may have left a stroke half done, so the tool is put away before
            // canvas and document are compared.
            host->deactivateCurrentTool();
            const auto isShown = [&] {
                return host.canvas()->input() ==
                       host.document()->merge(host.document()->rect(), true);
            };
            QVERIFY2(isShown(), qPrintable(QString("sequence %1").arg(seed)));
            while (host.steps()->canUndo()) host.steps()->undo();
            QVERIFY2(isShown(), qPrintable(QString("sequence %1, undone").arg(seed)));
            // With every step undone the middle of the 120 by 90 picture must be fully transparent
            // again. Equality alone would also hold if both sides kept the same leftover paint.
            QCOMPARE(host.document()->merge(host.document()->rect(), true).pixel(60, 45), 0u);
        }
    }

    void whatLiesBeyondTheEdgeStays_data()
    {
        QTest::addColumn<Work>("work");
        const auto add = [](const char* name, const Work& work) { QTest::newRow(name) << work; };
        // The rows run after this function has returned, so they capture take and trigger by
        // value; a reference would dangle.
        const auto take = [](PaintHost& host, const QString& uuid) {
            Tool* tool = host->toolsMap().value(uuid);
            tool->activate();
            return tool;
        };
        const auto trigger = [](Tool* tool, const QKeySequence& key) {
            for (const QAction* action : tool->toolActions().actions())
                if (action->shortcuts().contains(key)) const_cast<QAction*>(action)->trigger();
        };
        const std::pair<const char*, QString> strokes[] = {{"brush", BrushTool::UUID},
                                                           {"eraser", EraserTool::UUID},
                                                           {"pen", PenTool::UUID},
                                                           {"clone stamp", CloneTool::UUID}};
        for (const auto& [name, uuid] : strokes)
            add(name, [take, uuid = uuid](PaintHost& host) {
                const QWidget* settings = take(host, uuid)->toolSettings();
                if (uuid != PenTool::UUID) option<QSpinBox>(settings, "Size")->setValue(10);
                if (uuid == CloneTool::UUID) host.click({20, 120}, Qt::ControlModifier);
                host.drag(TRIANGLE);
            });
        const std::pair<const char*, QString> shapes[] = {{"shape by brush", BrushTool::UUID},
                                                          {"shape by pen", PenTool::UUID},
                                                          {"shape by bucket", ShadingTool::UUID}};
        for (const auto& [name, uuid] : shapes)
            add(name, [take, uuid = uuid](PaintHost& host) {
                QPainterPath path;
                path.addPolygon(TRIANGLE);
                // A tool listed in shapes must be a PathReceiver, because the path is handed over
                // through that cast.
                dynamic_cast<PathReceiver*>(take(host, uuid))
                    ->receviePath(path, host->layerManager()->paintChain());
            });
        add("bucket", [take](PaintHost& host) {
            take(host, ShadingTool::UUID);
            host.click({195, 100});
        });
        add("whole layer", [trigger](PaintHost& host) {
            trigger(host->tool<ShadingTool>(), ShadingTool::FILL_FORE_SHORTCUT);
        });
        add("gradient", [take](PaintHost& host) {
            take(host, GradientTool::UUID);
            host.drag({{150, 40}, {260, 140}});
        });
        add("red eye", [take](PaintHost& host) {
            take(host, RedEyeTool::UUID);
            host.click({195, 20});
        });
        add("text made into pixels", [](PaintHost& host) {
            // The test undoes a single step, so setting the text and rasterizing it must form one.
            // The macro has to live until the end of the lambda to hold both.
            const UndoMacro both("Text");
            const LayerAdapter layer = host.document()->layer(0);
            Text text;
            text.setText("WWWW");
            text.setPosition({170, 100});
            UndoStack::instance()->setText(layer.documentId(), layer.index(), text);
            UndoStack::instance()->rasterizeLayer(layer.documentId(), layer.index());
        });
        add("cleared selection", [take, trigger](PaintHost& host) {
            Tool* selector = take(host, RectSelector::UUID);
            host.drag({{150, 40}, {260, 140}});
            trigger(selector, Qt::Key_Delete);
        });
    }
    void whatLiesBeyondTheEdgeStays()
    {
        QFETCH(const Work, work);
        PaintHost host;
        // Reaches from (-100, -100) to (299, 249), so the layer holds pixels well outside the
        // document that a tool could spoil.
        const QRect everything(-100, -100, 400, 350);
        QImage picture(everything.size(), QImage::Format_ARGB32_Premultiplied);
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                picture.setPixel(x, y, qRgb((x + y) % 100, 200, y % 200));
        QPainter painter(&picture);
        // In document coordinates this red patch covers 190 to 209 across and 10 to 29 down, since
        // 100 is taken off both. The red eye row clicks at (195, 20), inside it.
        painter.fillRect(QRect(290, 110, 20, 20), Qt::red);
        painter.end();
        host.document()->update(picture, everything);
        const auto pixels = [&] {
            return host.document()->layer(0).dataForRect(everything).copy();
        };
        const QImage before = pixels();
        work(host);
        const QImage after = pixels();
        // Work that painted nothing would pass the comparison below without testing anything.
        QVERIFY(after != before);

        QPainterPath triangle;
        triangle.addPolygon(TRIANGLE);
        QPainterPathStroker stroker;
        stroker.setWidth(60);
        stroker.setJoinStyle(Qt::RoundJoin);
        // A stroke 60 wide adds 30 on either side of the outline. This is the room a tool may
        // paint in beyond the edge; round joins keep that margin at the corners.
        const QPainterPath reached = triangle | stroker.createStroke(triangle);
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x) {
                const QPoint place = everything.topLeft() + QPoint(x, y);
                if (after.pixel(x, y) == before.pixel(x, y)) continue;
                // Inside the document a change may be anywhere. Outside it must lie in reached, so
                // a fill of the whole layer that ran on to (-50, -50) would fail here.
                if (!host.document()->rect().contains(place) && !reached.contains(place))
                    QFAIL(qPrintable(QString("%1, %2").arg(place.x()).arg(place.y())));
            }
        // One undo must bring everything back, including what lies outside the document, so the
        // work of each row has to be a single step.
        host.steps()->undo();
        QCOMPARE(pixels(), before);
        host.steps()->redo();
        QCOMPARE(pixels(), after);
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
            // Inserting behind the blank picture puts each earlier state before the later ones.
            // With states 0 to 7 the list grows from [0] to [0, 7], then [0, 6, 7], and ends as 0
            // to 7 in order.
            pictures.insert(1, picture());
            host.steps()->undo();
        }
        QCOMPARE(picture(), pictures.takeFirst());
        for (const QImage& expected : std::as_const(pictures)) {
            host.steps()->redo();
            QCOMPARE(picture(), expected);
        }
        QCOMPARE(picture(), finished);
        // The text tool stayed active through all the undoing and redoing. The canvas is compared
        // only once it has been put away.
        host->deactivateCurrentTool();
        QCOMPARE(shown(), finished);
    }

    /// It would end the program. Only a large screen has room for such cursors.
    void noCursorIsTooLargeForAnXServer()
    {
        // The limit counts four bytes a pixel and is itself too much: 2048 by 2048 makes 16777216
        // and fails, 2047 by 2048 passes.
        constexpr int MOST_BYTES = 16 * 1024 * 1024;
        PaintHost host;
        for (Tool* tool : host->toolPlainList()) {
            if (!dynamic_cast<AbstractEventListener*>(tool)) continue;
            tool->activate();
            if (const QWidget* settings = tool->toolSettings())
                for (QSpinBox* box : settings->findChildren<QSpinBox*>())
                    if (QStringList{"Size", "Width"}.contains(box->accessibleName()))
                        box->setValue(box->maximum());
            for (const int zoom : {100, 409, 700, 1600}) {
                host.setZoom(zoom);
                // A cursor that is a plain shape has a null pixmap of size 0 by 0 and passes.
                const QSize size = host.canvas()->cursor().pixmap().size();
                QVERIFY2(size.width() * size.height() * 4 < MOST_BYTES,
                         qPrintable(QString("%1 at %2 %").arg(tool->toolName()).arg(zoom)));
            }
        }
    }
};

static const TestCase<AllToolsTest> allToolsTest("AllToolsTest");
#include "AllToolsTest.moc"
