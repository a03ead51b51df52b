#include "tools/transform/MoveTransformTool.h"

#include "style/HVStyleValues.h"
#include "tools/PaintMouseEvent.h"
#include "tools/ToolActionFlags.h"

MoveTransformTool::MoveTransformTool(QObject* parent)
    : TransformTool(parent)
    , m_centre(addHandle("transform_center"))
{
    m_actions.append({ToolActionFlags::ToolBoxButton,
                      createToolboxAction(toolName(), tr("Move"), ACTIVATE_SHORTCUT)});
}

QPixmap MoveTransformTool::toolIcon() const
{
    return HVStyleValues::pixmap("move_icon");
}

QTransform MoveTransformTool::transform() const
{
    return QTransform::fromTranslate(m_offset.x(), m_offset.y());
}

void MoveTransformTool::updateControls()
{
    m_centre->setPos(frame().boundingRect().center());
}

/// The pixel, not a corner of it: the last one goes to the picture's edge and no further.
QPointF MoveTransformTool::placeOf(const PaintMouseEvent& event) const
{
    return event.pos();
}

void MoveTransformTool::press(const QPointF& point)
{
    m_lastPoint = point;
}

void MoveTransformTool::drag(const QPointF& point)
{
    const QPointF step = point - std::exchange(m_lastPoint, point);
    if (step.isNull()) return;
    m_offset += step;
    showChange();
}
