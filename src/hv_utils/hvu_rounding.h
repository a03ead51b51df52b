#pragma once

#include <QPoint>
#include <QRect>

#include <cmath>

namespace HVUtils {

/// Rounds to the nearest whole number, halves upwards: document and screen positions need this, or
/// the first pixel column becomes -1.
inline int roundHalfUp(double value)
{
    return int(std::floor(value + 0.5));
}

inline QPoint toPoint4(const QPointF& point)
{
    return {roundHalfUp(point.x()), roundHalfUp(point.y())};
}

/// Rounds x, y, width and height each alone, so that the size does not depend on the position.
inline QRect toRect4(const QRectF& rect)
{
    return {roundHalfUp(rect.x()), roundHalfUp(rect.y()), roundHalfUp(rect.width()),
            roundHalfUp(rect.height())};
}

} // namespace HVUtils
