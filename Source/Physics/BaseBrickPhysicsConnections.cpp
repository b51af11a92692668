#include "Physics/BaseBrickPhysicsConnections.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis) {
    // Not by the cosine alone, which can't tell a door that is ajar from one that is shut.
    const float sine = Vector3::Dot(Vector3::Cross(from, to), axis), cosine = Vector3::Dot(from, to);
    // Half a turn has no side: there the sign would come from rounding.
    return cosine < 0 && Abs(sine) < Epsilon ? Pi : std::atan2(sine, cosine);
}

float BaseBrickPhysicsConnectionHinge::GetAngle() const {
    const Matrix3D worldA = GetStoredTransform(PhysicsSide::A), worldB = GetStoredTransform(PhysicsSide::B);
    const PhysicsJointEnd &a = GetEnd(PhysicsSide::A), &b = GetEnd(PhysicsSide::B);
    return SignedAngle(worldA.TransformVector(a.reference), worldB.TransformVector(b.reference),
                       worldA.TransformVector(a.axis));
}

// Turns the element on `side` by `angle` about an axis through the joint, in its own frame.
static bool TurnBySolver(BaseBrickPhysicsConnectionHelper& joint, PhysicsSide side, float angle, const Vector3& axis) {
    // Nobody would see it.
    if (Abs(angle) < Epsilon)
        return true;
    if (!std::isfinite(angle) || !joint.GetScene())
        return false;
    const RefPointer<BaseBrickPhysicsBaseHingeSolver> solver = joint.GetScene()->GetHingeSolver(&joint, side);
    return solver && solver->Change(angle, axis, joint.GetEnd(side).position);
}

bool BaseBrickPhysicsConnectionHinge::Change(PhysicsSide side, float delta) {
    return std::isfinite(delta) && Rotate(side, KeepToBounds(std::remainder(delta, TwoPi)));
}

bool BaseBrickPhysicsConnectionHinge::Rotate(PhysicsSide side, float delta) {
    // Whole rounds lead nowhere.
    const float turn = std::fmod(delta, TwoPi);
    // The angle is that of B against A: it grows when A turns back.
    return TurnBySolver(*this, side, side == PhysicsSide::A ? -turn : turn, GetEnd(side).axis);
}

bool BaseBrickPhysicsConnectionBall::Rotate(PhysicsSide side, float angle, const Vector3& axis) {
    const float length = axis.Length();
    // Written so that numbers that aren't any are refused too.
    if (!(Abs(angle) <= HalfPi && length > Epsilon && std::isfinite(length)))
        return false;
    return TurnBySolver(*this, side, angle, axis / length);
}

// The joint's frame in world space: the axis upright, the reference towards z.
static Matrix3D JointBasis(const PhysicsJointEnd& end, const Matrix3D& world) {
    const Vector3 axis = world.TransformVector(end.axis), reference = world.TransformVector(end.reference);
    const Vector3 side = Vector3::Cross(reference, axis);
    // Row by row.
    Matrix3D basis;
    for (int column = 0; column < 3; ++column) {
        basis[4 * column] = side.Data()[column];
        basis[4 * column + 1] = axis.Data()[column];
        basis[4 * column + 2] = reference.Data()[column];
    }
    return basis;
}

void BaseBrickPhysicsConnectionBall::GetAngles(float& first, float& second, float& third) const {
    first = second = third = 0;
    Matrix3D back;
    if (!back.Invert(JointBasis(GetEnd(PhysicsSide::A), GetStoredTransform(PhysicsSide::A))))
        return;
    const Matrix3D turn = JointBasis(GetEnd(PhysicsSide::B), GetStoredTransform(PhysicsSide::B)) * back;
    first = std::atan2(turn[8], turn[10]);
    third = std::atan2(turn[1], turn[5]);
    second = std::atan2(-turn[9], Cos(first) * turn[10] + Sin(first) * turn[8]);
}
}
