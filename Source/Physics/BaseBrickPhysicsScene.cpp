/*
 * Gathers changes to bodies and joints while updates are open, and brings them up to date together
 * when the outermost one ends. At most one solver runs at a time: SetSolver starts it, StepSolver
 * drives it, and Stop and LetGo take it away, whether it finished, failed or was ended by a change
 * of the scene. A solver or its callback may end that very solver or change the scene while it is
 * being called, so the code holds a reference of its own across such calls. For a turning joint,
 * the scene also picks the group of bodies that stays still.
 */
#include "Physics/BaseBrickPhysicsScene.h"
#include "Physics/AnchorPhysicsSolver.h"
#include "Physics/BaseBrickPhysicsAnimatingSolver.h"
#include "Physics/BaseBrickPhysicsRigidElement.h"
#include "Physics/BaseBrickPhysicsSnapshot.h"
#include "Physics/HingeGroupCollector.h"
#include <algorithm>
#include <cassert>
#include <cmath>
#include <utility>

namespace PLOQ {
void BaseBrickPhysicsScene::OnFinalRelease() {
    EndSolver(false);
    while (!rigidElements.IsEmpty())
        RemoveRigidElement(rigidElements.Back());
    // This loop relies on JoinScene(nullptr) taking the joint out of helpers.
    while (!helpers.IsEmpty()) {
        helpers.Back()->ReleaseConstraint();
        helpers.Back()->JoinScene(nullptr);
    }
    for (BaseBrickPhysicsSnapshot* snapshot : snapshots) {
        snapshot->Clear();
        // A snapshot may outlive the scene; with null here its destructor no longer reaches for
        // the scene's list.
        snapshot->scene = nullptr;
    }
    snapshots.Clear();
}

bool BaseBrickPhysicsScene::BeginUpdate() {
    const OneThreadInside::Visit visit(inside);
    if (updateNesting == 0)
        TellSolver(&BaseBrickPhysicsSimulationSolver::OnBeginUpdate);
    // Done at nested begins too, while the solver hears only of the outermost one.
    for (BaseBrickPhysicsSnapshot* snapshot : snapshots)
        snapshot->Clear();
    ++updateNesting;
    return true;
}

bool BaseBrickPhysicsScene::EndUpdate() {
    const OneThreadInside::Visit visit(inside);
    assert(updateNesting > 0);
    // Of two nested updates, the inner end takes the count from 2 to 1 and does nothing more; the
    // outer one reaches 0 and flushes.
    if (--updateNesting == 0)
        Flush();
    return true;
}

void BaseBrickPhysicsScene::Flush() {
    // By index: bringing one up to date may mark others, such as the joints of a new body.
    for (unsigned i = 0; i < changedElements.Size(); ++i) {
        // Cleared before the call, so that an element marked again meanwhile is appended and gets
        // another turn in this loop.
        changedElements[i]->changed = false;
        changedElements[i]->Flush();
    }
    for (unsigned i = 0; i < changedHelpers.Size(); ++i) {
        changedHelpers[i]->changed = false;
        changedHelpers[i]->Rebuild();
    }
    // The solver gets lists of its own, as its answer to the news may mark elements and so fill
    // the members again.
    const BasicArray<BaseBrickPhysicsRigidElement*> elements = std::move(changedElements);
    const HelperList joints = std::move(changedHelpers);
    changedElements.Clear();
    changedHelpers.Clear();
    TellSolver(&BaseBrickPhysicsSimulationSolver::OnChanges, elements, joints);
}

void BaseBrickPhysicsScene::AddRigidElement(PhysicsRigidElement* newElement, const Matrix3D& transform) {
    auto* element = static_cast<BaseBrickPhysicsRigidElement*>(newElement);
    // An element that is already in this scene also goes through a full removal, which destroys
    // its body and tells the solver.
    if (element->scene)
        element->scene->RemoveRigidElement(element);
    element->scene = this;
    element->placeInScene = static_cast<int>(rigidElements.Size());
    rigidElements.PushBack(element);
    element->transform = transform;
    // Needs the scene to be set, since MarkChanged ignores an element without one.
    element->MarkChanged();
    // Joints made before their elements had a scene come in with the first one that has; those
    // already in a scene are left as they are.
    for (BaseBrickPhysicsConnectionHelper* helper : element->helpers)
        if (!helper->scene) {
            helper->JoinScene(this);
            helper->MarkChanged();
        }
    TellSolver(&BaseBrickPhysicsSimulationSolver::OnRigidElementAdded, element, transform);
}

void BaseBrickPhysicsScene::RemoveRigidElement(PhysicsRigidElement* oldElement) {
    auto* element = static_cast<BaseBrickPhysicsRigidElement*>(oldElement);
    if (element->scene != this)
        return;
    // The solver hears of it while the element still has its body and its place in the list.
    TellSolver(&BaseBrickPhysicsSimulationSolver::OnRigidElementRemoved, element);
    if (element->scene != this)
        return; // whoever listens to the solver was faster
    for (BaseBrickPhysicsSnapshot* snapshot : snapshots)
        snapshot->Clear();
    element->DestroyBody();
    element->scene = nullptr;
    // An element still waiting for the flush must leave that list as well, or Flush would call one
    // that is gone.
    if (element->changed)
        changedElements.RemoveUnordered(changedElements.Find(element));
    element->changed = false;
    // The last element moves into the gap and takes over its index, as with the shapes of a body.
    rigidElements.Back()->placeInScene = element->placeInScene;
    rigidElements.RemoveUnordered(rigidElements.begin() + element->placeInScene);
}

void BaseBrickPhysicsScene::SetSolver(BaseBrickPhysicsSimulationSolver* newSolver) {
    assert(!solver);
    // Joints that were made outside an update must be there by now.
    if (updateNesting == 0)
        Flush();
    // Set before Begin, so that whatever Begin calls finds this solver as the current one.
    solver = newSolver;
    const RefPointer<BaseBrickPhysicsSimulationSolver> started = solver;
    started->Begin();
    if (PhysicsSolverCallback* callback = started->GetCallback())
        callback->OnSolverStarted(started.Get());
}

PhysicsScene::StepResult BaseBrickPhysicsScene::StepSolver(float seconds) {
    if (!solver)
        return NoSolver;
    const RefPointer<BaseBrickPhysicsSimulationSolver> stepped = solver;
    switch (stepped->Step(seconds)) {
    case BaseBrickPhysicsSimulationCallback::Failed: Stop(false); return Failed;
    // A finished step can still come out as Failed, since the callback or the solver's End may
    // spoil the success.
    case BaseBrickPhysicsSimulationCallback::Finished: return Stop(true) ? Succeeded : Failed;
    case BaseBrickPhysicsSimulationCallback::GoOn: break;
    }
    if (PhysicsSolverCallback* callback = stepped->GetCallback())
        callback->OnSolverStepped(seconds);
    return Running;
}

bool BaseBrickPhysicsScene::EndSolver(bool succeeded) {
    return !solver || Stop(succeeded);
}

bool BaseBrickPhysicsScene::Stop(bool succeeded) {
    const RefPointer<BaseBrickPhysicsSimulationSolver> stopped = solver;
    // OnSolverEnding may end it once more, or change the scene: then the solver must let go of it before that.
    if (stopped->isEnding)
        return succeeded || LetGo(false);
    PhysicsSolverCallback* callback = stopped->GetCallback();
    if (callback) {
        stopped->isEnding = true;
        callback->OnSolverEnding(succeeded);
        stopped->isEnding = false;
    }
    // Differs when the callback has ended the solver or put another in its place; the newcomer is
    // then left running.
    succeeded = solver == stopped && LetGo(succeeded);
    if (callback)
        callback->OnSolverEnded(succeeded);
    return succeeded;
}

bool BaseBrickPhysicsScene::LetGo(bool succeeded) {
    // From now on nobody tells the solver of changes, least of all of its own.
    const RefPointer<BaseBrickPhysicsSimulationSolver> stopped = std::exchange(solver, nullptr);
    // End takes the flag by reference and may clear it, so the value returned is the solver's
    // verdict, not the caller's.
    stopped->End(succeeded);
    return succeeded;
}

RefPointer<AnimatePhysicsSolver> BaseBrickPhysicsScene::CreateAnimatingSolver(PhysicsRigidElement* const* elements,
                                                                              unsigned count, const Vector3* gravity) {
    // Comes before the filter below, because ending a solver runs callbacks that may take elements
    // out of the scene. SetSolver also demands that none is running.
    EndSolver(false);
    BasicArray<BaseBrickPhysicsRigidElement*> animated;
    for (unsigned i = 0; i < count; ++i) {
        auto* element = static_cast<BaseBrickPhysicsRigidElement*>(elements[i]);
        // Only of these the scene tells when they go, and only once.
        if (element && element->scene == this && !animated.Contains(element))
            animated.PushBack(element);
    }
    const RefPointer<BaseBrickPhysicsAnimatingSolver> made(new BaseBrickPhysicsAnimatingSolver(*this, animated));
    // Before SetSolver, which already calls Begin.
    if (gravity)
        made->SetGravity(*gravity);
    SetSolver(made.Get());
    return made;
}

RefPointer<MoveTogetherPhysicsSolver>
BaseBrickPhysicsScene::MoveTogether(const PhysicsJointEnd&, const PhysicsJointEnd&, PhysicsCollisionCallback*,
                                    const PhysicsGeometryIdentifier*, int, PhysicsSolverCallback*) {
    return nullptr;
}

RefPointer<AnchorPhysicsSolver> BaseBrickPhysicsScene::CreateAnchorSolver(AnchorPhysicsSolverCallback*) {
    return nullptr;
}

BaseBrickPhysicsBaseHingeSolver* BaseBrickPhysicsScene::GetHingeSolver(BaseBrickPhysicsConnectionHelper* helper,
                                                                       PhysicsSide side) {
    // Null for no solver and for one of another kind, so both lead to a new one. Repeated turns of
    // the same joint and side get the same solver back.
    auto* running = dynamic_cast<BaseBrickPhysicsBaseHingeSolver*>(solver.Get());
    if (running && running->IsFor(helper, side))
        return running;
    EndSolver(false);

    BaseBrickPhysicsRigidElement* start = helper->GetElement(side);
    const BaseBrickPhysicsRigidElement* far = helper->GetOther(start);
    if (!start || !far)
        return nullptr;
    BasicArray<ActiveRigidElement> groups;
    HelperList chain;
    CollectHingeGroups(helper, start, groups, chain);
    // A solver gets the far side only if it has to move it for the sake of a larger body.
    if (ActiveRigidElement* still = FindStillGroup(groups, start, far); still && still->element == far)
        groups.RemoveUnordered(still);

    const RefPointer<BaseBrickPhysicsBaseHingeSolver> made =
        chain.Size() > 1 ? CreateHingeSimulateSolver(helper, side, groups, chain)
                         : CreateHingeManualSolver(helper, side, groups, chain);
    if (made)
        SetSolver(made.Get());
    // A plain pointer, kept alive by the scene's own reference until the solver is ended.
    return made.Get();
}

void BaseBrickPhysicsScene::CollectHingeGroups(BaseBrickPhysicsConnectionHelper* helper,
                                               BaseBrickPhysicsRigidElement* start,
                                               BasicArray<ActiveRigidElement>& groups, HelperList& chain) {
    HingeGroupCollector(rigidElements, helpers).Collect(helper, start, groups, chain);
}

// Of the largest of its bodies.
static unsigned CountBricks(const ActiveRigidElement& group) {
    // Bodies of 3, 8 and 5 bricks count as 8, not 16.
    unsigned count = group.element->GetPrimitiveElements().Size();
    for (const TransformedElement& attached : group.attached)
        count = std::max(count, attached.element->GetPrimitiveElements().Size());
    return count;
}

static BaseBrickPhysicsRigidElement::Heights GetHeights(const ActiveRigidElement& group) {
    BaseBrickPhysicsRigidElement::Heights all = group.element->GetHeights();
    for (const TransformedElement& attached : group.attached) {
        const BaseBrickPhysicsRigidElement::Heights heights = attached.element->GetHeights();
        // A body without shapes gives MaxFloat and -MaxFloat, which change neither the minimum nor
        // the maximum.
        all = {std::min(all.lowest, heights.lowest), std::max(all.highest, heights.highest)};
    }
    return all;
}

// Of two that reach equally far down, as a beam that lies on the ground and an arm at its end do, the flatter one.
static bool IsSteadier(const ActiveRigidElement& group, const ActiveRigidElement& other) {
    // Undersides at 0.00 and 0.03 count as level, and then a top at 0.40 beats one at 1.20. Level
    // does not carry over, as 0.00 and 0.04 are level, 0.04 and 0.08 too, but 0.00 and 0.08 are
    // not; so this suits a single pass, not sorting.
    constexpr float levelTolerance = 0.05f;
    const unsigned count = CountBricks(group), otherCount = CountBricks(other);
    if (count != otherCount)
        return count > otherCount;
    const auto [lowest, highest] = GetHeights(group);
    const auto [otherLowest, otherHighest] = GetHeights(other);
    if (std::abs(lowest - otherLowest) > levelTolerance)
        return lowest < otherLowest;
    return highest < otherHighest - levelTolerance;
}

ActiveRigidElement* BaseBrickPhysicsScene::FindStillGroup(BasicArray<ActiveRigidElement>& groups,
                                                          const BaseBrickPhysicsRigidElement* moved,
                                                          const BaseBrickPhysicsRigidElement* far) {
    const auto isFar = [&](const ActiveRigidElement& group) { return group.element == far; };
    ActiveRigidElement* const farGroup = std::find_if(groups.begin(), groups.end(), isFar);
    if (farGroup == groups.end())
        return nullptr;
    // Starting from the far group means that it wins every tie, because another must be strictly
    // steadier to replace it. The result points into groups and holds only until that array
    // changes.
    ActiveRigidElement* steadiest = farGroup;
    for (ActiveRigidElement& group : groups)
        if (group.element != moved && IsSteadier(group, *steadiest))
            steadiest = &group;
    return steadiest;
}

RefPointer<PhysicsSnapshot> BaseBrickPhysicsScene::CreateGroupSnapshot(const BasicArray<ActiveRigidElement>& groups) {
    BasicArray<PhysicsRigidElement*> elements;
    ForEachElement(groups, [&](BaseBrickPhysicsRigidElement* element) { elements.PushBack(element); });
    return CreateSnapshot(elements.Data(), elements.Size());
}
}
