/*
 * Draws the bar as its own image and the filled part as a child, whose image UpdateFill cuts to
 * the share that the value has of the maximum.
 */
#include "UI/Skin/ProgressBarControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
static constexpr float BarWidth = 272;

bool ProgressBarControl::Create(Control* newParent, Control* after) {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    if (!atlas || !Control::Create({.parent = newParent, .after = after}))
        return false;
    SetImage(atlas.Get(), Rect({288, 512}, BarWidth, 27));
    fill = new RenderControl(GetManager());
    if (!fill->Create({.parent = this, .rectangle = {0, 1, 0, 1}}))
        return false;
    UpdateFill();
    return true;
}

void ProgressBarControl::SetMaximum(float newMaximum) {
    maximum = newMaximum;
    UpdateFill();
}

void ProgressBarControl::SetValue(float newValue) {
    // Capped by the maximum of this moment, so SetMaximum belongs before SetValue.
    value = Min(newValue, maximum);
    UpdateFill();
}

void ProgressBarControl::UpdateFill() {
    // A value of 50 out of 200 gives 0.25, and so a fill 68 wide.
    const float part = maximum > 0 ? Max(Min(value / maximum, 1), 0) : 0;
    if (fill)
        fill->SetImage(GetImage(), Rect({288, 475}, RoundToPixel(part * BarWidth), 25));
}
}
