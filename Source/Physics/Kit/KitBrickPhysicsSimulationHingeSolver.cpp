#include "Physics/Kit/KitBrickPhysicsSimulationHingeSolver.h"
#include "Physics/Kit/KitHingeSolverHinge.h"
#include "Physics/Kit/KitMessage.h"
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include <chrono>

namespace PLOQ {
static constexpr float StepSeconds = 1 / 60.0f;

void KitBrickPhysicsSimulationHingeSolver::Begin() {
    KitHingeSolver::Begin();
    for (const ActiveRigidElement& group : groups) {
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
    KitHingeSolver::End(succeeded);
}

void KitBrickPhysicsSimulationHingeSolver::Step() {
    kitScene.touching = KitWorld::Touching::IsIgnored;
    scene.StepPhysics(StepSeconds);
    kitScene.touching = KitWorld::Touching::Pushes;
    for (const ActiveRigidElement& group : groups)
        GetBody(group.element).Stop();
}

bool KitBrickPhysicsSimulationHingeSolver::Turn(btScalar angle, const btVector3& axis, const btVector3& position) {
    using Clock = std::chrono::steady_clock;
    constexpr int maxSteps = 1000;
    // A ball turns about any axis, so somebody must keep it to this one.
    const auto hold = connection->GetType() == PhysicsConnection::Ball ? KitHingeSolverHinge::Hold::Axis
                                                                       : KitHingeSolverHinge::Hold::Nothing;
    BaseBrickPhysicsRigidElement* moving = connection->GetElement(side);
    const KitHingeSolverHinge hinge(*kitScene.GetUniverse(), GetBody(moving), GetBody(connection->GetOther(moving)),
                                    angle, axis, position, hold);
    const Clock::time_point deadline = Clock::now() + std::chrono::seconds(1);
    btScalar missing = hinge.GetMissing();
    int steps = 0;
    for (bool advances = true; advances && missing > 1e-6; ++steps) {
        if (steps == maxSteps || Clock::now() > deadline)
            return false;
        const btScalar before = missing;
        Step();
        missing = hinge.GetMissing();
        // Whoever can move goes nearly as far as the motor wants.
        advances = before - missing > 0.1 * btMin(before, KitHingeSolverHinge::Speed * StepSeconds);
    }
    const bool arrived = missing < btMin(0.001, 0.1 * btFabs(angle));
    KitMessage("KitBrickPhysicsSimulationHingeSolver: %s after %d steps", arrived ? "arrived" : "stuck", steps);
    return arrived;
}
}
