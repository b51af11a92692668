/*
 * Joins a ball to its socket so that the two can still turn. Testing and snapping compare no axes
 * of their own, and an established connection is reported as Movable. When a flexible ball is
 * recorded, the joint also gets its frames, springs and limits, taken from this ball if SetFlex
 * was called on it and from the partner otherwise.
 */
#include "Connectivity/ConnectionFieldBall.h"

namespace PLOQ {
ConnectionFieldBall::ConnectionFieldBall(const Matrix3D& transformation, int subtype)
    : ConnectionFieldPointHelper(transformation, Ball, subtype) {}

void ConnectionFieldBall::SetFlex(const FlexSettings& settings) {
    flex = settings;
    hasFlex = true;
}

RefPointer<ConnectionField> ConnectionFieldBall::Clone() const {
    return new ConnectionFieldBall(*this);
}

int ConnectionFieldBall::TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                                        ConnectionIndices*) const {
    return CanConnect(other) && AreTogether(world, otherWorld) ? Movable : Unrelated;
}

// The aligned frame stays as the caller passed it: a ball may rest at any angle, so there is
// nothing to turn here.
int ConnectionFieldBall::Align(const Matrix3D&, const ConnectionFieldPointHelper&, Matrix3D&) const {
    return Rigid | Movable;
}

void ConnectionFieldBall::GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices&,
                                        JointFrame& frame) const {
    const Matrix3D& place = ofThis ? GetTransformation() : other.GetTransformation();
    frame = {place.GetAxisY(), place.GetAxisZ(), place.GetPosition()};
}

int ConnectionFieldBall::GetConnectionKind(const ConnectionField&, const ConnectionIndices&) const {
    return Movable;
}

void ConnectionFieldBall::RecordConnection(ConnectionField& other, const ConnectionIndices& indices,
                                           Attributes& joint) {
    ConnectionFieldPointHelper::RecordConnection(other, indices, joint);
    if (!IsFlexible())
        return;
    // The limits of one ball are enough. Those of the other one are seen from the other side.
    const FlexSettings& limits = hasFlex ? flex : static_cast<const ConnectionFieldBall&>(other).flex;
    GetJointFrame(true, other, indices, joint.a);
    GetJointFrame(false, other, indices, joint.b);
    joint.angularStiffness = limits.angularStiffness;
    joint.swingStiffness = limits.swingStiffness;
    // Limits borrowed from the other ball are mirrored, since they are seen from the opposite
    // side: its range of -0.5 to 1 becomes -1 to 0.5. With no settings on either ball, the default
    // range of -Pi to Pi mirrors to itself.
    joint.lowerAngularBound = hasFlex ? limits.lowerLimit : -limits.upperLimit;
    joint.upperAngularBound = hasFlex ? limits.upperLimit : -limits.lowerLimit;
    joint.coneAngle = limits.swingLimit;
    joint.hasAngularSpring = joint.hasAngularBounds = joint.excludesCollision = true;
}

RefPointer<ConnectionFieldBall> CreateBallConnectionField(const Matrix3D& transformation, int subtype) {
    return new ConnectionFieldBall(transformation, subtype);
}
}
