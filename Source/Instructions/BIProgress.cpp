/*
 * Turns finished bricks and analyses into one clamped fraction for the listener and for other
 * threads.
 */
#include "Instructions/BIProgress.h"
#include <algorithm>

namespace PLOQ {
void BIProgress::Reset() {
    isCancelled = false;
    fraction = 0;
}

void BIProgress::Begin(unsigned brickCount, unsigned analysisCount) {
    analysisCount = std::max(analysisCount, 1u);
    // The 1 keeps a share above zero: 400 bricks and 10 analyses give 3 each, and a total of 430.
    analysisShare = brickCount / 20 / analysisCount + 1;
    total = brickCount + analysisCount * analysisShare;
    done = saved = 0;
}

void BIProgress::Advance(unsigned amount) {
    done += amount;
    Report(static_cast<float>(done) / static_cast<float>(total));
}

void BIProgress::Report(float newFraction) {
    fraction = std::clamp(newFraction, 0.0f, 1.0f);
    if (listener)
        listener(fraction);
}
}
