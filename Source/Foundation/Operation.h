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

    OperationQueue* queue = nullptr;
    unsigned placeInQueue = 0;
    BasicArray<Operation*> prerequisites;
    BasicArray<Operation*> dependents;
    std::atomic<bool> cancelled = false;
    bool running = false;
    bool done = false;
};
}
