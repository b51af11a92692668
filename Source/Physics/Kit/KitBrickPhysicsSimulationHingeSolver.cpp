#include "Physics/Kit/KitBrickPhysicsSimulationHingeSolver.h"
#include "Physics/Kit/KitHingeSolverHinge.h"
#include "Physics/Kit/KitMessage.h"
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include <chrono>

namespace PLOQ {
static constexpr btScalar StepSeconds = 1 / 60.0;

void KitBrickPhysicsSimulationHingeSolver::Begin() {
    KitHingeSolver::Begin();
    for (const ActiveRigidElement& group : groups) {
        moving.PushBack(group.element);
        scene.ThawElement(group.element);
        for (const TransformedElement& attached : group.attached) {
            scene.SimulateElement(attached.element);
            // The simulation passes it by; its joints would hold the chain where it is.
            for (BaseBrickPhysicsConnectionHelper* helper : attached.element->GetHelpers())
                helper->ReleaseConstraint();
        }
    }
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
    using Clock = std::chrono::steady_clock;
    constexpr int maxSteps = 1000;
    // A ball turns about any axis, so somebody must keep it to this one.
    const auto hold = connection->GetType() == PhysicsConnection::Ball ? KitHingeSolverHinge::Hold::Axis
                                                                       : KitHingeSolverHinge::Hold::Nothing;
    BaseBrickPhysicsRigidElement* turned = connection->GetElement(side);
    const KitHingeSolverHinge hinge(*kitScene.GetUniverse(), GetBody(turned), GetBody(connection->GetOther(turned)),
                                    angle, axis, position, hold);
    const Clock::time_point deadline = Clock::now() + std::chrono::seconds(1);
    btScalar missing = hinge.GetMissing();
    int steps = 0;
    for (bool advances = true; advances && missing > 1e-6; ++steps) {
        if (steps == maxSteps || Clock::now() > deadline)
            return false;
        const btScalar before = missing;
        kitScene.StepWithoutMomentum(moving, StepSeconds, KitWorld::Touching::IsIgnored);
        missing = hinge.GetMissing();
        // Whoever can move goes nearly as far as the motor wants.
        advances = before - missing > 0.1 * btMin(before, KitHingeSolverHinge::Speed * StepSeconds);
    }
    const bool arrived = missing < btMin(0.001, 0.1 * btFabs(angle));
    KitMessage("KitBrickPhysicsSimulationHingeSolver: %s after %d steps", arrived ? "arrived" : "stuck", steps);
    return arrived;
}
}
