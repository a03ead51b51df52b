#pragma once

#include "hv_utils/hvu_points.h"

#include <QList>
#include <QPointF>
#include <QSharedPointer>

namespace te_vector {

class Curve;

/// A point that curves share. Two curves are joined only when they hold the same object, wherever
/// it lies.
class Point
{
public:
    explicit Point(const QPointF& position)
        : m_pos(position)
    {
    }
    Point(const Point& other) = delete;
    /// Moves the point; the curves that hold it stay registered.
    Point& operator=(const Point& other);

    void addCurve(Curve* curve) { m_curves.append(curve); }
    void removeCurve(Curve* curve) { m_curves.removeAll(curve); }
    /// Marks every registered curve as updated.
    void update();

    QPointF m_pos;
    QList<Curve*> m_curves;
};

using PointPtr = QSharedPointer<Point>;
using HVUtils::isSamePosition;

} // namespace te_vector
