/*
 * Makes a button with a bag's name out of the skin's atlas, whose look shows whether it is under
 * the pointer or chosen.
 */
#include "App/Panels/BoxFilterControl.h"
#include "Program/QMZApplication.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
// Bags without a brand filter are indented by six spaces.
BoxFilterControl::BoxFilterControl(ControlManager& controlManager, const BrickPalette::Bag& box)
    : FilterItem(controlManager, new BoxBrickFilter(&box)), label(String(box.brandFilter ? "" : "      ") + box.name) {}

bool BoxFilterControl::Create() {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(EditScreenAtlas, GetManager().GetRender());
    if (!atlas || !Control::Create({}))
        return false;
    CreateSlices(atlas.Get(), {3, 3, 3}, {3, 3, 3});
    const Vector2 plain(256, 190), underPointer(360, 205), chosen(360, 223);
    // Look 0 is plain, those below FirstToggledLook share one image, and the rest another.
    for (unsigned look = 0; look < LookCount; ++look)
        SetLookOffset(look, look == 0 ? plain : look < FirstToggledLook ? underPointer : chosen);
    AddButtonSound(*this);

    RemoveBehaviour(SizeFromImage);
    SetTextAlignment(HorizontalAlignment::Left, VerticalAlignment::Center);
    SetHAlignmentOffset(5);
    // Font and text must be set before the size is fitted to them.
    SetFont(QMZApplication::Get().GetFont(FontUse::GroupTitle));
    SetText(label);
    ResizeToFitText();
    return true;
}
}
