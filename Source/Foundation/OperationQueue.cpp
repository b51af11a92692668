#include "Foundation/OperationQueue.h"
#include "Foundation/OperationManager.h"

namespace PLOQ {
OperationQueue::OperationQueue() {
    OperationManager::Instance().StartWorkers();
}

OperationQueue::~OperationQueue() {
    OperationManager::Instance().End(*this);
}

void OperationQueue::Add(Operation& operation) {
    OperationManager::Instance().Add(*this, operation);
}

void OperationQueue::Cancel() {
    OperationManager::Instance().Cancel(*this);
}

void OperationQueue::Wait() {
    OperationManager::Instance().Wait(*this);
}
}
