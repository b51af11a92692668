#pragma once
#include <chrono>
#include <condition_variable>
#include <mutex>

namespace PLOQ {
// May be entered again by the thread that is inside.
using CriticalSection = std::recursive_mutex;

// Inside a critical section for the rest of the scope.
class [[nodiscard]] CriticalSectionLock {
public:
    explicit CriticalSectionLock(CriticalSection& entered) : section(entered) { section.lock(); }
    CriticalSectionLock(const CriticalSectionLock&) = delete;
    CriticalSectionLock& operator=(const CriticalSectionLock&) = delete;
    ~CriticalSectionLock() { section.unlock(); }

private:
    CriticalSection& section;
};

// A critical section that several objects own together. It lives on the heap and deletes itself when the last owner has
// gone and no thread is inside any more; a thread that is inside counts as an owner.
class SharedLock {
public:
    void AddOwner();
    void ReleaseOwner();
    void Enter();
    void Leave();

private:
    ~SharedLock() = default;

    CriticalSection section;
    int holders = 0;
};

// Inside a shared lock for the rest of the scope.
class [[nodiscard]] SharedLockScope {
public:
    explicit SharedLockScope(SharedLock& entered) : lock(entered) { lock.Enter(); }
    SharedLockScope(const SharedLockScope&) = delete;
    SharedLockScope& operator=(const SharedLockScope&) = delete;
    ~SharedLockScope() { lock.Leave(); }

private:
    SharedLock& lock;
};

// An event that lets one waiting thread through for each signal. A signal that comes before the wait is kept.
class Win32Handle {
public:
    // Any thread; signals that nobody has waited for are one.
    void Signal();
    void Reset();
    void Wait();
    // False when no signal came in time.
    bool WaitFor(std::chrono::milliseconds time);

private:
    std::mutex mutex;
    std::condition_variable changed;
    bool signalled = false;
};
}
