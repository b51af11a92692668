#pragma once
#include "Foundation/Sphere.h"

namespace PLOQ {
// An endless cone that opens from its vertex along its axis, which has length 1.
struct Cone {
    Cone(const Vector3& newVertex, const Vector3& newAxis, float newHalfAngle);

    Vector3 vertex, axis;
    float halfAngle;
    // Of the half-angle.
    float cosine, sine, cosineSquared, sineSquared, inverseSine;
};

bool ConeIntersectsSphere(const Cone& cone, const Sphere& sphere);
}
