#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/String.h"
#include <atomic>
#include <mutex>

namespace PLOQ {
// Measures something that happens often, and tells the trace log about it when the program ends. In the program itself
// it does so only while the setting "verbose" is on.
//
//     static TimeSampler sampler("Scene::CanConnect");
//     sampler.Restart();
//     ...
//     sampler.AddSample();
class TimeSampler {
public:
    enum class Detail { Summary, EverySample };

    explicit TimeSampler(const String& newName, Detail newDetail = Detail::Summary);
    TimeSampler(const TimeSampler&) = delete;
    TimeSampler& operator=(const TimeSampler&) = delete;
    ~TimeSampler();

    void Start();
    std::uint64_t ElapsedMicroseconds() const;
    // These do nothing while SamplingEnabled is off.
    void Restart();
    void AddSample();
    void AddSample(std::uint64_t microseconds);
    // Writes the summary, when there are samples and ReportingEnabled is on, and begins anew.
    void Report();
    String Summary() const;

    static inline std::atomic<bool> SamplingEnabled = true;
    static inline std::atomic<bool> ReportingEnabled = true;

private:
    String Summarize() const;

    mutable std::mutex mutex;
    std::uint64_t start;
    String name;
    BasicArray<std::uint64_t> samples;
    Detail detail;
};
}
