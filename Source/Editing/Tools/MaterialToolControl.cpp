/*
 * Remembers the brick for which the pop-up was opened, and carries out the user's choice on it
 * through the edits of the current scene control.
 */
#include "Editing/Tools/MaterialToolControl.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneEdits.h"

namespace PLOQ {
bool MaterialToolControl::ShowForTarget(Brick& brick, const Entries& entries, ExtraButton extra) {
    target = &brick;
    return ShowItems(entries, {}, extra);
}

// Hands the target out once: the exchange empties the field, so a second choice without a new
// ShowForTarget gets null and edits nothing.
RefPointer<Brick> MaterialToolControl::TakeTarget() {
    const RefPointer<Brick> brick = std::exchange(target, nullptr);
    const BrickConnectSceneControl* control = sceneManager.GetSceneControl();
    return brick && control && brick->GetScene() == &control->GetScene() ? brick : nullptr;
}

void MaterialToolControl::OnItemChosen(BricksControl& cell) {
    if (const RefPointer<Brick> brick = TakeTarget())
        sceneManager.GetSceneControl()->GetEdits().ApplyPaletteItemLook(*brick, *cell.GetBricks().Front());
}

void MaterialToolControl::OnExtraButton() {
    if (const RefPointer<Brick> brick = TakeTarget())
        sceneManager.GetSceneControl()->GetEdits().RemoveBrick(*brick);
}
}
