#pragma once
#include "Catalogue/MaterialColors.h"
#include <random>

namespace PLOQ {
// Opaque colours, the same ones in every run.
class RandomColors {
public:
    Color Next() { return Color{NextChannel(), NextChannel(), NextChannel(), 1}; }

private:
    float NextChannel() { return static_cast<float>(generator() % 32768) / 32767; }

    std::minstd_rand generator{1};
};

// Without highlights.
inline MaterialColors MakePlainColors(const Color& diffuse) {
    return {diffuse, Color(0.1f, 0.1f, 0.1f, 1), Color::Black(), Color::Black(), 85};
}
}
