/*
 * Checks queues that run operations on other threads: each runs once, after its prerequisites, and
 * is then released. Work turns a lambda into an operation, and Gate parks one in a queue so that
 * its dependents stay blocked until Open. Prerequisites are linked before an operation is added to
 * its queue. The other tests cover exceptions, cancelling, long waits, a queue that goes with its
 * last operation, and work for the main thread.
 */
#include "Foundation/OperationQueue.h"
#include "Foundation/RunInMainThreadObserver.h"
#include "Foundation/Thread.h"
#include "Support/TraceListener.h"
#include <functional>
#include <gtest/gtest.h>
#include <stdexcept>

using namespace PLOQ;

namespace {
class Work : public Operation {
public:
    explicit Work(std::function<void()> newWork) : work(std::move(newWork)) {}

private:
    void Run() override { work(); }
    std::function<void()> work;
};

// Holds every operation that waits for it back, until it is opened.
class Gate {
public:
    // The lambda keeps this, so a gate has to stay at the address where it was made.
    explicit Gate(OperationQueue& queue) : operation(new Work([this] { event.Wait(); })) { queue.Add(*operation); }
    void Open() { event.Signal(); }
    Operation& GetOperation() { return *operation; }

private:
    Win32Handle event;
    RefPointer<Work> operation;
};
}

TEST(OperationQueue, RunsEverythingOnceAndLetsItGo) {
    static std::atomic<int> alive;
    struct Counted {
        Counted() { ++alive; }
        // Counts copies too, since there is no move constructor and moving the lambda comes
        // through here. Uncounted copies would take alive below zero.
        Counted(const Counted&) { ++alive; }
        ~Counted() { --alive; }
    };
    std::atomic<int> runs = 0;
    OperationQueue queue;
    // The test keeps no reference to these operations, so by the time Wait returns the queue must
    // have let go of them and of the counters they captured.
    for (int i = 0; i < 1000; ++i)
        queue.Add(*new Work([&runs, counted = Counted()] { ++runs; }));
    queue.Wait();
    EXPECT_EQ(runs, 1000);
    EXPECT_EQ(alive, 0);
}

TEST(OperationQueue, KeepsTheOrderOfPrerequisites) {
    // A row of operations that were added back to front, each of which waits for the one before it.
    std::string order;
    BasicArray<RefPointer<Work>> row;
    for (char name = 'a'; name <= 'z'; ++name) {
        row.PushBack(new Work([&order, name] { order += name; }));
        if (row.Size() > 1)
            row.Back()->AddPrerequisite(*row[row.Size() - 2]);
    }
    OperationQueue queue;
    // Compares before it decrements, so the body sees 25 down to 0 although i is unsigned.
    for (unsigned i = row.Size(); i-- > 0;)
        queue.Add(*row[i]);
    queue.Wait();
    EXPECT_EQ(order, "abcdefghijklmnopqrstuvwxyz");

    Work late([] {});
    // The prerequisite has long finished. Linking to it is allowed, and the queue must still work
    // afterwards.
    late.AddPrerequisite(*row[0]);
    queue.Add(*new Work([] {}));
    queue.Wait();
}

TEST(OperationQueue, GoesOnAfterAnException) {
    const TraceListener trace;
    bool hasRun = false;
    OperationQueue queue;
    const RefPointer<Work> failing(new Work([] { throw std::runtime_error("broken file"); }));
    const RefPointer<Work> next(new Work([&] { hasRun = true; }));
    // An operation that throws counts as ended, so the one that waits for it still gets its turn.
    next->AddPrerequisite(*failing);
    queue.Add(*next);
    queue.Add(*failing);
    queue.Wait();
    EXPECT_TRUE(hasRun);
    EXPECT_EQ(trace.Count("broken file"), 1u);
}

TEST(OperationQueue, CancelsWhatHasNotBegun) {
    std::atomic<bool> hasDependentRun = false, hasOtherRun = false, wasAskedToEnd = false;
    Win32Handle hasBegun;
    OperationQueue gates, queue, other;
    Gate gate(gates);
    const RefPointer<Work> blocked(new Work([&] { hasDependentRun = true; }));
    blocked->AddPrerequisite(gate.GetOperation());
    const RefPointer<Work> dependentElsewhere(new Work([&] { hasOtherRun = true; }));
    dependentElsewhere->AddPrerequisite(*blocked);
    // Captures running by reference: the pointer is set before the operation is queued, and the
    // operation does not hold itself alive.
    RefPointer<Work> running(new Work([&] {
        hasBegun.Signal();
        while (!running->IsCancelled())
            std::this_thread::yield();
        wasAskedToEnd = true;
    }));
    queue.Add(*running);
    queue.Add(*blocked);
    // Sits in another queue, which is not cancelled. It must run although its prerequisite is
    // dropped.
    other.Add(*dependentElsewhere);
    // Without this, Cancel could come before running has begun, and wasAskedToEnd might stay
    // false.
    hasBegun.Wait();

    queue.Cancel();
    queue.Wait();
    other.Wait();
    EXPECT_TRUE(wasAskedToEnd);
    EXPECT_FALSE(hasDependentRun);
    EXPECT_TRUE(hasOtherRun);
    // Opened only after both waits have returned, which proves that they did not depend on the
    // gate.
    gate.Open();
}

TEST(OperationQueue, TellsTheTraceWhenItWaitsLong) {
    const TraceListener trace;
    OperationQueue gates, queue;
    Gate gate(gates);
    const RefPointer<Work> blocked(new Work([] {}));
    blocked->AddPrerequisite(gate.GetOperation());
    queue.Add(*blocked);
    // Opens the gate only once the message has appeared, so the test need not know how long the
    // queue waits before it reports.
    std::thread opener([&] {
        while (trace.Count("OperationManager::Wait locked.") == 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        gate.Open();
    });
    queue.Wait();
    opener.join();
    EXPECT_EQ(trace.Count("OperationManager::Wait locked."), 1u);
}

// The brick database and the scripts do this: an object owns a queue, and its operations hold the object.
TEST(OperationQueue, MayGoWithItsLastOperation) {
    static std::atomic<int> ended;
    ended = 0;
    class Owner : public Object {
    public:
        ~Owner() override { ++ended; }
        OperationQueue queue;
    };
    for (int i = 0; i < 100; ++i) {
        // The last reference may be dropped by an operation, and then the queue is destroyed on
        // the very thread that runs it. A destructor that waited there for this operation would
        // never return.
        const RefPointer<Owner> owner(new Owner);
        for (int k = 0; k < 3; ++k)
            owner->queue.Add(*new Work([owner] {}));
    }
    // Polls a counter, as no queue is left on which to call Wait.
    while (ended < 100)
        std::this_thread::yield();
}

TEST(OperationQueue, ServesOperationsThatNeedTheMainThread) {
    class Draw : public RunInMainThreadObserver {
    public:
        void Update() override {
            isInMain = Thread::IsMain();
            RunInMainThreadObserver::Update();
        }
        bool isInMain = false;
    };
    std::atomic<int> drawn = 0;
    OperationQueue queue;
    for (int i = 0; i < 50; ++i)
        queue.Add(*new Work([&] {
            const RefPointer<Draw> draw(new Draw);
            draw->Run();
            drawn += draw->isInMain;
        }));
    // The test itself occupies the main thread, so Wait has to serve the updates meanwhile. If it
    // merely blocked, the draws would have nowhere to run.
    queue.Wait();
    EXPECT_EQ(drawn, 50);
}
