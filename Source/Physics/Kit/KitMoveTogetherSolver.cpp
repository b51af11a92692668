/*
 * Moves one or more groups of elements step by step until the hinge between two ends is fulfilled,
 * or gives up and puts them back. Begin finds out what moves, takes snapshots, mirrors the joints
 * as springs and builds the hinge. Each Step first lets MoveOn run the simulation with the targets
 * set before, then judges the progress, and last has the hinge set the next targets. `pace` links
 * them: it scales the simulated time as well as the stride, and falls when a step has to be taken
 * back. End decides whether the result stands.
 */
#include "Physics/Kit/KitMoveTogetherSolver.h"
#include "Physics/Kit/KitMessage.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include <algorithm>
#include <unordered_set>

namespace PLOQ {
KitMoveTogetherSolver::KitMoveTogetherSolver(KitPhysicsScene& newScene, const PhysicsJointEnd& a,
                                             const PhysicsJointEnd& b, KitMoveTogetherHinge::Turn turn,
                                             PhysicsCollisionCallback* newJudge,
                                             const PhysicsGeometryIdentifier* exemptGeometries, int exemptCount,
                                             PhysicsSolverCallback* newCallback)
    : BaseBrickPhysicsFragileSolver(newScene, newCallback), kitScene(newScene), judge(newJudge), hinge(a, b, turn) {
    for (int i = 0; i < exemptCount; ++i)
        exempt.push_back({exemptGeometries[i].element, exemptGeometries[i].geometry});
}

void KitMoveTogetherSolver::Begin() {
    BasicArray<ActiveRigidElement> groups;
    scene.CollectHingeGroups(&hinge, hinge.GetElement(PhysicsSide::A), groups, joints);
    joints.RemoveUnordered(joints.Find(&hinge));
    const BaseBrickPhysicsRigidElement* moved = hinge.GetElement(PhysicsSide::A);
    // Joints besides the hinge mean that the two hang together already. Then a isn't named as the
    // one that moves, and FindStillGroup has the choice.
    if (!joints.IsEmpty()) {
        hinge.LeaveWayToJoints();
        moved = nullptr;
    }
    // The still group is left out of the snapshots and of `moving`, so this solver neither thaws
    // nor restores it.
    groups.RemoveUnordered(scene.FindStillGroup(groups, moved, hinge.GetElement(PhysicsSide::B)));
    snapshot = scene.CreateGroupSnapshot(groups);
    lastStep = scene.CreateGroupSnapshot(groups);
    const unsigned chainLength = joints.Size();

    // A helper between two moving elements turns up at both of them; the set lets it in once, and
    // keeps the hinge out.
    std::unordered_set<const BaseBrickPhysicsConnectionHelper*> known(joints.begin(), joints.end());
    known.insert(&hinge);
    ForEachElement(groups, [&](BaseBrickPhysicsRigidElement* element) {
        moving.PushBack(element);
        scene.ThawElement(element);
        for (BaseBrickPhysicsConnectionHelper* helper : element->GetHelpers())
            if (known.insert(helper).second)
                joints.PushBack(helper);
    });
    using Kind = KitConnectionSpringMirrors::Kind;
    // The joints of the chain come first in the list, before those that the loop above added, so
    // the index tells them apart.
    for (unsigned i = 0; i < joints.Size(); ++i)
        mirrors.Add(*kitScene.GetUniverse(), *joints[i], i < chainLength ? Kind::Even : Kind::Stiff);
    mirrors.Soften();
    SetExemptEnabled(false);
    hinge.Rebuild();
    SetOut();
}

// Needs a built hinge. For 2 units that are missing, or 60 strides, it allows about 900 more
// steps. The limit of 1e6 keeps the number within an int. `nearest` starts afresh, because a
// detour makes the way longer and would otherwise look like tipping over.
void KitMoveTogetherSolver::SetOut() {
    // Five times as long as the way takes is enough for all that it slides along.
    maxSteps = stepCount + 600 + static_cast<int>(5 * btMin(hinge.GetMissing() / KitMoveTogetherHinge::Stride, 1e6));
    nearest = SIMD_INFINITY;
    restingSteps = stepsSinceGain = 0;
}

// The cast is unchecked: exempt elements have to be KitPhysicsPrimitiveElements.
void KitMoveTogetherSolver::SetExemptEnabled(bool enabled) {
    for (const Exempt& shape : exempt)
        static_cast<KitPhysicsPrimitiveElement*>(shape.element.Get())->SetEnabled(shape.geometry, enabled);
}

BaseBrickPhysicsSimulationCallback::StepResult KitMoveTogetherSolver::Step(float) {
    constexpr int maxRestingSteps = 50, maxStepsWithoutGain = 300;
    if (!MoveOn()) {
        KitMessage("KitMoveTogetherSolver: a joint would come apart after %d steps", stepCount);
        return Failed;
    }
    ++stepCount;
    restingSteps = IsAtRest() ? restingSteps + 1 : 0;
    const btScalar missing = hinge.GetMissing();
    const bool isNear = missing < 0.1;
    ++stepsSinceGain;
    // Less than 0.001 doesn't count as a gain, so that creeping along can't put off the end for
    // long.
    if (missing < nearest - 0.001) {
        nearest = missing;
        stepsSinceGain = 0;
    }
    // Once they have met, the springs get some time to draw everything back into shape.
    if (isNear && (restingSteps > 1 || stepsSinceGain > maxStepsWithoutGain) && AllJointsHold() &&
        hinge.CheckFulfilled(UsualTolerances) == Fulfilment::Fulfilled) {
        KitMessage("KitMoveTogetherSolver: together after %d steps", stepCount);
        return Finished;
    }
    // A chain that is stretched as far as it goes, or folded, tips over.
    const bool hasTipped = missing > nearest + 1;
    const bool isStuck = restingSteps > maxRestingSteps || stepsSinceGain > maxStepsWithoutGain;
    // Comes before giving up, as it may open a new way; the hinge agrees to it once at most.
    // GoAround has set the next targets itself, so LeadOn isn't needed here.
    if (isStuck && !hasTipped && hinge.GoAround()) {
        SetOut();
        return GoOn;
    }
    if (isStuck || stepCount > maxSteps || hasTipped) {
        KitMessage("KitMoveTogetherSolver: gave up after %d steps", stepCount);
        return Failed;
    }
    // A straight row can't be pushed together, but a bent one can.
    if (restingSteps == 3)
        mirrors.Bend();
    hinge.LeadOn(pace);
    if (isNear)
        mirrors.Retune();
    else
        mirrors.Soften();
    return GoOn;
}

// From full pace it tries 1, 1/4, 1/16, 1/64 and 1/256 before it gives up, with the last good
// places restored. After a good step the pace grows by half, so from 1/4 it is back at 1 after
// four of them.
bool KitMoveTogetherSolver::MoveOn() {
    constexpr btScalar slowest = 0.001;
    lastStep->Capture();
    while (!TryStep()) {
        scene.ApplySnapshot(lastStep.Get());
        pace /= 4;
        if (pace < slowest)
            return false;
        // The old targets were a longer stride away, so they have to be set again from the
        // restored places.
        hinge.LeadOn(pace);
    }
    pace = btMin(1.5 * pace, 1.0);
    // Only a step that has held gets here, so the elements don't take over places from one that
    // was taken back.
    for (BaseBrickPhysicsRigidElement* element : moving)
        element->ReadBodyTransform();
    return true;
}

bool KitMoveTogetherSolver::TryStep() {
    // The equations of a step take all ways to be straight. Beyond this angle they lead astray.
    constexpr btScalar leap = 0.3;
    kitScene.StepWithoutMomentum(moving, pace,
                                 hinge.IsSlidingIn() ? KitWorld::Touching::IsIgnored : KitWorld::Touching::Slides);
    // Motion counts by the length of the step: 0.4 is too much at full pace, but only 0.1 at a
    // quarter of it.
    return AllJointsHold() && std::all_of(moving.begin(), moving.end(), [&](BaseBrickPhysicsRigidElement* element) {
               return GetBody(element).GetMotion() * pace < leap;
           });
}

bool KitMoveTogetherSolver::IsAtRest() const {
    return std::all_of(moving.begin(), moving.end(), [](BaseBrickPhysicsRigidElement* element) {
        return GetBody(element).GetMotion() < KitWorld::RestingSpeed / 60;
    });
}

bool KitMoveTogetherSolver::AllJointsHold() const {
    return std::all_of(joints.begin(), joints.end(), [](BaseBrickPhysicsConnectionHelper* joint) {
        return joint->CheckFulfilled(UsualTolerances) == Fulfilment::Fulfilled;
    });
}

// Touching is ignored while the hinge slides in, so what overlaps after that comes to light only
// here.
bool KitMoveTogetherSolver::Collides() const {
    return std::any_of(moving.begin(), moving.end(), [this](BaseBrickPhysicsRigidElement* element) {
        return kitScene.TouchesSomething(element, judge);
    });
}

void KitMoveTogetherSolver::End(bool& succeeded) {
    hinge.Unlink();
    // The exempt shapes have to be back before Collides, so that they count in the final test.
    SetExemptEnabled(true);
    // Asks for the joints and the touching while `joints` and `moving` are still filled; on empty
    // lists both tests would pass.
    succeeded = succeeded && AllJointsHold() && !Collides();
    mirrors.Clear();
    for (BaseBrickPhysicsRigidElement* element : moving)
        scene.HoldElement(element);
    // A failure at any point, even in the tests above, takes all that moved back to where Begin
    // found it.
    if (!succeeded)
        scene.ApplySnapshot(snapshot.Get());
    snapshot = lastStep = nullptr;
    moving.Clear();
    joints.Clear();
    exempt.clear();
}
}
