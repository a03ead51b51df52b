#include "tools/paint/PainterPath.h"

#include <algorithm>
#include <cmath>

PainterPath::PainterPath(const QPainterPath& path)
{
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element element = path.elementAt(i);
        if (element.isMoveTo()) {
            moveTo({element.x, element.y});
        } else if (element.isLineTo()) {
            lineTo({element.x, element.y});
        } else {
            QPainterPath curve(QPointF(m_last.x, m_last.y));
            const QPointF end = path.elementAt(i + 2);
            curve.cubicTo(element, path.elementAt(i + 1), end);
            const double start = length();
            m_segments.push_back(
                {m_last, {end.x(), end.y()}, start, start + curve.length(), curve});
            m_last = m_segments.back().to;
            include(curve.boundingRect());
            i += 2;
        }
    }
}

void PainterPath::moveTo(const PointEx& point)
{
    m_last = point;
    include({point.x, point.y, 0, 0});
}

void PainterPath::lineTo(const PointEx& point)
{
    const double start = length();
    const double way = std::hypot(point.x - m_last.x, point.y - m_last.y);
    m_segments.push_back({m_last, point, start, start + way, {}});
    m_last = point;
    include({point.x, point.y, 0, 0});
}

void PainterPath::include(const QRectF& rect)
{
    if (std::exchange(m_empty, false)) {
        m_topLeft = rect.topLeft();
        m_bottomRight = rect.bottomRight();
        return;
    }
    m_topLeft = {std::min(m_topLeft.x(), rect.left()), std::min(m_topLeft.y(), rect.top())};
    m_bottomRight = {std::max(m_bottomRight.x(), rect.right()),
                     std::max(m_bottomRight.y(), rect.bottom())};
}

PointEx PainterPath::pointAtLength(double length) const
{
    const auto segment =
        std::lower_bound(m_segments.begin(), m_segments.end(), length,
                         [](const Segment& each, double value) { return each.end < value; });
    if (segment == m_segments.end()) return m_last;
    const double way = segment->end - segment->start;
    const double part = way > 0 ? (length - segment->start) / way : 0;
    const auto between = [part](double from, double to) { return from + (to - from) * part; };
    PointEx point{between(segment->from.x, segment->to.x), between(segment->from.y, segment->to.y),
                  between(segment->from.z, segment->to.z)};
    if (!segment->curve.isEmpty()) {
        const QPointF onCurve =
            segment->curve.pointAtPercent(segment->curve.percentAtLength(length - segment->start));
        point.x = onCurve.x();
        point.y = onCurve.y();
    }
    return point;
}
