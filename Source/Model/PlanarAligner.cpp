#include "Model/PlanarAligner.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Model/PrimitiveElement.h"
#include "Physics/AnchorPhysicsSolver.h"

namespace PLOQ {
using AnchorState = AnchorPhysicsSolverAnchor;

PlanarAligner::~PlanarAligner() {
    EnableKnob();
}

// --- Where things are ---

void PlanarAligner::ComputeGeometry() {
    const auto getPoint = [](const Field& side, const Matrix3D& frame) {
        return frame.TransformPoint(static_cast<const ConnectionFieldPlanar&>(*side.field).GetCellPosition(side.cell));
    };
    const Matrix3D movingFrame = GetMovingFrame(), targetFrame = GetTargetFrame();
    movingPoint = getPoint(moving, movingFrame);
    movingNormal = movingFrame.GetAxisY();
    movingRow = movingFrame.GetAxisX();
    targetPoint = getPoint(target, targetFrame);
    targetNormal = targetFrame.GetAxisY();
    targetRow = targetFrame.GetAxisX();
    // Knobs stick out along their normal; what receives them is open to the other side.
    const Vector3 outwards = target.field->IsOddSide() ? targetNormal : -targetNormal;
    surface = Plane(outwards, targetPoint);
    nearPoint = targetPoint + outwards;
    farPoint = targetPoint + outwards * 10;
}

Vector3 PlanarAligner::GetMovingPoint() const {
    return GetBodyTransform().TransformPoint(movingPoint);
}

bool PlanarAligner::IsOnNormal(float maxDistance) const {
    const Vector3 point = GetMovingPoint();
    return Vector3::DistanceSquared(point, targetPoint) <= maxDistance * maxDistance &&
           Vector3::AreLinesCoincident(GetBodyTransform().TransformVector(movingNormal), targetNormal, targetPoint,
                                       point, 0.001f);
}

// --- How the states begin ---

// A brick that is caught under the surface comes round its edge.
void PlanarAligner::Lift() {
    Vector3 sideways = surface.ProjectPoint(GetMovingPoint()) - targetPoint;
    if (sideways.IsNearZero())
        sideways = Vector3::AnyPerpendicular(targetNormal);
    sideways.Normalize();
    anchor.SetPull(movingPoint, targetPoint + sideways + surface.normal * 2);
    state = Lifting;
}

void PlanarAligner::Approach() {
    anchor.SetPull(movingPoint, nearPoint);
    state = Approaching;
}

void PlanarAligner::SlideOnNormal() {
    anchor.SetSlideJoint(movingPoint, movingNormal, targetPoint, targetNormal, movingRow, targetRow);
}

void PlanarAligner::Connect() {
    const Field& knob = target.field->IsOddSide() ? target : moving;
    EnableKnob();
    knob.element->AppendCellGeometry(*knob.field, knob.cell, disabledKnob);
    anchor.DisableGeometries(disabledKnob.Data(), static_cast<int>(disabledKnob.Size()));
    anchor.SetPull(movingPoint, targetPoint);
    anchor.SetBallJoint(movingPoint, targetPoint);
    state = Settling;
    stepCount = 0;
}

void PlanarAligner::BackOut() {
    anchor.SetPull(movingPoint, farPoint);
    state = BackingOut;
}

// The pointer has the brick back.
void PlanarAligner::FinishWithoutAligning() {
    anchor.SetPull(anchor.GetLocalTransform().GetPosition(), anchor.GetTargetTransform().GetPosition());
    state = Done;
}

void PlanarAligner::EnableKnob() {
    anchor.EnableGeometries(disabledKnob.Data(), static_cast<int>(disabledKnob.Size()));
    disabledKnob.Clear();
}

// --- The course of things ---

void PlanarAligner::Start() {
    if (state == New || state == Done) {
        ComputeGeometry();
        if (GetHeight() < -0.001f) {
            Lift();
        } else if (IsOnNormal(1)) {
            SlideOnNormal();
            Connect();
        } else {
            Approach();
        }
    } else if (state == BackingOut) {
        Connect();
    }
    Step(0);
}

void PlanarAligner::Step(float) {
    ++stepCount;
    switch (state) {
    case Lifting:
        if (GetHeight() < 0.1f - Epsilon) {
            Lift();
            break;
        }
        Approach();
        [[fallthrough]];
    case Approaching:
        if (GetHeight() < -Epsilon) {
            Lift();
        } else if (Vector3::DistanceSquared(GetMovingPoint(), nearPoint) < 1) {
            SlideOnNormal();
            state = SlidingIn;
            stepCount = 0;
        }
        break;
    case SlidingIn: StepSlidingIn(); break;
    case Settling: StepSettling(); break;
    case Connected:
        if (anchor.Check() != AnchorState::Arrived)
            Abort();
        break;
    case BackingOut:
        if (Vector3::Distance(GetMovingPoint(), targetPoint) > 0.25f) {
            EnableKnob();
            anchor.RemoveSlideJoint();
            state = Done;
        }
        break;
    case New:
    case Done: break;
    }
}

void PlanarAligner::StepSlidingIn() {
    constexpr int patience = 500;
    if (GetHeight() < -Epsilon) {
        anchor.RemoveSlideJoint();
        Lift();
        return;
    }
    const AnchorState::State reached = anchor.Check();
    if (reached == AnchorState::Arrived)
        Connect();
    else if (reached == AnchorState::Stuck || stepCount > patience)
        Abort();
}

void PlanarAligner::StepSettling() {
    constexpr int patience = 250;
    const AnchorState::State reached = anchor.Check();
    if (reached == AnchorState::Arrived) {
        anchor.RemovePull();
        state = Connected;
    } else if (reached == AnchorState::Stuck || stepCount > patience) {
        Abort();
    }
}

void PlanarAligner::Abort() {
    switch (state) {
    case New:
        ComputeGeometry();
        if (IsOnNormal(0.001f)) {
            SlideOnNormal();
            BackOut();
        } else {
            state = Done;
        }
        break;
    case SlidingIn: anchor.RemoveSlideJoint(); [[fallthrough]];
    case Lifting:
    case Approaching: FinishWithoutAligning(); break;
    case Settling:
    case Connected:
        anchor.RemoveBallJoint();
        BackOut();
        break;
    case BackingOut:
    case Done: break;
    }
}
}
