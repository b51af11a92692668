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

    // The queue holds the operation until it has run, which may be at once.
    void Add(Operation& operation);
    // What has not started never will. What runs is asked to end early.
    void Cancel();
    // Returns when all operations have run and are let go. The waiting thread helps; the main thread also does what
    // other threads want of it.
    void Wait();

private:
    friend class OperationManager;

    // All of it belongs to the OperationManager's lock.
    BasicArray<RefPointer<Operation>> operations; // that have not run to their end
    BasicDeque<Operation*> ready;                 // that may start
    unsigned unfinished = 0;                      // including those that are just being let go
    unsigned sleepers = 0;                        // threads that wait and have nothing to do
};
}
