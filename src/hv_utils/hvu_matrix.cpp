#include "hv_utils/hvu_matrix.h"

#include "hv_utils/hvu_geometry.h"

#include <algorithm>
#include <cmath>

namespace HVUtils {

using LinearMatrix = float[3][3];

void multiplyAffineMatrix(AffineMatrix& out, const AffineMatrix& a, const AffineMatrix& b)
{
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 4; ++column) {
            float sum = column == 3 ? a[row][3] : 0.0f;
            for (int k = 0; k < 3; ++k) sum += a[row][k] * b[k][column];
            out[row][column] = sum;
        }
    }
}

void multiplyAffineMatrix(AffineMatrix& a, const AffineMatrix& b)
{
    AffineMatrix product;
    multiplyAffineMatrix(product, a, b);
    std::copy_n(&product[0][0], 12, &a[0][0]);
}

/// Elimination with the largest pivot of each column, beside a unit matrix.
void invertMatrix(const AffineMatrix& m, AffineMatrix& out)
{
    float rows[3][6];
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            rows[row][column] = m[row][column];
            rows[row][column + 3] = row == column ? 1.0f : 0.0f;
        }
    }
    for (int column = 0; column < 3; ++column) {
        int pivot = column;
        for (int row = column + 1; row < 3; ++row)
            if (std::fabs(rows[row][column]) > std::fabs(rows[pivot][column])) pivot = row;
        std::swap(rows[column], rows[pivot]);
        const float factor = 1.0f / rows[column][column];
        for (float& value : rows[column]) value *= factor;
        for (int row = 0; row < 3; ++row) {
            if (row == column) continue;
            const float share = rows[row][column];
            for (int k = 0; k < 6; ++k) rows[row][k] -= share * rows[column][k];
        }
    }
    const float translation[] = {m[0][3], m[1][3], m[2][3]};
    for (int row = 0; row < 3; ++row) {
        out[row][3] = 0.0f;
        for (int column = 0; column < 3; ++column) {
            out[row][column] = rows[row][column + 3];
            out[row][3] -= out[row][column] * translation[column];
        }
    }
}

int extractRotationAngles(const AffineMatrix& m, float out[2][3])
{
    constexpr float PI = 3.1415927f;
    if (m[2][0] > -0.99999f && m[2][0] < 0.99999f) {
        const float y = std::asin(-m[2][0]);
        const float angles[] = {y, PI - y};
        for (int i = 0; i < 2; ++i) {
            const float k = 1.0f / std::cos(angles[i]);
            out[i][0] = std::atan2(m[2][1] * k, m[2][2] * k);
            out[i][1] = angles[i];
            out[i][2] = std::atan2(m[1][0] * k, m[0][0] * k);
        }
        return 2;
    }
    const float z = out[0][2];
    const bool isUp = m[2][0] < 0;
    out[0][1] = isUp ? PI / 2 : -PI / 2;
    out[0][0] = isUp ? z + std::atan2(m[0][1], m[0][2]) : std::atan2(-m[0][1], -m[0][2]) - z;
    return 1;
}

void matrixToComposedTrans(const AffineMatrix& m, ComposedTransform& t)
{
    constexpr float DEGREES = 57.2957763671875f;
    for (int column = 0; column < 3; ++column) {
        t.scale[column] = std::sqrt(m[0][column] * m[0][column] + m[1][column] * m[1][column] +
                                    m[2][column] * m[2][column]);
        t.translation[column] = m[column][3];
    }
    const auto& [sx, sy, sz] = t.scale;
    const float o = m[2][0] / sx;
    const bool isFree = o > -0.99f && o < 0.99f;
    t.rotation[0] = isFree ? std::atan2(m[2][1] / sy, m[2][2] / sz) * DEGREES : 0.0f;
    t.rotation[1] = std::asin(std::clamp(-o, -1.0f, 1.0f)) * DEGREES;
    t.rotation[2] =
        (isFree ? std::atan2(m[1][0] / sx, m[0][0] / sx) : std::atan2(m[1][2] / sz, m[0][2] / sz)) *
        DEGREES;
}

static float signedScale(const ComposedTransform& t, int axis)
{
    return t.mirror[axis] ? -t.scale[axis] : t.scale[axis];
}

/// The shear terms around the given diagonal.
static void fillShear(LinearMatrix& out, const ComposedTransform& t, const float diagonal[3])
{
    const float* shear = t.shear;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            out[row][column] = row == column ? diagonal[row] : *shear++;
}

static void invertLinear(LinearMatrix& m)
{
    const auto minor = [&](int row, int column) {
        const int r1 = (row + 1) % 3;
        const int r2 = (row + 2) % 3;
        const int c1 = (column + 1) % 3;
        const int c2 = (column + 2) % 3;
        return m[r1][c1] * m[r2][c2] - m[r1][c2] * m[r2][c1];
    };
    const float determinant = m[0][0] * minor(0, 0) + m[0][1] * minor(0, 1) + m[0][2] * minor(0, 2);
    LinearMatrix inverse;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            inverse[row][column] = minor(column, row) / determinant;
    std::copy_n(&inverse[0][0], 9, &m[0][0]);
}

void composedTransToMatrix(AffineMatrix& out, const ComposedTransform& t)
{
    const RotationMatrix rotation(t.rotation[0], t.rotation[1], t.rotation[2]);
    const float diagonal[] = {signedScale(t, 0), signedScale(t, 1), signedScale(t, 2)};
    LinearMatrix scaled;
    fillShear(scaled, t, diagonal);
    for (int row = 0; row < 3; ++row) {
        out[row][3] = t.translation[row] + t.pivot[row];
        for (int column = 0; column < 3; ++column) {
            float sum = 0.0f;
            for (int k = 0; k < 3; ++k) sum += rotation.m[row][k] * scaled[k][column];
            out[row][column] = sum;
            out[row][3] -= sum * t.pivot[column];
        }
    }
}

void composedTransToMatrixInv(AffineMatrix& out, const ComposedTransform& t)
{
    const RotationMatrix rotation(t.rotation[0], t.rotation[1], t.rotation[2]);
    const float ones[] = {1.0f, 1.0f, 1.0f};
    LinearMatrix shear;
    fillShear(shear, t, ones);
    invertLinear(shear);
    for (int row = 0; row < 3; ++row) {
        out[row][3] = t.pivot[row];
        for (int column = 0; column < 3; ++column) {
            float sum = 0.0f;
            for (int k = 0; k < 3; ++k) sum += shear[row][k] * rotation.m[column][k];
            out[row][column] = sum / signedScale(t, row);
            out[row][3] -= out[row][column] * (t.pivot[column] + t.translation[column]);
        }
    }
}

TransformMatrix::TransformMatrix(const ComposedTransform& t, bool inverse)
{
    if (inverse)
        composedTransToMatrixInv(m, t);
    else
        composedTransToMatrix(m, t);
}

TransformMatrix& TransformMatrix::operator=(const ComposedTransform& t)
{
    composedTransToMatrix(m, t);
    return *this;
}

TransformMatrix& TransformMatrix::operator*=(const TransformMatrix& other)
{
    multiplyAffineMatrix(m, other.m);
    return *this;
}

TransformMatrix& TransformMatrix::operator*=(const ComposedTransform& t)
{
    return *this *= TransformMatrix(t);
}

TransformMatrix TransformMatrix::operator*(const TransformMatrix& other) const
{
    TransformMatrix result = *this;
    return result *= other;
}

TransformMatrix TransformMatrix::operator*(const ComposedTransform& t) const
{
    return *this * TransformMatrix(t);
}

} // namespace HVUtils
