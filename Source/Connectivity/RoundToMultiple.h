#pragma once
#include <cmath>

namespace PLOQ {
// The multiple of `step` nearest to `value`; halfway, the one farther from 0. Every value is a multiple of 0.
inline float RoundToMultiple(float value, float step) {
    if (step == 0)
        return value;
    const float base = step * std::trunc(value / step);
    const float rest = value - base;
    if (rest >= 0)
        return rest >= step * 0.5f ? base + step : base;
    return rest <= step * -0.5f ? base - step : base;
}

// What is left of `value` after whole steps; it has the sign of `value`.
inline float Mod(float value, float step) {
    return std::fmod(value, step);
}

// The whole number nearest to `value`; halfway, the greater one.
inline float RoundToNearest(float value) {
    const float below = std::floor(value);
    return value - below >= 0.5f ? below + 1 : below;
}
}
