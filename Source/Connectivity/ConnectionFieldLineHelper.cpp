/*
 * Does the work shared by fields that are lines: finding how two lines overlap, keeping them
 * between capped ends, and snapping one to the other. Nearly all of it rests on one number, the
 * offset of the rider's start along the base. Both ways of snapping first get the rider and its
 * direction from GetRider, then find the closest places on the two lines, turn them into an offset
 * and leave the resting place to the derived class through Align. Tests of lines already in place
 * use GetOverlap instead, which takes the odd line as the base.
 */
#include "Connectivity/ConnectionFieldLineHelper.h"
#include "Connectivity/Turns.h"
#include "Foundation/Lines.h"
#include "Foundation/Plane.h"
#include <algorithm>

namespace PLOQ {
// Calls `obey(offset, isLowest)` for the limit that each capped end sets, until one answers false.
template <class Obey>
static bool ObeyCaps(const ConnectionFieldLineHelper& base, const ConnectionFieldLineHelper& rider, bool sameDirection,
                     Obey obey) {
    // Where the rider's end is flush with the start of the base, and with its end.
    const float atStart = sameDirection ? 0 : rider.GetLength();
    // An opposite rider reaches back from its start, so it covers the stretch from offset minus
    // its length up to offset. For a base of 10 and a rider of 4, the flush offsets are 0 and 6 in
    // the same direction, and 4 and 10 in the opposite one.
    const float atEnd = sameDirection ? base.GetLength() - rider.GetLength() : base.GetLength();
    // The rider's caps stop the base in the same way.
    return (!base.IsStartCapped() || obey(atStart, true)) && (!base.IsEndCapped() || obey(atEnd, false)) &&
           (!rider.IsStartCapped() || (sameDirection ? obey(atStart, false) : obey(atEnd, true))) &&
           (!rider.IsEndCapped() || (sameDirection ? obey(atEnd, true) : obey(atStart, false)));
}

// The limits are applied one after another, each to the offset the previous one left. With capped
// ends on a base of 10 and a rider of 4 in the same direction, an offset of 6.3 is pushed back to
// 6, while 6.5 is more than 0.4 too far and fails.
bool ConnectionFieldLineHelper::MoveBetweenCaps(const ConnectionFieldLineHelper& base,
                                                const ConnectionFieldLineHelper& rider, bool sameDirection,
                                                float& offset) {
    return ObeyCaps(base, rider, sameDirection, [&](float limit, bool isLowest) {
        const float excess = isLowest ? limit - offset : offset - limit;
        if (excess > 0.4f)
            return false;
        if (excess > 0)
            offset = limit;
        return true;
    });
}

// Unlike MoveBetweenCaps, this changes nothing and forgives no more than Touch, as the lines are
// judged where they are.
bool ConnectionFieldLineHelper::Overlap::IsBetweenCaps() const {
    return ObeyCaps(base, rider, sameDirection, [this](float limit, bool isLowest) {
        return isLowest ? offset >= limit - Touch : offset <= limit + Touch;
    });
}

bool ConnectionFieldLineHelper::Overlap::Exists() const {
    if (!sameDirection)
        return offset > Touch && offset < base.GetLength() + rider.GetLength() - Touch;
    return offset >= 0 ? offset < base.GetLength() - Touch : offset + rider.GetLength() >= Touch;
}

ConnectionFieldLineHelper::Overlap ConnectionFieldLineHelper::GetOverlap(const Matrix3D& world,
                                                                         const ConnectionFieldLineHelper& other,
                                                                         const Matrix3D& otherWorld,
                                                                         bool sameDirection) const {
    const Vector3 away = otherWorld.GetPosition() - world.GetPosition();
    // Measuring along the odd line whichever field is asked gives both sides of a pair the same
    // overlap. When this is the even one, the vector between the starts runs from rider to base,
    // hence the minus sign below.
    if (IsOddSide())
        return {*this, other, sameDirection, Vector3::Dot(GetDirection(world), away)};
    return {other, *this, sameDirection, -Vector3::Dot(other.GetDirection(otherWorld), away)};
}

int ConnectionFieldLineHelper::TestOverlap(const Matrix3D& world, const ConnectionFieldLineHelper& other,
                                           const Matrix3D& otherWorld, bool sameDirection) const {
    const Overlap overlap = GetOverlap(world, other, otherWorld, sameDirection);
    // Overlap comes before the caps, so lines that are apart are Unrelated even if a cap would
    // also keep them apart.
    if (!overlap.Exists())
        return Unrelated;
    return overlap.IsBetweenCaps() ? Rigid : Blocked;
}

bool ConnectionFieldLineHelper::AreInLine(const Matrix3D& world, const Matrix3D& otherWorld, bool& sameDirection) {
    const Vector3 axis = world.GetAxisY(), otherAxis = otherWorld.GetAxisY();
    sameDirection = axis.AlmostEqual(otherAxis, 0.01f);
    if (!sameDirection && !axis.AlmostEqual(-otherAxis, 0.01f))
        return false;
    const Vector3 origin = world.GetPosition(), otherOrigin = otherWorld.GetPosition();
    // The second point, 10 units along the other axis, catches a small tilt that passes the test
    // of directions: a slope of 0.01 shifts it by 0.1. The Y axes are used here, not GetDirection.
    return Vector3::IsPointNearLine(axis, origin, otherOrigin, 0.0025f) &&
           Vector3::IsPointNearLine(axis, origin, otherOrigin + otherAxis * 10, 0.0025f);
}

Vector3 ConnectionFieldLineHelper::GetDirection(const Matrix3D& world) const {
    return world.GetAxisY();
}

bool ConnectionFieldLineHelper::CanConnectCells(int, const ConnectionField& other, int) const {
    return CanConnect(other);
}

const ConnectionFieldLineHelper* ConnectionFieldLineHelper::GetRider(const Matrix3D& world,
                                                                     const ConnectionField& moving,
                                                                     const Matrix3D& movingWorld,
                                                                     bool& sameDirection) const {
    const auto* rider = AsSameType<ConnectionFieldLineHelper>(moving);
    if (!rider || IsFull() || rider->IsFull())
        return nullptr;
    // The direction is written only from here on. After an earlier null it is still unset in the
    // callers, so they must test the pointer before reading it.
    const float dot = Vector3::Dot(GetDirection(world), rider->GetDirection(movingWorld));
    sameDirection = dot > CosineOfLargestTurn;
    return sameDirection || dot <= -CosineOfLargestTurn ? rider : nullptr;
}

int ConnectionFieldLineHelper::SnapNearest(const Matrix3D& world, const ConnectionField& moving,
                                           const Matrix3D& movingWorld, float maxDistanceSquared,
                                           float& distanceSquared, Matrix3D& aligned) const {
    bool sameDirection;
    const ConnectionFieldLineHelper* rider = GetRider(world, moving, movingWorld, sameDirection);
    if (!rider)
        return Unrelated;
    const Vector3 start = world.GetPosition(), direction = GetDirection(world);
    const Vector3 riderStart = movingWorld.GetPosition(), riderDirection = rider->GetDirection(movingWorld);
    float along, alongRider;
    ClosestParamsBetweenSegments(start, direction, GetLength(), riderStart, riderDirection, rider->GetLength(), along,
                                 alongRider);
    distanceSquared = Vector3::DistanceSquared(start + direction * along, riderStart + riderDirection * alongRider);
    // Written this way round, the test also rejects a distance that is not a number. The distance
    // has been stored by then, even when the result is Unrelated.
    if (!(distanceSquared < maxDistanceSquared))
        return Unrelated;
    // The closest places are made to meet. If they are 6 along the base and 1 along the rider, the
    // rider's start belongs at 5, or at 7 when it points the other way.
    const float offset = sameDirection ? along - alongRider : along + alongRider;
    return Align(world, *rider, movingWorld, sameDirection, offset, aligned);
}

int ConnectionFieldLineHelper::SnapAlongRay(const Matrix3D& world, const ConnectionField& moving,
                                            const Matrix3D& movingWorld, const Ray& ray, float maxDistanceSquared,
                                            float& distanceSquared, Matrix3D& aligned) const {
    bool sameDirection;
    const ConnectionFieldLineHelper* rider = GetRider(world, moving, movingWorld, sameDirection);
    if (!rider)
        return Unrelated;
    const Vector3 start = world.GetPosition(), line = GetDirection(world) * GetLength();
    const Vector3 riderStart = movingWorld.GetPosition();
    const Vector3 riderLine = rider->GetDirection(movingWorld) * rider->GetLength();

    // Both lines as they look from the eye, on a screen through the start of this one.
    const Plane screen(ray.direction, start);
    // A point is seen where the line from the eye through it meets the screen. The start of this
    // line lies on the screen already and needs no projection. If one of the other ends can't be
    // projected, the snap is given up.
    const auto project = [&](const Vector3& point, Vector3& seen) {
        return IntersectRayPlane({ray.origin, point - ray.origin}, screen, seen);
    };
    Vector3 seenEnd, seenRiderStart, seenRiderEnd;
    if (!project(start + line, seenEnd) || !project(riderStart, seenRiderStart) ||
        !project(riderStart + riderLine, seenRiderEnd))
        return Unrelated;
    float part, riderPart;
    ClosestParamsOfSegmentsByEnds(start, seenEnd, seenRiderStart, seenRiderEnd, part, riderPart);
    const float gapSquared = Vector3::DistanceSquared(start + (seenEnd - start) * part,
                                                      seenRiderStart + (seenRiderEnd - seenRiderStart) * riderPart);
    // The gap is judged on the screen, so lines at different depths can still meet as long as they
    // look close together.
    if (gapSquared > GetMaxGapSquared())
        return Unrelated;

    // What is reported is the distance from the eye to this line, not the gap between the lines,
    // and the limit applies to that.
    distanceSquared = Vector3::DistanceSquared(ray.origin, start + line * part);
    if (!(distanceSquared < maxDistanceSquared))
        return Unrelated;
    // The parts are fractions of each line and become lengths here: 0.6 of a base of 10 and 0.25
    // of a rider of 4 give 6 and 1, so an offset of 5 in the same direction.
    const float along = part * GetLength(), alongRider = riderPart * rider->GetLength();
    const float offset = sameDirection ? along - alongRider : along + alongRider;
    return Align(world, *rider, movingWorld, sameDirection, offset, aligned);
}

void ConnectionFieldLineHelper::AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                                                PickerAccumulator& picks) const {
    const Vector3 start = world.GetPosition(), direction = GetDirection(world);
    // Beyond an end, the end itself is the closest place: on a line of 10, a foot at 12 becomes
    // 10. The constructor keeps the length from being negative, which the clamp relies on.
    const float along = std::clamp(Vector3::Dot(direction, point - start), 0.0f, GetLength());
    const float distanceSquared = Vector3::DistanceSquared(point, start + direction * along);
    if (distanceSquared <= maxDistanceSquared)
        picks.Add({this, 0, Vector3(0, along, 0), GetSubtype(), distanceSquared});
}

// Both partners are counted in one call, so calling it once for each side would count the
// connection twice. ForgetConnection must undo it in the same way, once per connection. The count
// sets no limit, since IsFull answers false here.
void ConnectionFieldLineHelper::RecordConnection(ConnectionField& other, const ConnectionIndices&, Attributes&) {
    ++connectionCount;
    ++static_cast<ConnectionFieldLineHelper&>(other).connectionCount;
}

void ConnectionFieldLineHelper::ForgetConnection(ConnectionField& other, const ConnectionIndices&) {
    --connectionCount;
    --static_cast<ConnectionFieldLineHelper&>(other).connectionCount;
}
}
