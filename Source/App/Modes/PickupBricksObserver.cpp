/*
 * Passes what was pressed in a palette on to the tool that carries it, then moves the keyboard
 * focus to the 3D view.
 */
#include "App/Modes/PickupBricksObserver.h"
#include "Editing/ModelLoadProgress.h"
#include "Editing/Tools/ClickStickTool.h"
#include "View/PrimitiveElementBrick.h"

namespace PLOQ {
PickupBricksObserver::PickupBricksObserver(const Workspace& shared, ClickStickTool& carrier)
    : workspace(shared), clickStickTool(&carrier) {}

PickupBricksObserver::~PickupBricksObserver() = default;

void PickupBricksObserver::OnBrickItemPressed(const PrimitiveElementBrick& brick) {
    // The tool gets a brick of its own, so the one in the palette stays where it is.
    clickStickTool->Carry({new PrimitiveElementBrick(brick)}, ClickStickTool::Source::Palette);
    workspace.sceneControl.SetKeyboardFocus(true);
    pickUpSound.Play();
}

void PickupBricksObserver::OnModelItemPressed(StorageScene2& model) {
    ModelLoadProgress(workspace.progressDialog, "IMPORTINGMODEL").Load(*clickStickTool, model);
    workspace.sceneControl.SetKeyboardFocus(true);
}
}
