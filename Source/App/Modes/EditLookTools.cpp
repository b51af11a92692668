/*
 * Sets up the swatch, the tools for surfaces, and the material and buyability tools, then keeps
 * them in step with the palette. Create makes the swatch first because the colour picker and the
 * paint bucket are given it, and a step that fails ends the chain. News from the application's
 * palette refills the swatch's grid, while news from the palette control passes its box filter on
 * to the material tool's panel. FollowPalette uses the material tool, so Create must have
 * succeeded before it.
 */
#include "App/Modes/EditLookTools.h"
#include "App/Modes/EditMode.h"
#include "App/Modes/EditTools.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/Tools/BuyabilityTool.h"
#include "Editing/Tools/DecorationTool.h"
#include "Editing/Tools/SurfaceColorPickerTool.h"
#include "Editing/Tools/SurfacePaintBucketTool.h"
#include "Editing/Tools/ToolboxMaterialItemControl.h"
#include "Foundation/ObjectRegistry.h"
#include "ScriptedUI/ScriptClasses.h"
#include "UI/ControlManager.h"

namespace PLOQ {
EditLookTools::EditLookTools(EditMode& owner) : mode(owner) {}

EditLookTools::~EditLookTools() {
    // It has controls, which must go before the renderer.
    ObjectRegistry::Instance().Unregister(BuyabilityTool::RegistryKey);
}

// One override serves both observer bases, so it has to pass the call on to each of them.
void EditLookTools::OnFinalRelease() {
    BrickPaletteObserver::OnFinalRelease();
    BrickPaletteControlObserver::OnFinalRelease();
}

bool EditLookTools::Create(const EditTools& publisher) {
    return CreateSwatch() && CreateSurfaceTools(publisher) && CreateVariantTools(publisher);
}

bool EditLookTools::CreateSwatch() {
    const Workspace& workspace = mode.GetWorkspace();
    swatch = new ToolboxMaterialItemControl(workspace.controls, workspace.sceneManager.GetDatabase(),
                                            workspace.sceneControl);
    if (!swatch->Create(workspace.controls.GetMainRoot(), nullptr))
        return false;
    swatch->SetSize({24, 24});
    swatch->SetGridOffset({0, 32}); // below the toolbar
    RegisterLuaControl(workspace.GetLuaState(), "QMZ.tools", "materialItemControl", *swatch);
    // The subject is set first, because OnPaletteChanged asks it for the grid. The direct call
    // then fills the swatch at once, without waiting for a first change.
    BrickPaletteObserver::SetSubject(&QMZApplication::Get().GetBrickPalette());
    OnPaletteChanged();
    return true;
}

// Pop-ups hang on the root, here and below: as children of the 3D view they would lie under its cards.
bool EditLookTools::CreateSurfaceTools(const EditTools& publisher) {
    const Workspace& workspace = mode.GetWorkspace();
    const RefPointer<SurfaceColorPickerTool> colorPicker(new SurfaceColorPickerTool);
    const RefPointer<SurfacePaintBucketTool> paintBucket(new SurfacePaintBucketTool);
    const RefPointer<DecorationTool> decoration(new DecorationTool);
    // All three must initialise before the first is published, so a failure leaves none of them
    // with the scripts.
    if (!colorPicker->Initialise(workspace.sceneManager) || !paintBucket->Initialise(workspace.sceneManager) ||
        !decoration->Initialise(workspace.controls.GetMainRoot(), workspace.sceneManager))
        return false;
    // Picker and bucket get the same swatch, which ties the colour picked to the colour painted.
    colorPicker->SetTarget(swatch.Get());
    paintBucket->SetSwatch(swatch.Get());
    publisher.Publish("colorPickerTool", *colorPicker);
    publisher.Publish("paintBucketTool", *paintBucket);
    publisher.Publish("decorationTool", *decoration);
    return true;
}

bool EditLookTools::CreateVariantTools(const EditTools& publisher) {
    const Workspace& workspace = mode.GetWorkspace();
    materialTool = new MaterialTool;
    const RefPointer<BuyabilityTool> buyability(new BuyabilityTool);
    if (!materialTool->Initialise(workspace.controls.GetMainRoot(), workspace.sceneManager) ||
        !buyability->Initialise(workspace.controls.GetMainRoot(), workspace.sceneManager))
        return false;
    publisher.Publish("materialTool", *materialTool);
    publisher.Publish("buyabilityTool", *buyability);

    // Read only after Initialise has succeeded, as the pointers are followed without a check.
    // These are controls and not tools, so they go out through the mode: the publisher would put
    // them in QMZ.tools.
    const BuyabilityTool::Controls& controls = buyability->GetControls();
    mode.Publish("buyabilityToolTransparencySlider", *controls.transparencySlider);
    mode.Publish("buyabilityToolAutoSubstButton", *controls.autoSubstituteButton);
    mode.Publish("buyabilityToolRemoveAllButton", *controls.removeAllButton);
    mode.Publish("buyabilityToolStopButton", *controls.stopButton);
    mode.Publish("buyabilityToolResetButton", *controls.resetButton);
    // The destructor takes this entry out again under the same key. If the registration fails, so
    // does Create.
    return ObjectRegistry::Instance().Register(BuyabilityTool::RegistryKey, buyability);
}

void EditLookTools::FollowPalette(BrickPaletteControl& palette) {
    // Observing brings only later changes, so the filters that are already set are read once by
    // hand.
    BrickPaletteControlObserver::SetSubject(&palette);
    OnFiltersChanged();
}

void EditLookTools::OnFiltersChanged() {
    // Null when no box narrows the palette; the panel then gets a composite filter to which
    // nothing has been added.
    const BrickFilter* box = BrickPaletteControlObserver::GetSubject()->GetFilter().FindFilter(BrickFilter::Box);
    materialTool->GetPanel().SetBrickFilter(box ? *box : *new CompositeBrickFilter);
}

void EditLookTools::OnPaletteChanged() {
    swatch->SetMaterialGrid(
        BrickPaletteObserver::GetSubject()->GetCurrentMaterialGrid(mode.GetWorkspace().sceneManager.GetDatabase()));
}
}
