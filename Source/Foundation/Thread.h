#pragma once
#include "Foundation/ErrorRoot.h"
#include "Foundation/Locks.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include <atomic>
#include <thread>

namespace PLOQ {
// A thread of the program, with its own errors and deferred releases. Derive from it and write Run:
//
//     class Loader : public Thread {
//     public:
//         ~Loader() override { Stop(); }
//     private:
//         bool Run() override { while (!IsStopping()) ...; return true; }
//     };
//     loader.Start();
//
// A running thread is never killed: it is asked to stop, and then waited for. A class whose Run uses its own members
// must do that in its own destructor, as above, since they are gone when the base class is destroyed.
class Thread {
public:
    Thread() = default;
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;
    virtual ~Thread();

    // The calling thread's object; null when the thread was neither started here nor adopted.
    static Thread* Current();
    // The same where there must be one.
    static Thread& GetRequired();
    // Whether the calling thread is the one that runs main().
    static bool IsMain();
    // The system's number of the calling thread.
    static unsigned GetCurrentId();

    // Only once. Priorities go from -128 to 127; 0 is normal.
    bool Start(int priority = 0);
    // Makes the calling thread, which runs already, this object's thread, until Abandon is called on it.
    bool Adopt();
    bool Abandon();

    void RequestStop() { stopping = true; }
    // For Run: end soon.
    bool IsStopping() const { return stopping; }
    // Asks the thread to stop, and waits for its end.
    void Stop();

    bool IsRunning() const { return running; }
    // On the main thread, what other threads want of it is done meanwhile. Always true.
    bool WaitUntilFinished();
    // What Run answered; false until then, and when it threw.
    bool GetResult() const { return result; }
    // 0 until the thread runs.
    unsigned GetId() const { return id; }
    // One of -128, -80, -40, 0, 40, 80 and 127: the nearest step. The system may refuse to go above 0.
    int GetPriority() const { return priority; }
    void SetPriority(int newPriority);

protected:
    virtual void OnStart() {}
    // Not called when OnStart or Run throws.
    virtual void OnEnd() {}
    virtual bool Run() { return true; }
    virtual void OnAdopt() {}
    virtual void OnAbandon() {}

private:
    friend ErrorRoot& GetErrorRoot();
    friend void DeferRelease(Object* object);
    friend void ReleaseDeferred();
    void Main();

    ErrorRoot errors;
    std::atomic<unsigned> id = 0;
    CriticalSection lock;
    std::atomic<bool> result = false;
    bool begun = false; // started or adopted
    bool adopted = false;
    std::atomic<bool> running = false;
    std::atomic<bool> stopping = false;
    std::atomic<int> priority = 0;
    BasicArray<RefPointer<Object>> deferredReleases;
    std::thread thread;
};

// Drops what DeferRelease has kept for the calling thread. Threads do so at their end, the main thread at each update.
void ReleaseDeferred();
}
