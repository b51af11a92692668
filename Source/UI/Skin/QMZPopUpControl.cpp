/*
 * Draws a floating card from nine atlas slices and announces it to the manager whenever it gets
 * shown. Create leaves it hidden, ShowAt raises and places it, and Shown makes it the manager's
 * pop-up.
 */
#include "UI/Skin/QMZPopUpControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"
#include "UI/TooltipManager.h"

namespace PLOQ {
bool QMZPopUpControl::Create(Control* newParent, Control* after) {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    SetTransparent(true);
    // The cuts add up to the picture: 22 + 5 + 17 = 44 both ways. Without the atlas the chain
    // stops before any control is made.
    return atlas && CreateSlices(atlas.Get(), CutIntoSlices(Rect({169, 341}, 44, 44), {22, 5, 17}, {22, 5, 17})) &&
           Control::Create({.parent = newParent,
                            .after = after,
                            .behaviour = TakesMouseInput,
                            .isHitWithoutMask = true,
                            .isVisible = false});
}

bool QMZPopUpControl::ShowAt(const Vector2& corner) {
    // Showing it runs handlers that may let go of it, and it is still needed for the placing
    // below.
    const HeldControl held(this);
    MoveAfter(nullptr);
    SetVisible(true);
    SetPosition(corner);
    return ConstrainToParent();
}

void QMZPopUpControl::Shown() {
    // That of the button which has opened it would lie on it.
    if (TooltipManager* tooltips = TooltipManager::Find(GetManager()))
        tooltips->Cancel();
    GetManager().SetPopUp(*this);
    StretchableControl::Shown();
}
}
