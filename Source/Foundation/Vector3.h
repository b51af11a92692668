#pragma once
#include "Foundation/Maths.h"

namespace PLOQ {
struct Vector3 {
    float x = 0, y = 0, z = 0;

    Vector3() = default;
    Vector3(float newX, float newY, float newZ) : x(newX), y(newY), z(newZ) {}

    float LengthSquared() const { return x * x + y * y + z * z; }
    float Length() const { return Sqrt(LengthSquared()); }
    bool IsNearZero() const { return Abs(x) < Epsilon && Abs(y) < Epsilon && Abs(z) < Epsilon; }
    // The zero vector has no direction and stays as it is.
    void SetLength(float length) {
        const float old = Length();
        if (old != 0)
            *this *= length / old;
    }
    void Normalize() { SetLength(1); }
    Vector3 AddScalar(float s) const { return {x + s, y + s, z + s}; }
    Vector3 Negate() const { return {-x, -y, -z}; }
    void ScaleEach(float a, float b, float c) {
        x *= a;
        y *= b;
        z *= c;
    }
    bool AlmostEqual(const Vector3& v, float epsilon) const {
        return Abs(v.x - x) <= epsilon && Abs(v.y - y) <= epsilon && Abs(v.z - z) <= epsilon;
    }
    // The angle in the x-z plane, from +z towards +x.
    float Heading() const;
    // The angle above (negative) or below the x-z plane; not a number for the zero vector.
    float Elevation() const { return static_cast<float>(std::asin(static_cast<double>(-y / Length()))); }
    // x, y and z, side by side.
    const float* Data() const { return &x; }
    float* Data() { return &x; }

    static float Dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    static Vector3 Cross(const Vector3& a, const Vector3& b) {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    static Vector3 NormalOfTriangle(const Vector3& p0, const Vector3& p1, const Vector3& p2);
    // Some vector at right angles to `v`, not normalised.
    static Vector3 AnyPerpendicular(const Vector3& v);
    static float DistanceSquared(const Vector3& a, const Vector3& b);
    static float Distance(const Vector3& a, const Vector3& b) { return Sqrt(DistanceSquared(a, b)); }
    // `direction` has length 1; `threshold` is a squared distance.
    static bool IsPointNearLine(const Vector3& direction, const Vector3& origin, const Vector3& point, float threshold);
    // Whether two lines run along each other, in either direction.
    static bool AreLinesCoincident(const Vector3& directionA, const Vector3& directionB, const Vector3& originB,
                                   const Vector3& originA, float threshold);
    // Orders x, then y, then z, where differences within the general tolerance count as none. That is no strict
    // ordering: it serves tree containers only, never std::sort.
    static bool Less(const Vector3& a, const Vector3& b);

    Vector3& operator+=(const Vector3& v) {
        x += v.x;
        y += v.y;
        z += v.z;
        return *this;
    }
    Vector3& operator-=(const Vector3& v) {
        x -= v.x;
        y -= v.y;
        z -= v.z;
        return *this;
    }
    Vector3& operator*=(float s) {
        x *= s;
        y *= s;
        z *= s;
        return *this;
    }
    friend Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend Vector3 operator-(const Vector3& v) { return v.Negate(); }
    friend Vector3 operator*(const Vector3& v, float s) { return {v.x * s, v.y * s, v.z * s}; }
    friend Vector3 operator/(const Vector3& v, float s) { return {v.x / s, v.y / s, v.z / s}; }
};

inline float Vector3::DistanceSquared(const Vector3& a, const Vector3& b) {
    return (a - b).LengthSquared();
}
}
