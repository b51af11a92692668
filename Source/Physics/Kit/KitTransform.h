#pragma once
#include "Foundation/Matrix3D.h"
#include <LinearMath/btTransform.h>

namespace PLOQ {
// The kit computes in double precision. What comes from outside has been rounded to single precision, so its axes are
// made perpendicular again: the third keeps its direction.
btTransform ToKitTransform(const Matrix3D& matrix);
Matrix3D FromKitTransform(const btTransform& transform);

inline btVector3 ToKitVector(const Vector3& v) {
    return {v.x, v.y, v.z};
}
inline Vector3 FromKitVector(const btVector3& v) {
    return {static_cast<float>(v.x()), static_cast<float>(v.y()), static_cast<float>(v.z())};
}
}
