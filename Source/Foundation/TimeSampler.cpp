/*
 * Collects durations in microseconds and turns them into one line of average, total, count,
 * minimum and maximum. Restart sets the start time, AddSample stores what has passed since then,
 * and Report traces the summary and empties the list, at the latest in the destructor. One mutex
 * guards the start time and the samples.
 */
#include "Foundation/TimeSampler.h"
#include "Foundation/Clock.h"
#include "Foundation/TraceHook.h"
#include <algorithm>
#include <numeric>

namespace PLOQ {
// "1.234.567". There are at most three points; what is larger keeps its digits in front of the first.
static void AppendGrouped(String& text, std::uint64_t value) {
    String digits;
    digits.AppendUInt64(value);
    // Works from the right: 1234567 has 7 digits, so points go in at 4 and then at 1, and -2 ends
    // the loop.
    for (int points = 0, place = digits.Length() - 3; points < 3 && place > 0; ++points, place -= 3)
        digits.InsertChars(place, 1, '.');
    text += digits;
}

TimeSampler::TimeSampler(const String& newName, Detail newDetail) : name(newName), detail(newDetail) {
    Start();
}

TimeSampler::~TimeSampler() {
    Report();
}

void TimeSampler::Start() {
    std::lock_guard lock(mutex);
    start = GetMicroseconds();
}

std::uint64_t TimeSampler::ElapsedMicroseconds() const {
    std::lock_guard lock(mutex);
    return GetMicroseconds() - start;
}

void TimeSampler::Restart() {
    if (SamplingEnabled)
        Start();
}

void TimeSampler::AddSample() {
    // ElapsedMicroseconds has released the mutex before the other overload takes it; it can't be
    // locked twice by one thread.
    AddSample(ElapsedMicroseconds());
}

void TimeSampler::AddSample(std::uint64_t microseconds) {
    if (!SamplingEnabled)
        return;
    std::lock_guard lock(mutex);
    samples.PushBack(microseconds);
}

void TimeSampler::Report() {
    std::lock_guard lock(mutex);
    if (ReportingEnabled && !samples.IsEmpty())
        TraceLine(Summarize());
    // Samples are dropped even when reporting is off.
    samples.Clear();
}

String TimeSampler::Summary() const {
    std::lock_guard lock(mutex);
    return Summarize();
}

// The caller holds the mutex, so this must not lock it.
String TimeSampler::Summarize() const {
    if (samples.IsEmpty())
        return name + ": There are no sampled times";
    const std::uint64_t total = std::accumulate(samples.begin(), samples.end(), std::uint64_t(0));
    const auto [minimum, maximum] = std::minmax_element(samples.begin(), samples.end());
    String text = name + ": Avg(";
    // Whole microseconds: samples of 10 and 15 average 12.
    AppendGrouped(text, total / samples.Size());
    text += ") Total(";
    AppendGrouped(text, total);
    text += ") Samples(";
    text.AppendUInt(samples.Size());
    text += ") Min(";
    AppendGrouped(text, *minimum);
    text += ") Max(";
    AppendGrouped(text, *maximum);
    text += ")";
    if (detail == Detail::EverySample) {
        text += " Times(\r\n";
        for (const std::uint64_t sample : samples) {
            text.AppendUInt64(sample);
            text += "\r\n";
        }
        text += ")";
    }
    return text;
}
}
