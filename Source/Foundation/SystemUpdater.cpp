#include "Foundation/SystemUpdater.h"
#include "Foundation/ObjectRegistry.h"
#include "Foundation/RunInMainThreadObserver.h"

namespace PLOQ {
static constexpr unsigned Key = FourCharacterCode("updr");

RefPointer<SystemUpdater> SystemUpdater::Instance() {
    return GetRegistered<SystemUpdater>(Key);
}

void SystemUpdater::Update() {
    if (failure)
        std::rethrow_exception(std::exchange(failure, nullptr));
    Notify([this](UpdateObserver& observer) { Run(observer); });
    RunRequests();
}

void SystemUpdater::Post(UpdateObserver* request) {
    {
        CriticalSectionLock inside(lock);
        requests.PushBack(request);
    }
    WakeMainThread();
}

bool SystemUpdater::PostUnlessRefused(UpdateObserver* request) {
    CriticalSectionLock inside(lock);
    if (!refused)
        Post(request);
    return !refused;
}

void SystemUpdater::RunRequests() {
    for (;;) {
        ObjectRefPointer<UpdateObserver> request;
        {
            CriticalSectionLock inside(lock);
            if (requests.IsEmpty())
                return;
            request = requests.Front();
            requests.Erase(requests.begin());
        }
        request->SetSubject(this);
        Run(*request);
    }
}

void SystemUpdater::Run(UpdateObserver& request) {
    // The thread that waits for a job holds it, so it may be looked at when it has run.
    const RefPointer<RunInMainThreadObserver> job(dynamic_cast<RunInMainThreadObserver*>(&request));
    if (!job) {
        request.Update();
        return;
    }
    // It has opened a box, behind which the tick goes on.
    if (job->runs > 0)
        return;
    ++job->runs;
    try {
        job->Update();
    } catch (...) {
        --job->runs;
        job->Cancel();
        throw;
    }
    --job->runs;
    if (refused)
        job->Cancel();
}

void SystemUpdater::OnFinalRelease() {
    CancelRequests();
    Updater::OnFinalRelease();
}

void SystemUpdater::RefuseRequests() {
    {
        CriticalSectionLock inside(lock);
        refused = true;
    }
    Instance()->CancelRequests();
}

// Those that wait for their turn, and those that have begun and need further updates.
void SystemUpdater::CancelRequests() {
    BasicArray<ObjectRefPointer<UpdateObserver>> dropped;
    {
        CriticalSectionLock inside(lock);
        dropped.Swap(requests);
    }
    const auto cancel = [](UpdateObserver& request) {
        if (auto* job = dynamic_cast<RunInMainThreadObserver*>(&request))
            job->Cancel();
    };
    for (const auto& request : dropped)
        cancel(*request);
    Notify(cancel);
}

void SystemUpdater::AcceptRequests() {
    CriticalSectionLock inside(lock);
    refused = false;
}

static Win32Handle& Bell() {
    // Never destroyed: threads may ring it while the process ends.
    static Win32Handle& bell = *new Win32Handle;
    return bell;
}

bool SystemUpdater::ServeUntilWoken(std::chrono::milliseconds atMost) {
    const bool isWoken = Bell().WaitFor(atMost);
    const auto updater = ObjectCast<SystemUpdater>(ObjectRegistry::Instance().Find(Key));
    while (updater) {
        try {
            updater->RunRequests();
            break;
        } catch (...) {
            // The one who waits here is not to blame, and may be a destructor.
            if (!updater->failure)
                updater->failure = std::current_exception();
        }
    }
    return isWoken;
}

void SystemUpdater::WakeMainThread() {
    Bell().Signal();
}
}
