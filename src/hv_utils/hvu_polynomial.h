#pragma once

/// Real roots of polynomials.
namespace HVUtils {

/// The closed forms for degrees 2, 3 and 4 take the constant term first. They return the number of
/// real roots in `s`, multiple ones once, as far as rounding lets them be told.
int solveQuadric(const double c[3], double s[2]);
int solveCubic(const double c[4], double s[3]);
int solveQuartic(const double c[5], double s[4]);

/// Roots of x^2 + bx + c and of ax^2 + bx + c, the smaller one in r0; a is not 0.
int findMonicQuadraticZeros(float b, float c, float& r0, float& r1);
int findQuadraticZeros(float a, float b, float c, float& r0, float& r1);

/// The distinct real roots of a polynomial of a degree up to 8, ascending; values[0] is the leading
/// coefficient and not 0. `roots` has room for `degree` roots. Roots that differ by less than
/// 0.0005 or a 2000th of their size count as one, their mean.
int findPolyZeros(int degree, const float* values, float* roots);

} // namespace HVUtils
