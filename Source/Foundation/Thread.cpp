/*
 * Ties each Thread object to one system thread and lets code on that thread find it through the
 * thread-local `current`. Start launches Main and waits until it has published its id; Adopt does
 * the same binding for a thread that runs already. Stop sets a flag that Run has to poll, then
 * waits for `running` to fall. `lock` keeps Start, Adopt, Abandon and the join apart.
 */
#include "Foundation/Thread.h"
#include "Foundation/SystemUpdater.h"
#include "Foundation/TraceHook.h"
#include <cassert>
#include <sys/resource.h>
#include <system_error>
#include <unistd.h>

namespace PLOQ {
static thread_local Thread* current = nullptr;

Thread* Thread::Current() {
    return current;
}

Thread& Thread::GetRequired() {
    assert(current && "This thread has no Thread object: start it as one, or adopt it");
    return *current;
}

unsigned Thread::GetCurrentId() {
    static thread_local const unsigned id = gettid();
    return id;
}

bool Thread::IsMain() {
    // The system gives a process the number of its first thread.
    static thread_local const bool isMain = GetCurrentId() == static_cast<unsigned>(getpid());
    return isMain;
}

Thread::~Thread() {
    Abandon();
    assert(!adopted && "An adopted thread's object must end on that thread");
    assert(current != this && "A started thread's object must not end on that thread");
    Stop();
}

bool Thread::Start(int newPriority) {
    CriticalSectionLock inside(lock);
    if (begun)
        return false;
    try {
        thread = std::thread(&Thread::Main, this);
    } catch (const std::system_error&) {
        return false;
    }
    begun = true;
    // Main sets `running` before `id`, so SetPriority can use the id as soon as this wait ends.
    id.wait(0);
    SetPriority(newPriority);
    return true;
}

void Thread::Main() {
    current = this;
    running = true;
    id = GetCurrentId();
    id.notify_all();
    try {
        OnStart();
        result = Run();
        OnEnd();
    } catch (...) {
        TraceLine("Caught exception of a thread: " + DescribeException());
    }
    // `current` must still be set here, because objects that end now may call DeferRelease, which
    // requires it.
    ReleaseDeferred();
    current = nullptr;
    running = false;
    running.notify_all();
    // A main thread in WaitUntilFinished sleeps in ServeUntilWoken, where notifying `running`
    // doesn't reach it.
    SystemUpdater::WakeMainThread();
}

bool Thread::Adopt() {
    CriticalSectionLock inside(lock);
    if (begun || current)
        return false;
    begun = adopted = running = true;
    id = GetCurrentId();
    current = this;
    OnAdopt();
    return true;
}

bool Thread::Abandon() {
    CriticalSectionLock inside(lock);
    if (!adopted || current != this)
        return false;
    OnAbandon();
    ReleaseDeferred();
    current = nullptr;
    id = 0;
    begun = adopted = running = false;
    running.notify_all();
    return true;
}

void Thread::Stop() {
    RequestStop();
    WaitUntilFinished();
}

bool Thread::WaitUntilFinished() {
    // An adopted thread lets its own object go, and must not wait for itself.
    if (current == this)
        return true;
    if (IsMain())
        while (running)
            SystemUpdater::ServeUntilWoken(std::chrono::seconds(1));
    running.wait(true);
    // Of several waiters, the first to get the lock joins; the others find nothing joinable.
    CriticalSectionLock inside(lock);
    if (thread.joinable())
        thread.join();
    return true;
}

void Thread::SetPriority(int newPriority) {
    // `nice` is the system's scale, where more is less.
    static constexpr struct {
        int below, priority, nice;
    } steps[] = {{-100, -128, 19}, {-60, -80, 10}, {-20, -40, 5},  {20, 0, 0},
                 {60, 40, -5},     {100, 80, -10}, {128, 127, -20}};
    const auto* step = steps;
    // `below` is exclusive: 50 passes the rows up to 20 and stops at 60, which gives priority 40
    // and nice -5. The last row takes everything from 100 on.
    while (step != std::end(steps) - 1 && newPriority >= step->below)
        ++step;
    priority = step->priority;
    if (running)
        setpriority(PRIO_PROCESS, id, step->nice);
}

void DeferRelease(Object* object) {
    Thread::GetRequired().deferredReleases.PushBack(object);
}

void ReleaseDeferred() {
    if (!current)
        return;
    // Their ends may defer more.
    while (!current->deferredReleases.IsEmpty()) {
        // Swapped out first, so that an object that defers another while it ends adds to the
        // member, not to the array being destroyed.
        BasicArray<RefPointer<Object>> released;
        released.Swap(current->deferredReleases);
    }
}
}
