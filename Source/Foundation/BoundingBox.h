/*
 * Holds a box as its lowest and highest corner and grows it axis by axis. Points, boxes and += all
 * end in the private Expand, where a point serves as both corners.
 */
#pragma once
#include "Foundation/Vector3.h"

namespace PLOQ {
struct Matrix3D;

// A box along the axes. The empty box is inside out, so that the first point or box it takes in becomes the whole.
struct BoundingBox {
    Vector3 minimum, maximum;

    BoundingBox() = default;
    BoundingBox(float x0, float y0, float z0, float x1, float y1, float z1)
        : minimum(x0, y0, z0), maximum(x1, y1, z1) {}
    // The second argument is an extent, not a corner: origin 1 and size 2 on an axis give a
    // maximum of 3.
    BoundingBox(const Vector3& origin, const Vector3& size) : minimum(origin), maximum(origin + size) {}
    explicit BoundingBox(const Vector3& size) : maximum(size) {}
    static BoundingBox Empty() {
        BoundingBox box;
        box.SetEmpty();
        return box;
    }

    void SetEmpty() {
        // Any ordinary coordinate is below this minimum and above the maximum set next, so a first
        // point with x = 5 makes both 5.
        minimum = {MaxFloat, MaxFloat, MaxFloat};
        maximum = {-MaxFloat, -MaxFloat, -MaxFloat};
    }
    // Asks for six exact zeros; the box that SetEmpty makes is not zero.
    bool IsZero() const {
        return minimum.x == 0 && minimum.y == 0 && minimum.z == 0 && maximum.x == 0 && maximum.y == 0 && maximum.z == 0;
    }
    void Translate(const Vector3& v) {
        minimum += v;
        maximum += v;
    }
    // Negative on every axis for the empty box, so take something in before measuring.
    Vector3 Size() const { return maximum - minimum; }
    float SizeX() const { return maximum.x - minimum.x; }
    float SizeY() const { return maximum.y - minimum.y; }
    float SizeZ() const { return maximum.z - minimum.z; }
    Vector3 Center() const { return minimum + (maximum - minimum) * 0.5f; }
    float Volume() const { return SizeX() * SizeY() * SizeZ(); }

    void Expand(const Vector3& p) { Expand(p, p); }
    void Expand(const BoundingBox& box) { Expand(box.minimum, box.maximum); }
    BoundingBox& operator+=(const BoundingBox& box) {
        Expand(box);
        return *this;
    }

    // The box around the eight transformed corners.
    static BoundingBox Transform(const BoundingBox& box, const Matrix3D& transform);
    // The same without the translation.
    static BoundingBox TransformLinear(const BoundingBox& box, const Matrix3D& transform);

private:
    // Taking in an empty box changes nothing, since its limits lose every comparison.
    void Expand(const Vector3& low, const Vector3& high) {
        minimum = {Min(minimum.x, low.x), Min(minimum.y, low.y), Min(minimum.z, low.z)};
        maximum = {Max(maximum.x, high.x), Max(maximum.y, high.y), Max(maximum.z, high.z)};
    }
};
}
