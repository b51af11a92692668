#include "Model/AxleAligner.h"
#include "Foundation/Lines.h"
#include "Model/Connectivity/ConnectionFieldAxle.h"
#include "Model/Connectivity/RoundToMultiple.h"
#include "Model/PrimitiveElement.h"
#include "Physics/AnchorPhysicsSolver.h"
#include <algorithm>

namespace PLOQ {
const ConnectionFieldAxle& AxleAligner::GetTargetAxle() const {
    return static_cast<const ConnectionFieldAxle&>(*target.field);
}

const ConnectionFieldAxle& AxleAligner::GetMovingAxle() const {
    return static_cast<const ConnectionFieldAxle&>(*moving.field);
}

// --- Where things are ---

namespace {
struct Segment {
    Vector3 start, direction, end;

    Segment(const ConnectionFieldAxle& axle, const Matrix3D& frame)
        : start(frame.GetPosition()), direction(frame.GetAxisY()), end(start + direction * axle.GetLength()) {}
    // How far along it the place is that is nearest to the point.
    float Locate(const Vector3& point) const {
        return Vector3::Dot(ClosestPointOnSegment(start, end, point) - start, direction);
    }
};
}

// Where an axle can rest on its partner, as near as possible to the offset.
static float SnapOffset(const ConnectionFieldAxle& axle, const ConnectionFieldAxle& partner, bool sameDirection,
                        float offset) {
    // Of two axles that rest in a way of their own, one is stepped, by its whole length.
    const float step = Max(axle.GetStep(), partner.GetStep());
    switch (axle.GetRest(partner)) {
    case ConnectionFieldAxle::Rest::AtSteps: return RoundToMultiple(offset, step);
    case ConnectionFieldAxle::Rest::AtAnEnd: {
        const float end = sameDirection ? 0 : step;
        return Abs(offset - end) < 0.4f ? end : offset;
    }
    case ConnectionFieldAxle::Rest::Anywhere: break;
    }
    offset = RoundToMultiple(offset, step);
    ConnectionFieldLineHelper::MoveBetweenCaps(axle, partner, sameDirection, offset);
    return offset;
}

// Nothing reaches beyond a capped end: the part of one axle between its cap and the meeting point is no longer than the
// part of the other one on that side.
void AxleAligner::KeepBetweenCaps(bool sameDirection, Meeting& meeting) const {
    const ConnectionFieldAxle &targetAxle = GetTargetAxle(), &movingAxle = GetMovingAxle();
    const float targetLength = targetAxle.GetLength(), movingLength = movingAxle.GetLength();
    auto& [a, c] = meeting;
    if (targetAxle.IsStartCapped())
        c = sameDirection ? Min(c, a) : movingLength - Min(movingLength - c, a);
    if (targetAxle.IsEndCapped())
        c = sameDirection ? movingLength - Min(targetLength - a, movingLength - c) : Min(c, targetLength - a);
    if (movingAxle.IsStartCapped())
        a = sameDirection ? Min(a, c) : targetLength - Min(targetLength - a, c);
    if (movingAxle.IsEndCapped())
        a = sameDirection ? targetLength - Min(targetLength - a, movingLength - c) : Min(a, movingLength - c);
}

// Whether the moving axle's direction is turned round before it is laid on the target's, when it enters at the target's
// start or at its end. What carries balls at its ends is no use with them in front.
bool AxleAligner::EntersBackwards(bool sameDirection, bool atStart) const {
    constexpr int firstBall = 499500;
    const ConnectionFieldAxle& axle = GetMovingAxle();
    const Segment segment(axle, axle.GetTransformation());
    bool hasBallAtStart = false, hasBallAtEnd = false;
    for (const RefPointer<ConnectionField>& field : moving.element->GetFields()) {
        if (field->GetFieldType() != ConnectionField::Ball || field->GetSubtype() < firstBall)
            continue;
        const Vector3 place = field->GetTransformation().GetPosition();
        const bool isAtStart = place.AlmostEqual(segment.start, Epsilon);
        hasBallAtStart |= isAtStart;
        hasBallAtEnd |= !isAtStart && place.AlmostEqual(segment.end, Epsilon);
    }
    if (hasBallAtStart && hasBallAtEnd)
        return false;
    if (hasBallAtStart || hasBallAtEnd)
        return hasBallAtEnd == atStart;
    return !sameDirection || (atStart ? axle.IsEndCapped() : axle.IsStartCapped());
}

AxleAligner::Geometry AxleAligner::ComputeGeometry() const {
    const ConnectionFieldAxle &targetAxle = GetTargetAxle(), &movingAxle = GetMovingAxle();
    const Matrix3D targetFrame = GetTargetFrame(), movingFrame = GetMovingFrame();
    const Segment onTarget(targetAxle, targetFrame), onMoving(movingAxle, movingFrame);
    const Vector3 goal = anchor.GetTargetTransform().GetPosition();
    const bool sameDirection =
        Vector3::Dot(GetBodyTransform().TransformVector(onMoving.direction), onTarget.direction) > 0;

    Geometry found;
    found.targetAxisPoint = onTarget.start;
    found.targetAxis = onTarget.direction;
    found.axisPoint = onMoving.start;
    found.axis = onMoving.direction;
    if (movingAxle.IsOddSide())
        found.grip = targetAxle.IsGrabbing() ? TargetGrips : NobodyGrips;
    else
        found.grip = movingAxle.IsGrabbing() ? MovingGrips : NobodyGrips;

    const bool entersAtStart =
        !targetAxle.IsStartCapped() && (targetAxle.IsEndCapped() || Vector3::DistanceSquared(onTarget.end, goal) >
                                                                        Vector3::DistanceSquared(onTarget.start, goal));
    switch (found.grip) {
    case TargetGrips:
        found.gripDirection = -targetFrame.GetAxisX();
        found.approach = onTarget.start + found.gripDirection * 0.5f;
        break;
    case MovingGrips:
        found.gripDirection = -movingFrame.GetAxisX();
        found.approach = ClosestPointOnSegment(onTarget.start, onTarget.end, goal);
        break;
    case NobodyGrips:
        found.approach = entersAtStart ? onTarget.start - onTarget.direction : onTarget.end + onTarget.direction;
        break;
    }
    if (found.grip == NobodyGrips) {
        if (EntersBackwards(sameDirection, entersAtStart))
            found.axis = -found.axis;
    } else if (!sameDirection) {
        found.axis = -found.axis;
        found.targetAxisPoint = onTarget.end;
    }

    Meeting meeting{
        SnapOffset(targetAxle, movingAxle, sameDirection, onTarget.Locate(goal)),
        SnapOffset(movingAxle, targetAxle, sameDirection, onMoving.Locate(anchor.GetLocalTransform().GetPosition()))};
    KeepBetweenCaps(sameDirection, meeting);
    found.rest = onTarget.start + onTarget.direction * meeting.onTarget;
    found.pullPoint = onMoving.start + onMoving.direction * meeting.onMoving;
    return found;
}

bool AxleAligner::Geometry::AlmostEqual(const Geometry& other) const {
    static constexpr Vector3 Geometry::*vectors[] = {
        &Geometry::pullPoint,       &Geometry::axisPoint,  &Geometry::axis, &Geometry::approach,
        &Geometry::targetAxisPoint, &Geometry::targetAxis, &Geometry::rest, &Geometry::gripDirection};
    return grip == other.grip && std::all_of(std::begin(vectors), std::end(vectors), [&](Vector3 Geometry::*vector) {
               return (this->*vector).AlmostEqual(other.*vector, Epsilon);
           });
}

bool AxleAligner::IsInLine() const {
    const Matrix3D body = GetBodyTransform();
    return Vector3::AreLinesCoincident(body.TransformVector(geometry.axis), geometry.targetAxis,
                                       geometry.targetAxisPoint, body.TransformPoint(geometry.axisPoint), 0.1f);
}

// --- How the states begin ---

void AxleAligner::Approach() {
    anchor.RemoveBallJoint();
    anchor.RemoveAxisAlignmentA();
    anchor.RemoveAxisAlignmentB();
    anchor.RemoveOrientationLock();
    anchor.RemoveSlideJoint();
    anchor.SetPull(geometry.pullPoint, geometry.approach);
    state = Approaching;
}

void AxleAligner::LineUp(float gripDistance) {
    const Geometry& g = geometry;
    switch (g.grip) {
    case TargetGrips:
        anchor.SetAxisAlignmentA(g.axisPoint, g.axis, g.targetAxisPoint, g.targetAxis, g.gripDirection, gripDistance);
        break;
    case MovingGrips:
        anchor.SetAxisAlignmentB(g.axisPoint, g.axis, g.targetAxisPoint, g.targetAxis, g.gripDirection, -gripDistance);
        anchor.SetOrientationLock(0.001f);
        break;
    case NobodyGrips: anchor.SetSlideJoint(g.axisPoint, g.axis, g.targetAxisPoint, g.targetAxis); break;
    }
}

void AxleAligner::Lock() {
    if (state != Locked)
        LineUp(0);
    anchor.SetPull(geometry.pullPoint, geometry.rest);
    if (GetTargetAxle().GetRest(GetMovingAxle()) != ConnectionFieldAxle::Rest::Anywhere)
        anchor.SetBallJoint(geometry.pullPoint, geometry.rest);
    state = Locked;
}

// --- The course of things ---

void AxleAligner::Start() {
    const Geometry present = ComputeGeometry();
    if (state == New || state == Done) {
        geometry = present;
        if (IsInLine())
            Lock();
        else
            Approach();
    } else {
        if (!present.AlmostEqual(geometry)) {
            geometry = present;
            if (state == Locked)
                Lock();
            else
                Approach();
        }
        if (state != Approaching) {
            const AnchorPhysicsSolverAnchor::State reached = anchor.Check();
            if (reached == AnchorPhysicsSolverAnchor::Stuck)
                Abort();
            else if (reached == AnchorPhysicsSolverAnchor::Arrived)
                Lock();
        }
    }
    Step(0);
}

void AxleAligner::Step(float) {
    if (state == Approaching) {
        const Vector3 pulled = GetBodyTransform().TransformPoint(geometry.pullPoint);
        if (Vector3::DistanceSquared(pulled, geometry.approach) < 4) {
            LineUp(0.5f);
            state = LiningUp;
        }
    } else if (state == LiningUp) {
        const AnchorPhysicsSolverAnchor::State reached = anchor.Check();
        if (reached == AnchorPhysicsSolverAnchor::Stuck)
            Abort();
        else if (reached == AnchorPhysicsSolverAnchor::Arrived)
            Lock();
    }
}

void AxleAligner::Abort() {
    anchor.RemovePull();
    anchor.RemoveBallJoint();
    anchor.RemoveAxisAlignmentA();
    anchor.RemoveAxisAlignmentB();
    anchor.RemoveOrientationLock();
    anchor.RemoveSlideJoint();
    state = Done;
}
}
