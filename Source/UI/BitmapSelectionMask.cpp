/*
 * Answers hit tests by turning a point of the control into a place in the bitmap and comparing the
 * value there with the chosen sample.
 */
#include "UI/BitmapSelectionMask.h"

namespace PLOQ {
static Rect Unmirror(const Rect& rect) {
    return rect.x0 > rect.x1 ? rect.MirrorX() : rect;
}

bool BitmapSelectionMask::SetMask(BitmapMask& bitmap, const std::optional<Rect>& part) {
    const Rect bounds(bitmap.GetSize());
    if (part && !Unmirror(*part).IsInside(bounds))
        return false;
    mask = &bitmap;
    // Stored as given, not unmirrored, since x0 > x1 is what tells Sample to mirror.
    rect = part.value_or(bounds);
    return true;
}

void BitmapSelectionMask::SetSample(std::uint8_t value, Hit newHit) {
    sample = value;
    hit = newHit;
}

bool BitmapSelectionMask::SetSampleFromPoint(const Vector2& point, Hit newHit) {
    const std::optional<std::uint8_t> value = Sample(point);
    if (value)
        SetSample(*value, newHit);
    return value.has_value();
}

std::optional<std::uint8_t> BitmapSelectionMask::Sample(const Vector2& point) const {
    // Mirrored, x runs backwards from x0: with x0 = 30 and x1 = 10, point 4 reads column 26.
    const Vector2 place(rect.x0 > rect.x1 ? rect.x0 - point.x : rect.x0 + point.x, rect.y0 + point.y);
    if (!mask || !Unmirror(rect).Contains(place))
        return std::nullopt;
    return mask->SampleRLE8(place);
}

bool BitmapSelectionMask::HitTest(const Vector2& point) const {
    // Under WhereDifferent with sample 0, a value of 7 makes both sides false, which is a hit.
    return (Sample(point) == sample) == (hit == Hit::WhereEqual);
}
}
