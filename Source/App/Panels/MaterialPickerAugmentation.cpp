/*
 * Hangs a marker and a timer on a palette cell. The marker's visibility is itself the enabled
 * state, with no separate flag. Entering the cell or releasing a button starts the timer through
 * Wait; pressing, leaving or disabling stops it, and when it runs out OpenPopUp fills and places
 * the pop-up.
 */
#include "App/Panels/MaterialPickerAugmentation.h"
#include "Editing/Tools/MaterialControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
static const String& GetPickerName() {
    static const String name = "Material picker";
    return name;
}

MaterialPickerAugmentation::MaterialPickerAugmentation(BricksControl& marked, MaterialControl& colors)
    : cell(marked), popUp(&colors), marker(new RenderControl(marked.GetManager())),
      rest(new Trigger([this] { OpenPopUp(); })) {
    marker->Create({.parent = &cell, .isVisible = false});
    marker->SetAnchor(AnchorPoint::TopRight, AnchorPoint::TopRight, {0, -2});
    marker->SetImage(LoadTextureFromDataFolder(EditScreenAtlas, cell.GetManager().GetRender()).Get(),
                     Rect({406, 175}, 16, 16));
}

MaterialPickerAugmentation::~MaterialPickerAugmentation() = default;

MaterialPickerAugmentation& MaterialPickerAugmentation::AddTo(BricksControl& cell, MaterialControl& colors) {
    // One that is there already is returned as it is, and `colors` is then not used.
    if (MaterialPickerAugmentation* present = Find(cell))
        return *present;
    const RefPointer<MaterialPickerAugmentation> added(new MaterialPickerAugmentation(cell, colors));
    added->Attach(cell, GetPickerName());
    return *added;
}

MaterialPickerAugmentation* MaterialPickerAugmentation::Find(const Control& cell) {
    return dynamic_cast<MaterialPickerAugmentation*>(cell.GetAugmentation(GetPickerName()));
}

bool MaterialPickerAugmentation::IsEnabled() const {
    return marker->IsVisible();
}

// Enabling starts no timer, even with the pointer on the cell; the next entry or release does.
void MaterialPickerAugmentation::SetEnable(bool isEnabled) {
    marker->SetVisible(isEnabled);
    if (!isEnabled)
        rest->Stop();
}

void MaterialPickerAugmentation::Wait() {
    if (IsEnabled() && cell.IsMouseInside() && !cell.GetPressedButtons())
        rest->Start(RestMs);
}

void MaterialPickerAugmentation::OpenPopUp() {
    // Needs a cell with at least one brick.
    if (!popUp->ShowForBrick(cell.GetBricks().Front()->GetPaletteBrick(), cell.GetViewAngles()))
        return;
    // An enlarged cell may reach beyond the pop-up, which would close at once without the pointer on it.
    const Control* ground = popUp->GetParent();
    const Vector2 corner = cell.ConvertPoint(ground, {});
    const Vector2 pointer = cell.ConvertPoint(ground, cell.GetManager().GetMousePosition(cell));
    // Puts the pointer at least 10 inside the pop-up's right and lower edges. With the cell's
    // corner at 100, a width of 80 and the pointer at 220, x becomes 150 and the pop-up ends at
    // 230; with the pointer at 130 the cell's corner wins.
    const Vector2 least = pointer - popUp->GetSize() + Vector2(10, 10);
    popUp->SetPosition({Max(corner.x, least.x), Max(corner.y, least.y)});
    popUp->ConstrainToParent();
}
}
