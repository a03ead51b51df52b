#pragma once

#include <QPointF>

#include <cmath>

namespace HVUtils {

inline double distance(const QPointF& a, const QPointF& b)
{
    return std::hypot(a.x() - b.x(), a.y() - b.y());
}

/// Positions count as equal up to 1e-12 on both axes.
inline bool isSamePosition(const QPointF& a, const QPointF& b)
{
    constexpr double tolerance = 1e-12;
    return std::abs(a.x() - b.x()) <= tolerance && std::abs(a.y() - b.y()) <= tolerance;
}

} // namespace HVUtils
