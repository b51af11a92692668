#include "Model/MoveTogetherSolverContext.h"
#include "Model/ScenePoses.h"

namespace PLOQ {
void MoveTogetherSolverContext::OnSolverStarted(PhysicsSolver*) {
    scene.GetAllElementPoses(before);
}

void MoveTogetherSolverContext::OnSolverEnded(bool& succeeded) {
    succeeded = succeeded && ScenePoses(scene).ReconnectMoved(before);
}
}
