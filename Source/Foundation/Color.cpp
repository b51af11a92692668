/*
 * Compares and orders colours channel by channel with one shared tolerance, and also limits, draws
 * and parses them.
 */
#include "Foundation/Color.h"
#include "Foundation/Maths.h"
#include <cstdlib>

namespace PLOQ {
static constexpr float Tolerance = 0.001f;

Color Color::Random() {
    const auto channel = [] { return static_cast<float>(std::rand() / static_cast<double>(RAND_MAX)); };
    // Separate variables fix the order of the draws: red, green, blue.
    const float red = channel(), green = channel(), blue = channel();
    return {red, green, blue, 1};
}

void Color::Clamp() {
    for (float* channel : {&r, &g, &b, &a})
        *channel = *channel > 0 ? Min(*channel, 1) : 0;
}

bool Color::EqualsRGB(const Color& other) const {
    return AlmostEqual(r, other.r, Tolerance) && AlmostEqual(g, other.g, Tolerance) &&
           AlmostEqual(b, other.b, Tolerance);
}

bool operator==(const Color& a, const Color& b) {
    return a.EqualsRGB(b) && AlmostEqual(a.a, b.a, Tolerance);
}

bool Color::Less(const Color& other) const {
    // The first channel that differs by 0.001 or more decides: red 0.5 against 0.5004 passes the
    // question on to blue.
    for (const auto channel : {&Color::r, &Color::b, &Color::g})
        if (Abs(this->*channel - other.*channel) >= Tolerance)
            return this->*channel < other.*channel;
    return IsLessBy(a, other.a, Tolerance);
}

bool Color::Parse(const String& text, Color& color) {
    unsigned pos = 0;
    return text.ParseFloats(pos, {&color.r, &color.g, &color.b, &color.a});
}
}
