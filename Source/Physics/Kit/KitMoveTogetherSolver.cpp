#include "Physics/Kit/KitMoveTogetherSolver.h"
#include "Physics/Kit/KitMessage.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include <algorithm>
#include <unordered_set>

namespace PLOQ {
KitMoveTogetherSolver::KitMoveTogetherSolver(KitPhysicsScene& newScene, const PhysicsJointEnd& a,
                                             const PhysicsJointEnd& b, PhysicsCollisionCallback* newJudge,
                                             const PhysicsGeometryIdentifier* exemptGeometries, int exemptCount,
                                             PhysicsSolverCallback* newCallback)
    : BaseBrickPhysicsFragileSolver(newScene, newCallback), kitScene(newScene), judge(newJudge), hinge(a, b) {
    for (int i = 0; i < exemptCount; ++i)
        exempt.push_back({exemptGeometries[i].element, exemptGeometries[i].geometry});
}

void KitMoveTogetherSolver::Begin() {
    scene.CollectHingeGroups(&hinge, hinge.GetElement(PhysicsSide::A), groups, joints);
    joints.RemoveUnordered(joints.Find(&hinge));
    ActiveRigidElement* still = std::find_if(groups.begin(), groups.end(), [&](const ActiveRigidElement& group) {
        return group.element == hinge.GetElement(PhysicsSide::B);
    });
    groups.RemoveUnordered(still);
    snapshot = scene.CreateGroupSnapshot(groups);
    const unsigned chainLength = joints.Size();

    std::unordered_set<const BaseBrickPhysicsConnectionHelper*> known(joints.begin(), joints.end());
    known.insert(&hinge);
    ForEachElement(groups, [&](BaseBrickPhysicsRigidElement* element) {
        scene.ThawElement(element);
        for (BaseBrickPhysicsConnectionHelper* helper : element->GetHelpers())
            if (known.insert(helper).second)
                joints.PushBack(helper);
    });
    using Kind = KitConnectionSpringMirrors::Kind;
    for (unsigned i = 0; i < joints.Size(); ++i)
        mirrors.Add(*kitScene.GetUniverse(), *joints[i], i < chainLength ? Kind::Even : Kind::Stiff);
    mirrors.Soften();
    SetExemptEnabled(false);
    hinge.Rebuild();
}

void KitMoveTogetherSolver::SetExemptEnabled(bool enabled) {
    for (const Exempt& shape : exempt)
        static_cast<KitPhysicsPrimitiveElement*>(shape.element.Get())->SetEnabled(shape.geometry, enabled);
}

BaseBrickPhysicsSimulationCallback::StepResult KitMoveTogetherSolver::Step(float) {
    constexpr int maxRestingSteps = 50, maxStepsWithoutGain = 300;
    const bool isAtRest = MoveOn();
    ++stepCount;
    restingSteps = isAtRest ? restingSteps + 1 : 0;
    // Whoever has just come to rest may still be drawn back into shape.
    if (hinge.HasJoined() && restingSteps > 1 && AllJointsHold() &&
        hinge.CheckFulfilled(UsualTolerances) == Fulfilment::Fulfilled) {
        KitMessage("KitMoveTogetherSolver: together after %d steps", stepCount);
        return Finished;
    }

    // A straight row can't be pushed together, but a bent one can.
    if (++stepsSinceGain == 20)
        mirrors.Bend();
    const btScalar missing = hinge.GetMissing();
    if (missing < nearest - 0.001) {
        nearest = missing;
        stepsSinceGain = 0;
    }
    // A chain that is stretched as far as it goes, or folded, tips over.
    const bool hasTipped = missing > nearest + 1;
    if (restingSteps > maxRestingSteps || stepsSinceGain > maxStepsWithoutGain || hasTipped) {
        KitMessage("KitMoveTogetherSolver: gave up after %d steps", stepCount);
        return Failed;
    }
    // Whoever is stuck is pulled harder for a while.
    if (isAtRest)
        hinge.PullHarder();
    hinge.JoinIfNear();
    if (hinge.HasJoined())
        mirrors.Retune();
    else
        mirrors.Soften();
    return GoOn;
}

// Answers whether everything stands still.
bool KitMoveTogetherSolver::MoveOn() {
    kitScene.touching = KitWorld::Touching::Slides;
    scene.StepPhysics(1);
    kitScene.touching = KitWorld::Touching::Pushes;
    bool isAtRest = true;
    ForEachElement(groups, [&](BaseBrickPhysicsRigidElement* element) {
        isAtRest = isAtRest && GetBody(element).GetMotion() < KitWorld::RestingSpeed / 60;
        GetBody(element).Stop();
        element->ReadBodyTransform();
    });
    return isAtRest;
}

bool KitMoveTogetherSolver::AllJointsHold() const {
    return std::all_of(joints.begin(), joints.end(), [](BaseBrickPhysicsConnectionHelper* joint) {
        return joint->CheckFulfilled(UsualTolerances) == Fulfilment::Fulfilled;
    });
}

bool KitMoveTogetherSolver::Collides() const {
    bool collides = false;
    ForEachElement(groups, [&](BaseBrickPhysicsRigidElement* element) {
        collides = collides || kitScene.TouchesSomething(element, judge);
    });
    return collides;
}

void KitMoveTogetherSolver::End(bool& succeeded) {
    hinge.Unlink();
    SetExemptEnabled(true);
    succeeded = succeeded && AllJointsHold() && !Collides();
    mirrors.Clear();
    ForEachElement(groups, [&](BaseBrickPhysicsRigidElement* element) { scene.HoldElement(element); });
    if (!succeeded)
        scene.ApplySnapshot(snapshot.Get());
    snapshot = nullptr;
    groups.Clear();
    joints.Clear();
    exempt.clear();
}
}
