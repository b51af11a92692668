/*
 * Checks the summary of a time sampler, its switches and a clock that can be stopped. The table
 * feeds fixed samples, so the figures are exact, and a trace listener catches what is reported.
 */
#include "Foundation/TimeSampler.h"
#include "Foundation/Clock.h"
#include "Support/IsNear.h"
#include "Support/TraceListener.h"

using namespace PLOQ;

TEST(TimeSampler, Summarizes) {
    // Dots part groups of three digits, but at most three dots are set, so 13 digits give
    // 1234.567.890.123. The average is a whole number: 7000 / 3 gives 2333.
    const struct {
        BasicArray<std::uint64_t> samples;
        TimeSampler::Detail detail;
        const char* summary;
    } cases[] = {
        {{}, TimeSampler::Detail::EverySample, "Snap: There are no sampled times"},
        {{1000, 2000, 4000},
         TimeSampler::Detail::Summary,
         "Snap: Avg(2.333) Total(7.000) Samples(3) Min(1.000) Max(4.000)"},
        {{999, 1234567890123},
         TimeSampler::Detail::EverySample,
         "Snap: Avg(617.283.945.561) Total(1234.567.891.122) Samples(2) Min(999) Max(1234.567.890.123)"
         " Times(\r\n999\r\n1234567890123\r\n)"},
    };
    for (const auto& c : cases) {
        const TraceListener trace;
        {
            TimeSampler sampler("Snap", c.detail);
            for (const std::uint64_t sample : c.samples)
                sampler.AddSample(sample);
            EXPECT_EQ(sampler.Summary(), c.summary);
        }
        // The sampler reports when it is destroyed at the end of the block, but not without
        // samples.
        EXPECT_EQ(trace.Count("Snap"), c.samples.IsEmpty() ? 0u : 1u);
    }
}

TEST(TimeSampler, IsSilentWhenSwitchedOff) {
    const TraceListener trace;
    TimeSampler sampler("Snap");
    // The switches are static and hold for other samplers too, so each is set back after use.
    TimeSampler::SamplingEnabled = false;
    sampler.AddSample();
    EXPECT_EQ(sampler.Summary(), "Snap: There are no sampled times");
    TimeSampler::SamplingEnabled = true;
    sampler.AddSample();
    TimeSampler::ReportingEnabled = false;
    sampler.Report();
    TimeSampler::ReportingEnabled = true;
    // A muted report is not made up for later: this call is silent as well.
    sampler.Report();
    EXPECT_EQ(trace.Count("Snap"), 0u);
}

TEST(Clock, StandsStillForTests) {
    StopClockAt(5000);
    EXPECT_EQ(GetMilliseconds(), 5000u);
    ResumeClock();
    const std::uint64_t before = GetMilliseconds();
    EXPECT_GT(before, 5000u);
    // Two readings may fall into the same millisecond, so equal values are allowed.
    EXPECT_LE(before, GetMilliseconds());
}
