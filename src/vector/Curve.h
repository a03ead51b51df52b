#pragma once

#include "vector/Point.h"

#include <QPainterPath>
#include <QRectF>
#include <QVector2D>

namespace te_vector {

/// A cubic curve between two shared points. Control points are kept as offsets from their own end,
/// so they follow it when it moves. Copies share both points, but only the curve that was given a
/// point is registered with it.
class Curve
{
public:
    /// Bits of m_flags.
    enum Flag { BasePointsShown = 1, ControlPointsShown = 2 };
    /// Bits of hasPoint().
    enum Hit { HitStart = 1, HitEnd = 2, HitStartControl = 4, HitEndControl = 8, HitBody = 16 };

    Curve();
    Curve(const PointPtr& start, const PointPtr& end, const QVector2D& startVector,
          const QVector2D& endVector);
    Curve(const Curve& other);
    Curve& operator=(const Curve& other);
    ~Curve();

    const PointPtr& start() const { return m_start; }
    const PointPtr& end() const { return m_end; }
    void setStart(const PointPtr& point);
    void setEnd(const PointPtr& point);

    QPointF startControlPoint() const;
    QPointF endControlPoint() const;
    void setStartControlFromPoint(const QPointF& position);
    void setEndControlFromPoint(const QPointF& position);

    /// The box of the four control points, which holds the whole curve.
    QRectF boundingRect() const;
    QPainterPath toPath() const;
    /// What of the curve lies in the rectangle, as a sum of Hit bits.
    int hasPoint(const QRectF& rect) const;

    QVector2D m_startVector;
    QVector2D m_endVector;
    int m_flags = BasePointsShown;
    bool m_updated = false;

private:
    void exchange(PointPtr& end, const PointPtr& point);
    void unregister();

    PointPtr m_start;
    PointPtr m_end;
};

/// Whether the path passes the rectangle's centre closer than a quarter of its diagonal.
bool interseptedPath(const QRectF& rect, const QPainterPath& path);

/// Splits a cubic at parameter t: the four points of the first half, then those of the second.
QList<QPointF> getPoints(const QPointF& p0, const QPointF& p1, const QPointF& p2, const QPointF& p3,
                         double t);

} // namespace te_vector
