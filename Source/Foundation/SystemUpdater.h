#pragma once
#include "Foundation/Locks.h"
#include "Foundation/Updater.h"

namespace PLOQ {
// The updater that never rests, not even for modal windows. Other threads give the main thread work through it; to wait
// for that work, see RunInMainThreadObserver.
class SystemUpdater : public Updater {
public:
    static RefPointer<SystemUpdater> Instance();
    SystemUpdater();

    // First the observers, then the requests in the order in which they came.
    void Update() override;
    void RunRequests();

    // Any thread. The request becomes an observer on the main thread, and is updated until it detaches itself. It must
    // live in a RefPointer.
    void Post(UpdateObserver* request);

    // From the end of the program's loop on, requests are never run: whoever waits for one gets a CancelledException.
    // Both are for the application, on the main thread.
    static void RefuseRequests();
    static void AcceptRequests();

    // How the main thread waits for other threads without leaving them in the lurch: it runs their requests until
    // someone calls WakeMainThread, which any thread may do at any time. False when nobody did in time.
    static bool ServeUntilWoken(std::chrono::milliseconds atMost);
    static void WakeMainThread();

private:
    void UpdateRequest(UpdateObserver& request);

    CriticalSection lock;
    BasicArray<ObjectRefPointer<UpdateObserver>> requests;
};
}
