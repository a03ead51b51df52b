/*
 * Refines a drawn polyline in one of two ways. Segmentation halves it by point index until each
 * stretch is hardly longer than its chord. Smoothing spaces points evenly along the line, averages
 * them with their neighbours and fits cubic curves, splitting at the worst point until the rest is
 * near enough. Both rely on the lengths that Polyline sums up once, and both return paths of at
 * most two elements unchanged.
 */
#include "hv_utils/RefinedCurve.h"

#include "hv_utils/hvu_points.h"

#include <cmath>
#include <vector>

using HVUtils::distance;

namespace {

using Points = std::vector<QPointF>;

/// A polyline with the way from its start to each of its points.
struct Polyline
{
    explicit Polyline(const QPainterPath& path)
    {
        for (int i = 0; i < path.elementCount(); ++i) {
            const QPainterPath::Element element = path.elementAt(i);
            // A move adds no length, as nothing is drawn across the gap.
            const double step =
                i > 0 && !element.isMoveTo() ? distance(points.back(), element) : 0.0;
            ways.push_back(i > 0 ? ways.back() + step : 0.0);
            points.push_back(element);
        }
    }

    /// Adds to `result`, which stands at point `first`, what remains of the way to point `last`.
    void simplify(int first, int last, double tolerance, QPainterPath& result) const
    {
        // The tolerance holds for each stretch by itself, not for the whole line: a way of 14 over
        // a chord of 10 has an excess of 4 and becomes one line at a tolerance of 5.
        const double excess = ways[last] - ways[first] - distance(points[first], points[last]);
        if (last - first < 2 || excess <= tolerance) {
            result.lineTo(points[last]);
            return;
        }
        const int middle = first + (last - first + 1) / 2;
        simplify(first, middle, tolerance, result);
        simplify(middle, last, tolerance, result);
    }

    /// The ends of `count` pieces of equal length.
    Points evenly(int count) const
    {
        Points result{points.front()};
        size_t next = 1;
        for (int i = 1; i < count; ++i) {
            // Needs a total length above 0. Then ways[next - 1] < way <= ways[next] after the
            // search, so the division below is never by zero, even where points coincide. A length
            // of 10 in 4 pieces gives 2.5, 5 and 7.5.
            const double way = ways.back() * i / count;
            while (ways[next] < way) ++next;
            const double part = (way - ways[next - 1]) / (ways[next] - ways[next - 1]);
            result.push_back(points[next - 1] + (points[next] - points[next - 1]) * part);
        }
        result.push_back(points.back());
        return result;
    }

    /// How coarse the pointer's positions are: on a picture shown small they lie several pixels
    /// apart.
    double grain() const
    {
        constexpr double COARSEST = 8;
        double smallest = COARSEST;
        for (size_t i = 1; i < points.size(); ++i) {
            const QPointF step = points[i] - points[i - 1];
            // Parts below 1, such as the zeros of level or upright steps, say nothing about the
            // grid. Steps of (4, 0) and (8, 4) give a grain of 4.
            for (double part : {std::abs(step.x()), std::abs(step.y())})
                if (part >= 1) smallest = std::min(smallest, part);
        }
        return smallest;
    }

    Points points;
    std::vector<double> ways;
};

/// Each point becomes the mean of those around it, weighted by a bell of that width. The ends of an
/// open line stay where they are.
Points averaged(const Points& line, double width, bool isClosed)
{
    const int last = int(line.size()) - 1;
    const int reach = std::min(last, int(std::ceil(3 * width)));
    const auto at = [&](int i) {
        // The last point of a closed line repeats the first, so the period is `last`, not the
        // number of points.
        if (isClosed) return line[(i + last) % last];
        // Beyond an open end the line goes on mirrored through the end point. There the two
        // neighbours at each distance cancel out, which keeps the end in place.
        if (i < 0) return 2 * line[0] - line[-i];
        return i > last ? 2 * line[last] - line[2 * last - i] : line[i];
    };
    std::vector<double> weights;
    for (int i = 0; i <= reach; ++i) weights.push_back(std::exp(-i * i / (2 * width * width)));
    Points result;
    for (int i = 0; i <= last; ++i) {
        QPointF sum = at(i);
        double total = 1;
        for (int j = 1; j <= reach; ++j) {
            sum += (at(i - j) + at(i + j)) * weights[j];
            total += 2 * weights[j];
        }
        result.push_back(sum / total);
    }
    return result;
}

/// Averaging alone flattens bows: what it took away is averaged too and put back.
Points smoothed(const Points& line, double width, bool isClosed)
{
    Points result = averaged(line, width, isClosed);
    Points lost;
    // A bow that keeps 90% of its height after one averaging gets back 90% of the missing 10% and
    // ends at 99%; trembling cut to 10% only returns to 19%.
    for (size_t i = 0; i < line.size(); ++i) lost.push_back(line[i] - result[i]);
    lost = averaged(lost, width, isClosed);
    for (size_t i = 0; i < line.size(); ++i) result[i] += lost[i];
    return result;
}

double dot(const QPointF& a, const QPointF& b)
{
    return QPointF::dotProduct(a, b);
}

/// Draws evenly spaced points as few curves that run smoothly into each other.
class CurveFit
{
public:
    CurveFit(const Points& points, double tolerance, bool isClosed)
        : m_points(points)
        , m_tolerance(tolerance)
    {
        const int last = int(points.size()) - 1;
        for (int i = 0; i <= last; ++i) {
            const bool isEnd = i == 0 || i == last;
            // Both ends of a closed line get the same direction, so that the curve has no corner
            // where it closes.
            const QPointF way = isClosed && isEnd
                                    ? points[1] - points[last - 1]
                                    : points[std::min(i + 1, last)] - points[std::max(i - 1, 0)];
            const double length = std::hypot(way.x(), way.y());
            m_directions.push_back(length > 0 ? way / length : QPointF());
        }
    }

    void draw(int first, int last, QPainterPath* path) const
    {
        const Curve curve = nearest(first, last);
        // The worst point lies strictly between the ends, so both parts get shorter and the
        // recursion ends, at the latest with two neighbouring points.
        const int worst = last - first > 1 ? worstPoint(curve, first, last) : first;
        if (worst == first) {
            path->cubicTo(curve[1], curve[2], curve[3]);
            return;
        }
        draw(first, worst, path);
        draw(worst, last, path);
    }

private:
    using Curve = std::array<QPointF, 4>;

    static std::array<double, 4> weights(double t)
    {
        const double s = 1 - t;
        return {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
    }

    /// The curve between two points that leaves and reaches them in their directions and passes the
    /// others as closely as it can: least squares over the lengths of its two handles.
    Curve nearest(int first, int last) const
    {
        const QPointF start = m_points[first], end = m_points[last];
        const QPointF leaving = m_directions[first], coming = -m_directions[last];
        double aa = 0, ab = 0, bb = 0, ax = 0, bx = 0;
        for (int i = first + 1; i < last; ++i) {
            const auto w = weights(double(i - first) / (last - first));
            const QPointF a = leaving * w[1], b = coming * w[2];
            // What the two handles have to explain: each inner control point is an end point plus
            // its handle, so the end points take the weights of both.
            const QPointF rest = m_points[i] - start * (w[0] + w[1]) - end * (w[2] + w[3]);
            aa += dot(a, a);
            ab += dot(a, b);
            bb += dot(b, b);
            ax += dot(a, rest);
            bx += dot(b, rest);
        }
        const double determinant = aa * bb - ab * ab;
        const double third = distance(start, end) / 3;
        double from = third, to = third;
        // Without inner points, or with the handles' directions parallel, the equations have no
        // single solution and a third of the chord is kept.
        if (determinant > 1e-9 * aa * bb) {
            from = (ax * bb - bx * ab) / determinant;
            to = (bx * aa - ax * ab) / determinant;
        }
        // Handles that point backwards or reach three chords or more would make loops. On a whole
        // closed line the chord is 0, so both handles become 0 and the split falls at the point
        // farthest from the start.
        if (!(from > 0 && to > 0 && from < 9 * third && to < 9 * third)) from = to = third;
        return {start, start + leaving * from, end + coming * to, end};
    }

    /// `first` when all points are near enough to the curve.
    int worstPoint(const Curve& curve, int first, int last) const
    {
        int worst = first;
        // Starting at the tolerance means that only points beyond it can replace `first`.
        double largest = m_tolerance;
        for (int i = first + 1; i < last; ++i) {
            const auto w = weights(double(i - first) / (last - first));
            const QPointF place =
                curve[0] * w[0] + curve[1] * w[1] + curve[2] * w[2] + curve[3] * w[3];
            const double error = distance(place, m_points[i]);
            if (error <= largest) continue;
            largest = error;
            worst = i;
        }
        return worst;
    }

    // Only a reference: the points must outlive this object.
    const Points& m_points;
    Points m_directions;
    double m_tolerance;
};

} // namespace

QPainterPath RefinedCurve::refined(const QPainterPath& path, const RefinedCurveOptionConfig& config)
{
    return config.smoothing ? smoothCurve(path, config.level) : segmentation(path, config.level);
}

QPainterPath RefinedCurve::segmentation(const QPainterPath& path, double level)
{
    if (path.elementCount() <= 2) return path;
    const Polyline line(path);
    QPainterPath result(line.points.front());
    line.simplify(0, path.elementCount() - 1, 10 * level, result);
    return result;
}

QPainterPath RefinedCurve::smoothCurve(const QPainterPath& path, double level)
{
    if (path.elementCount() <= 2) return path;
    const Polyline line(path);
    constexpr int MOST = 10000;
    // About one point per pixel of length. At least 3 pieces also guarantee the positive length
    // that evenly() needs.
    const int count = int(std::min<double>(line.ways.back(), MOST));
    if (count < 3) return path;
    const bool isClosed = HVUtils::isSamePosition(line.points.front(), line.points.back());
    const double grain = line.grain();
    const double width = (2 + 6 * level) * grain * count / line.ways.back();
    const Points points = smoothed(line.evenly(count), width, isClosed);
    QPainterPath result(points.front());
    CurveFit(points, (0.5 + 0.7 * level) * grain, isClosed).draw(0, count, &result);
    return result;
}
