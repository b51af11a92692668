#include "Foundation/Operation.h"
#include "Foundation/OperationManager.h"

namespace PLOQ {
Operation::~Operation() {
    OperationManager::Instance().Forget(*this);
}

void Operation::AddPrerequisite(Operation& other) {
    OperationManager::Instance().AddPrerequisite(*this, other);
}
}
