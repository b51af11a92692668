/*
 * Moves the elements that anchors hold, and keeps a snapshot of the last state that may stay.
 * OnAnchorsChanged works out the moving elements, their joints and a new snapshot whenever the set
 * of anchors changes. Step runs MoveOn in parts, which goes back to the snapshot when joints come
 * apart or elements stay jammed, and then Settle, which clears small overlaps and renews the
 * snapshot if the result is acceptable. Detaching and ending first go back from a state that
 * cannot stay.
 */
#include "Physics/Kit/KitAnchorSolver.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include <algorithm>
#include <unordered_set>

namespace PLOQ {
// As deep as bricks may be in each other that were put down flush, with the rounding of all moves since.
static constexpr double FlushDepth = KitWorld::TouchingDepth + 0.001;

KitAnchorSolver::~KitAnchorSolver() {
    // Callers may hold references to anchors for longer than the solver lives, so each must forget
    // it here.
    for (const RefPointer<KitAnchor>& anchor : anchors)
        anchor->Clear();
}

RefPointer<AnchorPhysicsSolverAnchor> KitAnchorSolver::CreateAnchor(PhysicsRigidElement* element, const Matrix3D& local,
                                                                    const Matrix3D& target, int count,
                                                                    PhysicsRigidElement* const* elements) {
    // Who is grabbed moves, whether it is on the list or not.
    BasicArray<PhysicsRigidElement*> moving;
    moving.Append(elements, elements + count);
    if (!moving.Contains(element))
        moving.PushBack(element);
    const bool areHere = std::all_of(moving.begin(), moving.end(), [this](const PhysicsRigidElement* any) {
        return any && static_cast<const BaseBrickPhysicsRigidElement*>(any)->GetScene() == &scene;
    });
    if (!areHere || scene.GetCurrentSolver() != this)
        return nullptr;

    // This has to come before OnAnchorsChanged, which takes a new snapshot: otherwise a state that
    // cannot stay would become the one to go back to.
    GoBackUnlessSound();
    const RefPointer<KitAnchor> anchor(
        new KitAnchor(*this, static_cast<BaseBrickPhysicsRigidElement*>(element), local, target, moving));
    anchors.push_back(anchor);
    OnAnchorsChanged();
    if (anchorCallback)
        anchorCallback->OnAnchorAdded(anchor.Get());
    return anchor;
}

void KitAnchorSolver::OnAnchorsChanged() {
    std::unordered_set<const PhysicsRigidElement*> before(moving.begin(), moving.end()), now;
    const BasicArray<BaseBrickPhysicsRigidElement*> old = std::move(moving);
    moving.Clear();
    for (const RefPointer<KitAnchor>& anchor : anchors)
        for (PhysicsRigidElement* element : anchor->elements)
            if (now.insert(element).second)
                moving.PushBack(static_cast<BaseBrickPhysicsRigidElement*>(element));

    // Only differences are passed on to the scene. If 1 and 2 were moving and now 2 and 3 are, 1
    // is held, 3 is thawed and 2 is left alone.
    for (BaseBrickPhysicsRigidElement* element : old)
        if (!now.contains(element))
            scene.HoldElement(element);
    joints.clear();
    BasicArray<PhysicsRigidElement*> elements;
    std::unordered_set<const BaseBrickPhysicsConnectionHelper*> known;
    for (BaseBrickPhysicsRigidElement* element : moving) {
        if (!before.contains(element))
            scene.ThawElement(element);
        elements.PushBack(element);
        for (BaseBrickPhysicsConnectionHelper* joint : element->GetHelpers())
            if (known.insert(joint).second)
                joints.push_back(joint);
    }
    snapshot = elements.IsEmpty() ? nullptr : scene.CreateSnapshot(elements.Data(), elements.Size());
    isSnapshotSound = isSound = IsSound();
    // Filled only when the start is unsound. CanStay then asks for room just for those elements
    // that had it at first, so that an overlap from before does not block every move.
    freeAtFirst.Clear();
    for (BaseBrickPhysicsRigidElement* element : moving)
        if (!isSound && HaveRoom({element}, FlushDepth))
            freeAtFirst.PushBack(element);
    jammedParts = 0;
}

bool KitAnchorSolver::IsSound() const {
    // Fields connect within 0.04, and axles within 0.3 degrees.
    FulfilmentTolerances tolerances = UsualTolerances;
    // This cosine allows about 0.18 degrees.
    tolerances.fulfilledAxisCosine = 0.999995f;
    return CheckJoints(tolerances) == Fulfilment::Fulfilled && HaveRoom(moving, KitPhysicsScene::SolvedTouchingDepth);
}

bool KitAnchorSolver::HaveRoom(const BasicArray<BaseBrickPhysicsRigidElement*>& elements, double limit) const {
    PhysicsCollisionCallback* judge = anchorCallback ? anchorCallback->GetContactJudge() : nullptr;
    // Shapes that were disabled for dragging count here, so an element cannot come to rest where
    // only they overlap something. They must be off again before the next step.
    for (const RefPointer<KitAnchor>& anchor : anchors)
        anchor->SetDisabledShown(true);
    const bool hasRoom = std::none_of(elements.begin(), elements.end(), [&](BaseBrickPhysicsRigidElement* element) {
        return kitScene.TouchesSomething(element, judge, limit);
    });
    for (const RefPointer<KitAnchor>& anchor : anchors)
        anchor->SetDisabledShown(false);
    return hasRoom;
}

bool KitAnchorSolver::CanStay() const {
    // The second case is for a start that was unsound already: joints need only meet the usual
    // tolerances. It ends once Settle has found a sound state.
    return isSound || (!isSnapshotSound && CheckJoints(UsualTolerances) == Fulfilment::Fulfilled &&
                       HaveRoom(freeAtFirst, FlushDepth));
}

void KitAnchorSolver::GoBackUnlessSound() {
    if (snapshot && !CanStay())
        scene.ApplySnapshot(snapshot.Get());
}

bool KitAnchorSolver::IsJammed() const {
    constexpr double deep = 0.03;
    return std::any_of(moving.begin(), moving.end(), [this](BaseBrickPhysicsRigidElement* element) {
        // Unlike HaveRoom, this asks no judge and leaves disabled shapes off, so it finds only
        // deep overlaps of shapes that take part in the dragging.
        return kitScene.TouchesSomething(element, nullptr, deep);
    });
}

void KitAnchorSolver::Detach(KitAnchor& anchor) {
    const auto place = std::find(anchors.begin(), anchors.end(), &anchor);
    // Erasing the entry may drop the last other reference, but the anchor is still used below.
    const RefPointer<KitAnchor> kept = *place;
    GoBackUnlessSound();
    // After the erasure HaveRoom no longer reaches this anchor, so its shapes must be on before
    // OnAnchorsChanged judges the state. It also has to precede Clear, which empties the list of
    // them.
    anchor.SetDisabledShown(true);
    anchors.erase(place);
    OnAnchorsChanged();
    anchor.Clear();
    if (anchorCallback)
        anchorCallback->OnAnchorRemoved(&anchor);
}

Fulfilment KitAnchorSolver::CheckJoints(const FulfilmentTolerances& tolerances) const {
    Fulfilment worst = Fulfilment::Fulfilled;
    for (BaseBrickPhysicsConnectionHelper* joint : joints)
        worst = std::max(worst, joint->CheckFulfilled(tolerances));
    return worst;
}

bool KitAnchorSolver::IsDislocated() const {
    // Stricter than usual: whoever drags a brick sees the gap.
    FulfilmentTolerances tolerances = UsualTolerances;
    // This is the square of 0.075.
    tolerances.acceptableDistanceSquared = 0.005625f;
    return CheckJoints(tolerances) == Fulfilment::Dislocated;
}

BaseBrickPhysicsSimulationCallback::StepResult KitAnchorSolver::Step(float) {
    if (!snapshot)
        return GoOn;
    for (const RefPointer<KitAnchor>& anchor : anchors) {
        anchor->BeginStep();
        // Several anchors may hold the same body, and one that slides in is enough, hence the |=
        // instead of an assignment.
        anchor->GetBody().passesThrough |= anchor->IsSlidingIn();
    }
    // The first failure has another try.
    for (int part = 0, failures = 0; part < StepParts && failures < 2;)
        ++(MoveOn() ? part : failures);
    Settle();
    for (const RefPointer<KitAnchor>& anchor : anchors)
        anchor->GetBody().passesThrough = false;
    return GoOn;
}

bool KitAnchorSolver::MoveOn() {
    kitScene.StepWithoutMomentum(moving, StepSeconds / StepParts, KitWorld::Touching::Slides);
    // Who bumps into something is soon out of it again. Knobs go into others on purpose, and what was in something
    // else before must be able to leave it.
    constexpr int bump = 20;
    const bool isSlidingIn = std::any_of(anchors.begin(), anchors.end(),
                                         [](const RefPointer<KitAnchor>& anchor) { return anchor->IsSlidingIn(); });
    // Counts jammed parts in a row, across steps too, and any part without a jam starts again at
    // 0. Twenty are put up with, and the next one makes the part fail.
    jammedParts = !isSlidingIn && isSnapshotSound && IsJammed() ? jammedParts + 1 : 0;
    const bool calm = !IsDislocated() && jammedParts <= bump;
    // The snapshot is renewed only in Settle, so this takes back all parts of the current step and
    // not just the last.
    if (!calm)
        scene.ApplySnapshot(snapshot.Get());
    for (const RefPointer<KitAnchor>& anchor : anchors)
        anchor->Update(calm);
    return calm;
}

void KitAnchorSolver::Settle() {
    constexpr int tries = 3;
    for (int i = 0;; ++i) {
        // The judge of contacts asks the elements where they are.
        for (BaseBrickPhysicsRigidElement* element : moving)
            element->ReadBodyTransform();
        isSound = IsSound();
        // Soundness is tested up to four times, with at most three pushes in between. From an
        // unsound snapshot nothing is pushed, and a push that was undone ends the tries.
        if (isSound || i == tries || !isSnapshotSound || !PushClear())
            break;
    }
    if (CanStay())
        snapshot->Capture();
    if (!isSound)
        return;
    isSnapshotSound = true;
    jammedParts = 0;
}

bool KitAnchorSolver::PushClear() {
    // In so short a time neither springs nor anchors move anything. The speeds go on telling how the pull gets on.
    constexpr btScalar instant = 1e-4;
    struct Motion {
        btTransform place;
        btVector3 linear, angular;
    };
    std::vector<Motion> before;
    for (BaseBrickPhysicsRigidElement* element : moving) {
        const KitBody& body = GetBody(element);
        before.push_back({body.GetTransform(), body.GetLinearVelocity(), body.GetAngularVelocity()});
    }
    kitScene.StepWithoutMomentum(moving, instant, KitWorld::Touching::Clears);
    const bool holds = !IsDislocated();
    for (unsigned i = 0; i < moving.Size(); ++i) {
        KitBody& body = GetBody(moving[i]);
        if (!holds)
            body.SetTransform(before[i].place);
        // Speeds are put back even when the new places are kept, since those from the push would
        // falsify what the anchors report.
        body.SetVelocity(before[i].linear, before[i].angular);
    }
    return holds;
}

void KitAnchorSolver::End(bool&) {
    GoBackUnlessSound();
    // With the list empty, OnAnchorsChanged finds nothing moving, holds all the elements and drops
    // the snapshot. `old` keeps the anchors alive until the callbacks are done.
    const std::vector<RefPointer<KitAnchor>> old = std::move(anchors);
    anchors.clear();
    OnAnchorsChanged();
    for (const RefPointer<KitAnchor>& anchor : old)
        anchor->Clear();
    // Nothing is held any more, so that the callback may do anything.
    if (anchorCallback)
        for (const RefPointer<KitAnchor>& anchor : old)
            anchorCallback->OnAnchorRemoved(anchor.Get());
}
}
