#include "tools/transform/MoveTransformTool.h"

#include "style/HVStyleValues.h"
#include "tools/ToolActionFlags.h"

/// The pixel that a place lies in.
static QPoint pixel(const QPointF& point)
{
    return {int(std::floor(point.x())), int(std::floor(point.y()))};
}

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

void MoveTransformTool::press(const QPointF& point)
{
    m_lastPoint = pixel(point);
}

void MoveTransformTool::drag(const QPointF& point)
{
    const QPoint step = pixel(point) - std::exchange(m_lastPoint, pixel(point));
    if (step.isNull()) return;
    m_offset += step;
    showChange();
}
