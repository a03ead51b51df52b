#include "vector/Point.h"

#include "vector/Curve.h"

#include <cmath>

namespace te_vector {

Point& Point::operator=(const Point& other)
{
    m_pos = other.m_pos;
    return *this;
}

void Point::update()
{
    for (Curve* curve : std::as_const(m_curves)) curve->m_updated = true;
}

bool isSamePosition(const QPointF& a, const QPointF& b)
{
    constexpr double tolerance = 1e-12;
    return std::abs(a.x() - b.x()) <= tolerance && std::abs(a.y() - b.y()) <= tolerance;
}

} // namespace te_vector
