/*
 * A pair of floats with the arithmetic that points and sizes need. Comparing with == allows the
 * general tolerance, while IsZero is exact.
 */
#pragma once
#include "Foundation/Maths.h"

namespace PLOQ {
struct Vector2 {
    // Data hands out the address of x for both numbers, so y must stay right behind it.
    float x = 0, y = 0;

    Vector2() = default;
    Vector2(float newX, float newY) : x(newX), y(newY) {}

    float Product() const { return x * y; }
    bool IsZero() const { return x == 0 && y == 0; }
    void Scale(float a, float b) {
        x *= a;
        y *= b;
    }
    // Each axis is compared alone: with an epsilon of 1, (0, 0) and (1, 1) count as equal though
    // they are about 1.41 apart.
    bool AlmostEqual(const Vector2& v, float epsilon) const {
        return Abs(v.x - x) <= epsilon && Abs(v.y - y) <= epsilon;
    }
    // x and y, side by side.
    const float* Data() const { return &x; }
    float* Data() { return &x; }

    static float DistanceSquared(const Vector2& a, const Vector2& b) {
        return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y);
    }
    static float Distance(const Vector2& a, const Vector2& b) { return Sqrt(DistanceSquared(a, b)); }

    friend Vector2 operator+(const Vector2& a, const Vector2& b) { return {a.x + b.x, a.y + b.y}; }
    friend Vector2 operator-(const Vector2& a, const Vector2& b) { return {a.x - b.x, a.y - b.y}; }
    // Within the general tolerance.
    friend bool operator==(const Vector2& a, const Vector2& b) { return a.AlmostEqual(b, Epsilon); }
};
}
