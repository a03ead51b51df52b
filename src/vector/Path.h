#pragma once

#include "vector/Curve.h"

namespace te_vector {

/// A run of curves, each starting at the very point where the one before it ends. Curves are never
/// reversed to fit.
class Path
{
public:
    const QList<Curve>& path() const { return m_curves; }

    void addAtEnd(const Curve& curve) { m_curves.append(curve); }
    void addAtBegin(const Curve& curve) { m_curves.prepend(curve); }
    void addAtEnd(const Path& other) { m_curves += other.m_curves; }
    void addAtBegin(const Path& other) { m_curves = other.m_curves + m_curves; }

    /// Joins a curve or path to the end or, failing that, the beginning; false when neither fits.
    bool tryAdd(const Curve& curve);
    bool tryAdd(const Path& other);

    const Point* start() const { return m_curves.first().start().data(); }
    const Point* end() const { return m_curves.last().end().data(); }

private:
    QList<Curve> m_curves;
};

} // namespace te_vector
