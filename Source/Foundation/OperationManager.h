#pragma once
#include "Foundation/OperationQueue.h"
#include "Foundation/Thread.h"
#include <condition_variable>
#include <memory>
#include <mutex>
#include <vector>

namespace PLOQ {
// The threads that run the operations of all queues, one for each processor beyond the first and at least one. Behind
// the scenes of Operation and OperationQueue; nobody else uses it.
//
// One lock guards all queues and operations. It is never held while foreign code runs: not the operations, and not
// their destructors, which may need any other lock.
class OperationManager {
public:
    static OperationManager& Instance();

    void StartWorkers();
    void Add(OperationQueue& queue, Operation& operation);
    void Cancel(OperationQueue& queue);
    void Wait(OperationQueue& queue);
    void End(OperationQueue& queue);
    void AddPrerequisite(Operation& operation, Operation& prerequisite);
    void Forget(Operation& operation);

private:
    using Lock = std::unique_lock<std::mutex>;
    class Worker;

    void StopWorkers();
    void Work();
    void RunNext(OperationQueue& queue, Lock& lock);
    void Finish(Operation& operation, Lock& lock);
    void MakeReady(Operation& operation);
    void LeavePrerequisites(Operation& operation);
    void ReleaseDependents(Operation& operation);
    // False when nothing happened for a second.
    bool SleepUntilChange(OperationQueue& queue, Lock& lock);
    void WakeSleepers(OperationQueue& queue);

    std::mutex mutex;
    std::condition_variable workAdded;      // for workers
    std::condition_variable queueChanged;   // for those who wait for a queue
    BasicArray<OperationQueue*> busyQueues; // that have ready operations
    unsigned turn = 0;                      // so that one long queue doesn't hold up the others
    bool stopping = false;
    std::vector<std::unique_ptr<Worker>> workers;
};
}
