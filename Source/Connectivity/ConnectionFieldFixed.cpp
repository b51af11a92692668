/*
 * Holds two halves together rigidly. TestConnection judges them where they lie, while Align brings
 * a moving half into place if its axes are near enough. When either half has one axis, both
 * compare the Y axes alone and leave the angle about them free.
 */
#include "Connectivity/ConnectionFieldFixed.h"
#include "Connectivity/Turns.h"

namespace PLOQ {
ConnectionFieldFixed::ConnectionFieldFixed(const Matrix3D& transformation, int subtype, int newAxes)
    : ConnectionFieldPointHelper(transformation, Fixed, subtype), axes(newAxes) {}

RefPointer<ConnectionField> ConnectionFieldFixed::Clone() const {
    return new ConnectionFieldFixed(*this);
}

bool ConnectionFieldFixed::FitsAtAnyAngleWith(const ConnectionField& partner) const {
    return FitsAtAnyAngle() || static_cast<const ConnectionFieldFixed&>(partner).FitsAtAnyAngle();
}

int ConnectionFieldFixed::TestConnection(const Matrix3D& world, const ConnectionField& other,
                                         const Matrix3D& otherWorld, ConnectionIndices*) const {
    // The type has to be tested first, because FitsAtAnyAngleWith casts the partner without a
    // check.
    if (other.GetFieldType() != Fixed || !AreTogether(world, otherWorld) ||
        !world.GetAxisY().AlmostEqual(otherWorld.GetAxisY(), 0.01f) ||
        (!FitsAtAnyAngleWith(other) && !world.GetAxisX().AlmostEqual(otherWorld.GetAxisX(), 0.01f)))
        return Unrelated;
    // Halves that lie in place but may not connect are Blocked rather than Unrelated.
    return CanConnect(other) ? Rigid : Blocked;
}

int ConnectionFieldFixed::Align(const Matrix3D& world, const ConnectionFieldPointHelper& moving,
                                Matrix3D& aligned) const {
    const float minCosine = IsEager() ? 0.19509f : CosineOfLargestTurn; // 78.75 degrees
    const Vector3 axis = world.GetAxisY(), movingAxis = aligned.GetAxisY();
    if (Vector3::Dot(axis, movingAxis) < minCosine)
        return Unrelated;
    if (FitsAtAnyAngleWith(moving)) {
        TurnOnto(aligned, movingAxis, axis);
        return Rigid;
    }
    if (Vector3::Dot(world.GetAxisX(), aligned.GetAxisX()) < minCosine)
        return Unrelated;
    // Taking over the whole frame removes the remaining tilt, twist and distance in one step.
    aligned = world;
    return Rigid;
}

int ConnectionFieldFixed::GetConnectionKind(const ConnectionField&, const ConnectionIndices&) const {
    return Rigid;
}

RefPointer<ConnectionFieldFixed> CreateFixedConnectionField(const Matrix3D& transformation, int subtype, int axes) {
    return new ConnectionFieldFixed(transformation, subtype, axes);
}
}
