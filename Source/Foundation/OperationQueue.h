#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Operation.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
// Operations that belong together and run on all processors, in any order but for their prerequisites:
//
//     OperationQueue queue;
//     for (const Path& file : files)
//         queue.Add(*new LoadOperation(file));
//     queue.Wait();
//
// Any thread may add, cancel and wait.
class OperationQueue : public Object {
public:
    OperationQueue();
    OperationQueue(const OperationQueue&) = delete;
    OperationQueue& operator=(const OperationQueue&) = delete;
    // Waits.
    ~OperationQueue() override;

    // It may start at once.
    void Add(Operation& operation);
    // What has not started never will. What runs is asked to end early.
    void Cancel();
    // Returns when the queue is empty. The waiting thread helps with the queue's work.
    void Wait();

private:
    friend class OperationManager;

    BasicArray<RefPointer<Operation>> operations; // until they are done
    BasicDeque<Operation*> ready;                 // those that may start
};
}
