/*
 * Copies only the position from point to point, and flags the curves registered with one.
 */
#include "vector/Point.h"

#include "vector/Curve.h"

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

} // namespace te_vector
