#pragma once
#include <cstdint>

namespace PLOQ {
// The program's clock: milliseconds since some moment before its start. It never goes back.
std::uint64_t GetMilliseconds();
// For measuring.
std::uint64_t GetMicroseconds();

// For tests: from now on the millisecond clock stands at `now`, until it is set again or let go.
void StopClockAt(std::uint64_t now);
void ResumeClock();
}
