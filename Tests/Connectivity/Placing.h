/*
 * Makes the matrices that the connectivity tests place fields with, and wraps the snapping calls.
 * At and Turned build a world, and SnapNearest and SnapAlongRay pass it on and gather the out
 * parameters in one Snap.
 */
#pragma once
#include "Connectivity/ConnectionField.h"
#include "Support/IsNear.h"

// Worlds to lay fields in.
namespace PLOQ {
inline Matrix3D At(float x, float y, float z) {
    Matrix3D world;
    world.SetPosition({x, y, z});
    return world;
}

// Turned on the spot.
inline Matrix3D Turned(const Vector3& axis, float degrees, const Matrix3D& world = {}) {
    Matrix3D turned;
    turned.SetRotation(axis, degrees * Pi / 180);
    // Only the position of `world` is used. Its rotation is dropped, so turns don't add up.
    turned.SetPosition(world.GetPosition());
    return turned;
}

inline const Vector3 AlongX(1, 0, 0), AlongY(0, 1, 0), AlongZ(0, 0, 1);

// What a test asks of a snap.
struct Snap {
    int rule;
    float distanceSquared = 0;
    // Worth reading only if the rule connects.
    Matrix3D aligned;
};
inline Snap SnapNearest(const ConnectionField& target, const Matrix3D& world, const ConnectionField& moving,
                        const Matrix3D& movingWorld, float maxDistanceSquared = 100) {
    Snap snap;
    snap.rule = target.SnapNearest(world, moving, movingWorld, maxDistanceSquared, snap.distanceSquared, snap.aligned);
    return snap;
}
// From `eye` through the moving field's origin.
inline Snap SnapAlongRay(const ConnectionField& target, const Matrix3D& world, const ConnectionField& moving,
                         const Matrix3D& movingWorld, const Vector3& eye, float maxDistanceSquared = 10000) {
    // An origin at the eye leaves a zero vector and so no direction.
    Vector3 view = movingWorld.GetPosition() - eye;
    view.Normalize();
    Snap snap;
    // The limit is squared: 10000 reaches 100 far.
    snap.rule = target.SnapAlongRay(world, moving, movingWorld, {eye, view}, maxDistanceSquared, snap.distanceSquared,
                                    snap.aligned);
    return snap;
}
}
