/*
 * Shows the model against a sky while the mode lasts, and puts the ground grid back as it was
 * afterwards. Enter() and Leave() must come in pairs, because the grid's earlier state is kept
 * from one to the other. The command for effects only changes a preference and doesn't touch the
 * renderer.
 */
#include "App/Modes/ViewMode.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/QMZSkybox.h"
#include "Editing/SceneRenderer.h"
#include "Editing/SceneSelection.h"
#include "Program/FunctionCommand.h"
#include "Program/QMZApplication.h"

namespace PLOQ {
ViewMode::ViewMode(const Workspace& shared) : Mode(shared, "viewMode", "ViewModeMenu") {}

ViewMode::~ViewMode() = default;

bool ViewMode::Create() {
    Publish("nextSky", new FunctionCommand([this] { workspace.sceneControl.GetRenderer().AdvanceSkybox(); }));
    const RefPointer<Command> nextEffect(new FunctionCommand(SelectNextEffect));
    nextEffect->SetEnable(QMZApplication::Get().IsPostProcessingAvailable());
    Publish("nextEffect", nextEffect);
    return true;
}

// After the last comes none.
void ViewMode::SelectNextEffect() {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    std::uint32_t selected = 0;
    preferences->GetInt("SelectedPostProcessingEffect", selected);
    const unsigned count = QMZApplication::Get().GetPostProcessingEffects().Size();
    // With three effects the value goes 0, 1, 2, 3 and back to 0; a stored 7 also becomes 0.
    preferences->SetUInt("SelectedPostProcessingEffect", selected < count ? selected + 1 : 0);
}

void ViewMode::Enter() {
    SceneRenderer& renderer = workspace.sceneControl.GetRenderer();
    if (!skybox)
        skybox = QMZSkybox::Load(workspace.sceneControl.GetRender());
    workspace.sceneControl.GetSelection().ClearSelection();
    // Must be read before the grid is hidden.
    wasGridShown = renderer.IsGridShown();
    renderer.ShowGrid(false);
    renderer.SetSkybox(skybox.Get());
}

void ViewMode::Leave() {
    workspace.sceneControl.GetRenderer().SetSkybox(nullptr);
    workspace.sceneControl.GetRenderer().ShowGrid(wasGridShown);
}
}
