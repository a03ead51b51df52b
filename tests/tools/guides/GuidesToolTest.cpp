#include "TestCase.h"

#include "DialogAnswers.h"
#include "PaintHost.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolHandler.h"
#include "tools/guides/GridOption.h"
#include "tools/guides/GuideDialog.h"
#include "tools/guides/GuidesTool.h"
#include "tools/paint/BrushTool.h"
#include "tools/select/SelectionTool.h"
#include "tools/transform/CropTool.h"
#include "tools/transform/RotateTransformTool.h"
#include "vector/GenericRectItem.h"

#include <QAction>

namespace {

/// A tool that remembers where it was told to press.
struct Probe : Tool, AbstractEventListener
{
    using Tool::Tool;
    QString toolName() const override { return "Probe"; }
    QPixmap toolIcon() const override { return QPixmap(); }
    QString uuid() const override { return "probe"; }
    QString category() const override { return "Tests"; }
    void setup(ToolHandler* handler) override
    {
        handler->registerTool(uuid(), this, false);
        handler->registerEventEndPoint(uuid(), this);
    }
    void mousePressEvent(PaintMouseEvent& event) override
    {
        pressed = event.pos();
        place = event.posF();
        overlayPlace = event.overlayPos();
    }

    QPointF pressed;
    QPointF place;
    QPointF overlayPlace;
};

} // namespace

class GuidesToolTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;
    Probe* m_probe = nullptr;

    GuidesTool* tool() { return (*m_host)->tool<GuidesTool>(); }
    QAction* action(const QString& text)
    {
        for (QAction* action : tool()->toolActions().actions())
            if (action->text() == text) return action;
        qFatal("no action %s", qPrintable(text));
    }
    void dragOutOfRuler(Qt::Orientation orientation, const QList<QPoint>& way)
    {
        ScrollCanvas* view = (*m_host)->viewport()->scrollArea();
        for (const QPoint& pos : way) emit view->addingGuide(pos, orientation);
        emit view->endAddingGuide(way.last());
    }
    /// Where the guides lie, such as "y 40, x 70".
    QString guides() { return guidesIn((*m_host)->viewport()->canvas()->visualisation()); }
    static QString guidesIn(VectorPaintTarget* target)
    {
        VectorLayer overlay;
        overlay.deserealize(target->vectorInput());
        QStringList places;
        for (GenericVectorItem* item : overlay.genericItems()) {
            const auto* guide = dynamic_cast<GuideItem*>(item);
            if (!guide) continue;
            const QPointF pos = guide->scenePos();
            places << (guide->isHorizontal() ? QString("y %1").arg(pos.y())
                                             : QString("x %1").arg(pos.x()));
        }
        return places.join(", ");
    }
    QPointF pressedAt(const QPointF& pos)
    {
        m_probe->activate();
        m_host->click(pos);
        return m_probe->pressed;
    }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>();
        m_probe = (*m_host)->createTool<Probe>();
    }
    void cleanup() { m_host.reset(); }

    void guidesComeFromTheRulersAndGoBack()
    {
        dragOutOfRuler(Qt::Horizontal, {{50, 3}, {60, 20}, {60, 40}});
        dragOutOfRuler(Qt::Vertical, {{3, 30}, {70, 30}});
        dragOutOfRuler(Qt::Vertical, {{3, 30}, {-8, 30}});
        QApplication::processEvents();
        QCOMPARE(guides(), "y 40, x 70");
        QCOMPARE((*m_host)->currentToolUuid(), BrushTool::UUID);

        action("Edit Guides")->trigger();
        // A hand never keeps to one direction, and small steps count.
        m_host->drag({{30, 42}, {28, 43}, {0, 44}, {-5, 45}});
        QApplication::processEvents();
        QCOMPARE(guides(), "y 45, x 70");
        m_host->drag({{30, 45}, {30, 20}, {30, -4}});
        QApplication::processEvents();
        QCOMPARE(guides(), "x 70");
        QVERIFY(m_host->steps()->count() == 0);
    }

    void guidesGoBackOnTheirRulerInAScrolledView_data()
    {
        QTest::addColumn<Qt::Orientation>("orientation");
        QTest::addColumn<bool>("atOnce");
        QTest::newRow("horizontal, at once") << Qt::Horizontal << true;
        QTest::newRow("horizontal, later") << Qt::Horizontal << false;
        QTest::newRow("vertical, at once") << Qt::Vertical << true;
        QTest::newRow("vertical, later") << Qt::Vertical << false;
    }
    void guidesGoBackOnTheirRulerInAScrolledView()
    {
        QFETCH(Qt::Orientation, orientation);
        QFETCH(bool, atOnce);
        m_host->newDocument({1000, 800});
        QWidget* widget = (*m_host)->viewport();
        widget->setFixedSize(400, 300);
        widget->show();
        QWindow* window = widget->windowHandle();
        (*m_host)->viewport()->scrollArea()->setVisibleRect({300, 200, 1, 1});
        const QPoint inside(200, 150);
        const QWidget* ruler = orientation == Qt::Horizontal
                                   ? static_cast<QWidget*>(tool()->horizontalRuler())
                                   : tool()->verticalRuler();
        const QPoint onRuler = ruler->mapTo(widget, ruler->rect().center());

        QTest::mousePress(window, Qt::LeftButton, {}, onRuler);
        QTest::mouseMove(window, inside);
        if (!atOnce) {
            QTest::mouseRelease(window, Qt::LeftButton, {}, inside);
            QApplication::processEvents();
            QVERIFY(!guides().isEmpty());
            action("Edit Guides")->trigger();
            QTest::mousePress(window, Qt::LeftButton, {}, inside);
        }
        QTest::mouseMove(window, (inside + onRuler) / 2);
        QTest::mouseMove(window, onRuler);
        QTest::mouseRelease(window, Qt::LeftButton, {}, onRuler);
        QApplication::processEvents();
        QCOMPARE(guides(), "");
    }

    void guidesAreTakenByTheirLinesAtAnyZoom_data()
    {
        QTest::addColumn<int>("zoom");
        QTest::addColumn<bool>("attracts");
        QTest::newRow("100 %") << 100 << true;
        QTest::newRow("1600 %") << 1600 << true;
        QTest::newRow("1600 %, free") << 1600 << false;
    }
    void guidesAreTakenByTheirLinesAtAnyZoom()
    {
        QFETCH(int, zoom);
        QFETCH(bool, attracts);
        dragOutOfRuler(Qt::Horizontal, {{50, 40}});
        action("Snap To")->menu()->actions().at(1)->setChecked(attracts);
        action("Edit Guides")->trigger();
        m_host->setZoom(zoom);
        // The line is drawn along the upper edge of its pixels.
        m_host->drag({{30, 39.5}, {30, 49.5}});
        QApplication::processEvents();
        QCOMPARE(guides(), "y 50");
        // Within a pixel on either side. It comes along by whole ones.
        for (const double beside : {-0.9, 0.9}) {
            action("Clear Guides")->trigger();
            dragOutOfRuler(Qt::Horizontal, {{50, 40}});
            m_host->drag({{30, 39.5 + beside}, {30, 49.8}});
            QApplication::processEvents();
            QVERIFY2(QStringList({"y 49", "y 50", "y 51"}).contains(guides()),
                     qPrintable(guides()));
        }
    }

    /// They mark the same things after the canvas has changed, in one step with it.
    void partsPaintedAnewMatchTheWhole_data()
    {
        QTest::addColumn<int>("zoom");
        for (const int zoom : {33, 41, 43, 67, 100, 133}) QTest::addRow("%d %%", zoom) << zoom;
    }
    /// Guides, grid and the outline of a selection: at many places they lie exactly between two
    /// pixels of the screen.
    void partsPaintedAnewMatchTheWhole()
    {
        QFETCH(int, zoom);
        m_host->newDocument({1200, 600});
        m_host->setZoom(zoom);
        for (int x = 100; x < 1200; x += 100) dragOutOfRuler(Qt::Vertical, {{x, 30}});
        for (int y = 100; y < 600; y += 100) dragOutOfRuler(Qt::Horizontal, {{30, y}});
        action("Show/Hide Grid")->trigger();
        QPainterPath ellipse;
        ellipse.addEllipse(200, 100, 700, 400);
        (*m_host)->tool<SelectionTool>()->changeSelection({ellipse, 1});
        QApplication::processEvents();

        InnerPaintCanvas* canvas = m_host->canvas();
        const auto painted = [&](const QRect& part) {
            QImage image(part.size(), QImage::Format_RGB32);
            canvas->render(&image, {}, part, QWidget::RenderFlags());
            return image;
        };
        const QImage whole = painted(canvas->rect());
        for (int y = 0; y < canvas->height(); y += 61) {
            for (int x = 0; x < canvas->width(); x += 37) {
                const QRect part = QRect(x, y, 130, 83) & canvas->rect();
                QCOMPARE(painted(part), whole.copy(part));
            }
        }
    }

    void guidesStayInThePicture()
    {
        dragOutOfRuler(Qt::Horizontal, {{50, 40}});
        dragOutOfRuler(Qt::Vertical, {{70, 30}});
        auto* crop = (*m_host)->tool<CropTool>();
        crop->activate();
        m_host->drag({{20, 10}, {119, 99}});
        crop->apply();
        QApplication::processEvents();
        QCOMPARE(guides(), "y 30, x 50");
        (*m_host)->tool<RotateTransformTool>()->rotateCanvas90Right();
        QApplication::processEvents();
        QCOMPARE(guides(), "x 59, y 50");
        QCOMPARE(m_host->steps()->count(), 2);
        m_host->steps()->undo();
        m_host->steps()->undo();
        QApplication::processEvents();
        QCOMPARE(guides(), "y 40, x 70");
        m_host->steps()->redo();
        QApplication::processEvents();
        QCOMPARE(guides(), "y 30, x 50");
    }

    void everyToolSnapsToGuides()
    {
        m_host->setZoom(400);
        pressedAt({20.25, 114});
        QCOMPARE(m_probe->place, QPointF(20.25, 114));
        QCOMPARE(m_probe->overlayPlace, QPointF(20.75, 114.5));
        dragOutOfRuler(Qt::Horizontal, {{50, 120}});
        m_host->setZoom(200);
        QCOMPARE(pressedAt({20, 116}), QPointF(20, 120));
        QCOMPARE(pressedAt({20, 114}), QPointF(20, 114));
        QCOMPARE(pressedAt({0, 116}), QPointF(0, 120));
        m_host->setZoom(50);
        QCOMPARE(pressedAt({20, 102}), QPointF(20, 120));

        action("Show/Hide Guides")->trigger();
        QCOMPARE(pressedAt({20, 116}), QPointF(20, 116));
        QCOMPARE(guides(), "");
        // Who makes one wants to see it.
        dragOutOfRuler(Qt::Vertical, {{70, 30}});
        QApplication::processEvents();
        QCOMPARE(guides(), "y 120, x 70");
        QVERIFY(action("Show/Hide Guides")->isChecked());
    }

    void everyToolSnapsToGridAndBoundaries()
    {
        action("Show/Hide Grid")->trigger();
        QCOMPARE(pressedAt({30, 36}), QPointF(33, 33));
        // Five pixels of the screen beside the drawn crossing, on either side.
        m_host->setZoom(1600);
        for (double beside : {-5 / 16.0, 5 / 16.0})
            QCOMPARE(pressedAt(QPointF(32.5, 32.5) + QPointF(beside, beside)), QPointF(33, 33));
        m_host->setZoom(100);
        action("Show/Hide Grid")->trigger();
        QCOMPARE(pressedAt({30, 36}), QPointF(30, 36));

        QCOMPARE(pressedAt({195, 30}), QPointF(195, 30));
        // The last pixel lies before the picture's edge, whatever attracts there.
        const auto atTheCorner = [&] {
            pressedAt({197, 147});
            return m_probe->place == QPointF(199, 149) &&
                   m_probe->overlayPlace == QPointF(200, 150);
        };
        action("Show/Hide Grid")->trigger();
        QVERIFY(atTheCorner());
        action("Show/Hide Grid")->trigger();
        dragOutOfRuler(Qt::Vertical, {{200, 30}});
        dragOutOfRuler(Qt::Horizontal, {{50, 150}});
        QVERIFY(atTheCorner());
        action("Clear Guides")->trigger();

        action("Snap To")->menu()->actions().last()->trigger();
        QVERIFY(atTheCorner());
        QCOMPARE(pressedAt({195, 4}), QPointF(199, 0));
        QCOMPARE(pressedAt({30, 36}), QPointF(30, 36));
    }

    void gridlinesOnEveryPixelLeaveStrokesOnTheClickedOne()
    {
        action("Show/Hide Grid")->trigger();
        tool()->findChild<GridOption*>()->setGeometry(32, 32);
        for (int zoom : {800, 1600}) {
            m_host->setZoom(zoom);
            for (double part : {0.1, 0.4, 0.6, 0.9}) {
                QCOMPARE(pressedAt(QPointF(19.5, 29.5) + QPointF(part, part)), QPointF(20, 30));
                QCOMPARE(m_probe->overlayPlace, QPointF(20, 30) + QPointF(part > 0.5, part > 0.5));
            }
        }
    }

    void eachDocumentKeepsItsOwn()
    {
        const int first = m_host->document()->id();
        dragOutOfRuler(Qt::Horizontal, {{50, 40}});
        dragOutOfRuler(Qt::Vertical, {{70, 40}});
        action("Show/Hide Grid")->trigger();

        const int second = m_host->newDocument({300, 300});
        QApplication::processEvents();
        QCOMPARE(guides(), "");
        QVERIFY(!action("Show/Hide Grid")->isChecked());
        dragOutOfRuler(Qt::Horizontal, {{50, 250}});
        action("Show/Hide Guides")->trigger();

        m_host->showDocument(first);
        QApplication::processEvents();
        QCOMPARE(guides(), "y 40, x 70");
        QVERIFY(action("Show/Hide Grid")->isChecked());
        QCOMPARE(pressedAt({70, 3}), QPointF(70, 0));

        m_host->showDocument(second);
        QCOMPARE(guides(), "");
        action("Show/Hide Guides")->trigger();
        QApplication::processEvents();
        QCOMPARE(guides(), "y 250");
        action("Clear Guides")->trigger();
        QCOMPARE(guides(), "");
    }

    void anOpenedDrawingBeginsWithoutGuides()
    {
        const QTemporaryDir folder;
        const QString file = folder.filePath("drawing.vrk");
        const int first = m_host->document()->id();
        QVERIFY((*m_host)->saveToFile(file));
        dragOutOfRuler(Qt::Horizontal, {{50, 40}});
        QVERIFY((*m_host)->loadFile(file));
        QApplication::processEvents();
        QCOMPARE(guides(), "");
        m_host->showDocument(first);
        QApplication::processEvents();
        QCOMPARE(guides(), "y 40");
    }

    /// Guides stay while another tool shows something above the document, and the other way round.
    void overlaysOfOtherToolsPassThrough()
    {
        VectorPaintTargetPrivate target;
        GuideItem guide({0, 40}, 100, Qt::Horizontal);
        VectorLayer other;
        other.addNewPath([] {
            QPainterPath path;
            path.addRect(1, 2, 30, 40);
            return path;
        }());
        other.addGenericItem(new GenericRectItem({5, 6, 7, 8}));
        target.vectorChain(other.serealize(), {0, 0, 10, 10});
        target.addGenericItem(&guide);

        QCOMPARE(target.vectorAffectedArea(), QList<QRect>({{0, 0, 10, 10}}));
        VectorLayer both;
        both.deserealize(target.vectorOutput());
        QVERIFY(target.vectorAffectedArea().isEmpty());
        QCOMPARE(both.currentShapePath().boundingRect(), QRectF(1, 2, 30, 40));
        QCOMPARE(both.genericItems().size(), 2);
        QCOMPARE(both.genericItems().last()->scenePos(), QPointF(0, 40));
        target.removeGenericItem(&guide);
        QCOMPARE(target.vectorOutput(), other.serealize());
    }

    void newGuideCountsInUnits()
    {
        GuideDialog dialog;
        dialog.setDpi(72);
        dialog.setMaxSpinBoxValues(600, 800);
        auto* position = dialog.findChild<QSpinBox*>();
        QCOMPARE(position->maximum(), 600);
        dialog.findChild<QAbstractButton*>("vRadioButton")->click();
        QCOMPARE(position->maximum(), 800);
        dialog.findChild<QComboBox*>()->setCurrentText("Inches");
        position->setValue(2);
        QCOMPARE(dialog.positionInPixels(), 144);
        QCOMPARE(position->maximum(), 11);
        // Also where "Cancel" stands first, as in the program's own style.
        dialog.setStyleSheet("* { button-layout: 3 }");
        dialog.show();
        QTest::keyClick(position, Qt::Key_Return);
        QCOMPARE(dialog.result(), int(QDialog::Accepted));
    }

    void aCancelledGuideLeavesTheToolInUse()
    {
        m_probe->activate();
        const DialogAnswers answers({[](QWidget* dialog) { dialog->close(); }});
        tool()->showDialogNewGuide();
        QVERIFY(answers.isDone());
        QCOMPARE(guides(), "");
        QVERIFY(!action("Edit Guides")->isChecked());
    }

    void gridKeepsToTheRulersUnits()
    {
        action("Show/Hide Grid")->trigger();
        tool()->setDPI(72);
        auto* settings = tool()->findChild<GridOption*>();
        settings->setGeometry(10, 3);
        for (QComboBox* box : settings->widget()->findChildren<QComboBox*>())
            box->setCurrentText("Millimeters");
        QApplication::processEvents();
        VectorLayer overlay;
        overlay.deserealize((*m_host)->viewport()->canvas()->visualisation()->vectorInput());
        QCOMPARE(overlay.genericItems().size(), 1);
        const auto* grid = dynamic_cast<GridItem*>(overlay.genericItems().first());
        QCOMPARE(grid->lines(Qt::Vertical),
                 QList<int>({9,   19,  28,  38,  47,  57,  66,  76,  85,  94, 104,
                             113, 123, 132, 142, 151, 161, 170, 180, 189, 198}));
    }

    void cancelTakesSettingsBack()
    {
        action("Rulers/Grid/Guides Settings...")->trigger();
        QDialog* dialog = nullptr;
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (widget->isVisible() && !dialog) dialog = qobject_cast<QDialog*>(widget);
        QVERIFY(dialog);
        auto* subdivisions = option<QSpinBox>(dialog, "Subdivisions");
        QCOMPARE(subdivisions->value(), 3);
        const auto snapsTo = [this] {
            action("Show/Hide Grid")->trigger();
            const QPointF pos = pressedAt({34, 34});
            action("Show/Hide Grid")->trigger();
            return pos;
        };
        QCOMPARE(snapsTo(), QPointF(33, 33));
        subdivisions->setValue(1);
        QCOMPARE(snapsTo(), QPointF(34, 34));
        dialog->reject();
        QCOMPARE(snapsTo(), QPointF(33, 33));
    }
};

static const TestCase<GuidesToolTest> guidesToolTest("GuidesToolTest");
#include "GuidesToolTest.moc"
