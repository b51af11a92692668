#include "Model/MoveTogetherSolverContext.h"

namespace PLOQ {
void MoveTogetherSolverContext::OnSolverStarted(PhysicsSolver*) {
    scene.GetAllElementPoses(before);
}

void MoveTogetherSolverContext::OnSolverEnded(bool& succeeded) {
    succeeded = succeeded && scene.ReconnectMoved(before);
}
}
