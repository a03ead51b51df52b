#include "vector/Curve.h"

#include "hv_utils/hvu_points.h"

#include <QLineF>

#include <algorithm>
#include <cmath>

namespace te_vector {

using HVUtils::distance;

namespace {

QPointF between(const QPointF& a, const QPointF& b, double t)
{
    return a * (1 - t) + b * t;
}

/// The point of a cubic at parameter t; for a path of one cubic that is also its percentage.
QPointF cubicAt(const QPointF& p0, const QPointF& p1, const QPointF& p2, const QPointF& p3,
                double t)
{
    const QPointF middle = between(p1, p2, t);
    return between(between(between(p0, p1, t), middle, t), between(middle, between(p2, p3, t), t),
                   t);
}

bool isOneCubic(const QPainterPath& path)
{
    return path.elementCount() == 4 && path.elementAt(1).isCurveTo();
}

} // namespace

Curve::Curve() = default;

Curve::Curve(const PointPtr& start, const PointPtr& end, const QVector2D& startVector,
             const QVector2D& endVector)
    : m_startVector(startVector)
    , m_endVector(endVector)
    , m_flags(0)
{
    setStart(start);
    setEnd(end);
}

Curve::Curve(const Curve& other) = default;

Curve& Curve::operator=(const Curve& other)
{
    if (this == &other) return *this;
    unregister();
    m_startVector = other.m_startVector;
    m_endVector = other.m_endVector;
    m_flags = other.m_flags;
    m_updated = other.m_updated;
    m_start = other.m_start;
    m_end = other.m_end;
    return *this;
}

Curve::~Curve()
{
    unregister();
}

void Curve::unregister()
{
    if (m_start) m_start->removeCurve(this);
    if (m_end) m_end->removeCurve(this);
}

void Curve::exchange(PointPtr& end, const PointPtr& point)
{
    if (end) end->removeCurve(this);
    end = point;
    if (end) end->addCurve(this);
}

void Curve::setStart(const PointPtr& point)
{
    exchange(m_start, PointPtr(point));
}

void Curve::setEnd(const PointPtr& point)
{
    exchange(m_end, PointPtr(point));
}

QPointF Curve::startControlPoint() const
{
    return m_start->m_pos - m_startVector.toPointF();
}

QPointF Curve::endControlPoint() const
{
    return m_end->m_pos - m_endVector.toPointF();
}

void Curve::setStartControlFromPoint(const QPointF& position)
{
    m_startVector = QVector2D(m_start->m_pos - position);
}

void Curve::setEndControlFromPoint(const QPointF& position)
{
    m_endVector = QVector2D(m_end->m_pos - position);
}

QRectF Curve::boundingRect() const
{
    const QPointF startControl = startControlPoint();
    const QPointF endControl = endControlPoint();
    const auto [left, right] =
        std::minmax({m_start->m_pos.x(), m_end->m_pos.x(), startControl.x(), endControl.x()});
    const auto [top, bottom] =
        std::minmax({m_start->m_pos.y(), m_end->m_pos.y(), startControl.y(), endControl.y()});
    return {left, top, right - left, bottom - top};
}

QPainterPath Curve::toPath() const
{
    QPainterPath path;
    if (!m_start || !m_end) return path;
    path.moveTo(m_start->m_pos);
    path.cubicTo(startControlPoint(), endControlPoint(), m_end->m_pos);
    return path;
}

int Curve::hasPoint(const QRectF& rect) const
{
    if (!m_start || !m_end) return 0;
    // Most curves lie elsewhere; QRectF::intersects() would miss boxes without width or height.
    const QRectF box = boundingRect();
    if (box.left() > rect.right() || box.right() < rect.left() || box.top() > rect.bottom() ||
        box.bottom() < rect.top())
        return 0;

    int hits = 0;
    if (rect.contains(m_start->m_pos)) hits |= HitStart;
    if (rect.contains(m_end->m_pos)) hits |= HitEnd;
    if (rect.contains(startControlPoint())) hits |= HitStartControl;
    if (rect.contains(endControlPoint())) hits |= HitEndControl;
    const QPainterPath path = toPath();
    if (interseptedPath(rect, path) && path.intersects(rect)) hits |= HitBody;
    return hits;
}

bool interseptedPath(const QRectF& rect, const QPainterPath& path)
{
    if (path.isEmpty()) return false;
    const QPointF centre = rect.center();
    const double limit = distance(centre, rect.topLeft()) / 2;
    const double step = 1 / path.length();
    if (!isOneCubic(path)) {
        for (double t = 0; t <= 1; t += step)
            if (distance(path.pointAtPercent(t), centre) < limit) return true;
        return false;
    }

    // Between two samples the curve moves by its greatest speed at most, so a sample far away rules
    // out the following ones.
    const QPointF p0 = path.elementAt(0), p1 = path.elementAt(1), p2 = path.elementAt(2),
                  p3 = path.elementAt(3);
    const double speed = 3 * std::max({distance(p0, p1), distance(p1, p2), distance(p2, p3)});
    for (double t = 0; t <= 1;) {
        const double space = distance(cubicAt(p0, p1, p2, p3, t), centre) - limit;
        if (space < 0) return true;
        t += step * std::max(1.0, std::floor(space / (speed * step)));
    }
    return false;
}

QList<QPointF> getPoints(const QPointF& p0, const QPointF& p1, const QPointF& p2, const QPointF& p3,
                         double t)
{
    const QPointF p01 = between(p0, p1, t), p12 = between(p1, p2, t), p23 = between(p2, p3, t);
    const QPointF p012 = between(p01, p12, t), p123 = between(p12, p23, t);
    const QPointF middle = between(p012, p123, t);
    return {p0, p01, p012, middle, middle, p123, p23, p3};
}

} // namespace te_vector
