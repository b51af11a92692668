#pragma once
#include "Foundation/Locks.h"
#include "Foundation/Updater.h"
#include <exception>

namespace PLOQ {
// The updater that never rests, not even for modal windows. Other threads give the main thread work through it; to wait
// for that work, see RunInMainThreadObserver.
class SystemUpdater : public Updater {
public:
    static RefPointer<SystemUpdater> Instance();
    SystemUpdater() { requests.Reserve(8); }

    // First the observers, then the requests in the order in which they came.
    void Update() override;
    // Whoever still waits for a request gets a CancelledException.
    void OnFinalRelease() override;

    // Any thread. The request becomes an observer on the main thread, and is updated until it detaches itself. It must
    // live in a RefPointer.
    void Post(UpdateObserver* request);

    // For the application: once its loop has ended or stands still, requests are never run, and whoever waits for one
    // gets a CancelledException. On the main thread.
    static void RefuseRequests();
    static void AcceptRequests();

    // How the main thread waits for other threads that may need it meanwhile: it runs requests until someone calls
    // WakeMainThread, which any thread may do at any time. False when nobody did in time. What a request throws comes
    // out of the next Update.
    static bool ServeUntilWoken(std::chrono::milliseconds atMost);
    static void WakeMainThread();

private:
    friend class RunInMainThreadObserver;
    // False when requests are refused.
    bool PostUnlessRefused(UpdateObserver* request);
    void CancelRequests();
    void RunRequests();
    void Run(UpdateObserver& request);

    // Guards the two below; never held while a request runs.
    static inline CriticalSection lock;
    static inline bool refused = false;
    BasicArray<ObjectRefPointer<UpdateObserver>> requests;
    std::exception_ptr failure;
};
}
