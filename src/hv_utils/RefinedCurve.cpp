#include "hv_utils/RefinedCurve.h"

#include "hv_utils/hvu_points.h"

#include <vector>

using HVUtils::distance;

namespace {

/// A polyline with the way from its start to each of its points.
struct Polyline
{
    explicit Polyline(const QPainterPath& path)
    {
        for (int i = 0; i < path.elementCount(); ++i) {
            const QPainterPath::Element element = path.elementAt(i);
            const double step =
                i > 0 && !element.isMoveTo() ? distance(points.back(), element) : 0.0;
            ways.push_back(i > 0 ? ways.back() + step : 0.0);
            points.push_back(element);
        }
    }

    /// Adds to `result`, which stands at point `first`, what remains of the way to point `last`.
    void simplify(int first, int last, double tolerance, QPainterPath& result) const
    {
        const double excess = ways[last] - ways[first] - distance(points[first], points[last]);
        if (last - first < 2 || excess <= tolerance) {
            result.lineTo(points[last]);
            return;
        }
        const int middle = first + (last - first + 1) / 2;
        simplify(first, middle, tolerance, result);
        simplify(middle, last, tolerance, result);
    }

    std::vector<QPointF> points;
    std::vector<double> ways;
};

} // namespace

QPainterPath RefinedCurve::refined(const QPainterPath& path, const RefinedCurveOptionConfig& config)
{
    const QPainterPath simplified = segmentation(path, config.level);
    return config.smoothing ? bezier2(simplified, config.level) : simplified;
}

QPainterPath RefinedCurve::segmentation(const QPainterPath& path, double level)
{
    if (path.elementCount() <= 2) return path;
    const Polyline line(path);
    QPainterPath result(line.points.front());
    line.simplify(0, path.elementCount() - 1, 10 * level, result);
    return result;
}

void RefinedCurve::controlPoints(const QPointF& p0, const QPointF& p1, const QPointF& p2,
                                 QPointF& before, QPointF& after, double k)
{
    const QPointF firstMiddle = (p0 + p1) / 2;
    const QPointF secondMiddle = (p1 + p2) / 2;
    const double firstLength = distance(p0, p1);
    const double length = firstLength + distance(p1, p2);
    const double ratio = length > 0 ? firstLength / length : 0.5;
    const QPointF anchor = firstMiddle + (secondMiddle - firstMiddle) * ratio;
    before = p1 + (firstMiddle - anchor) * k;
    after = p1 + (secondMiddle - anchor) * k;
}

QPainterPath RefinedCurve::bezier2(const QPainterPath& path, double k)
{
    const int count = path.elementCount();
    if (count < 3) return path;
    const auto point = [&path](int i) { return QPointF(path.elementAt(i)); };
    const bool closed = HVUtils::isSamePosition(point(0), point(count - 1));

    QPainterPath result(point(0));
    QPointF carried = point(0);
    QPointF closing;
    if (closed) controlPoints(point(count - 2), point(0), point(1), closing, carried, k);
    for (int i = 1; i < count - 1; ++i) {
        QPointF before, after;
        controlPoints(point(i - 1), point(i), point(i + 1), before, after, k);
        result.cubicTo(carried, before, point(i));
        carried = after;
    }
    if (closed) {
        result.cubicTo(carried, closing, point(count - 1));
    } else {
        result.quadTo(carried, point(count - 1));
    }
    return result;
}
