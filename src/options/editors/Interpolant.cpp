#include "options/editors/Interpolant.h"

#include <algorithm>

namespace {

constexpr double SAMPLE_STEP = 0.01;

/// Level where one point stands above the other.
double chordSlope(const QPointF& a, const QPointF& b)
{
    return a.x() == b.x() ? 0 : (a.y() - b.y()) / (a.x() - b.x());
}

/// At the ends the chord to the neighbour, elsewhere the chord between both neighbours.
QList<double> slopes(const QList<QPointF>& points)
{
    QList<double> result;
    const qsizetype last = points.size() - 1;
    for (qsizetype i = 0; i <= last && last > 0; ++i)
        result.append(
            chordSlope(points.at(std::max<qsizetype>(i - 1, 0)), points.at(std::min(i + 1, last))));
    return result;
}

/// The cubic with the given values and slopes at both ends, in powers of x itself. Its coefficients
/// have single precision, which is part of the curve.
Polynome cubic(const QPointF& from, const QPointF& to, float fromSlope, float toSlope)
{
    const double a = from.x();
    const double width = to.x() - a;
    const float fromValue = float(from.y());
    const float toValue = float(to.y());
    const double chord = (double(toValue) - fromValue) / width;
    const double square = (3 * chord - 2 * double(fromSlope) - toSlope) / width;
    const double cube = (double(fromSlope) + toSlope - 2 * chord) / (width * width);
    return Polynome(QVector4D(float(cube), float(square - 3 * a * cube),
                              float(fromSlope - 2 * a * square + 3 * a * a * cube),
                              float(fromValue - a * fromSlope + a * a * (square - a * cube))));
}

} // namespace

Polynome::Polynome(const QVector4D& coefficients)
    : m_coefs{coefficients.x(), coefficients.y(), coefficients.z(), coefficients.w()}
{
}

double Polynome::calc(double x) const
{
    double value = 0;
    for (qsizetype k = 0; k < m_coefs.size(); ++k) {
        double power = 1;
        for (qsizetype i = k + 1; i < m_coefs.size(); ++i) power *= x;
        value += m_coefs.at(k) * power;
    }
    return value;
}

QDebug operator<<(QDebug debug, const Polynome& polynome)
{
    const QDebugStateSaver saver(debug);
    debug.nospace() << "(";
    const char* separator = "";
    for (double coefficient : polynome.coefs()) {
        debug << separator << coefficient;
        separator = ", ";
    }
    return debug << ")";
}

Interpolant::Interpolant(const QList<QPointF>& points)
    : m_points(points)
{
    buildCurve();
}

void Interpolant::buildCurve()
{
    if (m_points.isEmpty()) return;
    QList<QPointF> points = m_points;
    std::stable_sort(points.begin(), points.end(),
                     [](const QPointF& a, const QPointF& b) { return a.x() < b.x(); });
    const QList<double> slope = slopes(points);
    for (qsizetype i = 1; i < points.size(); ++i) {
        const QPointF& from = points.at(i - 1);
        const QPointF& to = points.at(i);
        if (from.x() < to.x())
            m_segments.insert(to.x(), cubic(from, to, float(slope.at(i - 1)), float(slope.at(i))));
    }

    moveTo(points.first());
    for (double x = points.first().x(); x < points.last().x(); x += SAMPLE_STEP)
        lineTo(x, valuePointAt(x));
    lineTo(points.last());
}

double Interpolant::valuePointAt(double x) const
{
    const auto segment = m_segments.lowerBound(x);
    if (segment == m_segments.end()) {
        qDebug() << "";
        qDebug() << "valueX" << x;
        qDebug() << "lowerBound is Null";
        return 0;
    }
    return segment->calc(x);
}
