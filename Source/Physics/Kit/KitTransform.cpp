/*
 * Converts between the engine's matrices and Bullet's transforms, whose axes are the columns of
 * the basis.
 */
#include "Physics/Kit/KitTransform.h"

namespace PLOQ {
btTransform ToKitTransform(const Matrix3D& matrix) {
    const btVector3 z = ToKitVector(matrix.GetAxisZ()).normalized();
    // X and Z must not be parallel, or this product has no direction. Only the part of X
    // perpendicular to z counts.
    const btVector3 y = z.cross(ToKitVector(matrix.GetAxisX())).normalized();
    const btVector3 x = y.cross(z);
    return btTransform(btMatrix3x3(x.x(), y.x(), z.x(), x.y(), y.y(), z.y(), x.z(), y.z(), z.z()),
                       ToKitVector(matrix.GetPosition()));
}

Matrix3D FromKitTransform(const btTransform& transform) {
    Matrix3D matrix;
    for (int column = 0; column < 3; ++column)
        for (int row = 0; row < 3; ++row)
            matrix[row + 4 * column] = static_cast<float>(transform.getBasis()[row][column]);
    matrix.SetPosition(FromKitVector(transform.getOrigin()));
    return matrix;
}
}
