#pragma once

#include <QPainterPath>

#include <vector>

/// A point of a stroke with the pen's pressure as z.
struct PointEx
{
    double x = 0;
    double y = 0;
    double z = 1;
};

/// The way of a stroke, measured while it grows: finding the place at some length takes no longer
/// on a long path than on a short one.
class PainterPath
{
public:
    PainterPath() = default;
    /// With full pressure everywhere.
    explicit PainterPath(const QPainterPath& path);

    void moveTo(const PointEx& point);
    void lineTo(const PointEx& point);

    /// Of all lines and curves, without the gaps between subpaths.
    double length() const { return m_segments.empty() ? 0 : m_segments.back().end; }
    PointEx pointAtLength(double length) const;
    PointEx end() const { return m_last; }
    QRectF boundingRect() const { return {m_topLeft, m_bottomRight}; }

private:
    struct Segment
    {
        PointEx from;
        PointEx to;
        double start;
        double end;
        /// Empty for a straight line.
        QPainterPath curve;
    };

    void include(const QRectF& rect);

    std::vector<Segment> m_segments;
    PointEx m_last;
    bool m_empty = true;
    QPointF m_topLeft;
    QPointF m_bottomRight;
};
