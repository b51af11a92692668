#include "Physics/BaseBrickPhysicsSolver.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
void BaseBrickPhysicsBaseHingeSolver::OnBeginUpdate() {
    scene.EndSolver(false);
}
}
