#pragma once
#include "Foundation/Matrix3D.h"

// Turning a field on the spot, as snapping does it.
namespace PLOQ {
inline void TurnAbout(Matrix3D& world, const Vector3& axis, float angle) {
    const Vector3 position = world.GetPosition();
    Matrix3D rotation;
    rotation.SetRotation(axis, angle);
    world = rotation * world;
    world.SetPosition(position);
}

// The shortest way that brings a direction of the field, `from`, to `to`. Both have length 1 and are not opposite; a
// difference of a quarter of a degree is none.
inline void TurnOnto(Matrix3D& world, const Vector3& from, const Vector3& to) {
    if (const float angle = SafeAcos(Vector3::Dot(from, to)); angle != 0)
        TurnAbout(world, Vector3::Cross(from, to), angle);
}

// These two are exact.
inline void TurnHalfAboutX(Matrix3D& world) {
    for (const int i : {4, 5, 6, 8, 9, 10})
        world[i] = -world[i];
}
inline void TurnHalfAboutY(Matrix3D& world) {
    for (const int i : {0, 1, 2, 8, 9, 10})
        world[i] = -world[i];
}
}
