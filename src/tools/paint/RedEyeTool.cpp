#include "tools/paint/RedEyeTool.h"

#include "documents/OpenDocuments.h"
#include "documents/TEDocument.h"
#include "documents/UndoMacro.h"
#include "documents/UndoSettings.h"
#include "style/HVStyleValues.h"
#include "tools/PaintChain.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolHandler.h"
#include "tools/ToolWidgetFlags.h"
#include "widgets/Information.h"
#include "widgets/StatusTip.h"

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
    m_layer = RegionsDetector(canvas()->topTarget(), {m_sensitivityModel.value()});
    continueStroke(event);
}

void RedEyeTool::continueStroke(const PaintMouseEvent& event)
{
    const QRect before = m_region.rect;
    correctAtPoint(event.pos());
    if (m_region.rect == before) return;
    wipePreview();
    visualize();
}

void RedEyeTool::correctAtPoint(const QPoint& pos)
{
    // A rim of one pixel belongs to the eye: so does a click there.
    constexpr QPoint AROUND[] = {{0, 0}, {-1, -1}, {0, -1}, {1, -1}, {-1, 0},
                                 {1, 0}, {-1, 1},  {0, 1},  {1, 1}};
    const auto* step = std::find_if(std::begin(AROUND), std::end(AROUND),
                                    [&](const QPoint& step) { return m_layer.isRed(pos + step); });
    if (step == std::end(AROUND)) {
        m_region = {};
        m_patch = QImage();
    } else if (!m_region.contains(pos + *step)) {
        // Each search begins anew: this eye may have been left before.
        m_region = RegionsDetector(m_layer).findRegion(pos + *step);
        m_patch = m_layer.convert(m_region);
    }
}

void RedEyeTool::visualize()
{
    if (m_patch.isNull()) return;
    const int width = m_cursor.lineWidth();
    const QRect frame = m_region.rect.adjusted(-width, -width, width, width);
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
    const QRect rect = std::exchange(m_region, {}).rect;
    const QImage patch = std::exchange(m_patch, {});
    m_layer = {};
    if (patch.isNull()) {
        // The eye that the user sees may be on another layer.
        const TEDocument* document = UndoSettings::layerManager()->currentDocument();
        const QString reason = document ? document->refusal() : QString();
        if (reason.isEmpty()) {
            showStatusTip(tr("The selected layer has no red eye here"));
        } else {
            showInformation(reason);
        }
        return {};
    }
    const UndoMacro macro(toolName());
    beginPainting();
    canvas()->commit(patch, rect);
    finishPainting();
    return rect;
}
