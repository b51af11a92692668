/*
 * Value arithmetic on the four edges of a rectangle. The methods that change it build a whole new
 * Rect from the old edges before they assign it, so no edge is overwritten while another still
 * depends on it. Sizes carry a sign: a flipped rectangle has a negative Width or Height, and keeps
 * it until Normalize orders the edges.
 */
#pragma once
#include "Foundation/Vector2.h"

namespace PLOQ {
// A rectangle from its minimum corner (x0, y0) to its maximum corner (x1, y1). It may be flipped; Normalize mends that.
struct Rect {
    float x0 = 0, y0 = 0, x1 = 0, y1 = 0;

    Rect() = default;
    Rect(float newX0, float newY0, float newX1, float newY1) : x0(newX0), y0(newY0), x1(newX1), y1(newY1) {}
    Rect(const Vector2& position, float width, float height)
        : Rect(position.x, position.y, position.x + width, position.y + height) {}
    Rect(const Vector2& position, const Vector2& size) : Rect(position, size.x, size.y) {}
    explicit Rect(const Vector2& size) : Rect(0, 0, size.x, size.y) {}

    void Set(float newX0, float newY0, float newX1, float newY1) { *this = {newX0, newY0, newX1, newY1}; }
    void MoveTo(const Vector2& position) { *this = {position, x1 - x0, y1 - y0}; }
    void Normalize();
    // Scales about the origin, so the position moves too, and a negative factor flips: (1, 1, 3,
    // 2) times (2, -1) gives (2, -1, 6, -2).
    void Scale(const Vector2& v) { *this = {x0 * v.x, y0 * v.y, x1 * v.x, y1 * v.y}; }
    void DivideBy(const Vector2& v) { *this = {x0 / v.x, y0 / v.y, x1 / v.x, y1 / v.y}; }

    bool HasArea() const { return x1 > x0 && y1 > y0; }
    bool IsZero() const { return x0 == 0 && y0 == 0 && x1 == 0 && y1 == 0; }
    bool IsEmpty() const { return x0 > x1; }
    Vector2 Size() const { return {Width(), Height()}; }
    Vector2 AbsSize() const { return {AbsWidth(), AbsHeight()}; }
    float Width() const { return x1 - x0; }
    float Height() const { return y1 - y0; }
    float AbsWidth() const { return Abs(Width()); }
    float AbsHeight() const { return Abs(Height()); }
    // Swaps the edges and moves nothing: a width of 2 becomes -2, and HasArea turns false.
    Rect MirrorX() const { return {x1, y0, x0, y1}; }
    Vector2 Position() const { return {x0, y0}; }
    Vector2 CornerX1Y0() const { return {x1, y0}; }
    Vector2 CornerX0Y1() const { return {x0, y1}; }
    Vector2 CornerX1Y1() const { return {x1, y1}; }

    // The maximum edges lie outside.
    bool Contains(const Vector2& p) const { return x0 <= p.x && p.x < x1 && y0 <= p.y && p.y < y1; }
    // Common edges count as inside.
    bool IsInside(const Rect& outer) const {
        return outer.x0 <= x0 && outer.y0 <= y0 && outer.x1 >= x1 && outer.y1 >= y1;
    }
    // An all-zero rectangle is no neutral start, as it pulls in the origin: with (5, 5, 6, 6) it
    // gives (0, 0, 6, 6).
    void Union(const Rect& r) { *this = {Min(x0, r.x0), Min(y0, r.y0), Max(x1, r.x1), Max(y1, r.y1)}; }
    // Flipped when the two don't overlap; HasArea tells.
    void Intersect(const Rect& r) { *this = {Max(x0, r.x0), Max(y0, r.y0), Min(x1, r.x1), Min(y1, r.y1)}; }

    friend bool operator==(const Rect& a, const Rect& b) {
        return a.Position() == b.Position() && a.CornerX1Y1() == b.CornerX1Y1();
    }
};

inline void Rect::Normalize() {
    *this = {Min(x0, x1), Min(y0, y1), Max(x0, x1), Max(y0, y1)};
}
}
