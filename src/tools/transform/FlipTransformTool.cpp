#include "tools/transform/FlipTransformTool.h"

#include "hv_utils/hvu_transform.h"

namespace {

constexpr QPoint LEFT_TO_RIGHT(-1, 1);
constexpr QPoint TOP_TO_BOTTOM(1, -1);

QTransform mirrored(const QPointF& centre, const QPoint& directions)
{
    return HVUtils::about(centre, QTransform::fromScale(directions.x(), directions.y()));
}

} // namespace

FlipTransformTool::FlipTransformTool(QObject* parent)
    : TransformTool(parent)
{
    using Slot = void (FlipTransformTool::*)();
    const auto add = [this](const QString& text, const QString& tip, const char* picture,
                            Slot flipCanvas, Slot flipContent) {
        addCanvasAction(text, picture, std::bind_front(flipCanvas, this), tip);
        addButton(text, picture, std::bind_front(flipContent, this), tip);
    };
    // Many expect the opposite of these names.
    add(tr("Flip Horizontal"), tr("Flip Horizontal: top and bottom change places"),
        "mirror_horizontal", &FlipTransformTool::flipCanvasHorizontal,
        &FlipTransformTool::flipHorizontal);
    add(tr("Flip Vertical"), tr("Flip Vertical: left and right change places"), "mirror_vertical",
        &FlipTransformTool::flipCanvasVertical, &FlipTransformTool::flipVertical);
}

QTransform FlipTransformTool::transform() const
{
    return mirrored(m_centre, m_mirrored);
}

void FlipTransformTool::initializeControls(const QPolygonF& corners)
{
    m_centre = corners.boundingRect().center();
}

void FlipTransformTool::release(const QPointF& point)
{
    const QPointF way = point - m_start;
    if (way.isNull()) return;
    const QPoint directions = std::abs(way.x()) > std::abs(way.y()) ? LEFT_TO_RIGHT : TOP_TO_BOTTOM;
    m_mirrored = {m_mirrored.x() * directions.x(), m_mirrored.y() * directions.y()};
    showChange();
}

void FlipTransformTool::flip(const QPoint& directions)
{
    activate();
    m_mirrored = directions;
    preview();
    deactivate();
}

void FlipTransformTool::flipHorizontal()
{
    flip(TOP_TO_BOTTOM);
}

void FlipTransformTool::flipVertical()
{
    flip(LEFT_TO_RIGHT);
}

void FlipTransformTool::flipCanvasHorizontal()
{
    changeCanvas([](const QRectF& canvas) { return mirrored(canvas.center(), TOP_TO_BOTTOM); });
}

void FlipTransformTool::flipCanvasVertical()
{
    changeCanvas([](const QRectF& canvas) { return mirrored(canvas.center(), LEFT_TO_RIGHT); });
}
