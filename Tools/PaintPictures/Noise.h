#pragma once
#include "Workshop/Vec.h"
#include <cstdint>

namespace PLOQ::Workshop {
// Soft random waves about one unit long, from 0 to 1. The same everywhere and every time.
inline double Noise(Vec p) {
    const auto corner = [](std::int64_t x, std::int64_t y, std::int64_t z) {
        std::uint64_t bits = static_cast<std::uint64_t>(x) * 0x9E3779B97F4A7C15u ^
                             static_cast<std::uint64_t>(y) * 0xC2B2AE3D27D4EB4Fu ^
                             static_cast<std::uint64_t>(z) * 0x165667B19E3779F9u;
        bits = (bits ^ bits >> 31) * 0xBF58476D1CE4E5B9u;
        return static_cast<double>(bits >> 11) / 9007199254740992.0;
    };
    // std::floor is slow.
    const auto floor = [](double t) { return static_cast<std::int64_t>(t) - (t < 0); };
    const std::int64_t x = floor(p.x), y = floor(p.y), z = floor(p.z);
    const auto soften = [](double t) { return t * t * (3 - 2 * t); };
    const double tx = soften(p.x - static_cast<double>(x)), ty = soften(p.y - static_cast<double>(y)),
                 tz = soften(p.z - static_cast<double>(z));
    // So is std::lerp.
    const auto mix = [](double a, double b, double t) { return a + t * (b - a); };
    const auto row = [&](int dy, int dz) { return mix(corner(x, y + dy, z + dz), corner(x + 1, y + dy, z + dz), tx); };
    return mix(mix(row(0, 0), row(1, 0), ty), mix(row(0, 1), row(1, 1), ty), tz);
}

// Waves upon waves, each half as long and half as high as those below them.
inline double Clouds(Vec p, int octaves) {
    double sum = 0, height = 0.5, all = 0;
    for (int i = 0; i < octaves; ++i) {
        sum += height * Noise(p);
        all += height;
        height /= 2;
        // Turned a little, or the cells of all waves would show.
        p = Vec{1.6 * p.x + 1.2 * p.z, 2 * p.y, 1.6 * p.z - 1.2 * p.x} + Vec{17.3, 5.1, 9.7};
    }
    return sum / all;
}
}
