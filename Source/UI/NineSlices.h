#pragma once
#include "Foundation/Rect.h"
#include <array>

namespace PLOQ {
// The pieces of a picture that stretches while its corners keep their size: row by row, from the top left.
using NineSlices = std::array<Rect, 9>;
enum Slice : unsigned {
    TopLeftSlice,
    TopSlice,
    TopRightSlice,
    LeftSlice,
    CenterSlice,
    RightSlice,
    BottomLeftSlice,
    BottomSlice,
    BottomRightSlice
};

// Along one axis of such a picture, in pixels: the left or top border, what stretches, the right or bottom border.
struct FrameWidths {
    float start = 0, middle = 0, end = 0;

    float Sum() const { return start + middle + end; }
    friend bool operator==(const FrameWidths&, const FrameWidths&) = default;
};

// The borders get their widths, the middle what is left.
NineSlices CutIntoSlices(const Rect& whole, const FrameWidths& columns, const FrameWidths& rows);
// The corners get the sizes that they have in `pattern`, and may differ from each other.
NineSlices CutLikeCorners(const Rect& whole, const NineSlices& pattern);
}
