/*
 * Extends a run of curves where point addresses match; an empty run has no ends to compare and
 * refuses everything, so its first curve must go in through addAtEnd or addAtBegin.
 */
#include "vector/Path.h"

namespace te_vector {

bool Path::tryAdd(const Curve& curve)
{
    if (m_curves.isEmpty()) return false;
    if (end() == curve.start()) {
        addAtEnd(curve);
    } else if (curve.end() == start()) {
        addAtBegin(curve);
    } else {
        return false;
    }
    return true;
}

bool Path::tryAdd(const Path& other)
{
    if (m_curves.isEmpty() || other.m_curves.isEmpty()) return false;
    if (end() == other.start()) {
        addAtEnd(other);
    } else if (other.end() == start()) {
        addAtBegin(other);
    } else {
        return false;
    }
    return true;
}

} // namespace te_vector
