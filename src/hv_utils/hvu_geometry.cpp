#include "hv_utils/hvu_geometry.h"

#include <cmath>

namespace HVUtils {

RotationMatrix::RotationMatrix(float ax, float ay, float az)
{
    constexpr float RADIANS = 0.017453292f;
    const float cx = std::cos(ax * RADIANS);
    const float sx = std::sin(ax * RADIANS);
    const float cy = std::cos(ay * RADIANS);
    const float sy = std::sin(ay * RADIANS);
    const float cz = std::cos(az * RADIANS);
    const float sz = std::sin(az * RADIANS);
    const float rows[3][3] = {{cy * cz, sx * sy * cz - cx * sz, cx * sy * cz + sx * sz},
                              {cy * sz, sx * sy * sz + cx * cz, cx * sy * sz - sx * cz},
                              {-sy, sx * cy, cx * cy}};
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) m[row][column] = rows[row][column];
}

void Vector::rotate(float ax, float ay, float az)
{
    const auto& m = RotationMatrix(ax, ay, az).m;
    *this = {m[0][0] * x + m[0][1] * y + m[0][2] * z, m[1][0] * x + m[1][1] * y + m[1][2] * z,
             m[2][0] * x + m[2][1] * y + m[2][2] * z};
}

Vector Vector::rotated(float ax, float ay, float az) const
{
    Vector result = *this;
    result.rotate(ax, ay, az);
    return result;
}

void Vector::rotateInv(float ax, float ay, float az)
{
    const auto& m = RotationMatrix(ax, ay, az).m;
    *this = {m[0][0] * x + m[1][0] * y + m[2][0] * z, m[0][1] * x + m[1][1] * y + m[2][1] * z,
             m[0][2] * x + m[1][2] * y + m[2][2] * z};
}

Vector Vector::rotatedInv(float ax, float ay, float az) const
{
    Vector result = *this;
    result.rotateInv(ax, ay, az);
    return result;
}

void Point::rotate(float ax, float ay, float az, float cx, float cy, float cz)
{
    *this = Point{cx, cy, cz} + Vector{x - cx, y - cy, z - cz}.rotated(ax, ay, az);
}

Point Point::rotated(float ax, float ay, float az, float cx, float cy, float cz) const
{
    Point result = *this;
    result.rotate(ax, ay, az, cx, cy, cz);
    return result;
}

void Point::rotateInv(float ax, float ay, float az, float cx, float cy, float cz)
{
    *this = Point{-cx, -cy, -cz} + Vector{x + cx, y + cy, z + cz}.rotatedInv(ax, ay, az);
}

Point Point::rotatedInv(float ax, float ay, float az, float cx, float cy, float cz) const
{
    Point result = *this;
    result.rotateInv(ax, ay, az, cx, cy, cz);
    return result;
}

void Ray::rotate(float ax, float ay, float az, float cx, float cy, float cz)
{
    origin.rotate(ax, ay, az, cx, cy, cz);
    direction.rotate(ax, ay, az);
}

Ray Ray::rotated(float ax, float ay, float az, float cx, float cy, float cz) const
{
    Ray result = *this;
    result.rotate(ax, ay, az, cx, cy, cz);
    return result;
}

void Ray::rotateInv(float ax, float ay, float az, float cx, float cy, float cz)
{
    origin.rotateInv(ax, ay, az, cx, cy, cz);
    direction.rotateInv(ax, ay, az);
}

Ray Ray::rotatedInv(float ax, float ay, float az, float cx, float cy, float cz) const
{
    Ray result = *this;
    result.rotateInv(ax, ay, az, cx, cy, cz);
    return result;
}

void Quaternion::getRotationAngles(float* out) const
{
    constexpr float RIGHT_ANGLE = 1.5707964f;
    const float e = 2.0f * (q1 * q2 + q3 * q0);
    const float g = q0 * q0 + q1 * q1 + q2 * q2 + q3 * q3;
    // At the poles the angles about x and y cannot be told apart.
    if (std::abs(e) > 0.999f * g) {
        const float side = e > 0 ? 1.0f : -1.0f;
        out[0] = 0.0f;
        out[1] = side * float(2.0 * std::atan2(double(q1), double(q0)));
        out[2] = side * RIGHT_ANGLE;
        return;
    }
    out[0] = float(std::atan2(double(2.0f * (q1 * q0 - q2 * q3)),
                              double(q0 * q0 - q1 * q1 + q2 * q2 - q3 * q3)));
    out[1] = float(std::atan2(double(2.0f * (q2 * q0 - q1 * q3)),
                              double(q0 * q0 + q1 * q1 - q2 * q2 - q3 * q3)));
    out[2] = float(std::asin(double(e / g)));
}

} // namespace HVUtils
