/*
 * Makes a palette cell from a sheet of four looks and lays a small marker over its lower right
 * corner. The looks are the same whether the cell is toggled or not, so the marker alone shows the
 * state; both toggle hooks refresh it before they pass on to the base class.
 */
#include "App/Panels/MainGroupDividerControl.h"
#include "Foundation/ValueText.h"
#include "Settings/LocalizedString.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/Tooltips.h"

namespace PLOQ {
static RefPointer<Texture> LoadSheet(unsigned mainGroup, Render& render) {
    const String folder = "Graphics/EditScreen/Dividers/";
    String path = folder;
    path.AppendUInt(mainGroup);
    // Group 7 tries "7.png" in that folder first, and then "Default.png".
    const RefPointer<Texture> own = LoadTextureFromDataFolder(path + ".png", render);
    return own ? own : LoadTextureFromDataFolder(folder + "Default.png", render);
}

static String GetGroupName(unsigned mainGroup) {
    LocalizedString name;
    if (!name.Lookup("MainGroup" + ToText(mainGroup)))
        name.Lookup("MainGroupWithoutName");
    return name;
}

bool MainGroupDividerControl::Create(Control& newParent, unsigned mainGroup) {
    Render& render = GetManager().GetRender();
    const RefPointer<Texture> sheet = LoadSheet(mainGroup, render);
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(EditScreenAtlas, render);
    // Both pictures are loaded before the control is created, so a missing one leaves no half-made
    // child in the parent.
    if (!sheet || !atlas || !Control::Create({.parent = &newParent}))
        return false;
    RemoveBehaviour(SizeFromImage);
    const std::array looks = {Rect({0, 0}, 64, 64), Rect({64, 0}, 64, 64), Rect({0, 64}, 64, 64),
                              Rect({64, 64}, 64, 64)};
    SetImages(sheet.Get(), looks);
    SetImages(sheet.Get(), looks, FirstToggledLook);
    CreateTextTooltip(*this, GetGroupName(mainGroup));

    marker = new RenderControl(GetManager());
    marker->Create({.parent = this});
    marker->SetAnchor(AnchorPoint::BottomRight, AnchorPoint::BottomRight, {10, 10});
    marker->SetImage(atlas.Get());
    UpdateMarker();
    return true;
}

void MainGroupDividerControl::UpdateMarker() {
    // Null until Create has got that far, and a toggle may come earlier. The two pictures share a
    // column of the atlas, at y 205 for toggled and 223 for not.
    if (marker)
        marker->SetImageRect(Rect({405, GetToggled() ? 205.0f : 223}, 14, 14));
}

void MainGroupDividerControl::ToggledOn() {
    UpdateMarker();
    ToggleControl::ToggledOn();
}

void MainGroupDividerControl::ToggledOff() {
    UpdateMarker();
    ToggleControl::ToggledOff();
}
}
