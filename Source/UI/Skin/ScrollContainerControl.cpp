/*
 * Gives a scrolling container its two thumbs, both made from the same upright picture in the
 * atlas. The container's own code does the scrolling; CreateBars only hands it a thumb for each
 * axis.
 */
#include "UI/Skin/ScrollContainerControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"
#include "UI/StretchableButtonControl.h"

namespace PLOQ {
bool ScrollContainerControl::CreateBars() {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    if (!atlas)
        return false;
    constexpr float thumbWidth = 8, barWidth = 12;
    // The picture lies 2 inside its cell, so cell(612) covers x 614 to 622. The slices add up to
    // it: 3 + 2 + 3 = 8 and 4 + 20 + 4 = 28.
    const auto cell = [](float x) { return Rect({x + 2, 296}, thumbWidth, 28); };
    for (const Axis axis : {Axis::X, Axis::Y}) {
        const RefPointer<StretchableButtonControl> thumb(new StretchableButtonControl(GetManager()));
        // Cut on both axes, so that the upright drawing also serves lying down.
        thumb->CreateSlices(CutIntoSlices(cell(612), {3, 2, 3}, {4, 20, 4}), {});
        thumb->SetImages(atlas.Get(), {cell(612), cell(632), cell(652), cell(612)});
        thumb->SetSize({thumbWidth, thumbWidth});
        SetScrollBar(axis, *thumb, barWidth);
    }
    return true;
}
}
