#pragma once
#include <cmath>

namespace PLOQ {
// All geometry is computed in single precision, and every step is rounded, so that the same input gives the same result
// in every build. Angles are radians.
inline constexpr float Pi = 3.1415927f;
inline constexpr float TwoPi = 2 * Pi;
inline constexpr float HalfPi = Pi / 2;
inline constexpr float InversePi = 1 / Pi;
// The general tolerance: what is nearer than this counts as equal.
inline constexpr float Epsilon = 0.00001f;
inline constexpr float MaxFloat = 3.4028235e38f;

inline float Abs(float x) {
    return std::fabs(x);
}
inline float Sin(float x) {
    return static_cast<float>(std::sin(static_cast<double>(x)));
}
inline float Cos(float x) {
    return static_cast<float>(std::cos(static_cast<double>(x)));
}
inline float Tan(float x) {
    return static_cast<float>(std::tan(static_cast<double>(x)));
}
inline float Atan(float x) {
    return static_cast<float>(std::atan(static_cast<double>(x)));
}
// The angle of the direction (x, y), from -pi to pi.
inline float Atan2(float y, float x) {
    return static_cast<float>(std::atan2(static_cast<double>(y), static_cast<double>(x)));
}
inline float Sqrt(float x) {
    return static_cast<float>(std::sqrt(static_cast<double>(x)));
}
inline void SinCos(float angle, float& sine, float& cosine) {
    sine = Sin(angle);
    cosine = Cos(angle);
}
// Forgives what rounding has pushed beyond -1 or 1.
inline float SafeAcos(float x) {
    if (x > 0.99999f)
        return 0;
    if (x < -0.99999f)
        return Pi;
    return static_cast<float>(std::acos(static_cast<double>(x)));
}

inline bool AlmostEqual(float a, float b, float epsilon) {
    return Abs(a - b) < epsilon;
}
inline bool IsGreaterBy(float a, float b, float epsilon) {
    return Abs(a - b) > epsilon && a > b;
}
inline bool IsLessBy(float a, float b, float epsilon) {
    return Abs(a - b) > epsilon && a < b;
}
inline bool IsNotLessBy(float a, float b, float epsilon) {
    return b < a + epsilon;
}
inline float Min(float a, float b) {
    return a > b ? b : a;
}
inline float Max(float a, float b) {
    return a > b ? a : b;
}
}
