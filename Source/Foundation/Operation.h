#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Object.h"
#include <atomic>

namespace PLOQ {
class OperationQueue;

// One piece of background work; see OperationQueue.
class Operation : public virtual Object {
public:
    Operation() = default;
    Operation(const Operation&) = delete;
    Operation& operator=(const Operation&) = delete;
    ~Operation() override;

    // This one starts only when `other` has run or was cancelled. To be said before this one is added to a queue.
    void AddPrerequisite(Operation& other);
    // A long Run asks now and then, and ends early.
    bool IsCancelled() const { return cancelled; }

protected:
    virtual void Run() = 0;

private:
    friend class OperationManager;

    // All of it belongs to the OperationManager's lock.
    OperationQueue* queue = nullptr;
    unsigned place = 0; // among the queue's operations
    BasicArray<Operation*> prerequisites;
    BasicArray<Operation*> dependents;
    std::atomic<bool> cancelled = false;
    bool done = false;
};
}
