/*
 * Decides where axles and their holes fit together, and at which place and angle. TestConnection
 * looks up the two subtypes in LineConnectionRules, checks that the fields are in line and leaves
 * lengths, caps and steps to TestFit. Align starts from a rough offset instead: SnapOffset moves
 * it to an allowed one, and the world built from it goes through TestFit as well. Offsets run
 * along a field's Y axis, while its Z axis tells how far it is turned.
 */
#include "Connectivity/ConnectionFieldAxle.h"
#include "Connectivity/LineConnectionRules.h"
#include "Connectivity/RoundToMultiple.h"
#include "Connectivity/Turns.h"
#include "Foundation/Lines.h"
#include "Foundation/Plane.h"
#include <algorithm>

namespace PLOQ {
static constexpr float SmallStep = 0.08f;
static constexpr float Touch = ConnectionFieldLineHelper::Touch;

// Subtypes about which the table of rules doesn't tell everything, named after what they do here.
enum AxleSubtype {
    SteppedAxle = 2, // sits in its holes at multiples of its own length
    SteppedHole = 3,
    CrossAxle = 4, // holds at quarter turns only
    CrossHole = 5,
    EndHole = 17, // takes a stepped axle by its end
    SecondSteppedHole = 19,
};
static bool IsSteppedHole(const ConnectionField& field) {
    return field.GetSubtype() == SteppedHole || field.GetSubtype() == SecondSteppedHole;
}
static bool ArePair(const ConnectionField& a, const ConnectionField& b, int subtype, int otherSubtype) {
    return (a.GetSubtype() == subtype && b.GetSubtype() == otherSubtype) ||
           (a.GetSubtype() == otherSubtype && b.GetSubtype() == subtype);
}

// A stepped axle moves by its whole length, so one of length 0.8 has its places at 0, 0.8, 1.6 and
// so on; the others move by the small step.
ConnectionFieldAxle::ConnectionFieldAxle(const Matrix3D& transformation, int subtype, const AxleSettings& settings)
    : ConnectionFieldLineHelper(transformation, Axle, subtype, settings),
      step(subtype == SteppedAxle ? GetLength() : SmallStep), grabbing(settings.grabbing),
      requireGrabbing(settings.requireGrabbing) {}

bool ConnectionFieldAxle::IsSteppedWith(const ConnectionFieldAxle& partner) const {
    return ArePair(*this, partner, SteppedAxle, SteppedHole) ||
           ArePair(*this, partner, SteppedAxle, SecondSteppedHole) || ArePair(*this, partner, SteppedAxle, EndHole);
}

RefPointer<ConnectionField> ConnectionFieldAxle::Clone() const {
    return new ConnectionFieldAxle(*this);
}

// Both subtypes index the table unchecked, so `other` must be an axle field too. The answer is the
// table's alone: steps, caps and ends play no part in it.
int ConnectionFieldAxle::GetConnectionKind(const ConnectionField& other, const ConnectionIndices&) const {
    return LineConnectionRules[GetSubtype()][other.GetSubtype()];
}

// Takes the place of the base class's pairing by lowest bit. The type is compared first, because
// the subtype of another type of field means nothing as an index into this table.
bool ConnectionFieldAxle::CanConnect(const ConnectionField& other) const {
    return other.GetFieldType() == Axle && Connects(LineConnectionRules[GetSubtype()][other.GetSubtype()]);
}

bool ConnectionFieldAxle::CanConnectCells(int, const ConnectionField& other, int) const {
    // Two equal axles can be brought into line too, end to end. The type of the other field is left to the caller.
    return CanConnect(other) || (!IsOddSide() && GetSubtype() == other.GetSubtype());
}

// A stepped hole holds an axle that is as long as itself at one place, and a shorter one at the steps of the axle.
// Other axles than the stepped one keep a small step away from the hole's ends.
static bool IsAtStep(const ConnectionFieldAxle& hole, const ConnectionFieldAxle& axle, bool sameDirection,
                     float offset) {
    const float margin = axle.GetSubtype() == SteppedAxle ? 0 : SmallStep;
    // An axle that points the other way reaches back from its offset, so it can't start before its
    // own length. A stepped axle of 0.8 turned round in a hole of 2.4 gets 0.8 to 2.4, which
    // leaves 0.8, 1.6 and 2.4; in the same direction it gets 0, 0.8 and 1.6.
    const float first = (sameDirection ? 0 : axle.GetLength()) + margin;
    const float last = (sameDirection ? hole.GetLength() - axle.GetLength() : hole.GetLength()) - margin;
    // For a stepped axle as long as its hole, `first` and `last` are the same, so there is one
    // place and no step to look for.
    if (Abs(hole.GetLength() - axle.GetLength()) <= 0.0001f)
        return Abs(offset - first) <= Touch;
    // Rounding can leave an offset just below a multiple, and the rest is then almost a whole step
    // instead of almost 0. Both count as being on the step.
    const float rest = Abs(Mod(offset, axle.GetStep()));
    return hole.GetLength() > axle.GetLength() && (rest <= Touch || rest >= axle.GetStep() - Touch) &&
           offset >= first - Touch && offset <= last + Touch;
}

// The axle's end must be at the start of the hole: at offset 0 in the same direction, at the
// axle's length in the opposite one. With a length of 0.8, the same direction gives Movable at 0,
// Blocked at 0.3 and Unrelated at 0.75; the opposite one gives Movable at 0.8, Blocked at 0.3 and
// Unrelated at 0.05.
static int TestEnd(const ConnectionFieldAxle& axle, bool sameDirection, float offset) {
    const float distance = Abs(offset), length = axle.GetLength();
    if (sameDirection) {
        if (distance < 0.001f)
            return ConnectionField::Movable;
        return distance < length - 0.081f ? ConnectionField::Blocked : ConnectionField::Unrelated;
    }
    if (distance >= length + 0.001f)
        return ConnectionField::Unrelated;
    if (distance > length - 0.001f)
        return ConnectionField::Movable;
    return distance > 0.081f ? ConnectionField::Blocked : ConnectionField::Unrelated;
}

int ConnectionFieldAxle::TestFit(const Matrix3D& world, const ConnectionFieldAxle& other, const Matrix3D& otherWorld,
                                 bool sameDirection) const {
    const int rule = LineConnectionRules[GetSubtype()][other.GetSubtype()];
    if (rule == Unrelated)
        return Unrelated;
    // The overlap is looked at before anything may answer Blocked, so a pair that the table
    // forbids is in the way only where the two really meet.
    const Overlap overlap = GetOverlap(world, other, otherWorld, sameDirection);
    if (!overlap.Exists())
        return Unrelated;
    if (!Connects(rule) || !overlap.IsBetweenCaps())
        return Blocked;
    // The overlap tells which field is the hole and which the axle, so the checks below don't
    // depend on which of them was asked.
    const auto& hole = static_cast<const ConnectionFieldAxle&>(overlap.base);
    const auto& axle = static_cast<const ConnectionFieldAxle&>(overlap.rider);
    if (hole.requireGrabbing && !axle.grabbing)
        return Blocked;
    if (IsSteppedHole(hole))
        return IsAtStep(hole, axle, sameDirection, overlap.offset) ? rule : Blocked;
    // The answer for an end hole comes from the position and replaces the one in the table.
    if (hole.GetSubtype() == EndHole)
        return TestEnd(axle, sameDirection, overlap.offset);
    return rule;
}

int ConnectionFieldAxle::TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                                        ConnectionIndices* indices) const {
    const auto* axle = AsSameType<ConnectionFieldAxle>(other);
    bool sameDirection;
    // The order matters: the null check guards the table lookup, and AreInLine sets
    // `sameDirection`, which TestFit needs.
    if (!axle || LineConnectionRules[GetSubtype()][axle->GetSubtype()] == Unrelated ||
        !AreInLine(world, otherWorld, sameDirection))
        return Unrelated;
    const int rule = TestFit(world, *axle, otherWorld, sameDirection);
    if (!Connects(rule))
        return rule;
    // GetJointFrame reads this later to choose the axis and anchor of the odd side.
    if (indices)
        indices->flipped = rule == Movable && !sameDirection;
    if (ArePair(*this, other, CrossAxle, CrossHole)) {
        // The cross-sections match when the Z axes are parallel or at right angles, whichever way
        // they point. At 45 degrees the cosine is 0.71, and the pair is blocked.
        const float cosine = Abs(Vector3::Dot(world.GetAxisZ(), otherWorld.GetAxisZ()));
        if (cosine > 0.01f && cosine < 0.99f)
            return Blocked;
    }
    return rule;
}

// Turns the moving axle's cross-section to the nearest quarter turn from the target's.
static void TurnToQuarter(const Matrix3D& world, Matrix3D& aligned) {
    // Expects the Y axis of `aligned` to lie along the target's already. A Z axis 30 degrees from
    // the target's has 0.87 along Z and 0.5 along X, so it goes to Z; at 60 degrees it goes to X.
    // The sign then picks the nearer of the two opposite directions.
    const Vector3 z = aligned.GetAxisZ();
    const float alongX = Vector3::Dot(world.GetAxisX(), z), alongZ = Vector3::Dot(world.GetAxisZ(), z);
    const bool isNearZ = Abs(alongZ) >= Abs(alongX);
    const Vector3 nearest = isNearZ ? world.GetAxisZ() : world.GetAxisX();
    TurnOnto(aligned, z, (isNearZ ? alongZ : alongX) < 0 ? -nearest : nearest);
}

// Changes the offset of `moving` along this field to an allowed one, or returns false if there is
// none. Stepped places aren't checked against the ends of the hole here; that is left to TestFit,
// which Align calls afterwards.
bool ConnectionFieldAxle::SnapOffset(const ConnectionFieldAxle& moving, bool sameDirection, float& offset) const {
    if (moving.GetSubtype() == SteppedAxle && IsSteppedHole(*this)) {
        offset = RoundToMultiple(offset, moving.step);
        return true;
    }
    if (GetSubtype() == SteppedAxle && IsSteppedHole(moving)) {
        offset = RoundToMultiple(offset, step);
        return true;
    }
    if (ArePair(*this, moving, SteppedAxle, EndHole)) {
        const ConnectionFieldAxle& axle = GetSubtype() == SteppedAxle ? *this : moving;
        const float end = sameDirection ? 0 : axle.GetLength();
        // With the axle of 0.8 turned round, an offset of 0.5 is 0.3 from the end and snaps to
        // 0.8, while 0.3 is too far away.
        const bool isNear = Abs(offset - end) < 0.4f;
        offset = end;
        return isNear;
    }
    offset = RoundToMultiple(offset, SmallStep);
    return MoveBetweenCaps(*this, moving, sameDirection, offset);
}

int ConnectionFieldAxle::Align(const Matrix3D& world, const ConnectionFieldLineHelper& moving,
                               const Matrix3D& movingWorld, bool sameDirection, float offset, Matrix3D& aligned) const {
    const auto& axle = static_cast<const ConnectionFieldAxle&>(moving);
    if (!SnapOffset(axle, sameDirection, offset))
        return Unrelated;
    const Vector3 direction = world.GetAxisY();
    aligned = movingWorld;
    // The direction comes first, since TurnToQuarter relies on it. The position is set last and so
    // replaces whatever the turns have made of it.
    TurnOnto(aligned, movingWorld.GetAxisY(), sameDirection ? direction : -direction);
    if (ArePair(*this, axle, CrossAxle, CrossHole))
        TurnToQuarter(world, aligned);
    aligned.SetPosition(world.GetPosition() + direction * offset);
    // The alignment and the quarter turn hold by construction, so TestFit is enough here. It can
    // still answer Blocked, as when the hole requires a grabbing axle.
    return TestFit(world, axle, aligned, sameDirection);
}

void ConnectionFieldAxle::GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                                        JointFrame& frame) const {
    const auto& field = ofThis ? *this : static_cast<const ConnectionFieldAxle&>(other);
    const Matrix3D& place = field.GetTransformation();
    const Vector3 direction = place.GetAxisY(), start = place.GetPosition();
    // When the fields point in opposite directions, the even side's axis is its reversed
    // direction. The odd side must keep its own for both axes to agree in the world, and its
    // anchor moves to the far end.
    if (indices.flipped && field.IsOddSide())
        frame = {direction, place.GetAxisZ(), start + direction * field.GetLength()};
    else
        frame = {-direction, place.GetAxisZ(), start};
}

int ConnectionFieldAxle::GetRotationAngle(const Matrix3D& world, const ConnectionField& other,
                                          const Matrix3D& otherWorld, const Vector3& axis, const Vector3& reference,
                                          const Vector3& axisPoint, float& angle) const {
    if (!CanConnect(other))
        return Unrelated;
    const auto isAlongAxis = [&](const Matrix3D& field) {
        return Abs(Abs(Vector3::Dot(axis, field.GetAxisY())) - 1) < 0.001f;
    };
    // `angle` stays unset here, which is how the caller learns that the connection is not on this
    // axis.
    if (!isAlongAxis(world) || !isAlongAxis(otherWorld))
        return Movable;
    const Vector3 start = world.GetPosition(), otherStart = otherWorld.GetPosition();
    if (Abs(DistanceToLine(axisPoint, axis, start) - DistanceToLine(axisPoint, axis, otherStart)) >= 0.0001f ||
        Vector3::Distance(start, otherStart) > 0.9999f)
        return Unrelated;
    const float cosine = std::clamp(Vector3::Dot(reference, world.GetAxisZ()), -1.0f, 1.0f);
    // Lies between 0 and Pi and doesn't tell which way the field is turned. If Z equals
    // `reference`, the angle is Pi for an axis along Y and 0 for one against it.
    angle = SafeAcos(Vector3::Dot(axis, world.GetAxisY()) > 0 ? -cosine : cosine);
    return Movable;
}

bool ConnectionFieldAxle::PickByRay(const Matrix3D& world, const Ray& ray, float maxDistanceSquared,
                                    float& distanceSquared, int& cell, Matrix3D& offset) const {
    constexpr float radiusSquared = 0.0576f;
    const Vector3 start = world.GetPosition(), line = world.GetAxisY() * GetLength();
    if (DistanceSquaredRaySegment(ray, start, start + line) > radiusSquared)
        return false;
    // The end that the ray comes to first, as a fraction of the length: 0 if it runs with the
    // line, 1 if against it.
    const float nearEnd = Vector3::Dot(ray.direction, line) > 0 ? 0 : 1;
    float alongRay, part;
    if (!LineLineParameters(ray.origin, ray.origin + ray.direction, start, start + line, alongRay, part))
        part = nearEnd;
    if (part > 1 + Epsilon || part < -Epsilon) {
        // Half of those that go in by the opening of a hole pass its middle line outside.
        const Vector3 opening = start + line * nearEnd;
        Vector3 entry;
        if (!IntersectRayPlane(ray, Plane(world.GetAxisY(), opening), entry) ||
            Vector3::DistanceSquared(entry, opening) > radiusSquared)
            return false;
        part = nearEnd;
    }
    // The hit is moved to a small step, and the distance is measured to that point on the middle
    // line, not to the surface.
    const float along = RoundToMultiple(part * GetLength(), SmallStep);
    distanceSquared = Vector3::DistanceSquared(ray.origin, start + world.GetAxisY() * along);
    // Rounding may have moved the point away from the eye, and the limit is 0.0064 wider than
    // asked. `distanceSquared` is overwritten even if the answer is false.
    if (distanceSquared > maxDistanceSquared + 0.0064f)
        return false;
    cell = 0;
    offset.SetTranslation({0, along, 0});
    return true;
}

RefPointer<ConnectionFieldAxle> CreateAxleConnectionField(const Matrix3D& transformation, int subtype,
                                                          const AxleSettings& settings) {
    // Keeps the subtype within the table of rules, which the methods above index without a check.
    // Callers must expect null.
    if (subtype < 0 || subtype >= AxleSubtypeCount)
        return nullptr;
    return new ConnectionFieldAxle(transformation, subtype, settings);
}
}
