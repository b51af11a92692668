#include "Physics/BaseBrickPhysicsSolver.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
void BaseBrickPhysicsBaseHingeSolver::OnBeginUpdate() {
    scene.EndSolver(false);
}

void BaseBrickPhysicsBaseHingeSolver::OnRigidElementRemoved(BaseBrickPhysicsRigidElement*) {
    scene.EndSolver(false);
}

void BaseBrickPhysicsBaseHingeSolver::OnConnectionRemoved(BaseBrickPhysicsConnectionHelper* helper) {
    if (chain.Contains(helper))
        scene.EndSolver(false);
}
}
