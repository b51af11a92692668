#pragma once
#include "Foundation/Matrix3D.h"
#include <cmath>
#include <initializer_list>

// Turning a field on the spot, as snapping does it.
namespace PLOQ {
// Snapping leaves alone what it would have to turn by more than 45 degrees; this is the cosine.
inline constexpr float CosineOfLargestTurn = 0.7071068f;

inline void TurnAbout(Matrix3D& world, const Vector3& axis, float angle) {
    const Vector3 position = world.GetPosition();
    Matrix3D rotation;
    rotation.SetRotation(axis, angle);
    world = rotation * world;
    world.SetPosition(position);
}

// The shortest way that brings a direction of the field, `from`, to `to`. Both have length 1 and are not opposite.
// Differences that come from rounding are left, so that right angles stay exact.
inline void TurnOnto(Matrix3D& world, const Vector3& from, const Vector3& to) {
    // The arc tangent, because the cosine hardly tells small angles: bricks would stay crooked.
    const Vector3 axis = Vector3::Cross(from, to);
    if (!axis.IsNearZero())
        TurnAbout(world, axis, std::atan2(axis.Length(), Vector3::Dot(from, to)));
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
