/*
 * Turns a joint by stepping the simulation with a temporary motor until the turn is complete or
 * nothing gets any nearer. Begin chooses what moves and takes away the joints that would hinder
 * it, Turn runs the motor and then may shift all groups back together, and End restores the joints
 * and holds the elements again. The calls must come in this order, since RunMotor steps the
 * elements that Begin has listed and End clears the list.
 */
#include "Physics/Kit/KitBrickPhysicsSimulationHingeSolver.h"
#include "Physics/Kit/KitHingeSolverHinge.h"
#include "Physics/Kit/KitMessage.h"
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include <chrono>
#include <utility>

namespace PLOQ {
static constexpr btScalar StepSeconds = 1 / 60.0;

void KitBrickPhysicsSimulationHingeSolver::Begin() {
    KitHingeSolver::Begin();
    const BaseBrickPhysicsRigidElement *turned = connection->GetElement(side), *far = connection->GetOther(turned);
    const ActiveRigidElement* still = scene.FindStillGroup(groups, turned, far);
    level = still ? still->element : nullptr;
    for (const ActiveRigidElement& group : groups) {
        // The far side is neither thawed nor stepped, which gives the motor something fixed to
        // work against.
        if (group.element != far) {
            moving.PushBack(group.element);
            scene.ThawElement(group.element);
        }
        for (const TransformedElement& attached : group.attached) {
            scene.SimulateElement(attached.element);
            // The simulation passes it by; its joints would hold the chain where it is.
            for (BaseBrickPhysicsConnectionHelper* helper : attached.element->GetHelpers())
                helper->ReleaseConstraint();
        }
    }
    // End rebuilds the balls of the chain to undo this.
    for (BaseBrickPhysicsConnectionHelper* helper : chain)
        if (auto* ball = dynamic_cast<KitPhysicsBallConnection*>(helper))
            ball->Loosen();
}

void KitBrickPhysicsSimulationHingeSolver::End(bool& succeeded) {
    for (BaseBrickPhysicsConnectionHelper* helper : chain)
        if (helper->GetType() == PhysicsConnection::Ball)
            helper->Rebuild();
    for (const ActiveRigidElement& group : groups)
        for (const TransformedElement& attached : group.attached)
            for (BaseBrickPhysicsConnectionHelper* helper : attached.element->GetHelpers())
                if (!helper->HasConstraint())
                    helper->Rebuild();
    ForEachElement(groups, [&](BaseBrickPhysicsRigidElement* element) { scene.HoldElement(element); });
    moving.Clear();
    KitHingeSolver::End(succeeded);
}

bool KitBrickPhysicsSimulationHingeSolver::Turn(btScalar angle, const btVector3& axis, const btVector3& position) {
    // Without a larger body the far side is the reference, and it hasn't moved, so the result can
    // stay as it is.
    if (!level)
        return RunMotor(angle, axis, position);
    const btTransform before = GetBody(level).GetTransform();
    if (!RunMotor(angle, axis, position))
        return false;
    // Leads from where the larger body is now to where it was. If it has drifted by 2 along x, all
    // groups go back by 2, and as they move together, the angle reached is kept. It must be worked
    // out before the loop changes any place.
    const btTransform back = before * GetBody(level).GetTransform().inverse();
    for (const ActiveRigidElement& group : groups) {
        KitBody& body = GetBody(group.element);
        // The larger body gets its old place itself and not a product, so that rounding can't make
        // it creep over many turns.
        body.SetTransform(group.element == level ? before : back * body.GetTransform());
    }
    return true;
}

bool KitBrickPhysicsSimulationHingeSolver::RunMotor(btScalar angle, const btVector3& axis, const btVector3& position) {
    using Clock = std::chrono::steady_clock;
    constexpr int maxSteps = 1000;
    // A ball turns about any axis, so somebody must keep it to this one.
    const auto hold = connection->GetType() == PhysicsConnection::Ball ? KitHingeSolverHinge::Hold::Axis
                                                                       : KitHingeSolverHinge::Hold::Nothing;
    BaseBrickPhysicsRigidElement* turned = connection->GetElement(side);
    const KitHingeSolverHinge hinge(*kitScene.GetUniverse(), GetBody(turned), GetBody(connection->GetOther(turned)),
                                    angle, axis, position, hold);
    const Clock::time_point deadline = Clock::now() + std::chrono::seconds(1);
    // With an infinite gap to start from, the first step counts as catching up whenever a finite
    // gap above 1e-4 is left.
    btScalar missing = hinge.GetMissing(), gap = SIMD_INFINITY;
    int steps = 0;
    for (bool goesOn = true; goesOn; ++steps) {
        // A run ends without success after 1000 steps, which are some 17 simulated seconds, or
        // after one second of real time, whichever comes first.
        if (steps == maxSteps || Clock::now() > deadline)
            return false;
        kitScene.StepWithoutMomentum(moving, StepSeconds, KitWorld::Touching::IsIgnored);
        const btScalar before = std::exchange(missing, hinge.GetMissing());
        const btScalar gapBefore = std::exchange(gap, GetWorstGapOfChain());
        // The motor gives way to what moves much further than it does, but it creeps only when it is stuck.
        const bool advances =
            missing > 1e-6 && before - missing > 0.01 * btMin(before, KitHingeSolverHinge::Speed * StepSeconds);
        // The far end of a long linkage lags behind, until its joints have drawn it in. The gaps of flaws stay.
        const bool catchesUp = gap > 1e-4 && gap < 0.9 * gapBefore;
        goesOn = advances || catchesUp;
    }
    // The tolerance is 0.001 for angles from 0.01 up, and a tenth of the angle below that. A turn
    // of 0.0008 would otherwise count as complete before it had begun.
    const bool arrived = missing < btMin(0.001, 0.1 * btFabs(angle));
    KitMessage("KitBrickPhysicsSimulationHingeSolver: %s after %d steps", arrived ? "arrived" : "stuck", steps);
    return arrived;
}
}
