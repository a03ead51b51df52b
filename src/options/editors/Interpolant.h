#pragma once

#include <QDebug>
#include <QList>
#include <QMap>
#include <QPainterPath>
#include <QVector4D>

/// A polynomial by its coefficients, highest power first.
class Polynome
{
public:
    Polynome() = default;
    explicit Polynome(const QVector4D& coefficients);

    QList<double> coefs() const { return m_coefs; }
    double calc(double x) const;

private:
    QList<double> m_coefs;
};

QDebug operator<<(QDebug debug, const Polynome& polynome);

/// A smooth curve through control points, one cubic for each interval between neighbours. As a path
/// it follows the curve in steps of 0.01, from the leftmost point to the rightmost one. Points
/// above each other make a step.
class Interpolant : public QPainterPath
{
public:
    Interpolant() = default;
    explicit Interpolant(const QList<QPointF>& points);

    /// The curve's value at x: 0, and a line in the log, right of the last point. Whoever needs
    /// many values clamps x first.
    double valuePointAt(double x) const;
    QList<QPointF> controlPoints() const { return m_points; }

private:
    void buildCurve();

    /// By the x where each interval ends.
    QMap<double, Polynome> m_segments;
    QList<QPointF> m_points;
};
