#include "Foundation/ObjectRegistry.h"
#include "Foundation/RunInMainThreadObserver.h"
#include "Foundation/SystemUpdater.h"
#include "Foundation/Thread.h"
#include "Support/TraceListener.h"
#include <functional>
#include <gtest/gtest.h>
#include <stdexcept>

using namespace PLOQ;

namespace {
class Job : public RunInMainThreadObserver {
public:
    explicit Job(std::function<void()> newWork) : work(std::move(newWork)) {}
    void Update() override {
        work();
        RunInMainThreadObserver::Update();
    }

private:
    std::function<void()> work;
};

// Has begun once it was updated, and never comes to its end.
class EndlessJob : public RunInMainThreadObserver {
public:
    explicit EndlessJob(std::atomic<bool>& newHasBegun) : hasBegun(newHasBegun) {}
    void Update() override { hasBegun = true; }

private:
    std::atomic<bool>& hasBegun;
};

class Worker : public Thread {
public:
    explicit Worker(std::function<void()> newWork) : work(std::move(newWork)) { Start(); }
    ~Worker() override { Stop(); }

private:
    bool Run() override {
        work();
        return true;
    }
    std::function<void()> work;
};

class MainThreadRequests : public testing::Test {
protected:
    ~MainThreadRequests() override {
        SystemUpdater::AcceptRequests();
        ObjectRegistry::Instance().ReleaseAll();
    }
    // As the application's timer does it.
    void UpdateUntil(const std::function<bool()>& isDone) {
        while (!isDone()) {
            updater->Update();
            std::this_thread::yield();
        }
    }
    const TraceListener trace; // keeps the terminal quiet when workers are cancelled
    RefPointer<SystemUpdater> updater = SystemUpdater::Instance();
};
}

TEST_F(MainThreadRequests, RunThereWhileTheWorkerWaits) {
    bool ranInMain = false, wasDone = false;
    Worker worker([&] {
        RefPointer<Job> job(new Job([&] { ranInMain = Thread::IsMain(); }));
        job->Run();
        wasDone = ranInMain;
        job->Run();
    });
    UpdateUntil([&] { return !worker.IsRunning(); });
    EXPECT_TRUE(wasDone);
    EXPECT_TRUE(worker.GetResult());
    EXPECT_EQ(updater->GetObserverCount(), 0u);
}

TEST_F(MainThreadRequests, RunAtOnceOnTheMainThreadItself) {
    int runs = 0;
    const RefPointer<Job> job(new Job([&] { ++runs; }));
    job->Run();
    EXPECT_EQ(runs, 1);
}

TEST_F(MainThreadRequests, RunInTheirOrderEvenThoseThatComeMeanwhile) {
    std::string order;
    const RefPointer<Job> third(new Job([&] { order += "3"; }));
    const RefPointer<Job> first(new Job([&] {
        order += "1";
        updater->Post(third.Get());
    }));
    const RefPointer<Job> second(new Job([&] { order += "2"; }));
    updater->Post(first.Get());
    updater->Post(second.Get());
    updater->Update();
    EXPECT_EQ(order, "123");
    updater->Update();
    EXPECT_EQ(order, "123");
}

TEST_F(MainThreadRequests, AreServedWhileTheMainThreadWaits) {
    bool isDone = false;
    Worker worker([&] { RefPointer<Job>(new Job([&] { isDone = true; }))->Run(); });
    worker.WaitUntilFinished();
    EXPECT_TRUE(isDone);
}

// Whoever waits must not go on with results that were never made.
TEST_F(MainThreadRequests, CancelTheWorkerWhenTheyFail) {
    int runs = 0;
    Worker worker([&] {
        RefPointer<Job>(new Job([&] {
            ++runs;
            throw std::runtime_error("no picture");
        }))->Run();
    });
    EXPECT_THROW(UpdateUntil([&] { return !worker.IsRunning(); }), std::runtime_error);
    worker.WaitUntilFinished();
    EXPECT_FALSE(worker.GetResult());
    updater->Update();
    EXPECT_EQ(runs, 1);
}

TEST_F(MainThreadRequests, ThatFailWhileTheMainThreadWaitsAreToldAtTheNextUpdate) {
    Worker worker([&] { RefPointer<Job>(new Job([] { throw std::runtime_error("no picture"); }))->Run(); });
    worker.WaitUntilFinished();
    EXPECT_FALSE(worker.GetResult());
    EXPECT_THROW(updater->Update(), std::runtime_error);
    EXPECT_NO_THROW(updater->Update());
}

TEST_F(MainThreadRequests, AreRefusedAtTheEndOfTheProgram) {
    std::atomic<int> cancelled = 0;
    std::atomic<bool> isAttached = false;
    const auto expectCancelled = [&](UpdateObserver* work) {
        RefPointer<RunInMainThreadObserver> job(static_cast<RunInMainThreadObserver*>(work));
        EXPECT_THROW(job->Run(), CancelledException);
        ++cancelled;
    };
    // One has begun and needs several updates, one is still in the queue, one comes too late.
    Worker begun([&] { expectCancelled(new EndlessJob(isAttached)); });
    UpdateUntil([&] { return isAttached.load(); });
    Worker queued([&] { expectCancelled(new Job([] {})); });
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    SystemUpdater::RefuseRequests();
    Worker late([&] { expectCancelled(new Job([] {})); });
    for (Worker* worker : {&begun, &queued, &late})
        worker->WaitUntilFinished();
    EXPECT_EQ(cancelled, 3);
    EXPECT_EQ(updater->GetObserverCount(), 0u);
}

TEST_F(MainThreadRequests, AreCancelledWhenTheUpdaterGoes) {
    std::atomic<bool> hasBegun = false;
    Worker worker([&] { RefPointer<EndlessJob>(new EndlessJob(hasBegun))->Run(); });
    UpdateUntil([&] { return hasBegun.load(); });
    updater = nullptr;
    ObjectRegistry::Instance().ReleaseAll();
    worker.WaitUntilFinished();
    EXPECT_FALSE(worker.GetResult());
}

// The renderer gives up inside a job: the job still uses what belongs to the worker.
TEST_F(MainThreadRequests, EndTheirWorkBeforeTheyAreCancelled) {
    std::atomic<bool> isCancelled = false;
    bool wasCancelledInside = true;
    class FailingJob : public RunInMainThreadObserver {
    public:
        explicit FailingJob(std::function<void()> newWork) : work(std::move(newWork)) {}
        void Update() override { work(); }
        std::function<void()> work;
    };
    Worker worker([&] {
        RefPointer<FailingJob> job(new FailingJob([&] {
            SystemUpdater::RefuseRequests();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            wasCancelledInside = isCancelled;
        }));
        EXPECT_THROW(job->Run(), CancelledException);
        isCancelled = true;
    });
    worker.WaitUntilFinished();
    EXPECT_TRUE(isCancelled);
    EXPECT_FALSE(wasCancelledInside);
}

TEST(MainUpdater, LetsGoOfDeferredObjectsAfterItsObservers) {
    class Noted : public Object {
    public:
        explicit Noted(std::string& newOrder) : order(newOrder) {}
        ~Noted() override { order += "gone "; }
        std::string& order;
    };
    class Deferring : public UpdateObserver {
    public:
        explicit Deferring(std::string& newOrder) : order(newOrder) {}
        void Update() override {
            DeferRelease(new Noted(order));
            order += "updated ";
        }
        std::string& order;
    };
    std::string order;
    MainUpdater updater;
    Deferring first(order), second(order);
    first.SetSubject(&updater);
    second.SetSubject(&updater);
    updater.Update();
    EXPECT_EQ(order, "updated updated gone gone ");
}
