/*
 * Cuts a rectangle into nine that share their edges, either by border widths or by the corner
 * sizes of another set.
 */
#include "UI/NineSlices.h"

namespace PLOQ {
NineSlices CutIntoSlices(const Rect& whole, const FrameWidths& columns, const FrameWidths& rows) {
    // The middle gets what the borders leave, so `whole` must be at least start + end wide and
    // high, or the middle turns inside out.
    const float x[] = {whole.x0, whole.x0 + columns.start, whole.x1 - columns.end, whole.x1};
    const float y[] = {whole.y0, whole.y0 + rows.start, whole.y1 - rows.end, whole.y1};
    NineSlices slices;
    // Slice 5, for example, is column 2 of row 1, from x[2] to x[3] and from y[1] to y[2].
    for (unsigned i = 0; i < slices.size(); ++i)
        slices[i] = {x[i % 3], y[i / 3], x[i % 3 + 1], y[i / 3 + 1]};
    return slices;
}

NineSlices CutLikeCorners(const Rect& whole, const NineSlices& pattern) {
    const auto [x0, y0, x1, y1] = whole;
    const Rect topLeft(whole.Position(), pattern[TopLeftSlice].Size());
    const Rect topRight(x1 - pattern[TopRightSlice].Width(), y0, x1, y0 + pattern[TopRightSlice].Height());
    const Rect bottomLeft(x0, y1 - pattern[BottomLeftSlice].Height(), x0 + pattern[BottomLeftSlice].Width(), y1);
    const Rect bottomRight(whole.CornerX1Y1() - pattern[BottomRightSlice].Size(), pattern[BottomRightSlice].Size());
    // Where corners differ, top, left and centre follow the top left one.
    return {topLeft,
            Rect(topLeft.x1, y0, topRight.x0, topLeft.y1),
            topRight,
            Rect(x0, topLeft.y1, topLeft.x1, bottomLeft.y0),
            Rect(topLeft.x1, topLeft.y1, topRight.x0, bottomLeft.y0),
            Rect(topRight.x0, topRight.y1, x1, bottomRight.y0),
            bottomLeft,
            Rect(bottomLeft.x1, bottomLeft.y0, bottomRight.x0, y1),
            bottomRight};
}
}
