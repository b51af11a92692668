#include "Foundation/Rotation.h"

namespace PLOQ {
// The transpose of the upper 3x3 times itself: the identity for a rotation.
static Matrix3D MultiplyAxes(const Matrix3D& matrix) {
    Matrix3D products;
    for (int a = 0; a < 3; ++a)
        for (int b = 0; b < 3; ++b)
            products[a + 4 * b] = matrix[4 * a] * matrix[4 * b] + matrix[4 * a + 1] * matrix[4 * b + 1] +
                                  matrix[4 * a + 2] * matrix[4 * b + 2];
    return products;
}

bool IsRotation(const Matrix3D& matrix, float tolerance) {
    return MultiplyAxes(matrix).AlmostEqual3x3(Matrix3D::Identity(), tolerance) && Matrix3D::Determinant4(matrix) > 0;
}

// Each round, R becomes R (3 - R^T R) / 2, which squares the error and favours no axis.
void StraightenRotation(Matrix3D& matrix) {
    for (int round = 0; round < 4 && !IsRotation(matrix, 1e-6f); ++round) {
        Matrix3D correction = MultiplyAxes(matrix);
        for (int i = 0; i < 12; ++i)
            correction[i] = (3 * Matrix3D::Identity()[i] - correction[i]) / 2;
        matrix *= correction;
    }
}
}
