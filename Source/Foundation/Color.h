#pragma once
#include "Foundation/String.h"

namespace PLOQ {
// Four channels, nominally from 0 to 1; only Clamp enforces that. Opaque white by default.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    Color() = default;
    Color(float red, float green, float blue, float alpha) : r(red), g(green), b(blue), a(alpha) {}
    static Color FromBytes(std::uint8_t red, std::uint8_t green, std::uint8_t blue, std::uint8_t alpha = 255) {
        return {red / 255.0f, green / 255.0f, blue / 255.0f, alpha / 255.0f};
    }
    // Opaque, from the C library's generator.
    static Color Random();

    static Color Black() { return {0, 0, 0, 1}; }
    static Color Blue() { return {0, 0, 1, 1}; }
    static Color Brown() { return {0.6f, 0.4f, 0.2f, 1}; }
    static Color Transparent() { return {0, 0, 0, 0}; }
    static Color Cyan() { return {0, 1, 1, 1}; }
    static Color DarkGray() { return {0.33333334f, 0.33333334f, 0.33333334f, 1}; }
    static Color Gray() { return {0.5f, 0.5f, 0.5f, 1}; }
    static Color LightGray() { return {0.6666667f, 0.6666667f, 0.6666667f, 1}; }
    static Color Green() { return {0, 1, 0, 1}; }
    static Color Magenta() { return {1, 0, 1, 1}; }
    static Color Orange() { return {1, 0.5f, 0, 1}; }
    static Color Purple() { return {0.5f, 0, 0.5f, 1}; }
    static Color Red() { return {1, 0, 0, 1}; }
    static Color White() { return {1, 1, 1, 1}; }
    static Color Yellow() { return {1, 1, 0, 1}; }

    // Brings every channel into 0 to 1; what is no number becomes 0.
    void Clamp();
    // Equal colours differ by less than 0.001 in each channel.
    bool EqualsRGB(const Color& other) const;
    friend bool operator==(const Color& a, const Color& b);
    // Orders red, then blue, then green, then alpha, where differences below 0.001 count as none. That is no strict
    // ordering: it serves tree containers only, never std::sort.
    bool Less(const Color& other) const;

    // Reads "r,g,b,a"; a "#" in place of a number leaves that channel of `color` as it is. On failure the channels in
    // front of the fault have been read.
    static bool Parse(const String& text, Color& color);
};
}
