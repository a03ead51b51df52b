#pragma once

/// Points and directions in space, turned by three angles in degrees: first about x, then y, then
/// z, each right-handed.
namespace HVUtils {

struct Vector
{
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;

    void rotate(float ax, float ay, float az);
    Vector rotated(float ax, float ay, float az) const;
    /// Undoes rotate() with the same angles.
    void rotateInv(float ax, float ay, float az);
    Vector rotatedInv(float ax, float ay, float az) const;
};

struct Point
{
    float x = 0.0f;
    float y = 0.0f;
    float z = 0.0f;

    Point operator+(const Vector& v) const { return {x + v.x, y + v.y, z + v.z}; }
    Point operator-(const Vector& v) const { return {x - v.x, y - v.y, z - v.z}; }
    Point& operator+=(const Vector& v) { return *this = *this + v; }
    Point& operator-=(const Vector& v) { return *this = *this - v; }

    /// Turns the point about the centre (cx, cy, cz).
    void rotate(float ax, float ay, float az, float cx, float cy, float cz);
    Point rotated(float ax, float ay, float az, float cx, float cy, float cz) const;
    /// Turns the other way about the point opposite to the centre, (-cx, -cy, -cz); so it undoes
    /// rotate() only when the centre is the origin.
    void rotateInv(float ax, float ay, float az, float cx, float cy, float cz);
    Point rotatedInv(float ax, float ay, float az, float cx, float cy, float cz) const;
};

struct Ray
{
    Point origin;
    Vector direction;

    void rotate(float ax, float ay, float az, float cx, float cy, float cz);
    Ray rotated(float ax, float ay, float az, float cx, float cy, float cz) const;
    void rotateInv(float ax, float ay, float az, float cx, float cy, float cz);
    Ray rotatedInv(float ax, float ay, float az, float cx, float cy, float cz) const;
};

/// q0 is the scalar part. It need not be normalised.
struct Quaternion
{
    float q0 = 1.0f;
    float q1 = 0.0f;
    float q2 = 0.0f;
    float q3 = 0.0f;

    /// The angles about x, y and z in radians, to be applied in the order x, z, y.
    void getRotationAngles(float* out) const;
};

/// The rotation by three angles in degrees as rows of a matrix.
struct RotationMatrix
{
    RotationMatrix(float ax, float ay, float az);

    float m[3][3];
};

} // namespace HVUtils
