#pragma once
#include <atomic>
#include <functional>

namespace PLOQ {
// How far a generation has come, and whether it is to go on. Cancel, IsCancelled and GetFraction are for any thread.
class BIProgress {
public:
    // `newListener` hears of every change, on the thread that generates.
    explicit BIProgress(std::function<void(float fraction)> newListener = {}) : listener(std::move(newListener)) {}

    void Cancel() { isCancelled = true; }
    // Every long loop asks.
    bool IsCancelled() const { return isCancelled.load(std::memory_order_relaxed); }
    // From 0 to 1.
    float GetFraction() const { return fraction; }

    // For the next generation.
    void Reset();
    // All analyses together count for about a twentieth of the bricks.
    void Begin(unsigned brickCount, unsigned analysisCount);
    void StepProgress() { Advance(1); }
    void AdvanceProgress() { Advance(analysisShare); }
    void Report(float newFraction);

    // An attempt that has failed doesn't count.
    void SaveProgress() { saved = done; }
    void RestoreProgress() { done = saved; }

private:
    void Advance(unsigned amount);

    std::function<void(float)> listener;
    std::atomic<bool> isCancelled = false;
    std::atomic<float> fraction = 0;
    unsigned total = 1, done = 0, saved = 0, analysisShare = 1;
};
}
