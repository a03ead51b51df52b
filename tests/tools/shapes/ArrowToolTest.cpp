#include "TestCase.h"

#include "PaintHost.h"
#include "SampleDocument.h"
#include "tools/PathReceiver.h"
#include "tools/ToolHandler.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/CloneTool.h"
#include "tools/paint/EraserTool.h"
#include "tools/paint/PenTool.h"
#include "tools/select/SelectionTool.h"
#include "tools/shapes/ArrowTool.h"
#include "vector/Shape.h"

#include <QComboBox>
#include <QMenu>
#include <QPushButton>

namespace {

/// A tool that keeps the path it is given.
struct Receiver : Tool, PathReceiver
{
    using Tool::Tool;
    QString toolName() const override { return "Receiver"; }
    QPixmap toolIcon() const override { return QPixmap(); }
    QString uuid() const override { return "receiver"; }
    QString category() const override { return "Tests"; }
    void setup(ToolHandler* handler) override { handler->registerPathReceiver(uuid(), this); }
    QString description() const override { return "Keep Path"; }
    void receviePath(const QPainterPath& path, PaintChain*) override { received = path; }

    QPainterPath received;
};

} // namespace

class ArrowToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    ArrowTool* tool() { return (*m_host)->tool<ArrowTool>(); }
    QAction* action(const QString& text)
    {
        for (QAction* action : tool()->toolActions().actions())
            if (action->text() == text) return action;
        return nullptr;
    }
    /// What the layer holds: the points of each curve with its control points, as text.
    QString stored(int layer = 0)
    {
        const VectorLayer* overlay = m_host->document()->layer(layer).vectorLayer();
        QStringList result;
        if (!overlay->hasShape()) return {};
        const auto text = [](const QPointF& point) {
            return QString("%1,%2").arg(qRound(point.x())).arg(qRound(point.y()));
        };
        for (const te_vector::Curve& curve : overlay->shape()->impl()->m_curves) {
            QString line = text(curve.start()->m_pos);
            if (!curve.m_startVector.isNull()) line += " (" + text(curve.startControlPoint()) + ")";
            if (!curve.m_endVector.isNull()) line += " (" + text(curve.endControlPoint()) + ")";
            result << line + " " + text(curve.end()->m_pos);
        }
        return result.join("; ");
    }
    void drawSquare(const QRectF& square = {50, 50, 60, 60})
    {
        QPainterPath path;
        path.addRect(square);
        VectorLayer overlay;
        overlay.addNewPath(path);
        UndoStack::instance()->drawLayerVector(m_host->document()->layer(0), overlay.serealize(),
                                               QRectF(m_host->document()->layer(0).rect()));
    }

private slots:
    void init() { m_host = std::make_unique<PaintHost>(); }
    void cleanup() { m_host.reset(); }

    void polylineDrawsCurvesThatMeetSmoothly()
    {
        action("Polyline")->trigger();
        QVERIFY(action("Polyline")->isChecked());
        QVERIFY(!action("Arrow Tool")->isChecked());
        m_host->click({20, 20});
        m_host->click({90, 20});
        QCOMPARE(stored(), "20,20 90,20");
        QCOMPARE(m_host->steps()->undoText(), "Vector drawing");
        m_host->drag({{90, 90}, {110, 90}, {120, 90}});
        m_host->click({20, 90});
        QCOMPARE(stored(), "20,20 90,20; 90,20 (60,90) 90,90; 90,90 (120,90) 20,90");
    }

    void buttonBeginsAnotherLine()
    {
        action("Polyline")->trigger();
        m_host->click({20, 20});
        // Its bend would go on in the next line.
        m_host->drag({{90, 20}, {100, 20}});
        const QString first = stored();
        action("Polyline")->trigger();
        m_host->click({20, 110});
        m_host->click({90, 110});
        m_host->steps()->undo();
        m_host->click({20, 120});
        m_host->click({90, 120});
        QCOMPARE(stored(), first + "; 20,120 90,120");
        m_host->click({20, 20});
        m_host->click({20, 70});
        QCOMPARE(stored(), first + "; 20,120 90,120; 20,20 20,70");
    }

    void anotherLayersLineGoesOnAfterUndo()
    {
        action("Polyline")->trigger();
        for (const QPointF& place : {QPointF(20, 20), QPointF(90, 20), QPointF(90, 90)})
            m_host->click(place);
        action("Polyline")->trigger();
        (*m_host)->createNewLayer();
        for (const QPointF& place : {QPointF(20, 110), QPointF(90, 110), QPointF(90, 140)})
            m_host->click(place);
        m_host->steps()->undo();
        m_host->click({150, 110});
        QCOMPARE(stored(1), "20,110 90,110; 90,110 150,110");
    }

    void polylineIsClosedOnTheGrid()
    {
        m_host->trigger("Show/Hide Grid");
        for (const char* mode : {"Polyline", "Arrow Tool"}) {
            action("Polyline")->trigger();
            for (const QPointF& place : {QPointF(18, 16), QPointF(84, 16), QPointF(84, 84)})
                m_host->click(place);
            action(mode)->trigger();
            const int before = m_host->steps()->count();
            m_host->drag({{84, 84}, {50, 50}, {16, 18}});
            QCOMPARE(stored(), "17,17 83,17; 83,17 17,17");
            const VectorLayer* overlay = m_host->document()->layer(0).vectorLayer();
            const QList<te_vector::Curve>& curves = overlay->shape()->impl()->m_curves;
            QCOMPARE(curves.last().end(), curves.first().start());
            QCOMPARE(m_host->steps()->count(), before + 1);
            while (m_host->steps()->canUndo()) m_host->steps()->undo();
        }
    }

    void closedPolylineIsFollowedByAnother()
    {
        action("Polyline")->trigger();
        for (const QPointF& place : {QPointF(20, 20), QPointF(90, 20), QPointF(90, 90)})
            m_host->click(place);
        m_host->click({30, 90});
        const QString open = stored();
        m_host->drag({{30, 90}, {25, 50}, {20, 20}});
        const QString closed = "20,20 90,20; 90,20 90,90; 90,90 20,20";
        QCOMPARE(stored(), closed);
        // A point more leaves it closed.
        m_host->click({90, 50});
        QCOMPARE(stored().count(';'), closed.count(';') + 1);
        m_host->click({120, 50});
        m_host->click({180, 50});
        QVERIFY(stored().endsWith(" 90,90; 120,50 180,50"));
        for (int step = 0; step < 2; ++step) m_host->steps()->undo();
        QCOMPARE(stored(), closed);

        const auto drawAnother = [this](double y) {
            m_host->click({120, y});
            m_host->click({180, y});
        };
        drawAnother(20);
        QCOMPARE(stored(), closed + "; 120,20 180,20");
        m_host->steps()->undo();
        QCOMPARE(stored(), closed);
        m_host->steps()->undo();
        QCOMPARE(stored(), open);
        m_host->steps()->redo();
        QCOMPARE(stored(), closed);
        drawAnother(40);
        QCOMPARE(stored(), closed + "; 120,40 180,40");

        for (int step = 0; step < 2; ++step) m_host->steps()->undo();
        m_host->click({20, 60});
        QCOMPARE(stored(), open + "; 30,90 20,60");
    }

    void pointsLieUnderThePointerAtAnyZoom_data()
    {
        QTest::addColumn<int>("zoom");
        for (int zoom : {25, 100, 400, 1600}) QTest::addRow("%d %%", zoom) << zoom;
    }
    void pointsLieUnderThePointerAtAnyZoom()
    {
        QFETCH(int, zoom);
        m_host->setZoom(zoom);
        // The middle of the screen's pixel in which the place is drawn.
        const auto at = [zoom](double x, double y) {
            return QPointF(x, y) + QPointF(0.5, 0.5) * (100.0 / zoom - 1);
        };
        const auto end = [this] {
            const VectorLayer* overlay = m_host->document()->layer(0).vectorLayer();
            return overlay->shape()->impl()->m_curves.value(0).end()->m_pos;
        };
        action("Polyline")->trigger();
        m_host->click(at(20, 20));
        m_host->click(at(100, 20));
        QCOMPARE(end(), QPointF(100, 20));
        m_host->drag({at(100, 20), at(120, 100)});
        QCOMPARE(end(), QPointF(120, 100));
        action("Arrow Tool")->trigger();
        m_host->drag({at(120, 100), at(60, 60)});
        QCOMPARE(end(), QPointF(60, 60));
    }

    /// A mouse puts points between whole positions.
    void guidesFarAwayKeepNoPointFromThePointer()
    {
        action("Polyline")->trigger();
        m_host->setZoom(200);
        m_host->click({20, 20});
        m_host->click({100, 20});
        ScrollCanvas* view = (*m_host)->viewport()->scrollArea();
        emit view->addingGuide({70, 120}, Qt::Horizontal);
        emit view->endAddingGuide({70, 120});
        action("Arrow Tool")->trigger();
        m_host->setZoom(1600);
        // The middle of the screen's pixel in which the point is drawn.
        const QPointF mark = QPointF(100.5, 20.5) + QPointF(0.5, 0.5) * (1 / 16.0 - 1);
        m_host->drag({mark, mark + QPointF(10, 30)});
        QCOMPARE(stored(), "21,21 111,51");
    }

    /// Wherever in them the pointer was.
    void strokesAlongAPolylineReachThePixelsThatWereClicked_data()
    {
        QTest::addColumn<QString>("uuid");
        QTest::addColumn<int>("zoom");
        const std::pair<const char*, QString> tools[] = {{"pen", PenTool::UUID},
                                                         {"brush", BrushTool::UUID},
                                                         {"eraser", EraserTool::UUID},
                                                         {"clone stamp", CloneTool::UUID}};
        for (const auto& [name, uuid] : tools)
            for (int zoom : {100, 110, 330, 800, 1600})
                QTest::addRow("%s, %d %%", name, zoom) << uuid << zoom;
    }
    void strokesAlongAPolylineReachThePixelsThatWereClicked()
    {
        QFETCH(QString, uuid);
        QFETCH(int, zoom);
        TEDocument* document = m_host->document();
        document->update(pattern(document->size(), 1), document->rect());
        Tool* stroke = (*m_host)->toolsMap().value(uuid);
        option<QSpinBox>(stroke->toolSettings(), uuid == PenTool::UUID ? "Width" : "Size")
            ->setValue(1);
        stroke->activate();
        m_host->click({20, 61}, Qt::ControlModifier);

        action("Polyline")->trigger();
        m_host->setZoom(zoom);
        m_host->click({20.4, 20.4});
        m_host->click({29.6, 19.6});
        const QImage before = document->merge(document->rect(), true);
        tool()->toolSettings()->findChild<QComboBox*>()->setCurrentText(stroke->toolName());
        option<QPushButton>(tool()->toolSettings(), "Apply")->click();
        const QImage after = document->merge(document->rect(), true);
        QStringList changed;
        for (int y = 0; y < after.height(); ++y)
            for (int x = 0; x < after.width(); ++x)
                if (after.pixel(x, y) != before.pixel(x, y))
                    changed << QString("%1,%2").arg(x).arg(y);
        QCOMPARE(changed.join(' '),
                 "20,20 21,20 22,20 23,20 24,20 25,20 26,20 27,20 28,20 29,20 30,20");
    }

    void selectionsAlongAPolylineEndBetweenPixels_data()
    {
        QTest::addColumn<int>("zoom");
        for (int zoom : {50, 100, 110, 800}) QTest::addRow("%d %%", zoom) << zoom;
    }
    void selectionsAlongAPolylineEndBetweenPixels()
    {
        QFETCH(int, zoom);
        m_host->setZoom(zoom);
        action("Polyline")->trigger();
        // Where these pixels begin.
        for (const QPointF& corner : {QPointF(20, 20), QPointF(70, 20), QPointF(70, 100)})
            m_host->click(corner - QPointF(0.5, 0.5));
        auto* selection = (*m_host)->tool<SelectionTool>();
        tool()->toolSettings()->findChild<QComboBox*>()->setCurrentText(selection->description());
        option<QPushButton>(tool()->toolSettings(), "Apply")->click();
        QCOMPARE(selection->currentSelection().boundingRect(false), QRectF(20, 20, 50, 80));
    }

    void firstPointOfEachPolylineIsSeen()
    {
        const QRect place(145, 15, 11, 11);
        for (bool hasShape : {false, true}) {
            if (hasShape) drawSquare();
            action("Polyline")->trigger();
            const QImage before = m_host->canvas()->grab(place).toImage();
            m_host->click(place.center());
            QVERIFY(m_host->canvas()->grab(place).toImage() != before);
            (*m_host)->deactivateCurrentTool();
        }
    }

    void bandSelectsPointsThatMoveTogether()
    {
        drawSquare();
        action("Arrow Tool")->trigger();
        m_host->drag({{20, 20}, {80, 80}, {140, 140}});
        const int before = m_host->steps()->count();
        m_host->drag({{50, 50}, {60, 55}, {70, 60}});
        QCOMPARE(stored(), "70,60 130,60; 130,60 130,120; 130,120 70,120; 70,120 70,60");
        QCOMPARE(m_host->steps()->count(), before + 1);
    }

    void pointsAreHitAsWellAtAnyZoom_data()
    {
        QTest::addColumn<int>("zoom");
        QTest::addColumn<int>("missedBy");
        QTest::addColumn<bool>("hit");
        QTest::newRow("100 %, near") << 100 << 4 << true;
        QTest::newRow("100 %, far") << 100 << 8 << false;
        QTest::newRow("25 %, near") << 25 << 16 << true;
        QTest::newRow("25 %, far") << 25 << 28 << false;
        QTest::newRow("400 %, near") << 400 << 1 << true;
        QTest::newRow("400 %, far") << 400 << 4 << false;
    }
    void pointsAreHitAsWellAtAnyZoom()
    {
        QFETCH(int, zoom);
        QFETCH(int, missedBy);
        drawSquare();
        action("Arrow Tool")->trigger();
        m_host->setZoom(zoom);
        const QPointF grip(50.0 - missedBy, 50.0 - missedBy);
        m_host->drag({grip, grip - QPointF(8, 8)});
        QTEST(stored().startsWith("42,42 "), "hit");
    }

    void whatChangesNothingLeavesNoStep()
    {
        for (bool isDrawn : {false, true}) {
            if (isDrawn) drawSquare();
            action("Arrow Tool")->trigger();
            m_host->canvas()->setContextMenu(nullptr);
            const int before = m_host->steps()->count();
            for (Qt::MouseButton button : {Qt::LeftButton, Qt::RightButton}) {
                for (const QPointF& place : {QPointF(20, 20), QPointF(50, 50), QPointF(80, 50)}) {
                    m_host->press(place, button);
                    m_host->release(place, button);
                }
            }
            if (!isDrawn)
                for (QPushButton* apply : tool()->toolSettings()->findChildren<QPushButton*>())
                    apply->click();
            QCOMPARE(m_host->steps()->count(), before);
            (*m_host)->deactivateCurrentTool();
        }
    }

    void redoneEditSurvivesTheNextClick()
    {
        drawSquare();
        action("Arrow Tool")->trigger();
        const QString original = stored();
        m_host->drag({{50, 50}, {40, 40}});
        const QString edited = stored();
        QVERIFY(edited != original);
        m_host->steps()->undo();
        QCOMPARE(stored(), original);
        m_host->steps()->redo();
        m_host->click({5, 140});
        QCOMPARE(stored(), edited);
    }

    void storedShapesShowNoEditingMarks_data()
    {
        QTest::addColumn<QString>("command");
        QTest::addColumn<QString>("expected");
        QTest::newRow("curve") << "Make Curve"
                               << "20,20 (40,20) (60,20) 80,20";
        QTest::newRow("line") << "Make Straight Line"
                              << "20,20 80,20";
        QTest::newRow("remove") << "Remove Selected Curve"
                                << "";
    }
    void storedShapesShowNoEditingMarks()
    {
        QFETCH(QString, command);
        action("Polyline")->trigger();
        m_host->click({20, 20});
        m_host->click({80, 20});
        action(command)->trigger();
        QTEST(stored(), "expected");
        const VectorLayer* overlay = m_host->document()->layer(0).vectorLayer();
        if (!overlay->hasShape()) return;
        QVERIFY(!overlay->shape()->visualisationMode());
        for (const te_vector::Curve& curve : overlay->shape()->impl()->m_curves)
            QVERIFY(!(curve.m_flags & te_vector::Curve::BasePointsShown));
    }

    void marksAreShownWholeAndGoWhole_data()
    {
        QTest::addColumn<int>("zoom");
        for (int zoom : {25, 32, 100}) QTest::addRow("%d %%", zoom) << zoom;
    }
    void marksAreShownWholeAndGoWhole()
    {
        QFETCH(int, zoom);
        m_host->newDocument({1000, 1000});
        QWidget* window = (*m_host)->viewport();
        window->resize(1200, 1100);
        window->show();
        QVERIFY(QTest::qWaitForWindowExposed(window));
        // The screen gets what has changed, grab() paints everything anew.
        const auto isAllPainted = [&] {
            QCoreApplication::processEvents();
            QWidget* canvas = m_host->canvas();
            const QRect place(canvas->mapTo(window, QPoint()), canvas->size());
            const QImage screen = window->screen()->grabWindow(window->winId()).toImage();
            return screen.copy(place).convertToFormat(QImage::Format_RGB32) ==
                   canvas->grab().toImage().convertToFormat(QImage::Format_RGB32);
        };
        // The marks of its last corner reach into the next piece of the picture.
        drawSquare({500, 500, 294, 294});
        m_host->setZoom(zoom);
        QVERIFY(isAllPainted());
        action("Arrow Tool")->trigger();
        QVERIFY(isAllPainted());
        (*m_host)->deactivateCurrentTool();
        QVERIFY(isAllPainted());
    }

    void selectionIsNotPartOfThePicture()
    {
        drawSquare();
        const auto picture = [this] { return m_host->canvas()->grab().toImage(); };
        const QImage plain = picture();
        action("Arrow Tool")->trigger();
        m_host->drag({{20, 20}, {140, 140}});
        QVERIFY(picture() != plain);
        (*m_host)->deactivateCurrentTool();
        QCOMPARE(picture(), plain);
    }

    void refusedEditLeavesTheScreenToo()
    {
        drawSquare();
        action("Arrow Tool")->trigger();
        const QString original = stored();
        m_host->document()->layer(0).setLocked(true);
        const int steps = m_host->steps()->count();
        {
            DialogAnswers answers;
            m_host->drag({{50, 50}, {10, 10}});
            QVERIFY(answers.texts.value(0).contains("locked"));
        }
        QCOMPARE(m_host->steps()->count(), steps);
        m_host->document()->layer(0).setLocked(false);
        m_host->click({5, 140});
        QCOMPARE(stored(), original);
    }

    void eachDocumentKeepsItsOwnShape()
    {
        drawSquare();
        action("Arrow Tool")->trigger();
        const int first = m_host->document()->id();
        const QString square = stored();
        const int second = m_host->newDocument({200, 150});
        action("Polyline")->trigger();
        m_host->click({10, 10});
        m_host->click({20, 10});
        m_host->showDocument(first);
        m_host->click({190, 140});
        QVERIFY(stored().startsWith(square));
        m_host->showDocument(second);
        QCOMPARE(stored(), "10,10 20,10");
    }

    void dragIsKeptWhenTheToolIsChanged()
    {
        drawSquare();
        action("Arrow Tool")->trigger();
        m_host->press({50, 50});
        m_host->move({30, 30});
        (*m_host)->deactivateCurrentTool();
        QVERIFY(stored().startsWith("30,30 "));
        const int steps = m_host->steps()->count();
        action("Arrow Tool")->trigger();
        m_host->release({30, 30});
        QCOMPARE(m_host->steps()->count(), steps);
    }

    void shapeGoesToTheChosenTool()
    {
        auto* receiver = (*m_host)->createTool<Receiver>();
        auto* arrow = (*m_host)->createTool<ArrowTool>();
        drawSquare();
        arrow->activate();

        QAction* apply = arrow->toolActions().first().second;
        QCOMPARE(apply->menu()->actions().last()->text(), "Keep Path");
        apply->menu()->actions().last()->trigger();
        QCOMPARE(receiver->received.boundingRect(), QRectF(50, 50, 60, 60));

        for (const auto& [flags, widget] : arrow->toolWidgets()) {
            receiver->received = QPainterPath();
            auto* button = widget->findChild<QPushButton*>();
            auto* choice = widget->findChild<QComboBox*>();
            button->click();
            QVERIFY(receiver->received.isEmpty());
            choice->setCurrentText("Keep Path");
            button->click();
            QVERIFY(!receiver->received.isEmpty());
            // Both lists show the same choice.
            for (const auto& [place, other] : arrow->toolWidgets())
                QCOMPARE(other->findChild<QComboBox*>()->currentText(), "Keep Path");
            choice->setCurrentText("No Tool");
        }
    }
};

static const TestCase<ArrowToolTest> arrowToolTest("ArrowToolTest");
#include "ArrowToolTest.moc"
