/*
 * Joins two halves that turn about a shared Y axis, optionally within a range of angles. The axes
 * may point the same way or, unless one half is oriented, opposite ways, and each case has its own
 * range. Angles are measured from the odd half to the even one, so whichever half is asked, the
 * roles are sorted out first and signs are changed where needed. TestConnection reports the
 * flipped state through the indices; RecordConnection stores it and derives the joint from it.
 */
#include "Connectivity/ConnectionFieldHinge.h"
#include "Connectivity/Turns.h"

namespace PLOQ {
ConnectionFieldHinge::ConnectionFieldHinge(const Matrix3D& transformation, int subtype, const Settings& newSettings)
    : ConnectionFieldPointHelper(transformation, Hinge, subtype), settings(newSettings) {}

RefPointer<ConnectionField> ConnectionFieldHinge::Clone() const {
    return new ConnectionFieldHinge(*this);
}

// The leeway absorbs rounding, so that a half which Align has just turned to a limit still passes.
// For a range of 0 to Pi, the angle -Pi gives 0, as a full turn more is Pi. For a range of 0 to 1,
// the angle 1.5 gives -0.5.
float ConnectionFieldHinge::AngleRange::GetTurnInto(float angle) const {
    constexpr float leeway = 0.001f;
    // A full turn makes no difference: a lid that opens by half a turn is there at 180 degrees and at -180.
    for (const float same : {angle, angle + TwoPi, angle - TwoPi})
        if (same >= lower - leeway && same <= upper + leeway)
            return 0;
    return Max(lower, Min(upper, angle)) - angle;
}

const ConnectionFieldHinge::AngleRange& ConnectionFieldHinge::GetRange(bool flipped) const {
    return flipped ? settings.flippedLimits : settings.limits;
}

// Positive where the even half is turned counter-clockwise from the odd one, seen from the tip of its own axis.
static float MeasureAngle(const Matrix3D& even, const Matrix3D& odd) {
    // The cross product supplies the sine with its sign and the dot product the cosine, so the
    // result covers -Pi to Pi. It only makes sense once both Y axes lie on one line.
    const Vector3 x = even.GetAxisX(), oddX = odd.GetAxisX();
    return std::atan2(Vector3::Dot(Vector3::Cross(oddX, x), even.GetAxisY()), Vector3::Dot(x, oddX));
}

int ConnectionFieldHinge::TestConnection(const Matrix3D& world, const ConnectionField& other,
                                         const Matrix3D& otherWorld, ConnectionIndices* indices) const {
    const auto* half = AsSameType<ConnectionFieldHinge>(other);
    if (!half || !AreTogether(world, otherWorld))
        return Unrelated;
    const bool isFlippedHere = !world.GetAxisY().AlmostEqual(otherWorld.GetAxisY(), 0.01f);
    // Axes that don't agree must be exactly opposite, within the tolerance, and neither half may
    // be oriented.
    if (isFlippedHere && (IsOrientedWith(*half) || !world.GetAxisY().AlmostEqual(-otherWorld.GetAxisY(), 0.01f)))
        return Unrelated;
    if (!CanConnect(other))
        return Blocked;
    // Halves that lie exactly on each other fit even where the range has no 0.
    if ((settings.hasLimits || half->settings.hasLimits) &&
        !world.GetAxisX().AlmostEqual(otherWorld.GetAxisX(), Epsilon)) {
        const AngleRange& range = (IsOddSide() ? *half : *this).GetRange(isFlippedHere);
        const float angle = IsOddSide() ? MeasureAngle(otherWorld, world) : MeasureAngle(world, otherWorld);
        if (range.GetTurnInto(angle) != 0)
            return Blocked;
    }
    // The flipped state is written on success only, so after Unrelated or Blocked the indices hold
    // nothing new.
    if (indices)
        indices->flipped = isFlippedHere;
    return Movable;
}

int ConnectionFieldHinge::Align(const Matrix3D& world, const ConnectionFieldPointHelper& moving,
                                Matrix3D& aligned) const {
    const auto& half = static_cast<const ConnectionFieldHinge&>(moving);
    const Vector3 axis = world.GetAxisY(), movingAxis = aligned.GetAxisY();
    const float cosine = Vector3::Dot(axis, movingAxis);
    if (cosine < CosineOfLargestTurn && (IsOrientedWith(half) || cosine > -CosineOfLargestTurn))
        return Unrelated;
    // The axes are brought together before the angle is measured below. The moving half goes to
    // the nearer of the two directions, which keeps a flipped half flipped.
    TurnOnto(aligned, movingAxis, cosine < 0 ? -axis : axis);

    if (settings.hasLimits || half.settings.hasLimits) {
        const AngleRange& range = (IsOddSide() ? half : *this).GetRange(cosine < 0);
        const Matrix3D &even = IsOddSide() ? aligned : world, &odd = IsOddSide() ? world : aligned;
        // The turn is meant for the even half, so a moving odd half turns the other way. With a
        // range of 0 to 1 and an angle of 1.5, the even half would turn by -0.5, the odd one by
        // 0.5.
        if (const float turn = range.GetTurnInto(MeasureAngle(even, odd)); turn != 0)
            TurnAbout(aligned, even.GetAxisY(), IsOddSide() ? turn : -turn);
    }
    return Rigid | Movable;
}

void ConnectionFieldHinge::GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices&,
                                         JointFrame& frame) const {
    const auto& half = ofThis ? *this : static_cast<const ConnectionFieldHinge&>(other);
    const Matrix3D& place = half.GetTransformation();
    // Only the odd half carries the flag, so its axis changes sign when the two are opposite. The
    // joint axes of both halves thus point the same way in either case.
    frame = {half.isFlipped ? place.GetAxisY() : -place.GetAxisY(), -place.GetAxisX(), place.GetPosition()};
}

int ConnectionFieldHinge::GetConnectionKind(const ConnectionField&, const ConnectionIndices&) const {
    return Movable;
}

bool ConnectionFieldHinge::PickByRay(const Matrix3D&, const Ray&, float, float&, int&, Matrix3D&) const {
    return false;
}

ConnectionField::LinkState ConnectionFieldHinge::GetLinkState(bool, std::span<const LinkRecord>) const {
    return Covered;
}

void ConnectionFieldHinge::RecordConnection(ConnectionField& other, const ConnectionIndices& indices,
                                            Attributes& joint) {
    ConnectionFieldPointHelper::RecordConnection(other, indices, joint);
    auto& half = static_cast<ConnectionFieldHinge&>(other);
    (IsOddSide() ? *this : half).isFlipped = indices.flipped;
    // The range is that of the even half; seen from the odd one, it is the opposite one.
    const ConnectionFieldHinge& even = IsOddSide() ? half : *this;
    // The limits depend on which way the axes point. Seen from the odd half, a range of -0.5 to 1
    // becomes -1 to 0.5.
    const AngleRange& range = even.GetRange(indices.flipped);
    joint.hasAngularBounds = even.settings.hasLimits;
    joint.lowerAngularBound = IsOddSide() ? -range.upper : range.lower;
    joint.upperAngularBound = IsOddSide() ? -range.lower : range.upper;
    // The flag of the odd half must be set by now, because GetJointFrame reads it to choose the
    // direction of the axis.
    GetJointFrame(true, other, indices, joint.a);
    GetJointFrame(false, other, indices, joint.b);
}

void ConnectionFieldHinge::ForgetConnection(ConnectionField& other, const ConnectionIndices& indices) {
    ConnectionFieldPointHelper::ForgetConnection(other, indices);
    // Clearing both flags saves asking which half is the odd one; that of the even half is not set
    // by RecordConnection anyway.
    isFlipped = static_cast<ConnectionFieldHinge&>(other).isFlipped = false;
}

RefPointer<ConnectionFieldHinge> CreateHingeConnectionField(const Matrix3D& transformation, int subtype,
                                                            const ConnectionFieldHinge::Settings& settings) {
    return new ConnectionFieldHinge(transformation, subtype, settings);
}
}
