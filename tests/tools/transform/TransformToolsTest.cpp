#include "TestCase.h"

#include "PaintHost.h"
#include "SampleDocument.h"
#include "canvas/VisibleSizeLayer.h"
#include "documents/LayerGroup.h"
#include "documents/NormalLayer.h"
#include "documents/StepPixels.h"
#include "hv_utils/AutoCrop.h"
#include "options/ComboBoxOption.h"
#include "tools/guides/GuidesTool.h"
#include "tools/paint/BrushTool.h"
#include "tools/paint/ShadingTool.h"
#include "tools/select/FreeSelector.h"
#include "tools/select/SelectionTool.h"
#include "tools/transform/DistortionTransformTool.h"
#include "tools/transform/FlipTransformTool.h"
#include "tools/transform/MoveTransformTool.h"
#include "tools/transform/RotateTransformTool.h"
#include "tools/transform/ScaleTransformTool.h"
#include "tools/transform/TransformToolGroup.h"
#include "vector/TransformItem.h"
#include "vector/VectorLayer.h"

#include <QClipboard>
#include <QToolButton>

static constexpr QRgb RED = 0xffff0000, BLUE = 0xff0000ff;

/// A red square of 40 pixels at (60, 50) on the only layer of a document of 200 x 150.
class TransformToolsTest : public QObject
{
    Q_OBJECT

private:
    std::unique_ptr<PaintHost> m_host;

    TransformToolGroup* group() { return (*m_host)->tool<TransformToolGroup>(); }
    QUndoStack* steps() { return m_host->steps(); }
    QRgb shown(int x, int y) { return m_host->canvas()->input().pixel(x, y); }
    void fill(const QRect& rect, QRgb color)
    {
        m_host->document()->update(filled(rect.size(), color), rect);
    }
    /// Where the selected layer has visible pixels.
    QRect content() { return content(m_host->document()->selectedLayer().index()); }
    QRect content(int index)
    {
        const NormalLayer* layer = m_host->document()->item(index)->toLayer();
        const QImage image = layer->realLayerData();
        QRect found;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x)
                if (qAlpha(image.pixel(x, y)) > 127) found |= QRect(x, y, 1, 1);
        return found.translated(layer->realLayerRect().topLeft());
    }
    /// The frame on the canvas.
    QRectF frame()
    {
        VectorLayer overlay;
        overlay.deserealize(m_host->canvas()->visualisation()->vectorInput());
        for (GenericVectorItem* item : overlay.genericItems())
            if (auto* frame = dynamic_cast<TransformItem*>(item);
                frame && frame->itemType() == TransformItem::Polygon)
                return frame->polygon().boundingRect();
        return {};
    }
    void choose(const QString& mode)
    {
        auto* modes = option<QComboBox>(group()->toolSettings(), "Mode");
        modes->setCurrentText(mode);
        emit modes->activated(modes->currentIndex());
    }

    /// One of the settings bar.
    void pressButton(const QString& name)
    {
        for (const auto& [flags, widget] : group()->toolWidgets())
            if (widget->accessibleName() == name) return static_cast<QToolButton*>(widget)->click();
        QFAIL(qPrintable(name));
    }

private slots:
    void init()
    {
        m_host = std::make_unique<PaintHost>();
        UndoStack::instance()->clearLayer(m_host->document()->id(), 0);
        fill({60, 50, 40, 40}, RED);
        steps()->clear();
    }
    void cleanup() { m_host.reset(); }

    /// Undo brings a selection back or takes it away, and with it what is transformed.
    void noPreviewStaysWhenUndoChangesTheSelection_data()
    {
        QTest::addColumn<bool>("isSelected");
        QTest::newRow("layer") << false;
        QTest::newRow("selection") << true;
    }
    void noPreviewStaysWhenUndoChangesTheSelection()
    {
        QFETCH(bool, isSelected);
        auto* selection = (*m_host)->tool<SelectionTool>();
        QPainterPath part;
        part.addRect(60, 50, 40, 30);
        selection->receviePath(part, nullptr);
        if (!isSelected) selection->removeSelection();
        group()->activate();
        m_host->drag({{70, 62}, {110, 62}});
        QCOMPARE(shown(115, 62), RED);
        steps()->undo();
        QCOMPARE(selection->currentSelection().isValid(), !isSelected);
        QCOMPARE(m_host->canvas()->input(),
                 m_host->document()->merge(m_host->document()->rect(), true));
    }

    void dragsOfTheFrame_data()
    {
        QTest::addColumn<QList<QPointF>>("way");
        QTest::addColumn<QRect>("expected");
        const auto row = [](const char* name, const QList<QPointF>& way, const QRect& expected) {
            QTest::newRow(name) << way << expected;
        };
        row("right edge", {{99.5, 75}, {110, 80}, {119.5, 82}}, {60, 50, 60, 40});
        row("top left corner", {{59.5, 49.5}, {49.5, 39.5}}, {50, 40, 50, 50});
        row("bottom edge past the top", {{75, 89.5}, {75, 29.5}}, {60, 30, 40, 20});
        row("inside", {{70, 62}, {60, 60}, {100, 82}}, {90, 70, 40, 40});
        row("inside, by parts of pixels", {{70, 62}, {80.4, 70.3}}, {70, 58, 40, 40});
        row("out of the document and back", {{70, 62}, {-90, 62}, {60, 62}}, {50, 50, 40, 40});
    }
    void dragsOfTheFrame()
    {
        QFETCH(QList<QPointF>, way);
        QFETCH(QRect, expected);
        group()->activate();
        QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        m_host->drag(way);
        QCOMPARE(frame(), QRectF(expected));
        QCOMPARE(steps()->count(), 0);
        QCOMPARE(shown(expected.left(), expected.top()), RED);
        m_host->key(Qt::Key_Return);
        QCOMPARE(content(), expected);
        QCOMPARE(steps()->count(), 1);
        QCOMPARE(steps()->undoText(), "Transforming");
        QCOMPARE((*m_host)->currentToolUuid(), BrushTool::UUID);
        QCOMPARE(frame(), QRectF());
        steps()->undo();
        QCOMPARE(content(), QRect(60, 50, 40, 40));
        QCOMPARE(shown(75, 75), RED);
    }

    /// And not the places that they have left.
    void theFrameSurroundsVisiblePixels()
    {
        auto* selection = (*m_host)->tool<SelectionTool>();
        selection->changeSelection({SampleDocument::rectangle({60, 50, 40, 40}), 1});
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{70, 60}, {90, 60}, {130, 60}});
        (*m_host)->finishEdits();
        selection->removeSelection();
        QCOMPARE(frame(), QRectF(120, 50, 40, 40));
        m_host->drag({{130, 60}, {120, 60}, {110, 60}});
        QCOMPARE(frame(), QRectF(100, 50, 40, 40));
        group()->activate();
        QCOMPARE(frame(), QRectF(100, 50, 40, 40));
        m_host->drag({{139.5, 75}, {159.5, 75}});
        m_host->key(Qt::Key_Return);
        QCOMPARE(content(), QRect(100, 50, 60, 40));
    }

    /// There are pixels on the canvas only.
    void selectionsPastTheEdgeTurnInPlace()
    {
        fill({180, 50, 5, 40}, BLUE);
        auto* selection = (*m_host)->tool<SelectionTool>();
        selection->changeSelection({SampleDocument::rectangle({180, 50, 60, 40}), 1});
        group()->activate();
        QCOMPARE(frame(), QRectF(180, 50, 20, 40));
        pressButton("Flip Vertical");
        m_host->key(Qt::Key_Return);
        QCOMPARE(content(), QRect(60, 50, 140, 40));
        QCOMPARE(shown(194, 70), 0u);
        QCOMPARE(shown(195, 70), BLUE);
        QCOMPARE(selection->currentSelection().boundingRect(false), QRectF(180, 50, 20, 40));
    }

    void handlesAreAsWideAtEveryZoom()
    {
        fill({40, 20, 120, 110}, RED);
        group()->activate();
        auto* tool = group()->findChild<ScaleTransformTool*>();
        QCOMPARE(tool->nearestItem({60, 40}), ScaleTransformTool::Inside);
        m_host->newDocument({4000, 3000});
        fill({0, 0, 4000, 3000}, RED);
        group()->activate();
        for (int zoom : {10, 25, 100, 800}) {
            m_host->setZoom(zoom);
            const double pixel = 100.0 / zoom;
            QCOMPARE(tool->nearestItem({2000, 3000 - 8 * pixel}), ScaleTransformTool::Bottom);
            QCOMPARE(tool->nearestItem({-8 * pixel, 8 * pixel}), ScaleTransformTool::TopLeft);
            QCOMPARE(tool->nearestItem({2000 + 8 * pixel, 1500}), ScaleTransformTool::Centre);
            QCOMPARE(tool->nearestItem({2000, -11 * pixel}), ScaleTransformTool::Outside);
            QCOMPARE(tool->nearestItem({2000, 25 * pixel}), ScaleTransformTool::Outside);
            QCOMPARE(tool->nearestItem({2000, 65 * pixel}), ScaleTransformTool::Inside);
        }
    }

    /// Scaled, then distorted: one step, and Escape takes back one after the other.
    void toolsOfTheGroupGoOnFromEachOther()
    {
        group()->activate();
        m_host->drag({{99.5, 75}, {119.5, 75}});
        choose("Distort");
        QCOMPARE(frame(), QRectF(60, 50, 60, 40));
        m_host->drag({{119.5, 49.5}, {129.5, 49.5}, {139.5, 51.5}});
        QCOMPARE(frame(), QRectF(60, 52, 80, 38));
        m_host->key(Qt::Key_Escape);
        QCOMPARE(frame(), QRectF(60, 50, 60, 40));
        m_host->key(Qt::Key_Escape);
        QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        QCOMPARE(shown(110, 75), 0u);
        QCOMPARE(shown(80, 75), RED);

        m_host->drag({{99.5, 89.5}, {109.5, 89.5}, {119.5, 89.5}});
        choose("Perspective");
        m_host->drag({{59.5, 49.5}, {49.5, 39.5}});
        m_host->key(Qt::Key_Return);
        QCOMPARE(steps()->count(), 1);
        QVERIFY(content().contains(QRect(60, 60, 20, 20)));
        // The tool before this one is back, and begins anew.
        QCOMPARE(option<QComboBox>(group()->toolSettings(), "Mode")->currentText(), "Distort");
        QCOMPARE((*m_host)->currentToolUuid(), TransformToolGroup::UUID);
        m_host->key(Qt::Key_Return);
        QCOMPARE((*m_host)->currentToolUuid(), BrushTool::UUID);
        QCOMPARE(steps()->count(), 1);
    }

    void edgesAreDraggedOntoWhatAttracts_data()
    {
        QTest::addColumn<int>("zoom");
        QTest::addColumn<double>("to");
        QTest::addColumn<double>("edge");
        for (int zoom : {100, 800}) {
            QTest::addRow("a guide, %d %%", zoom) << zoom << 119.0 << 120.0;
            QTest::addRow("the picture's edge, %d %%", zoom) << zoom << 198.9 << 200.0;
        }
    }
    void edgesAreDraggedOntoWhatAttracts()
    {
        QFETCH(int, zoom);
        QFETCH(double, to);
        auto* guides = (*m_host)->tool<GuidesTool>();
        guides->processAddingGuide({120, 0}, Qt::Vertical);
        guides->endCreatingGuide({120, 0});
        m_host->snapToBoundaries();
        group()->activate();
        m_host->setZoom(zoom);
        m_host->drag({{99.5, 75}, {110, 75}, {to, 75}});
        QTEST(frame().right(), "edge");
    }

    void theLastPixelMovesToThePicturesEdge()
    {
        m_host->snapToBoundaries();
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{99, 89}, {150, 120}, {197, 148}});
        QCOMPARE(frame(), QRectF(160, 110, 40, 40));
    }

    void sizesAreTyped()
    {
        group()->activate();
        auto* width = option<QSpinBox>(group()->toolSettings(), "Width in percent");
        QVERIFY(width->isEnabled());
        width->setValue(50);
        QCOMPARE(frame(), QRectF(70, 60, 20, 20));
        QCOMPARE(shown(65, 75), 0u);
        m_host->drag({{75, 65}, {85, 65}});
        width->setValue(100);
        QCOMPARE(frame(), QRectF(70, 50, 40, 40));
        m_host->drag({{77, 65}, {67, 65}});
        QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        m_host->key(Qt::Key_Return);
        QCOMPARE(steps()->count(), 0);
        QCOMPARE(shown(62, 75), RED);
        QVERIFY(!width->isEnabled());
    }

    void sizesFollowTheFrame()
    {
        group()->activate();
        auto* width = option<QSpinBox>(group()->toolSettings(), "Width in percent");
        auto* height = option<QSpinBox>(group()->toolSettings(), "Height in percent");
        m_host->drag({{99.5, 75}, {119.5, 75}});
        QCOMPARE(width->value(), 150);
        QCOMPARE(height->value(), 100);
        m_host->key(Qt::Key_Escape);
        QCOMPARE(width->value(), 100);
        m_host->drag({{99.5, 89.5}, {79.5, 79.5}});
        QCOMPARE(QSize(width->value(), height->value()), QSize(50, 75));
        option<QCheckBox>(group()->toolSettings(), "Keep ratio")->click();
        width->setValue(100);
        height->setValue(100);
        QCOMPARE(frame().size(), QSizeF(40, 40));
    }

    /// No picture follows a corner past the opposite one; the corner waits where it can.
    void cornersStayOnTheirSide()
    {
        group()->activate();
        choose("Perspective");
        m_host->drag({{59.5, 49.5}, {69.5, 59.5}, {119.5, 109.5}});
        QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        m_host->drag({{69.5, 59.5}, {64.5, 54.5}, {59.5, 49.5}});
        m_host->key(Qt::Key_Return);
        QCOMPARE(steps()->count(), 0);
    }

    /// No picture could hold all of it.
    void whatIsScaledTooLargeStaysInSight()
    {
        m_host->newDocument({400, 300});
        fill({0, 0, 400, 300}, RED);
        (*m_host)->tool<SelectionTool>()->changeSelection(
            {SampleDocument::rectangle({20, 20, 360, 260}), 1});
        group()->activate();
        option<QSpinBox>(group()->toolSettings(), "Width in percent")->setValue(10000);
        m_host->key(Qt::Key_Return);
        QCOMPARE(m_host->document()->layer(0).toImage(), filled({400, 300}, QColor::fromRgba(RED)));
    }

    /// Then the horizon lies between the square and the document's corner.
    void strongPerspectivesAreApplied_data()
    {
        QTest::addColumn<bool>("hasClearGround");
        QTest::newRow("the square alone") << false;
        QTest::newRow("with clear ground") << true;
    }
    void strongPerspectivesAreApplied()
    {
        QFETCH(bool, hasClearGround);
        if (hasClearGround) {
            m_host->document()->update(filled({200, 150}, Qt::transparent), {0, 0, 200, 150});
            fill({60, 50, 40, 40}, RED);
            steps()->clear();
        }
        group()->activate();
        choose("Perspective");
        m_host->drag({{99.5, 89.5}, {94.5, 84.5}, {84.5, 74.5}});
        QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        m_host->key(Qt::Key_Return);
        QCOMPARE(steps()->count(), 1);
        QCOMPARE(content(), QRect(60, 50, 40, 40));
        QCOMPARE(shown(92, 80), 0u);
    }

    void buttonsTurnAndMirrorWithTheRest()
    {
        fill({60, 50, 40, 10}, BLUE);
        steps()->clear();
        group()->activate();
        m_host->drag({{99.5, 75}, {119.5, 75}});
        pressButton("Flip Horizontal");
        QCOMPARE(shown(110, 85), BLUE);
        pressButton("Flip Vertical");
        pressButton("Turn by 180");
        QCOMPARE(shown(110, 55), BLUE);
        QCOMPARE(frame(), QRectF(60, 50, 60, 40));
        m_host->key(Qt::Key_Return);
        QCOMPARE(steps()->count(), 1);
        QCOMPARE(content(), QRect(60, 50, 60, 40));
    }

    void movesByWholePixels()
    {
        m_host->setZoom(300);
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{70, 60}, {70.3, 60}, {85.3, 54.1}});
        (*m_host)->tool<TransformToolGroup>()->activate();
        QCOMPARE(content(), QRect(75, 44, 40, 40));
        QCOMPARE(steps()->count(), 1);
    }

    /// And a second press does not begin where the first drag ended.
    void shiftKeepsToARow()
    {
        (*m_host)->tool<MoveTransformTool>()->activate();
        QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, Qt::ShiftModifier);
        QApplication::sendEvent(m_host->canvas(), &shift);
        m_host->drag({{70, 60}, {80, 62}, {100, 65}}, Qt::ShiftModifier);
        QCOMPARE(frame(), QRectF(90, 50, 40, 40));
        m_host->drag({{110, 60}, {112, 70}, {115, 80}}, Qt::ShiftModifier);
        QCOMPARE(frame(), QRectF(90, 70, 40, 40));
    }

    /// Sixty turns by one degree are one by sixty.
    void manyTurnsCostAsMuchAsOne()
    {
        const auto turned = [this](int count) {
            group()->activate();
            QLineF arm(QPointF(80, 70), QPointF(140, 70));
            m_host->press(arm.p2() - QPointF(0.5, 0.5));
            for (int i = 1; i <= count; ++i) {
                arm.setAngle(-60.0 * i / count);
                m_host->move(arm.p2() - QPointF(0.5, 0.5));
            }
            m_host->release(arm.p2() - QPointF(0.5, 0.5));
            m_host->key(Qt::Key_Return);
            const QImage image = m_host->document()->selectedLayer().toImage().copy();
            steps()->undo();
            return image;
        };
        for (int i = 0; i < 20; ++i) fill({60 + 2 * i, 50, 1, 40}, BLUE);
        steps()->clear();
        const QImage once = turned(1), often = turned(60);
        QVERIFY(once != m_host->document()->selectedLayer().toImage());
        int largest = 0;
        for (int y = 0; y < once.height(); ++y)
            for (int x = 0; x < once.width(); ++x)
                largest =
                    std::max(largest, std::abs(qRed(once.pixel(x, y)) - qRed(often.pixel(x, y))));
        QVERIFY2(largest <= 2, qPrintable(QString::number(largest)));
    }

    void edgesKeepTheirColour()
    {
        constexpr QRgb GREY = 0xff8090a0;
        fill({60, 50, 40, 40}, GREY);
        group()->activate();
        m_host->drag({{140, 70}, {135, 90}});
        m_host->key(Qt::Key_Return);
        const QImage layer =
            m_host->document()->selectedLayer().toImage().convertToFormat(QImage::Format_ARGB32);
        int largest = 0;
        for (int y = 0; y < layer.height(); ++y)
            for (int x = 0; x < layer.width(); ++x)
                if (const QRgb pixel = layer.pixel(x, y); qAlpha(pixel) > 127)
                    largest = std::max(largest, std::abs(qRed(pixel) - qRed(GREY)));
        QVERIFY2(largest <= 2, qPrintable(QString::number(largest)));
    }

    void canvasesTurnAndMirror_data()
    {
        QTest::addColumn<QPoint>("corner");
        QTest::addColumn<QSize>("size");
        QTest::newRow("Rotate 90 Right") << QPoint(149, 0) << QSize(150, 200);
        QTest::newRow("Rotate 90 Left") << QPoint(0, 199) << QSize(150, 200);
        QTest::newRow("Rotate 180") << QPoint(199, 149) << QSize(200, 150);
        QTest::newRow("Flip Horizontal") << QPoint(0, 149) << QSize(200, 150);
        QTest::newRow("Flip Vertical") << QPoint(199, 0) << QSize(200, 150);
    }
    void canvasesTurnAndMirror()
    {
        QFETCH(QPoint, corner);
        fill({0, 0, 1, 1}, BLUE);
        steps()->clear();
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->trigger(QTest::currentDataTag());
        QTEST(m_host->document()->size(), "size");
        QCOMPARE(shown(corner.x(), corner.y()), BLUE);
        QCOMPARE(steps()->count(), 1);
        QCOMPARE((*m_host)->currentToolUuid(), MoveTransformTool::UUID);
        steps()->undo();
        QCOMPARE(shown(0, 0), BLUE);
    }

    void tipsOfFlipsSayWhatChangesPlaces()
    {
        fill({0, 0, 1, 1}, BLUE);
        for (const auto& [flags, action] : (*m_host)->tool<FlipTransformTool>()->toolActions()) {
            const bool isTop = action->toolTip().contains("top and bottom change places");
            QVERIFY(isTop || action->toolTip().contains("left and right change places"));
            action->trigger();
            QCOMPARE(isTop ? shown(0, 149) : shown(199, 0), BLUE);
            steps()->undo();
        }
    }

    /// Whatever interrupts a transform, it is landed, and undone alone.
    void transformsLand_data()
    {
        QTest::addColumn<QString>("next");
        QTest::addColumn<bool>("selected");
        for (const char* next :
             {"layer", "group", "remove", "Select All", "Remove Selection", "save", "document",
              "tool", "Rotate 180", "Lock/Unlock Selected Layers", "Hide/Show Selected Layers",
              "Rasterize Selected Layers"})
            for (const bool selected : {false, true})
                QTest::addRow("%s, %s", next, selected ? "selection" : "layer") << next << selected;
    }
    void transformsLand()
    {
        QFETCH(QString, next);
        QFETCH(bool, selected);
        m_host->document()->item(0)->setName("first");
        (*m_host)->createNewLayer();
        m_host->document()->setChecked({0});
        auto* selection = (*m_host)->tool<SelectionTool>();
        QPainterPath path;
        path.addRect(60, 50, 40, 40);
        if (selected) selection->changeSelection({path, 1});
        const int before = steps()->count();

        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{70, 60}, {90, 60}});
        QCOMPARE(shown(65, 70), 0u);
        QCOMPARE(shown(115, 70), RED);
        const int document = m_host->document()->id();
        if (next == "layer") {
            m_host->document()->setChecked({1});
        } else if (next == "group") {
            UndoStack::instance()->groupLayers(document, {0, 1});
        } else if (next == "remove") {
            UndoStack::instance()->removeLayer(m_host->document()->layer(0));
        } else if (next == "save") {
            (*m_host)->finishEdits();
            QCOMPARE((*m_host)->currentToolUuid(), MoveTransformTool::UUID);
        } else if (next == "document") {
            m_host->newDocument({50, 50});
            m_host->showDocument(document);
        } else if (next == "tool") {
            group()->activate();
        } else {
            m_host->trigger(next);
        }
        while (steps()->index() > before + 1) steps()->undo();
        QCOMPARE(steps()->text(before), "Transforming");
        QCOMPARE(content(0), QRect(80, 50, 40, 40));
        QCOMPARE(shown(115, 70), RED);
        QCOMPARE(shown(65, 70), 0u);
        steps()->undo();
        QCOMPARE(content(0), QRect(60, 50, 40, 40));
        QCOMPARE(shown(65, 70), RED);
        QCOMPARE(shown(115, 70), 0u);
    }

    /// The move tool goes on with each layer that is chosen, the other one is done with its own.
    void anotherLayerIsTaken()
    {
        (*m_host)->createNewLayer();
        fill({10, 10, 20, 20}, BLUE);
        const auto choose = [this](int index) { m_host->document()->setChecked({index}); };
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{15, 15}, {25, 15}});
        choose(0);
        QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        m_host->drag({{70, 60}, {90, 60}});
        choose(1);
        QCOMPARE(content(0), QRect(80, 50, 40, 40));
        QCOMPARE(content(1), QRect(20, 10, 20, 20));
        m_host->drag({{25, 15}, {15, 15}});
        // It stays in the air while others are only added.
        m_host->document()->setChecked({0, 1});
        QCOMPARE(content(1), QRect(20, 10, 20, 20));
        UndoStack::instance()->landEdits();
        QCOMPARE(content(1), QRect(10, 10, 20, 20));

        // A text goes as a whole, of a layer only what is selected.
        Text text;
        text.setText("Text");
        UndoStack::instance()->clearLayer(m_host->document()->id(), 1);
        UndoStack::instance()->setText(m_host->document()->id(), 1, text);
        QPainterPath part;
        part.addRect(80, 50, 20, 20);
        (*m_host)->tool<SelectionTool>()->changeSelection({part, 1});
        QVERIFY(frame() != QRectF(80, 50, 20, 20));
        choose(0);
        QCOMPARE(frame(), QRectF(80, 50, 20, 20));

        group()->activate();
        choose(1);
        QCOMPARE((*m_host)->currentToolUuid(), MoveTransformTool::UUID);
        QVERIFY(frame() != QRectF(80, 50, 20, 20));
    }

    /// Undo drops what is pending; another's new step leaves it as it is.
    void stepsBetweenDrags()
    {
        fill({60, 50, 10, 10}, BLUE);
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{70, 60}, {90, 60}});
        UndoStack::instance()->changeLayerOpacity(m_host->document()->layer(0), 0.5);
        QCOMPARE(qAlpha(shown(115, 70)) / 2, 63);
        QCOMPARE(frame().left(), 80);
        steps()->undo();
        QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        QCOMPARE(shown(115, 70), 0u);
        steps()->undo();
        // Not the stroke that was just undone.
        m_host->drag({{70, 60}, {90, 60}});
        QCOMPARE(shown(85, 55), RED);
        steps()->redo();
        QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        QCOMPARE(steps()->count(), 2);
        QCOMPARE(shown(65, 55), BLUE);
    }

    /// As the user's keys do it: what is pending counts as the latest step.
    void undoTakesBackWhatIsPendingOnly_data()
    {
        QTest::addColumn<bool>("inGroup");
        QTest::newRow("move") << false;
        QTest::newRow("transform") << true;
    }
    void undoTakesBackWhatIsPendingOnly()
    {
        QFETCH(bool, inGroup);
        Tool* tool = inGroup ? static_cast<Tool*>(group()) : (*m_host)->tool<MoveTransformTool>();
        tool->activate();
        m_host->drag({{70, 60}, {90, 60}});
        (*m_host)->finishEdits();
        m_host->drag({{90, 60}, {90, 80}});
        (*m_host)->undo();
        QCOMPARE(frame(), QRectF(80, 50, 40, 40));
        QCOMPARE(content(), QRect(80, 50, 40, 40));
        (*m_host)->redo();
        QCOMPARE(frame(), QRectF(80, 70, 40, 40));
        QCOMPARE(content(), QRect(80, 70, 40, 40));
        (*m_host)->undo();
        (*m_host)->undo();
        QCOMPARE(content(), QRect(60, 50, 40, 40));
        QCOMPARE((*m_host)->currentToolUuid(), tool->uuid());
    }

    void undoTakesThePreviewOfASelectionBack()
    {
        for (int zoom : {100, 50}) {
            m_host->setZoom(zoom);
            QPainterPath path;
            path.addRect(60, 50, 40, 40);
            (*m_host)->tool<SelectionTool>()->changeSelection({path, 1});
            (*m_host)->tool<MoveTransformTool>()->activate();
            m_host->drag({{70, 60}, {90, 60}, {130, 60}});
            steps()->undo();
            QApplication::processEvents();
            QCOMPARE(shown(65, 70), RED);
            QCOMPARE(shown(150, 70), 0u);
            QVERIFY(m_host->canvas()->visibleSizeLayer()->image().isNull());
            QCOMPARE(frame(), QRectF(60, 50, 40, 40));
        }
    }

    /// What lies outside comes back whole.
    void nothingIsLostOutsideTheDocument()
    {
        auto* move = (*m_host)->tool<MoveTransformTool>();
        for (int x : {170, -170}) {
            move->activate();
            m_host->drag({{80, 60}, {80.0 + x, 60}});
            m_host->key(Qt::Key_Return);
        }
        QCOMPARE(content(), QRect(60, 50, 40, 40));
        // So far out that nothing could be painted on the layer any more.
        move->activate();
        m_host->drag({{80, 60}, {40080, 60}});
        m_host->key(Qt::Key_Return);
        QCOMPARE(content(), QRect(60, 50, 40, 40));
    }

    /// However often a photo is moved, the history holds no copy of it.
    void movesCostNoMemory()
    {
        const QList<QImage> before = StepPixels::inMemory();
        (*m_host)->tool<MoveTransformTool>()->activate();
        for (int i = 0; i < 3; ++i) {
            m_host->drag({{80, 60}, {90, 60}});
            (*m_host)->finishEdits();
        }
        QCOMPARE(StepPixels::inMemory(), before);
        steps()->undo();
        steps()->undo();
        QCOMPARE(content(), QRect(70, 50, 40, 40));
        steps()->redo();
        QCOMPARE(content(), QRect(80, 50, 40, 40));
    }

    void textsGroupsAndShapesMove()
    {
        UndoStack* undo = UndoStack::instance();
        const int id = m_host->document()->id();
        (*m_host)->createNewLayer();
        undo->drawLayer(m_host->document()->layer(1), QImage(), {0, 0, 1, 1});
        Text text;
        text.setText("Text");
        text.setColor(Qt::blue);
        text.setPosition({20, 20});
        undo->setText(id, 1, text);
        const QRect written = content(1);
        const auto move = [this] {
            (*m_host)->tool<MoveTransformTool>()->activate();
            const int count = steps()->count();
            m_host->drag({{30, 30}, {50, 40}});
            // Nothing is rasterized before it has to be.
            QCOMPARE(steps()->count(), count);
            const QImage seen = m_host->canvas()->input().copy();
            m_host->key(Qt::Key_Return);
            QCOMPARE(steps()->count(), count + 1);
            QCOMPARE(m_host->canvas()->input(), seen);
        };
        m_host->document()->setChecked({1});
        move();
        QCOMPARE(content(1), written.translated(20, 10));
        QVERIFY(m_host->document()->layer(1).isTextLayer());
        QCOMPARE(m_host->document()->layer(1).text().rect().topLeft(), QPoint(40, 30));
        steps()->undo();
        QVERIFY(m_host->document()->layer(1).isTextLayer());
        QCOMPARE(content(1), written);
        // Whatever is selected: there are no pixels to lift.
        QPainterPath part;
        part.addRect(60, 50, 40, 30);
        (*m_host)->tool<SelectionTool>()->changeSelection({part, 1});
        move();
        QCOMPARE(m_host->document()->layer(1).text().rect().topLeft(), QPoint(40, 30));
        (*m_host)->tool<SelectionTool>()->removeSelection();

        undo->groupLayers(id, {0, 1});
        move();
        QCOMPARE(shown(115, 95), RED);
        QCOMPARE(shown(61, 51) == RED, false);
        undo->ungroupLayer(id, 0);
        QCOMPARE(content(0), QRect(80, 60, 40, 40));
        QVERIFY2(m_host->document()->layer(1).isTextLayer(), "a group keeps its layers");
        steps()->undo();
        steps()->undo();
        QCOMPARE(m_host->document()->layer(0).groupItemsCount(), 2);

        (*m_host)->createNewLayer();
        VectorLayer overlay;
        QPainterPath path({20, 20});
        path.lineTo(60, 50);
        overlay.addNewPath(path);
        undo->drawLayerVector(m_host->document()->layer(1), overlay.serealize(),
                              m_host->document()->rect());
        m_host->document()->setChecked({1});
        move();
        QCOMPARE(m_host->document()->layer(1).vectorLayer()->currentShapePath().boundingRect(),
                 QRectF(40, 30, 40, 30));
    }

    /// What lies under another layer is not lost.
    void groupsKeepTheirLayersWhenScaled()
    {
        (*m_host)->createNewLayer();
        UndoStack* undo = UndoStack::instance();
        undo->drawLayer(m_host->document()->layer(1), filled({40, 40}, BLUE), {60, 50, 40, 40});
        undo->groupLayers(m_host->document()->id(), {0, 1});
        group()->activate();
        m_host->drag({{99.5, 75}, {119.5, 75}});
        m_host->key(Qt::Key_Return);
        undo->ungroupLayer(m_host->document()->id(), 0);
        QCOMPARE(content(0), QRect(60, 50, 60, 40));
        QCOMPARE(m_host->document()->layer(0).toImage().pixel(110, 70), RED);
        QCOMPARE(content(1), QRect(60, 50, 60, 40));
    }

    void hiddenAndLockedLayersStay()
    {
        for (const bool locked : {true, false}) {
            LayerAdapter layer = m_host->document()->layer(0);
            locked ? layer.item()->setLocked(true) : layer.setVisible(false);
            (*m_host)->tool<MoveTransformTool>()->activate();
            m_host->drag({{70, 60}, {90, 60}});
            const DialogAnswers answers;
            m_host->key(Qt::Key_Return);
            layer.item()->setLocked(false);
            QCOMPARE(content(), QRect(60, 50, 40, 40));
            QCOMPARE(steps()->count(), 0);
        }
    }

    void scalesWhatWasPastedTooLarge()
    {
        QImage picture(400, 300, QImage::Format_ARGB32_Premultiplied);
        picture.fill(BLUE);
        QApplication::clipboard()->setImage(picture);
        m_host->trigger("Paste in New Layer");
        group()->activate();
        option<QSpinBox>(group()->toolSettings(), "Width in percent")->setValue(25);
        m_host->key(Qt::Key_Return);
        QCOMPARE(content(1).size(), QSize(100, 75));
        while (steps()->canUndo()) steps()->undo();
        QCOMPARE(content(0), QRect(60, 50, 40, 40));
    }

    /// A round thing leaves no outline where it was, however often it is moved.
    void nothingStaysBehind_data()
    {
        QTest::addColumn<bool>("pasted");
        QTest::newRow("painted") << false;
        QTest::newRow("pasted") << true;
    }
    void nothingStaysBehind()
    {
        QFETCH(bool, pasted);
        auto* selection = (*m_host)->tool<SelectionTool>();
        QPainterPath outline;
        outline.addEllipse(QRectF(62.3, 51.6, 35, 36));
        selection->changeSelection({outline, 1});
        if (pasted) {
            m_host->trigger("Copy");
            m_host->trigger("Paste in New Layer");
        } else {
            (*m_host)->createNewLayer();
            (*m_host)->tool<ShadingTool>()->activate();
            m_host->click({80, 70});
        }
        const auto leftBehind = [this](const QRect& rect) {
            const QImage part = m_host->document()->selectedLayer().toImage().copy(rect);
            int largest = 0;
            for (int y = 0; y < part.height(); ++y)
                for (int x = 0; x < part.width(); ++x)
                    largest = std::max(largest, qAlpha(part.pixel(x, y)));
            return largest;
        };
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{80, 70}, {140, 70}});
        (*m_host)->finishEdits();
        QCOMPARE(leftBehind({0, 0, 110, 150}), 0);
        QCOMPARE(leftBehind({110, 0, 90, 150}), 255);

        group()->activate();
        option<QSpinBox>(group()->toolSettings(), "Width in percent")->setValue(73);
        (*m_host)->finishEdits();
        m_host->drag({{170, 95}, {160, 105}, {140, 110}});
        (*m_host)->finishEdits();
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{140, 70}, {80, 70}});
        (*m_host)->finishEdits();
        QCOMPARE(leftBehind({110, 0, 90, 150}), 0);
    }

    /// Nor of free outlines, where two edges nearly meet.
    void nothingStaysBehindInNotches_data()
    {
        QTest::addColumn<QPolygonF>("outline");
        QPolygonF star;
        for (int i = 0; i < 40; ++i)
            star += QPointF(40, 45) + QLineF::fromPolar(i % 2 ? 35 : 8, 9 * i).p2();
        const QPolygonF legs(
            {{10, 10}, {70, 10}, {70, 80}, {42, 80}, {37, 30}, {38, 80}, {10, 80}});
        const QPolygonF bite({{10, 10}, {70, 20}, {20, 38}, {75, 45}, {60, 80}, {15, 70}});
        for (const QPoint& place : {QPoint(0, 0), QPoint(13, 6)}) {
            const auto add = [&](const char* name, const QPolygonF& outline) {
                QTest::addRow("%s at %d", name, place.x()) << outline.translated(place);
            };
            add("star", star);
            add("legs", legs);
            add("bite", bite);
        }
    }
    void nothingStaysBehindInNotches()
    {
        QFETCH(QPolygonF, outline);
        fill({0, 0, 200, 150}, RED);
        auto* selection = (*m_host)->tool<SelectionTool>();
        selection->selectors().value(FreeSelector::UUID)->activate();
        m_host->drag(outline);
        m_host->trigger("Copy");
        m_host->trigger("Paste in New Layer");
        const int pasted = steps()->index();
        const QImage before = m_host->canvas()->input().copy();
        const auto picture = [this] { return m_host->document()->layer(1).toImage(); };
        const auto isAllSelected = [&] {
            const QRect visible = AutoCrop::boxOfPixels(picture(), 0);
            return !visible.isNull() &&
                   selection->currentSelection().alignedRect().contains(visible);
        };
        const auto move = [&](const QPointF& way) {
            (*m_host)->tool<MoveTransformTool>()->activate();
            const QPointF middle = selection->selectedRect().center();
            m_host->drag({middle, middle + way});
            (*m_host)->finishEdits();
        };
        move({90, 20});
        QVERIFY(isAllSelected());
        for (int percent : {73, 131}) {
            group()->activate();
            option<QSpinBox>(group()->toolSettings(), "Width in percent")->setValue(percent);
            (*m_host)->finishEdits();
            move({percent < 100 ? -90.0 : 90.0, 0});
            QVERIFY(isAllSelected());
        }
        const QImage last = picture();
        while (steps()->index() > pasted) (*m_host)->undo();
        QCOMPARE(m_host->canvas()->input(), before);
        while (steps()->canRedo()) (*m_host)->redo();
        QCOMPARE(picture(), last);
        QCOMPARE(m_host->document()->layer(0).toImage(), filled({200, 150}, RED));
    }

    /// Also where a pixel of the screen is only partly covered by what was there.
    void nothingStaysBehindInReducedPreviews()
    {
        UndoStack::instance()->clearLayer(m_host->document()->id(), 0);
        m_host->setZoom(50);
        const auto view = [this] {
            QApplication::processEvents();
            return m_host->canvas()->grab({0, 0, 55, 75}).toImage();
        };
        const QImage empty = view();
        const QRect odd(61, 51, 39, 39);
        fill(odd, RED);
        QPainterPath outline;
        outline.addRect(odd);
        (*m_host)->tool<SelectionTool>()->changeSelection(TESelection(outline, 1));
        (*m_host)->tool<MoveTransformTool>()->activate();
        QVERIFY(view() != empty);
        m_host->drag({{70, 60}, {90, 60}, {150, 60}});
        QCOMPARE(view(), empty);
    }

    /// The preview follows the view.
    void zoomsInTheMiddleOfATransform()
    {
        (*m_host)->tool<MoveTransformTool>()->activate();
        m_host->drag({{70, 60}, {90, 60}});
        for (int zoom : {50, 200, 100}) {
            m_host->setZoom(zoom);
            QApplication::processEvents();
            m_host->drag({{70, 60}, {72, 60}});
        }
        QCOMPARE(frame(), QRectF(86, 50, 40, 40));
        m_host->key(Qt::Key_Escape);
        QCOMPARE(shown(65, 70), RED);
        QCOMPARE(shown(115, 70), 0u);
    }
};

static const TestCase<TransformToolsTest> transformToolsTest("TransformToolsTest");
#include "TransformToolsTest.moc"
