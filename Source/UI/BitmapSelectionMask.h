#pragma once
#include "Foundation/Rect.h"
#include "UI/BitmapMask.h"
#include "UI/SelectionMask.h"
#include <optional>

namespace PLOQ {
// A shape that is painted in a bitmap: it is hit where the bitmap has one chosen value, or where it has any other.
// Until a sample is set, that is where the bitmap is 0.
class BitmapSelectionMask : public SelectionMask {
public:
    enum class Hit { WhereEqual, WhereDifferent };

    // `part` covers the control, and is used mirrored when x0 > x1; without it the whole bitmap does. False, and
    // nothing changes, when it reaches outside the bitmap.
    bool SetMask(BitmapMask& bitmap, const std::optional<Rect>& part = std::nullopt);
    BitmapMask* GetMask() const { return mask.Get(); }
    const Rect& GetRect() const { return rect; }
    void SetSample(std::uint8_t value, Hit newHit);
    // Takes the value that lies at this point of the control. False without a bitmap, and outside its part.
    bool SetSampleFromPoint(const Vector2& point, Hit newHit);

    // The width is negative when mirrored.
    Vector2 GetSize() const override { return rect.Size(); }
    bool HitTest(const Vector2& point) const override;

private:
    std::optional<std::uint8_t> Sample(const Vector2& point) const;

    RefPointer<BitmapMask> mask;
    Rect rect;
    std::uint8_t sample = 0;
    Hit hit = Hit::WhereEqual;
};
}
