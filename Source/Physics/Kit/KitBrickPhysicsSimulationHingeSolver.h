#pragma once
#include "Physics/Kit/KitHingeSolver.h"

namespace PLOQ {
// Turns a joint of a closed chain. A motor turns the joint, the simulation moves all elements of the chain, and
// whatever hangs on them is set beside them afterwards. Nothing has any momentum, so that the elements move no more
// than they must, and are at rest as soon as the motor is. Bricks pass through each other on the way; only the end must
// be free.
//
// The motor needs the far side of its joint held, which may be no more than a pin. If the chain has a larger body, all
// of it is moved afterwards so that this one is where it was.
class KitBrickPhysicsSimulationHingeSolver : public KitHingeSolver {
public:
    using KitHingeSolver::KitHingeSolver;

    void Begin() override;
    void End(bool& succeeded) override;

protected:
    bool Turn(btScalar angle, const btVector3& axis, const btVector3& position) override;

private:
    bool RunMotor(btScalar angle, const btVector3& axis, const btVector3& position);

    BasicArray<BaseBrickPhysicsRigidElement*> moving; // those of the chain, but for the far side
    BaseBrickPhysicsRigidElement* level = nullptr;    // the larger body; null for none
};
}
