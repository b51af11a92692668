#include "UI/StretchableControl.h"

namespace PLOQ {
// `place` counts columns or rows. A middle slice stretches between its two neighbours on that axis.
static void AnchorSlice(Control& slice, Axis axis, unsigned place, const Rect& before, const Rect& after) {
    if (place == 1)
        return slice.SetAxisFillAnchors(axis, -Along(before.AbsSize(), axis), Along(after.AbsSize(), axis));
    const AnchorEdge edge = place == 0 ? AnchorEdge::Start : AnchorEdge::End;
    slice.SetAxisAnchor(axis, edge, edge);
}

bool StretchableControl::CreateSlices(Texture* texture, const NineSlices& sources) {
    for (unsigned i = 0; i < slices.size(); ++i) {
        const unsigned column = i % 3, row = i / 3;
        slices[i] = new RenderControl(GetManager());
        RenderControl& slice = *slices[i];
        if (!slice.Create({.parent = this}))
            return false;
        slice.SetImage(texture, sources[i]);
        AnchorSlice(slice, Axis::X, column, sources[3 * row], sources[3 * row + 2]);
        AnchorSlice(slice, Axis::Y, row, sources[column], sources[6 + column]);
    }
    return true;
}
}
