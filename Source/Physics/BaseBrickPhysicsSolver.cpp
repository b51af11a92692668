/*
 * Ends the solver as failed on each of these events, before the elements and joints it points to
 * can go away.
 */
#include "Physics/BaseBrickPhysicsSolver.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
void BaseBrickPhysicsFragileSolver::OnBeginUpdate() {
    scene.EndSolver(false);
}

void BaseBrickPhysicsFragileSolver::OnRigidElementRemoved(BaseBrickPhysicsRigidElement*) {
    scene.EndSolver(false);
}

void BaseBrickPhysicsFragileSolver::OnConnectionRemoved(BaseBrickPhysicsConnectionHelper*) {
    scene.EndSolver(false);
}
}
