/*
 * Offers the way back from hiding: a click asks the scene's selection to show everything, and as
 * an observer of the scene control the button comes and goes with the hidden state. It stays
 * invisible until that state is reported.
 */
#include "Editing/Tools/HideToolControl.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneSelection.h"
#include "Settings/LocalizedString.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/Tooltips.h"

namespace PLOQ {
HideToolControl::HideToolControl(BrickConnectSceneControl& sceneControl) : ButtonControl(sceneControl.GetManager()) {
    const auto look = [](float y) { return Rect({2, y}, 72, 48); };
    Create({.parent = &sceneControl, .rectangle = look(0), .isHitWithoutMask = true, .isVisible = false});
    SetAnchor(AnchorPoint::TopRight, AnchorPoint::TopRight, {20, -10});
    // The fourth state reuses the picture of the first.
    if (const auto sheet = LoadTextureFromDataFolder("Graphics/EditScreen/UI02.png", sceneControl.GetRender()))
        SetImages(sheet.Get(), {look(2), look(51), look(99), look(2)});
    CreateTextTooltip(*this, LocalizedString("HIDE TOOL UNHIDE TOOLTIP"));
    SetSubject(&sceneControl);
}

void HideToolControl::OnFinalRelease() {
    BrickConnectSceneControlObserver::OnFinalRelease();
    ButtonControl::OnFinalRelease();
}

void HideToolControl::MouseClicked(const Vector2& point, int button) {
    // The click sets off other code before the base class gets its turn, so the button is held
    // until both are done.
    const HeldControl held(this);
    if (BrickConnectSceneControl* sceneControl = GetSubject())
        sceneControl->GetSelection().UnhideAll();
    ButtonControl::MouseClicked(point, button);
}
}
