/*
 * Carries a pull from the solver's events to the anchors on the single bodies. At each solver step
 * every anchor moves its aligner on; when that is done, the next one is made from the fields found
 * last, or the body is simply pulled to its goal. The anchors live until their solver anchor is
 * removed or the solver ends.
 */
#include "Model/PullSolverCallback.h"
#include "Model/AxleAligner.h"
#include "Model/PlanarAligner.h"

namespace PLOQ {
// --- The hold on one body ---

PullAnchor::PullAnchor(Scene& newScene, AnchorPhysicsSolverAnchor& newSolverAnchor)
    : scene(newScene), solverAnchor(&newSolverAnchor) {
    solverAnchor->SetUserValue(this);
}

RigidElement& PullAnchor::GetBody() const {
    return *static_cast<RigidElement*>(solverAnchor->GetRigidElement()->GetUserValue());
}

void PullAnchor::SetFields(const Aligner::Field& newMoving, const Aligner::Field& newTarget) {
    moving = newMoving;
    target = newTarget;
    // Without an aligner the new fields can be used at once.
    if (!aligner) {
        GoOn();
        return;
    }
    // An aligner for the same pair carries on. One for another pair is told to abort, and the new
    // fields wait in `moving` and `target` until it is done and GoOn picks them up.
    if (aligner->IsFor(target, moving))
        aligner->Start();
    else
        aligner->Abort();
    // No time passes, but an aligner that is already done gives way to the next one now and not at
    // the next solver step.
    Step(0);
}

void PullAnchor::Step(float seconds) {
    if (!aligner)
        return;
    aligner->Step(seconds);
    if (aligner->IsDone())
        GoOn();
}

static RefPointer<Aligner> CreateAligner(const Aligner::Field& target, const Aligner::Field& moving,
                                         AnchorPhysicsSolverAnchor& anchor) {
    // An empty target means that nothing was found to fit.
    if (!target.field)
        return nullptr;
    // The target's type alone decides on the kind of aligner; for other types the body follows the
    // plain pull.
    switch (target.field->GetFieldType()) {
    case ConnectionField::Planar: return new PlanarAligner(target, moving, anchor);
    case ConnectionField::Axle: return new AxleAligner(target, moving, anchor);
    default: return nullptr;
    }
}

void PullAnchor::GoOn() {
    aligner = CreateAligner(target, moving, *solverAnchor);
    if (aligner)
        aligner->Start();
    else
        solverAnchor->SetPull(solverAnchor->GetLocalTransform().GetPosition(),
                              solverAnchor->GetTargetTransform().GetPosition());
}

// --- All of them ---

void PullSolverCallback::OnSolverEnded(bool&) {
    // From here on CreateSolverAnchor answers null.
    solver = nullptr;
    anchors.Clear();
}

void PullSolverCallback::OnSolverStepped(float seconds) {
    // Goes through a copy, so that a step may lead to changes in `anchors` without upsetting the
    // loop, and each anchor lives until its step is over.
    for (const RefPointer<PullAnchor>& anchor : BasicArray<RefPointer<PullAnchor>>(anchors))
        anchor->Step(seconds);
}

void PullSolverCallback::OnAnchorRemoved(AnchorPhysicsSolverAnchor* solverAnchor) {
    const auto isIts = [=](const RefPointer<PullAnchor>& anchor) { return &anchor->GetSolverAnchor() == solverAnchor; };
    anchors.EraseRange(std::remove_if(anchors.begin(), anchors.end(), isIts), anchors.end());
    // What was let go may have gone back to where it had room.
    scene.NotifyTransformsChanged();
}

RefPointer<AnchorPhysicsSolverAnchor> PullSolverCallback::CreateSolverAnchor(RigidElement& body,
                                                                             const Matrix3D& grabbed,
                                                                             const Matrix3D& goal,
                                                                             const BasicArray<RigidElement*>& moved) {
    const RefPointer<AnchorPhysicsSolver> anchorSolver = QueryFor<AnchorPhysicsSolver>(solver);
    if (!anchorSolver)
        return nullptr;
    BasicArray<PhysicsRigidElement*> elements;
    for (const RigidElement* element : moved)
        elements.PushBack(&element->GetPhysicsElement());
    return anchorSolver->CreateAnchor(&body.GetPhysicsElement(), grabbed, goal, static_cast<int>(elements.Size()),
                                      elements.Data());
}
}
