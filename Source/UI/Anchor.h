#pragma once
#include "Foundation/Vector2.h"

namespace PLOQ {
class Control;

enum class Axis { X, Y };

inline Axis GetOtherAxis(Axis axis) {
    return axis == Axis::X ? Axis::Y : Axis::X;
}
inline float& Along(Vector2& vector, Axis axis) {
    return axis == Axis::X ? vector.x : vector.y;
}
inline float Along(const Vector2& vector, Axis axis) {
    return axis == Axis::X ? vector.x : vector.y;
}

// How controls come to whole pixels: the nearest whole number, and of two equally near the greater.
inline float RoundToPixel(float value) {
    const float below = std::floor(value);
    return value - below < 0.5f ? below : below + 1;
}
inline Vector2 RoundToPixel(const Vector2& vector) {
    return {RoundToPixel(vector.x), RoundToPixel(vector.y)};
}

// A place along one axis of a control: its left or top edge, its middle, its right or bottom edge.
enum class AnchorEdge { Start = 1, Center = 2, End = 3 };
// A place on both axes: the AnchorEdge for x in the low digit, that for y in the high one.
enum class AnchorPoint {
    TopLeft = 0x11,
    Top = 0x12,
    TopRight = 0x13,
    Left = 0x21,
    Center = 0x22,
    Right = 0x23,
    BottomLeft = 0x31,
    Bottom = 0x32,
    BottomRight = 0x33
};
// Each axis has two anchors. One places the control, both stretch it.
enum class AnchorSlot { FirstX, SecondX, FirstY, SecondY };

// Ties a point of a control to a point of another one, along one axis: own point + offset = the dependent's point.
// So a negative offset moves the control to the right, or down.
struct AnchorDescription {
    // 0 is the left or top edge, 1 the right or bottom one. The offset beside it is in that control's own units.
    float ownFraction = 0, ownOffset = 0;
    float dependentFraction = 0, dependentOffset = 0;
    // In the parent's units.
    float offset = 0;
    // Not held. When it goes, the anchor is no longer set.
    Control* dependent = nullptr;
    // Counts only without a dependent: the anchor holds on to whoever is the parent. With neither it is not set.
    bool followsParent = true;

    // A null `control` is the parent.
    static AnchorDescription Between(AnchorEdge own, AnchorEdge other, float distance = 0, Control* control = nullptr) {
        return {GetFraction(own), 0, GetFraction(other), 0, distance, control, control == nullptr};
    }
    static AnchorDescription NotSet() { return {.followsParent = false}; }
    static float GetFraction(AnchorEdge edge) {
        return edge == AnchorEdge::End ? 1.0f : edge == AnchorEdge::Center ? 0.5f : 0.0f;
    }

    bool IsSet() const { return dependent || followsParent; }
    friend bool operator==(const AnchorDescription&, const AnchorDescription&) = default;
};
}
