#pragma once

/// Affine maps in space: three rows of four floats, the last column being the translation.
namespace HVUtils {

using AffineMatrix = float[3][4];

/// A map given by its parts: scale, mirror, shear and rotation act about the pivot.
struct ComposedTransform
{
    float scale[3] = {1, 1, 1};
    int mirror[3] = {0, 0, 0}; ///< other than 0: the scale counts negative
    /// What stands beside the scales, row by row: (0,1), (0,2), (1,0), (1,2), (2,0), (2,1).
    float shear[6] = {0, 0, 0, 0, 0, 0};
    float rotation[3] = {0, 0, 0}; ///< degrees about x, y and z, in this order
    float translation[3] = {0, 0, 0};
    float pivot[3] = {0, 0, 0};
};

/// The product maps by b first, then by a.
void multiplyAffineMatrix(AffineMatrix& a, const AffineMatrix& b);
void multiplyAffineMatrix(AffineMatrix& out, const AffineMatrix& a, const AffineMatrix& b);
/// A map that cannot be undone gives infinite parts.
void invertMatrix(const AffineMatrix& m, AffineMatrix& out);

/// The angles about x, y and z, in radians, that make up a rotation: two solutions, or one when y
/// turns by 90 degrees. Then the angle about z is free and read from out[0][2].
int extractRotationAngles(const AffineMatrix& m, float out[2][3]);

/// Fills scale, rotation and translation only.
void matrixToComposedTrans(const AffineMatrix& m, ComposedTransform& t);
void composedTransToMatrix(AffineMatrix& out, const ComposedTransform& t);
/// Undoes composedTransToMatrix() unless both shear and scale are at work.
void composedTransToMatrixInv(AffineMatrix& out, const ComposedTransform& t);

/// An affine map as a value.
class TransformMatrix
{
public:
    explicit TransformMatrix(const ComposedTransform& t, bool inverse = false);

    TransformMatrix& operator=(const ComposedTransform& t);
    TransformMatrix& operator*=(const TransformMatrix& other);
    TransformMatrix& operator*=(const ComposedTransform& t);
    TransformMatrix operator*(const TransformMatrix& other) const;
    TransformMatrix operator*(const ComposedTransform& t) const;

    AffineMatrix m;
};

} // namespace HVUtils
