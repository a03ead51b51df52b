#include "hv_utils/hvu_polynomial.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace HVUtils {

static bool isZero(double value)
{
    return value > -1e-90 && value < 1e-90;
}

static double cubeRoot(double value)
{
    if (value == 0) return 0;
    return value > 0 ? std::pow(value, 1.0 / 3.0) : -std::pow(-value, 1.0 / 3.0);
}

int solveQuadric(const double c[3], double s[2])
{
    const double p = c[1] / (2 * c[2]);
    const double q = c[0] / c[2];
    const double discriminant = p * p - q;
    if (isZero(discriminant)) {
        s[0] = -p;
        return 1;
    }
    if (discriminant < 0) return 0;
    const double root = std::sqrt(discriminant);
    s[0] = root - p;
    s[1] = -root - p;
    return 2;
}

/// Cardano's method.
int solveCubic(const double c[4], double s[3])
{
    const double a = c[2] / c[3];
    const double b = c[1] / c[3];
    const double p = (-a * a / 3 + b) / 3;
    const double q = (2.0 / 27 * a * a * a - a * b / 3 + c[0] / c[3]) / 2;
    const double discriminant = q * q + p * p * p;
    int count = 0;
    if (isZero(discriminant)) {
        if (isZero(q)) {
            s[count++] = 0;
        } else {
            const double u = cubeRoot(-q);
            s[count++] = 2 * u;
            s[count++] = -u;
        }
    } else if (discriminant < 0) {
        const double angle = std::acos(-q / std::sqrt(-p * p * p)) / 3;
        const double t = 2 * std::sqrt(-p);
        s[count++] = t * std::cos(angle);
        s[count++] = -t * std::cos(angle + M_PI / 3);
        s[count++] = -t * std::cos(angle - M_PI / 3);
    } else {
        const double root = std::sqrt(discriminant);
        s[count++] = cubeRoot(root - q) - cubeRoot(root + q);
    }
    for (int i = 0; i < count; ++i) s[i] -= a / 3;
    return count;
}

/// Ferrari's method.
int solveQuartic(const double c[5], double s[4])
{
    const double a = c[3] / c[4];
    const double b = c[2] / c[4];
    const double d = c[1] / c[4];
    const double p = -3.0 / 8 * a * a + b;
    const double q = a * a * a / 8 - a * b / 2 + d;
    const double r = -3.0 / 256 * a * a * a * a + a * a * b / 16 - a * d / 4 + c[0] / c[4];
    int count = 0;
    if (isZero(r)) {
        const double cubic[] = {q, p, 0, 1};
        count = solveCubic(cubic, s);
        s[count++] = 0;
    } else {
        const double resolvent[] = {r * p / 2 - q * q / 8, -r, -p / 2, 1};
        double roots[3];
        solveCubic(resolvent, roots);
        const double z = roots[0];
        double u = z * z - r;
        double v = 2 * z - p;
        for (double* square : {&u, &v}) {
            if (isZero(*square))
                *square = 0;
            else if (*square < 0)
                return 0;
            else
                *square = std::sqrt(*square);
        }
        const double first[] = {z - u, q < 0 ? -v : v, 1};
        const double second[] = {z + u, q < 0 ? v : -v, 1};
        count = solveQuadric(first, s);
        count += solveQuadric(second, s + count);
    }
    for (int i = 0; i < count; ++i) s[i] -= a / 4;
    return count;
}

int findMonicQuadraticZeros(float b, float c, float& r0, float& r1)
{
    return findQuadraticZeros(1.0f, b, c, r0, r1);
}

int findQuadraticZeros(float a, float b, float c, float& r0, float& r1)
{
    const float discriminant = b * b - 4.0f * a * c;
    if (discriminant < 0) return 0;
    if (!(discriminant > 0)) {
        r0 = -b / (2.0f * a);
        return 1;
    }
    const float root = std::sqrt(discriminant);
    const float q = b < 0 ? -(b - root) / 2.0f : -(b + root) / 2.0f;
    r0 = std::min(q / a, c / q);
    r1 = std::max(q / a, c / q);
    return 2;
}

namespace {

constexpr int MAXIMUM_DEGREE = 8;
constexpr double EPSILON = std::numeric_limits<double>::epsilon();

struct CplxNum
{
    double re = 0;
    double im = 0;
};

/// The method of Jenkins and Traub for real coefficients: a polynomial K, shifted again and again,
/// leads to the smallest root or pair of roots, by which the polynomial is then divided.
class RootSearch
{
public:
    RootSearch(int degree, const double* coefficients)
        : m_degree(degree)
    {
        std::copy_n(coefficients, degree + 1, m_p);
    }

    std::vector<CplxNum> run();

private:
    /// Which of the two scalings keeps the division by the quadratic stable.
    enum Scaling { ByC, ByD, NearFactor };

    /// How fast an estimate settles, by the relative changes of its last two steps.
    struct Convergence
    {
        void add(double next, bool canMeasure)
        {
            double nextChange = 1;
            if (canMeasure && next != 0) nextChange = std::fabs((next - value) / next);
            measure = canMeasure && nextChange < change ? nextChange * change : 1;
            value = next;
            change = nextChange;
        }
        bool isNear() const { return measure < bound; }

        double value;
        double change = 1;
        double measure = 1;
        double bound = 0.25;
    };

    void scaleCoefficients();
    double lowerBound() const;
    void startK();
    bool findRoots();
    bool fixedShift(int steps);
    bool closeIn(double u, double v, double s, Convergence* quadratic, Convergence* linear);
    bool quadraticIteration(double u, double v);
    bool linearIteration(double* s, bool* isCluster);
    void divideByQuadratic();
    void estimateScaling();
    void nextPoly();
    void quadraticEstimates(double* u, double* v) const;
    void shiftK();
    static void dividePolyEx(int degree, double u, double v, const double* p, double* quotient,
                             double* a, double* b);
    static void quadraticRoots(double a, double b, double c, CplxNum* smaller, CplxNum* larger);

    int m_degree;
    double m_p[MAXIMUM_DEGREE + 1] = {};
    double m_quotient[MAXIMUM_DEGREE + 1] = {};
    double m_k[MAXIMUM_DEGREE + 1] = {};
    double m_quotientK[MAXIMUM_DEGREE + 1] = {};
    // x^2 + ux + v, the remainders b(x + u) + a of p and d(x + u) + c of K, and what follows from
    // them.
    double m_u = 0;
    double m_v = 0;
    double m_a = 0;
    double m_b = 0;
    double m_c = 0;
    double m_d = 0;
    double m_f = 0;
    double m_g = 0;
    double m_h = 0;
    double m_a1 = 0;
    double m_a3 = 0;
    double m_a7 = 0;
    Scaling m_scaling = ByC;
    // The direction of the next shift; it turns on through all searches.
    double m_x = 0.70710678;
    double m_y = -0.70710678;
    CplxNum m_found[2];
    int m_foundCount = 0;
};

std::vector<CplxNum> RootSearch::run()
{
    constexpr int MOST_RESTARTS = 3;
    std::vector<CplxNum> roots;
    int restarts = 0;
    while (m_degree > 2) {
        scaleCoefficients();
        if (!findRoots()) {
            if (++restarts > MOST_RESTARTS) return roots;
            continue;
        }
        roots.insert(roots.end(), m_found, m_found + m_foundCount);
        m_degree -= m_foundCount;
        std::copy_n(m_quotient, m_degree + 1, m_p);
    }
    if (m_degree == 2) {
        CplxNum pair[2];
        quadraticRoots(m_p[0], m_p[1], m_p[2], &pair[0], &pair[1]);
        roots.insert(roots.end(), pair, pair + 2);
    } else if (m_degree == 1) {
        roots.push_back({-m_p[1] / m_p[0], 0});
    }
    return roots;
}

/// Keeps small coefficients from vanishing; a power of 2 costs no precision.
void RootSearch::scaleCoefficients()
{
    double largest = 0;
    double smallest = std::numeric_limits<double>::max();
    for (int i = 0; i <= m_degree; ++i) {
        const double size = std::fabs(m_p[i]);
        largest = std::max(largest, size);
        if (size != 0) smallest = std::min(smallest, size);
    }
    const double scale = std::ldexp(1.0, -970) / smallest;
    const bool fits =
        scale <= 1 ? largest >= 10 : largest * scale <= std::numeric_limits<double>::max();
    if (!fits) return;
    const double logarithm = std::log(scale == 0 ? std::numeric_limits<double>::min() : scale);
    const int exponent = std::clamp(int(logarithm / 0.69314718 + 0.5), -30, 30);
    for (int i = 0; i <= m_degree; ++i) m_p[i] = std::ldexp(m_p[i], exponent);
}

/// Cauchy's bound: no root is nearer to 0.
double RootSearch::lowerBound() const
{
    double sizes[MAXIMUM_DEGREE + 1];
    for (int i = 0; i <= m_degree; ++i) sizes[i] = std::fabs(m_p[i]);
    sizes[m_degree] = -sizes[m_degree];
    const auto valueAt = [&](double x, double* slope) {
        double value = 0;
        *slope = 0;
        for (int i = 0; i <= m_degree; ++i) {
            *slope = *slope * x + value;
            value = value * x + sizes[i];
        }
        return value;
    };
    const double last = -sizes[m_degree];
    double x = std::exp((std::log(last) - std::log(sizes[0])) / m_degree);
    if (sizes[m_degree - 1] != 0) x = std::min(x, last / sizes[m_degree - 1]);
    double slope = 0;
    while (valueAt(x * 0.1, &slope) > 0) x *= 0.1;
    double step = x;
    while (std::fabs(step / x) > 0.005) {
        step = valueAt(x, &slope);
        step /= slope;
        x -= step;
    }
    return x;
}

/// The derivative, after five steps without shift.
void RootSearch::startK()
{
    for (int i = 0; i < m_degree; ++i) m_k[i] = (m_degree - i) * m_p[i] / m_degree;
    bool isSmall = m_k[m_degree - 1] == 0;
    for (int step = 0; step < 5; ++step) {
        const double factor = isSmall ? 0 : -m_p[m_degree] / m_k[m_degree - 1];
        for (int i = m_degree - 1; i > 0; --i)
            m_k[i] = isSmall ? m_k[i - 1] : factor * m_k[i - 1] + m_p[i];
        m_k[0] = isSmall ? 0 : m_p[0];
        const double last = std::fabs(m_k[m_degree - 1]);
        isSmall = isSmall ? last == 0 : last <= std::fabs(m_p[m_degree - 1]) * EPSILON * 10;
    }
}

/// Finds one root or a pair and leaves the rest of the polynomial in m_quotient.
bool RootSearch::findRoots()
{
    constexpr int MOST_SHIFTS = 20;
    constexpr double COSINE = -0.06975647; // of 94 degrees
    constexpr double SINE = 0.99756405;
    const double bound = lowerBound();
    startK();
    double start[MAXIMUM_DEGREE + 1];
    std::copy_n(m_k, m_degree, start);
    for (int shift = 1; shift <= MOST_SHIFTS; ++shift) {
        const double x = COSINE * m_x - SINE * m_y;
        m_y = SINE * m_x + COSINE * m_y;
        m_x = x;
        m_u = -2 * bound * m_x;
        m_v = bound;
        m_foundCount = 0;
        if (fixedShift(20 * shift)) return true;
        std::copy_n(start, m_degree, m_k);
    }
    return false;
}

/// Steps with one shift until a root or a quadratic factor seems near, then closes in on it.
bool RootSearch::fixedShift(int steps)
{
    Convergence quadratic{m_v};
    Convergence linear{-m_u / 2};
    divideByQuadratic();
    estimateScaling();
    for (int step = 0; step < steps; ++step) {
        nextPoly();
        estimateScaling();
        double u = 0;
        double v = 0;
        quadraticEstimates(&u, &v);
        const double last = m_k[m_degree - 1];
        const double s = last != 0 ? -m_p[m_degree] / last : 0;
        const bool canMeasure = step > 0 && m_scaling != NearFactor;
        quadratic.add(v, canMeasure);
        linear.add(s, canMeasure);
        if (!quadratic.isNear() && !linear.isNear()) continue;
        if (closeIn(u, v, s, &quadratic, &linear)) return true;
        divideByQuadratic();
        estimateScaling();
    }
    return false;
}

/// Tries the better of the two iterations first, and the other one when that fails.
bool RootSearch::closeIn(double u, double v, double s, Convergence* quadratic, Convergence* linear)
{
    const double savedU = m_u;
    const double savedV = m_v;
    double savedK[MAXIMUM_DEGREE + 1];
    std::copy_n(m_k, m_degree, savedK);
    const auto restore = [&] {
        m_u = savedU;
        m_v = savedV;
        std::copy_n(savedK, m_degree, m_k);
    };
    const bool mayLinear = linear->isNear();
    const bool mayQuadratic = quadratic->isNear();
    bool triesLinear = mayLinear && (!mayQuadratic || linear->measure < quadratic->measure);
    bool hasTriedLinear = false;
    bool hasTriedQuadratic = false;
    while (true) {
        bool isCluster = false;
        if (triesLinear) {
            if (linearIteration(&s, &isCluster)) return true;
            hasTriedLinear = true;
            linear->bound *= 0.25;
        } else {
            if (quadraticIteration(u, v)) return true;
            hasTriedQuadratic = true;
            quadratic->bound *= 0.25;
        }
        if (isCluster) {
            u = -2 * s;
            v = s * s;
            triesLinear = false;
            continue;
        }
        restore();
        triesLinear = !triesLinear && mayLinear && !hasTriedLinear;
        if (!triesLinear && (!mayQuadratic || hasTriedQuadratic)) return false;
    }
}

/// Shifts by the quadratic factor itself, which each step corrects.
bool RootSearch::quadraticIteration(double u, double v)
{
    constexpr int MOST_STEPS = 20;
    m_u = u;
    m_v = v;
    bool hasTriedCluster = false;
    double oldSize = 0;
    double change = 0;
    for (int step = 1;; ++step) {
        CplxNum smaller;
        CplxNum larger;
        quadraticRoots(1, m_u, m_v, &smaller, &larger);
        // Roots that differ much are found one by one.
        if (std::fabs(std::fabs(smaller.re) - std::fabs(larger.re)) > 0.01 * std::fabs(larger.re))
            return false;
        divideByQuadratic();
        const double size = std::fabs(m_a - smaller.re * m_b) + std::fabs(smaller.im * m_b);
        const double modulus = std::sqrt(std::fabs(m_v));
        const double t = -smaller.re * m_b;
        double error = 2 * std::fabs(m_quotient[0]);
        for (int i = 1; i < m_degree; ++i) error = error * modulus + std::fabs(m_quotient[i]);
        error = error * modulus + std::fabs(m_a + t);
        error = EPSILON * (9 * error - 7 * (std::fabs(m_a + t) + std::fabs(m_b) * modulus) +
                           2 * std::fabs(t));
        if (size <= 20 * error) {
            m_found[0] = smaller;
            m_found[1] = larger;
            m_foundCount = 2;
            return true;
        }
        if (step > MOST_STEPS) return false;
        if (step >= 2 && change <= 0.01 && size >= oldSize && !hasTriedCluster) {
            change = std::sqrt(std::max(change, EPSILON));
            m_u -= m_u * change;
            m_v += m_v * change;
            divideByQuadratic();
            for (int i = 0; i < 5; ++i) {
                estimateScaling();
                nextPoly();
            }
            hasTriedCluster = true;
            step = 0;
        }
        oldSize = size;
        estimateScaling();
        nextPoly();
        estimateScaling();
        quadraticEstimates(&u, &v);
        if (v == 0) return false;
        change = std::fabs((v - m_v) / v);
        m_u = u;
        m_v = v;
    }
}

/// Shifts by a real root, which each step corrects. Near a cluster of roots it gives up with the
/// place reached.
bool RootSearch::linearIteration(double* s, bool* isCluster)
{
    constexpr int MOST_STEPS = 10;
    double x = *s;
    double correction = 0;
    double oldSize = 0;
    for (int step = 1;; ++step) {
        double value = 0;
        for (int i = 0; i <= m_degree; ++i) {
            value = value * x + m_p[i];
            m_quotient[i] = value;
        }
        const double size = std::fabs(value);
        double error = 0.5 * std::fabs(m_quotient[0]);
        for (int i = 1; i <= m_degree; ++i) error = error * std::fabs(x) + std::fabs(m_quotient[i]);
        if (size <= 20 * EPSILON * (2 * error - size)) {
            m_found[0] = {x, 0};
            m_foundCount = 1;
            return true;
        }
        if (step > MOST_STEPS) return false;
        if (step >= 2 && std::fabs(correction) <= 0.001 * std::fabs(x - correction) &&
            size >= oldSize) {
            *isCluster = true;
            *s = x;
            return false;
        }
        oldSize = size;
        const auto valueOfK = [&](double* quotient) {
            double sum = 0;
            for (int i = 0; i < m_degree; ++i) {
                sum = sum * x + m_k[i];
                if (quotient) quotient[i] = sum;
            }
            return sum;
        };
        const double k = valueOfK(m_quotientK);
        const bool isSmall = std::fabs(k) <= std::fabs(m_k[m_degree - 1]) * 10 * EPSILON;
        const double factor = isSmall ? 0 : -value / k;
        m_k[0] = isSmall ? 0 : m_quotient[0];
        for (int i = 1; i < m_degree; ++i)
            m_k[i] = isSmall ? m_quotientK[i - 1] : factor * m_quotientK[i - 1] + m_quotient[i];
        const double next = valueOfK(nullptr);
        const bool isLarge = std::fabs(next) > std::fabs(m_k[m_degree - 1]) * 10 * EPSILON;
        correction = isLarge ? -value / next : 0;
        x += correction;
    }
}

void RootSearch::divideByQuadratic()
{
    dividePolyEx(m_degree, m_u, m_v, m_p, m_quotient, &m_a, &m_b);
}

void RootSearch::estimateScaling()
{
    dividePolyEx(m_degree - 1, m_u, m_v, m_k, m_quotientK, &m_c, &m_d);
    if (std::fabs(m_c) <= std::fabs(m_k[m_degree - 1]) * 100 * EPSILON &&
        std::fabs(m_d) <= std::fabs(m_k[m_degree - 2]) * 100 * EPSILON) {
        m_scaling = NearFactor;
        return;
    }
    m_h = m_v * m_b;
    if (std::fabs(m_d) < std::fabs(m_c)) {
        m_scaling = ByC;
        const double e = m_a / m_c;
        m_f = m_d / m_c;
        m_g = m_u * e;
        m_a3 = m_a * e + (m_h / m_c + m_g) * m_b;
        m_a1 = m_b - m_a * (m_d / m_c);
        m_a7 = m_a + m_g * m_d + m_h * m_f;
    } else {
        m_scaling = ByD;
        const double e = m_a / m_d;
        m_f = m_c / m_d;
        m_g = m_u * m_b;
        m_a3 = (m_a + m_g) * e + m_h * (m_b / m_d);
        m_a1 = m_b * m_f - m_a;
        m_a7 = (m_f + m_u) * m_a + m_h;
    }
}

void RootSearch::shiftK()
{
    m_k[0] = 0;
    m_k[1] = 0;
    for (int i = 2; i < m_degree; ++i) m_k[i] = m_quotientK[i - 2];
}

void RootSearch::nextPoly()
{
    if (m_scaling == NearFactor) {
        shiftK();
        return;
    }
    const double reference = m_scaling == ByC ? m_b : m_a;
    const bool isSmall = std::fabs(m_a1) <= std::fabs(reference) * EPSILON * 10;
    const double a7 = isSmall ? m_a7 : m_a7 / m_a1;
    const double a3 = isSmall ? m_a3 : m_a3 / m_a1;
    const double whole = isSmall ? 0 : 1;
    m_k[0] = whole * m_quotient[0];
    m_k[1] = whole * m_quotient[1] - a7 * m_quotient[0];
    for (int i = 2; i < m_degree; ++i)
        m_k[i] = a3 * m_quotientK[i - 2] - a7 * m_quotient[i - 1] + whole * m_quotient[i];
}

/// A better quadratic factor; 0 when there is none.
void RootSearch::quadraticEstimates(double* u, double* v) const
{
    *u = 0;
    *v = 0;
    if (m_scaling == NearFactor) return;
    const bool byC = m_scaling == ByC;
    const double a4 = byC ? m_a + m_u * m_b + m_h * m_f : (m_a + m_g) * m_f + m_h;
    const double a5 = byC ? m_c + (m_u + m_v * m_f) * m_d : (m_f + m_u) * m_c + m_v * m_d;
    const double b1 = -m_k[m_degree - 1] / m_p[m_degree];
    const double b2 = -(m_k[m_degree - 2] + b1 * m_p[m_degree - 1]) / m_p[m_degree];
    const double c1 = m_v * b2 * m_a1;
    const double c2 = b1 * m_a7;
    const double c3 = b1 * b1 * m_a3;
    const double c4 = c1 - c2 - c3;
    const double divisor = a5 + b1 * a4 - c4;
    if (divisor == 0) return;
    *u = m_u - (m_u * (c3 + c2) + m_v * (b1 * m_a1 + b2 * m_a7)) / divisor;
    *v = m_v * (1 + c4 / divisor);
}

/// Divides by x^2 + ux + v; the remainder is b(x + u) + a.
void RootSearch::dividePolyEx(int degree, double u, double v, const double* p, double* quotient,
                              double* a, double* b)
{
    *b = quotient[0] = p[0];
    *a = quotient[1] = p[1] - *b * u;
    for (int i = 2; i <= degree; ++i) {
        quotient[i] = p[i] - *a * u - *b * v;
        *b = *a;
        *a = quotient[i];
    }
}

/// Roots of ax^2 + bx + c without overflow and cancellation.
void RootSearch::quadraticRoots(double a, double b, double c, CplxNum* smaller, CplxNum* larger)
{
    *smaller = {};
    *larger = {};
    if (a == 0) {
        if (b != 0) smaller->re = -c / b;
        return;
    }
    if (c == 0) {
        larger->re = -b / a;
        return;
    }
    const double half = b / 2;
    double sign = 0;
    double root = 0;
    if (std::fabs(half) < std::fabs(c)) {
        sign = half * (half / std::fabs(c)) - (c < 0 ? -a : a);
        root = std::sqrt(std::fabs(sign)) * std::sqrt(std::fabs(c));
    } else {
        sign = 1 - (a / half) * (c / half);
        root = std::sqrt(std::fabs(sign)) * std::fabs(half);
    }
    if (sign < 0) {
        *smaller = {-half / a, std::fabs(root / a)};
        *larger = {smaller->re, -smaller->im};
        return;
    }
    larger->re = (-half + (half >= 0 ? -root : root)) / a;
    if (larger->re != 0) smaller->re = c / larger->re / a;
}

bool countsAsReal(const CplxNum& root)
{
    return std::fabs(root.im) < 0.0005 || std::fabs(root.re) > 2000 * std::fabs(root.im);
}

bool countAsOne(float a, float b)
{
    return b - a < 0.0005f || std::min(std::fabs(a), std::fabs(b)) > 2000 * (b - a);
}

} // namespace

int findPolyZeros(int degree, const float* values, float* roots)
{
    if (degree < 1 || values[0] == 0) return 0;
    if (!std::all_of(values, values + degree + 1, [](float value) { return std::isfinite(value); }))
        return 0;
    int count = 0;
    for (; values[degree] == 0; --degree) roots[count++] = 0;
    if (degree > MAXIMUM_DEGREE) return 0;
    const std::vector<double> coefficients(values, values + degree + 1);
    for (const CplxNum& root : RootSearch(degree, coefficients.data()).run())
        if (countsAsReal(root)) roots[count++] = float(root.re);
    std::sort(roots, roots + count);
    for (int i = count - 2; i >= 0; --i) {
        if (!countAsOne(roots[i], roots[i + 1])) continue;
        roots[i] = (roots[i] + roots[i + 1]) * 0.5f;
        std::copy(roots + i + 2, roots + count, roots + i + 1);
        --count;
    }
    return count;
}

} // namespace HVUtils
