#include "tools/transform/CornersTransformTool.h"

#include <QLineF>

/// Whether the diagonals cross: the plane can be laid into no other shape.
static bool isConvex(const QPolygonF& corners)
{
    return QLineF(corners[0], corners[2]).intersects(QLineF(corners[1], corners[3])) ==
           QLineF::BoundedIntersection;
}

CornersTransformTool::CornersTransformTool(QObject* parent)
    : TransformTool(parent)
    , m_centreItem(addHandle("transform_center"))
{
    for (TransformItem*& corner : m_cornerItems) corner = addHandle("transform_control_point");
}

void CornersTransformTool::reset()
{
    m_transform.reset();
    m_source.clear();
    m_target.clear();
    m_pressed = None;
}

void CornersTransformTool::initializeControls(const QPolygonF& corners)
{
    m_source = m_target = corners;
}

void CornersTransformTool::updateControls()
{
    if (m_target.isEmpty()) return;
    for (int i = 0; i < 4; ++i) m_cornerItems[i]->setPos(m_target[i]);
    m_centreItem->setPos(m_transform.map(m_source.boundingRect().center()));
}

CornersTransformTool::Handle CornersTransformTool::handleAt(const QPointF& point) const
{
    if (m_target.isEmpty()) return None;
    if (isAt(point, m_centreItem->pos())) return Centre;
    for (int i = TopLeft; i <= BottomLeft; ++i)
        if (isAt(point, m_target[i])) return Handle(i);
    return None;
}

TransformCursorBuilder::CursorId CornersTransformTool::cursorAt(const QPointF& point) const
{
    switch (handleAt(point)) {
    case None:
        return TransformCursorBuilder::Default;
    case Centre:
        return TransformCursorBuilder::Center;
    case TopLeft:
        return TransformCursorBuilder::TopLeft;
    case TopRight:
        return TransformCursorBuilder::TopRight;
    case BottomRight:
        return TransformCursorBuilder::BottomRight;
    case BottomLeft:
        return TransformCursorBuilder::BottomLeft;
    }
    return TransformCursorBuilder::Default;
}

void CornersTransformTool::press(const QPointF& point)
{
    m_pressed = handleAt(point);
    m_lastPoint = point;
    m_wanted = m_target;
}

void CornersTransformTool::drag(const QPointF& point)
{
    const QPointF way = point - std::exchange(m_lastPoint, point);
    if (m_target.isEmpty() || way.isNull()) return;
    moveHandle(m_pressed, way);
    QTransform transform;
    if (isConvex(m_wanted) && QTransform::quadToQuad(m_source, m_wanted, transform) &&
        transform.isInvertible()) {
        m_target = m_wanted;
        m_transform = transform;
    }
    showChange();
}

void CornersTransformTool::release(const QPointF& point)
{
    drag(point);
    m_pressed = None;
}
