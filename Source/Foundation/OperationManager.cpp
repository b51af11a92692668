#include "Foundation/OperationManager.h"
#include "Foundation/SystemUpdater.h"
#include "Foundation/TraceHook.h"
#include <cassert>

namespace PLOQ {
class OperationManager::Worker : public Thread {
public:
    explicit Worker(OperationManager& newManager) : manager(newManager) {}
    ~Worker() override { Stop(); }

private:
    bool Run() override {
        manager.Work();
        return true;
    }

    OperationManager& manager;
};

// The queue whose operation the calling thread is just letting go. With it may go the last reference to the queue.
static thread_local OperationQueue* releasing = nullptr;

OperationManager& OperationManager::Instance() {
    // Only the workers end with the process: static queues and operations may be destroyed even later.
    static OperationManager& manager = *new OperationManager;
    static const struct AtExit {
        ~AtExit() { manager.StopWorkers(); }
    } atExit;
    return manager;
}

void OperationManager::StartWorkers() {
    Lock lock(mutex);
    if (!workers.empty() || stopping)
        return;
    const unsigned processors = std::thread::hardware_concurrency();
    for (unsigned i = 0; i < std::max(processors, 2u) - 1; ++i)
        workers.push_back(std::make_unique<Worker>(*this));
    for (const auto& worker : workers)
        worker->Start();
}

void OperationManager::StopWorkers() {
    {
        Lock lock(mutex);
        stopping = true;
    }
    workAdded.notify_all();
    workers.clear();
}

void OperationManager::Work() {
    Lock lock(mutex);
    while (!stopping) {
        if (!busyQueues.IsEmpty()) {
            RunNext(*busyQueues[turn++ % busyQueues.Size()], lock);
            continue;
        }
        lock.unlock();
        ReleaseDeferred();
        lock.lock();
        workAdded.wait(lock, [this] { return stopping || !busyQueues.IsEmpty(); });
    }
}

void OperationManager::Add(OperationQueue& queue, Operation& operation) {
    Lock lock(mutex);
    assert(!operation.queue && "This operation has not yet run to its end");
    operation.queue = &queue;
    operation.place = queue.operations.Size();
    operation.cancelled = operation.done = false;
    queue.operations.PushBack(&operation);
    ++queue.unfinished;
    if (operation.prerequisites.IsEmpty())
        MakeReady(operation);
}

void OperationManager::Cancel(OperationQueue& queue) {
    Lock lock(mutex);
    for (const RefPointer<Operation>& operation : queue.operations) {
        operation->cancelled = true;
        // What still waits for others would never run: it takes its turn now, and is only let go.
        if (!operation->prerequisites.IsEmpty()) {
            LeavePrerequisites(*operation);
            MakeReady(*operation);
        }
    }
}

void OperationManager::Wait(OperationQueue& queue) {
    Lock lock(mutex);
    // The operation that this thread is just letting go is not waited for: its end may be what led here.
    while (queue.unfinished > (releasing == &queue ? 1 : 0)) {
        if (!queue.ready.IsEmpty()) {
            RunNext(queue, lock);
        } else if (!SleepUntilChange(queue, lock)) {
            lock.unlock();
            TraceLine("OperationManager::Wait locked.");
            lock.lock();
        }
    }
}

void OperationManager::End(OperationQueue& queue) {
    Wait(queue);
    if (releasing == &queue)
        releasing = nullptr;
}

void OperationManager::AddPrerequisite(Operation& operation, Operation& prerequisite) {
    Lock lock(mutex);
    assert(!operation.queue && "This operation may have begun already");
    if (prerequisite.done)
        return;
    operation.prerequisites.PushBack(&prerequisite);
    prerequisite.dependents.PushBack(&operation);
}

void OperationManager::Forget(Operation& operation) {
    Lock lock(mutex);
    LeavePrerequisites(operation);
    ReleaseDependents(operation);
}

void OperationManager::RunNext(OperationQueue& queue, Lock& lock) {
    Operation& operation = *queue.ready.front();
    queue.ready.pop_front();
    if (queue.ready.IsEmpty())
        busyQueues.RemoveUnordered(busyQueues.Find(&queue));
    if (!operation.cancelled) {
        lock.unlock();
        try {
            operation.Run();
        } catch (...) {
            TraceLine("Caught exception of an operation: " + DescribeException());
        }
        lock.lock();
    }
    Finish(operation, lock);
}

void OperationManager::Finish(Operation& operation, Lock& lock) {
    OperationQueue& queue = *operation.queue;
    operation.queue = nullptr;
    operation.done = true;
    ReleaseDependents(operation);
    RefPointer<Operation>* const place = &queue.operations[operation.place];
    queue.operations.Back()->place = operation.place;
    RefPointer<Operation> finished = std::move(*place);
    queue.operations.RemoveUnordered(place);

    OperationQueue* const outer = std::exchange(releasing, &queue);
    lock.unlock();
    finished = nullptr;
    lock.lock();
    const bool isQueueThere = std::exchange(releasing, outer) == &queue;
    // A thread that is letting an operation go waits for all but that one.
    if (isQueueThere && --queue.unfinished <= 1)
        WakeSleepers(queue);
}

void OperationManager::MakeReady(Operation& operation) {
    OperationQueue& queue = *operation.queue;
    queue.ready.push_back(&operation);
    if (queue.ready.Size() == 1)
        busyQueues.PushBack(&queue);
    workAdded.notify_one();
    WakeSleepers(queue);
}

void OperationManager::LeavePrerequisites(Operation& operation) {
    for (Operation* prerequisite : operation.prerequisites)
        prerequisite->dependents.Erase(prerequisite->dependents.Find(&operation));
    operation.prerequisites.Clear();
}

void OperationManager::ReleaseDependents(Operation& operation) {
    for (Operation* dependent : operation.dependents) {
        dependent->prerequisites.Erase(dependent->prerequisites.Find(&operation));
        if (dependent->queue && dependent->prerequisites.IsEmpty())
            MakeReady(*dependent);
    }
    operation.dependents.Clear();
}

bool OperationManager::SleepUntilChange(OperationQueue& queue, Lock& lock) {
    constexpr std::chrono::seconds atMost(1);
    bool isChanged;
    ++queue.sleepers;
    if (Thread::IsMain()) {
        lock.unlock();
        isChanged = SystemUpdater::ServeUntilWoken(atMost);
        lock.lock();
    } else {
        isChanged = queueChanged.wait_for(lock, atMost) == std::cv_status::no_timeout;
    }
    --queue.sleepers;
    return isChanged;
}

void OperationManager::WakeSleepers(OperationQueue& queue) {
    if (queue.sleepers == 0)
        return;
    queueChanged.notify_all();
    SystemUpdater::WakeMainThread();
}
}
