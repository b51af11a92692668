/*
 * Reads the steady clock, unless a stopped time stands in for the milliseconds; microseconds run
 * on regardless.
 */
#include "Foundation/Clock.h"
#include <atomic>
#include <chrono>
#include <limits>

namespace PLOQ {
static constexpr std::uint64_t Running = std::numeric_limits<std::uint64_t>::max();
static std::atomic<std::uint64_t> stoppedAt = Running;

std::uint64_t GetMilliseconds() {
    // Read once, so that a ResumeClock in between cannot make Running the answer.
    const std::uint64_t stopped = stoppedAt;
    return stopped == Running ? GetMicroseconds() / 1000 : stopped;
}

std::uint64_t GetMicroseconds() {
    using namespace std::chrono;
    return duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
}

void StopClockAt(std::uint64_t now) {
    stoppedAt = now;
}

void ResumeClock() {
    stoppedAt = Running;
}
}
