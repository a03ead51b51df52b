#include "tools/paint/RedEyeTool.h"

#include "canvas/PaintChain.h"
#include "canvas/PaintMouseEvent.h"
#include "canvas/ToolHandler.h"
#include "documents/LayerMgr.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "documents/UndoSettings.h"
#include "style/HVStyleValues.h"
#include "style/StatusTip.h"
#include "style/ToolWidgetFlags.h"

#include <QPainter>

RedEyeTool::RedEyeTool(QObject* parent)
    : StrokeTool(parent)
{
    m_options.addSuboption(&m_sensitivity);
    m_bar.addSuboption(&m_barSensitivity);
    m_bar.setLayoutMargins({5, 0, 5, 0});
    for (IntOption* option : {&m_sensitivity, &m_barSensitivity}) {
        option->setMinimum(1);
        m_sensitivityModel.addItem(option);
    }
    createToolboxAction(toolName(), toolName());
}

QPixmap RedEyeTool::toolIcon() const
{
    return HVStyleValues::pixmap("red_eye_removal");
}

WidgetList RedEyeTool::toolWidgets()
{
    return {{ToolWidgetFlags::ToolWidgetPage, m_options.widget()},
            {ToolWidgetFlags::SettingsBarBack, m_bar.widget()}};
}

void RedEyeTool::setup(ToolHandler* handler)
{
    handler->registerTool(UUID, this, true);
    handler->registerEventEndPoint(UUID, this);
    handler->wantDraw(UUID, this);
    handler->wantVisualize(UUID, this);
    handler->registerOption(&m_options);
    handler->registerCursor(UUID, &m_cursor);
}

void RedEyeTool::beginStroke(const PaintMouseEvent& event)
{
    m_layer = canvas()->topTarget();
    m_detector = {};
    continueStroke(event);
}

void RedEyeTool::continueStroke(const PaintMouseEvent& event)
{
    const QRect before = m_rect;
    correctAtPoint(event.pos());
    if (m_rect == before) return;
    wipePreview();
    visualize();
}

void RedEyeTool::correctAtPoint(const QPoint& pos)
{
    // A rim of one pixel belongs to the eye: so does a click there.
    constexpr QPoint AROUND[] = {{0, 0}, {-1, -1}, {0, -1}, {1, -1}, {-1, 0},
                                 {1, 0}, {-1, 1},  {0, 1},  {1, 1}};
    const RegionsDetector fresh(m_layer, {m_sensitivityModel.value()});
    const auto* step = std::find_if(std::begin(AROUND), std::end(AROUND),
                                    [&](const QPoint& step) { return fresh.isRed(pos + step); });
    if (step == std::end(AROUND)) {
        m_detector = {};
        m_rect = QRect();
        m_patch = QImage();
    } else if (!m_detector.isFound(pos + *step)) {
        m_detector = fresh;
        std::tie(m_rect, m_patch) = m_detector.convert(m_detector.findRegion(pos + *step));
    }
}

void RedEyeTool::visualize()
{
    if (m_patch.isNull()) return;
    const int width = m_cursor.lineWidth();
    const QRect frame = m_rect.adjusted(-width, -width, width, width);
    QImage image(frame.size(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::green);
    QPainter painter(&image);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.drawImage(width, width, m_patch);
    painter.end();
    showPreview(visualisation(), image, frame);
    visualisation()->updateChain();
}

QRect RedEyeTool::finishStroke()
{
    const QRect rect = std::exchange(m_rect, {});
    const QImage patch = std::exchange(m_patch, {});
    m_layer = QImage();
    m_detector = {};
    if (patch.isNull()) {
        // The eye that the user sees may be on another layer.
        const TEDocument* document = UndoSettings::layerManager()->currentDocument();
        if (document && document->acceptsPixels())
            showStatusTip(tr("The selected layer has no red eye here"));
        return {};
    }
    const UndoMacro macro(toolName());
    beginPainting();
    canvas()->commit(patch, rect);
    finishPainting();
    return rect;
}
