/*
 * Checks the life of a thread object: start, hooks, result, stop, deferred releases, priority, and
 * the adoption of a thread that was started elsewhere. TestThread runs a lambda and collects the
 * names of its hooks in a string, which is read after the thread has finished or been abandoned.
 * Noted raises a flag when it is destroyed, which shows when a deferred object goes.
 */
#include "Foundation/Thread.h"
#include "Support/IsNear.h"
#include "Support/TraceListener.h"
#include <functional>
#include <stdexcept>

using namespace PLOQ;

namespace {
// Runs what it is told, and notes which of its hooks were called.
class TestThread : public Thread {
public:
    explicit TestThread(std::function<bool()> newWork) : work(std::move(newWork)) {}
    // Has to happen here and not in a base class: Run uses work, which is destroyed right after
    // this body.
    ~TestThread() override { Stop(); }

    std::string hooks;

private:
    void OnStart() override { hooks += "start "; }
    void OnEnd() override { hooks += "end "; }
    void OnAdopt() override { hooks += "adopt "; }
    void OnAbandon() override { hooks += "abandon "; }
    bool Run() override { return work(); }

    std::function<bool()> work;
};

class Noted : public Object {
public:
    explicit Noted(std::atomic<bool>& newGone) : gone(newGone) {}
    ~Noted() override { gone = true; }

private:
    std::atomic<bool>& gone;
};
}

TEST(Thread, RunsOnceWithItsOwnState) {
    Thread* inside = nullptr;
    unsigned id = 0;
    TestThread thread([&] {
        inside = Thread::Current();
        id = Thread::GetCurrentId();
        return !Thread::IsMain();
    });
    EXPECT_TRUE(thread.Start());
    EXPECT_NE(thread.GetId(), 0u);
    // Refused whether the first run is still going or already over, so an object runs only once.
    EXPECT_FALSE(thread.Start());
    thread.WaitUntilFinished();
    EXPECT_FALSE(thread.IsRunning());
    EXPECT_FALSE(thread.Start());
    EXPECT_TRUE(thread.GetResult());
    EXPECT_EQ(inside, &thread);
    EXPECT_EQ(id, thread.GetId());
    EXPECT_EQ(thread.hooks, "start end ");
    EXPECT_TRUE(Thread::IsMain());
}

TEST(Thread, AnExceptionEndsItInOrder) {
    const TraceListener trace;
    std::atomic<bool> isGone = false;
    TestThread thread([&]() -> bool {
        DeferRelease(new Noted(isGone));
        throw std::runtime_error("no more bricks");
    });
    thread.Start();
    thread.WaitUntilFinished();
    EXPECT_FALSE(thread.GetResult());
    // After an exception OnEnd is not called and the result is false, yet deferred objects are
    // still released.
    EXPECT_EQ(thread.hooks, "start ");
    EXPECT_TRUE(isGone);
    EXPECT_EQ(trace.Count("no more bricks"), 1u);
}

TEST(Thread, KeepsDeferredObjectsUntilItsEnd) {
    // Starts as true, so the test also fails if the lambda never runs.
    std::atomic<bool> isGone = false, wasGoneInside = true;
    TestThread thread([&] {
        // The temporary pointer goes at the end of this statement, and from then on only the
        // deferred reference keeps the object.
        DeferRelease(RefPointer<Noted>(new Noted(isGone)).Get());
        wasGoneInside = isGone.load();
        return true;
    });
    thread.Start();
    thread.WaitUntilFinished();
    EXPECT_FALSE(wasGoneInside);
    EXPECT_TRUE(isGone);
}

TEST(Thread, IsAskedToStopWhenItsObjectGoes) {
    // Declared outside the block, since the thread writes to it until the destructor has waited
    // for Run.
    std::atomic<bool> hasEnded = false;
    {
        TestThread thread([&] {
            while (!Thread::Current()->IsStopping())
                std::this_thread::yield();
            hasEnded = true;
            return true;
        });
        thread.Start();
    }
    EXPECT_TRUE(hasEnded);
}

TEST(Thread, AdoptsTheThreadThatRuns) {
    // A new std::thread has no Thread object yet, so Current begins as null and there is something
    // to adopt.
    std::thread([] {
        EXPECT_EQ(Thread::Current(), nullptr);
        TestThread first([] { return true; }), second([] { return true; });
        EXPECT_FALSE(first.Abandon());
        EXPECT_TRUE(first.Adopt());
        EXPECT_TRUE(first.IsRunning());
        EXPECT_EQ(Thread::Current(), &first);
        EXPECT_FALSE(first.Start());
        // A running thread belongs to one object at a time, so second has to wait until first has
        // abandoned it.
        EXPECT_FALSE(second.Adopt());
        EXPECT_FALSE(second.Abandon());
        EXPECT_TRUE(first.Abandon());
        EXPECT_EQ(first.hooks, "adopt abandon ");
        EXPECT_TRUE(second.Adopt());
        EXPECT_EQ(Thread::Current(), &second);
    }).join();
}

TEST(Thread, StepsItsPriority) {
    Thread thread;
    // Values snap to seven steps: -128, -80, -40, 0, 40, 80 and 127. One on a border goes to the
    // higher step, so -60 gives -40 and 60 gives 80.
    const struct {
        int asked, given;
    } cases[] = {{-128, -128}, {-101, -128}, {-100, -80}, {-60, -40}, {-20, 0},  {19, 0},
                 {20, 40},     {60, 80},     {99, 80},    {100, 127}, {127, 127}};
    for (const auto& c : cases) {
        thread.SetPriority(c.asked);
        EXPECT_EQ(thread.GetPriority(), c.given) << c.asked;
    }
}
