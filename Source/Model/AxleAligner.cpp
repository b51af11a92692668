/*
 * Steers an axle into its partner through a chain of states: Approaching pulls it to a place in
 * front or beside, LiningUp brings the axes together, Locked draws it to its rest, and Done
 * follows an abort. Start works out the Geometry and begins or adapts, Step moves on from the
 * first two states, and Abort takes away the pull and the joints. Geometry mixes two frames: what
 * belongs to the moving axle is told in the body, what belongs to the target in the world.
 */
#include "Model/AxleAligner.h"
#include "Connectivity/ConnectionFieldAxle.h"
#include "Connectivity/RoundToMultiple.h"
#include "Foundation/Lines.h"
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
// Lies in whichever frame is passed: the element's, the body's or the world.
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

// Tells whether the axle should point the way the target does. A ball at just one end decides
// first, then a cap at just one end. Say the axle enters at the target's start with a ball at its
// own start: the answer is true, so its end goes in front and the ball trails.
bool AxleAligner::EntersInDirection(bool atStart, bool isInDirection) const {
    // What carries balls at its ends is no use with them in front, and a cap doesn't go through a hole.
    constexpr int firstBall = 499500;
    const ConnectionFieldAxle& axle = GetMovingAxle();
    const Segment segment(axle, axle.GetTransformation());
    bool hasBallAtStart = false, hasBallAtEnd = false;
    for (const RefPointer<ConnectionField>& field : moving.element->GetFields()) {
        if (field->GetFieldType() != ConnectionField::Ball || field->GetSubtype() < firstBall)
            continue;
        const Vector3 place = field->GetTransformation().GetPosition();
        hasBallAtStart |= place.AlmostEqual(segment.start, Epsilon);
        hasBallAtEnd |= place.AlmostEqual(segment.end, Epsilon);
    }
    if (hasBallAtStart != hasBallAtEnd)
        return hasBallAtStart == atStart;
    if (axle.IsStartCapped() != axle.IsEndCapped())
        return axle.IsStartCapped() == atStart;
    return hasBallAtStart || isInDirection;
}

float AxleAligner::FindRest(bool sameDirection, float wanted) const {
    const ConnectionFieldAxle &targetAxle = GetTargetAxle(), &movingAxle = GetMovingAxle();
    const float step = Max(targetAxle.GetStep(), movingAxle.GetStep()), start = RoundToMultiple(wanted, step);
    constexpr float mostSteps = 10000; // lengths come from the files of designs
    // Bounded before the cast, as a huge quotient wouldn't fit an int. Lengths of 3 and 2 with a
    // step of 0.5 give 11, so the loop tries up to 5.5 to either side.
    const int count = static_cast<int>(Min(mostSteps, (targetAxle.GetLength() + movingAxle.GetLength()) / step)) + 1;
    const Matrix3D targetFrame = GetTargetFrame();
    Matrix3D turn;
    if (!sameDirection)
        turn.SetRotationAboutX(Pi);
    for (int i = 0; i <= 2 * count; ++i) {
        // The nearest ones first: 0, 1, -1, 2, -2, ...
        const float offset = start + step * (i % 2 != 0 ? (i + 1) / 2 : -i / 2);
        Matrix3D place = targetFrame * turn;
        place.SetPosition(targetFrame.TransformPoint({0, offset, 0}));
        if (ConnectionField::Connects(targetAxle.TestConnection(targetFrame, movingAxle, place, nullptr)))
            return offset;
    }
    // Nothing connects, so the wish is returned as it came, not rounded.
    return wanted;
}

AxleAligner::Geometry AxleAligner::ComputeGeometry() const {
    const ConnectionFieldAxle &targetAxle = GetTargetAxle(), &movingAxle = GetMovingAxle();
    const Matrix3D targetFrame = GetTargetFrame(), movingFrame = GetMovingFrame();
    const Segment onTarget(targetAxle, targetFrame), onMoving(movingAxle, movingFrame);
    const Vector3 goal = anchor.GetTargetTransform().GetPosition();
    bool sameDirection = Vector3::Dot(GetBodyTransform().TransformVector(onMoving.direction), onTarget.direction) > 0;

    Geometry found;
    found.targetAxisPoint = onTarget.start;
    found.targetAxis = onTarget.direction;
    // An odd moving axle leaves the grip to the target; otherwise the moving one is asked.
    if (movingAxle.IsOddSide())
        found.grip = targetAxle.IsGrabbing() ? TargetGrips : NobodyGrips;
    else
        found.grip = movingAxle.IsGrabbing() ? MovingGrips : NobodyGrips;
    switch (found.grip) {
    case TargetGrips:
        found.gripDirection = -targetFrame.GetAxisX();
        found.approach = onTarget.start + found.gripDirection * 0.5f;
        break;
    case MovingGrips:
        found.gripDirection = -movingFrame.GetAxisX();
        found.approach = ClosestPointOnSegment(onTarget.start, onTarget.end, goal);
        break;
    case NobodyGrips: {
        const bool isStartNearer =
            Vector3::DistanceSquared(onTarget.start, goal) < Vector3::DistanceSquared(onTarget.end, goal);
        // A capped start is never entered; an open one is taken if the end is capped or the start
        // is nearer. On an open axle from 0 to 4 with the goal at 1, that puts the approach at -1.
        const bool entersAtStart = !targetAxle.IsStartCapped() && (targetAxle.IsEndCapped() || isStartNearer);
        found.approach = entersAtStart ? onTarget.start - onTarget.direction : onTarget.end + onTarget.direction;
        // Once it is in, it can't turn round, whichever end the pointer is nearer to.
        if (state != Locked)
            sameDirection = EntersInDirection(entersAtStart, sameDirection);
        break;
    }
    }

    // The point that was grabbed goes to the pointer, as nearly as the two axles allow.
    const float alongMoving = onMoving.Locate(anchor.GetLocalTransform().GetPosition());
    // The way from the moving start to the grabbed point, measured along the target. With the goal
    // at 3 and the grab at 1, the start is wanted at 2, or at 4 if reversed; adding the way after
    // FindRest leads back to 3 where the wanted offset connects.
    const float way = sameDirection ? alongMoving : -alongMoving;
    found.axisPoint = onMoving.start;
    found.axis = sameDirection ? onMoving.direction : -onMoving.direction;
    found.pullPoint = onMoving.start + onMoving.direction * alongMoving;
    found.rest = onTarget.start + onTarget.direction * (FindRest(sameDirection, onTarget.Locate(goal) - way) + way);
    return found;
}

bool AxleAligner::Geometry::AlmostEqual(const Geometry& other) const {
    static constexpr Vector3 Geometry::* vectors[] = {
        &Geometry::pullPoint,       &Geometry::axisPoint,  &Geometry::axis, &Geometry::approach,
        &Geometry::targetAxisPoint, &Geometry::targetAxis, &Geometry::rest, &Geometry::gripDirection};
    return grip == other.grip && std::all_of(std::begin(vectors), std::end(vectors), [&](Vector3 Geometry::* vector) {
               return (this->*vector).AlmostEqual(other.*vector, Epsilon);
           });
}

bool AxleAligner::IsInLine() const {
    const Matrix3D body = GetBodyTransform();
    const Vector3 axis = body.TransformVector(geometry.axis);
    // Lines can coincide while pointing opposite ways, hence the first test. How far apart the two
    // axles are along the axis doesn't matter here.
    return Vector3::Dot(axis, geometry.targetAxis) > 0 &&
           Vector3::AreLinesCoincident(axis, geometry.targetAxis, geometry.targetAxisPoint,
                                       body.TransformPoint(geometry.axisPoint), 0.1f);
}

// --- How the states begin ---

void AxleAligner::Approach() {
    // Joints of an earlier attempt would hold the body back on its way to the approach.
    anchor.RemoveBallJoint();
    anchor.RemoveAxisAlignmentA();
    anchor.RemoveAxisAlignmentB();
    anchor.RemoveOrientationLock();
    anchor.RemoveSlideJoint();
    anchor.SetPull(geometry.pullPoint, geometry.approach);
    state = Approaching;
}

// The distance keeps the axle half a unit beside the clip while it lines up; Lock passes 0 to
// bring it in. Without a grip it has no effect.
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
    // If it is locked already, the alignment stays and just the rest moves. The test has to come
    // before the state is set.
    if (state != Locked)
        LineUp(0);
    anchor.SetPull(geometry.pullPoint, geometry.rest);
    if (GetTargetAxle().IsSteppedWith(GetMovingAxle()))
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
        // Changes within the tolerance leave the joints as they are. A larger one sends LiningUp
        // back to the approach.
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
    // A brick that is already close begins to line up at once, without waiting for the solver's
    // next step.
    Step(0);
}

void AxleAligner::Step(float) {
    if (state == Approaching) {
        const Vector3 pulled = GetBodyTransform().TransformPoint(geometry.pullPoint);
        // Squared, so within 2 units.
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
    // From here Start begins afresh, as with a new aligner.
    state = Done;
}
}
