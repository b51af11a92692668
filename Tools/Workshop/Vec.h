#pragma once
#include <cmath>

namespace PLOQ::Workshop {
inline constexpr double Pi = 3.14159265358979323846;

// Places and directions while a design is made, in double precision: cuts must meet exactly.
struct Vec {
    double x = 0, y = 0, z = 0;

    friend Vec operator+(Vec a, Vec b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vec operator-(Vec a, Vec b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vec operator-(Vec a) { return {-a.x, -a.y, -a.z}; }
    friend Vec operator*(Vec a, double s) { return {a.x * s, a.y * s, a.z * s}; }
    Vec& operator+=(Vec b) { return *this = *this + b; }
    friend bool operator==(const Vec&, const Vec&) = default;
};

inline constexpr Vec Right{1, 0, 0}, Up{0, 1, 0}, Front{0, 0, 1};

inline double Dot(Vec a, Vec b) {
    return a.x * b.x + a.y * b.y + a.z * b.z;
}
inline Vec Cross(Vec a, Vec b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double Length(Vec a) {
    return std::sqrt(Dot(a, a));
}
// The zero vector stays as it is.
inline Vec Unit(Vec a) {
    const double length = Length(a);
    return length > 0 ? a * (1 / length) : a;
}
inline Vec Mix(Vec a, Vec b, double t) {
    return a + (b - a) * t;
}
inline double& Axis(Vec& v, int axis) {
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}
inline double Axis(const Vec& v, int axis) {
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}

// Turns, then moves. The axes are the images of x, y and z.
struct Placement {
    Vec x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

    static Placement At(Vec origin) { return {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, origin}; }
    // Counter-clockwise seen from the tip of the axis. Quarter turns come out exact.
    static Placement Turn(Vec axis, double degrees);
    // The shortest turn that brings y onto the direction.
    static Placement Along(Vec direction);

    Vec Direction(Vec v) const { return x * v.x + y * v.y + z * v.z; }
    Vec Point(Vec v) const { return origin + Direction(v); }
    Placement Inverse() const;
    // `b` acts first.
    friend Placement operator*(const Placement& a, const Placement& b) {
        return {a.Direction(b.x), a.Direction(b.y), a.Direction(b.z), a.Point(b.origin)};
    }
    // The axis (of length 1) and the angle in degrees that Turn would take.
    void GetTurn(Vec& axis, double& degrees) const;
};

struct Box {
    Vec low{1e30, 1e30, 1e30}, high{-1e30, -1e30, -1e30};

    static Box Everywhere() { return {{-1e30, -1e30, -1e30}, {1e30, 1e30, 1e30}}; }
    void Add(Vec p);
    bool IsEmpty() const { return low.x > high.x; }
    Vec Centre() const { return (low + high) * 0.5; }
    Vec Size() const { return high - low; }
    double Volume() const { return IsEmpty() ? 0 : Size().x * Size().y * Size().z; }
};
}
