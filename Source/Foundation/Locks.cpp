#include "Foundation/Locks.h"

namespace PLOQ {
void SharedLock::AddOwner() {
    CriticalSectionLock inside(section);
    ++holders;
}

void SharedLock::ReleaseOwner() {
    section.lock();
    Leave();
}

void SharedLock::Enter() {
    section.lock();
    ++holders;
}

void SharedLock::Leave() {
    const bool last = --holders <= 0;
    // A locked mutex must not be destroyed. Nobody can come in between: whoever may enter is still counted.
    section.unlock();
    if (last)
        delete this;
}

void Win32Handle::Signal() {
    // Notified under the lock: the woken thread may destroy this event at once.
    std::lock_guard lock(mutex);
    signalled = true;
    changed.notify_one();
}

void Win32Handle::Reset() {
    std::lock_guard lock(mutex);
    signalled = false;
}

void Win32Handle::Wait() {
    std::unique_lock lock(mutex);
    changed.wait(lock, [this] { return signalled; });
    signalled = false;
}

bool Win32Handle::WaitFor(std::chrono::milliseconds time) {
    std::unique_lock lock(mutex);
    const bool came = changed.wait_for(lock, time, [this] { return signalled; });
    signalled = false;
    return came;
}
}
