/*
 * Cuts the tab's six looks from the atlas and ends both halves of the object on the last release.
 * A click goes to the command alone; the arrow waits for the observer call at the end of a slide,
 * so a slide begun elsewhere turns it too.
 */
#include "UI/Skin/QMZPaneToggleControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
QMZPaneToggleControl::QMZPaneToggleControl(ControlManager& controlManager, Command& slideCommand,
                                           SlidingHideAugmentation& slide)
    : ToggleControl(controlManager), command(&slideCommand) {
    SetSubject(&slide);
}

bool QMZPaneToggleControl::Create(Control& newParent, PaneEdge edge) {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    if (!atlas || !Control::Create({.parent = &newParent, .rectangle = {0, 0, 15, 103}}))
        return false;
    // Up, over and down lie side by side, then the same toggled; each for the left edge, then for the right one.
    Rect cell({edge == PaneEdge::Left ? 299.0f : 319.0f, 165}, 13, 28);
    for (const unsigned first : {0u, FirstToggledLook})
        for (unsigned look = first; look < first + 3; ++look) {
            // The two edges' cells alternate, hence steps of 40: the left edge takes x 299, 339
            // and 379, then 419, 459 and 499 toggled.
            SetStateDescription(look, {.image = atlas, .imageRect = cell, .isTransparent = false});
            cell.MoveTo(cell.Position() + Vector2(40, 0));
        }
    return true;
}

// Both bases have an OnFinalRelease of their own, so each is called here by name.
void QMZPaneToggleControl::OnFinalRelease() {
    SlidingHideAugmentationObserver::OnFinalRelease();
    ToggleControl::OnFinalRelease();
}
}
