/*
 * Builds the panels around the 3D view and connects them to the tools. The palette and the
 * templates both report to the tools' pickup observer, the look tools follow the palette's
 * filters, and the group tree and the info box work on the scene control. Create needs finished
 * tools, because it asks them for the observer; OnScriptsCreated needs a Create that succeeded,
 * because it goes straight to the palette.
 */
#include "App/Modes/EditPanels.h"
#include "App/Modes/EditLookTools.h"
#include "App/Modes/EditMode.h"
#include "App/Modes/EditPalette.h"
#include "App/Modes/EditTools.h"
#include "App/Modes/PickupBricksObserver.h"
#include "App/Panels/BrickPaletteControl.h"
#include "App/Panels/GroupCommands.h"
#include "App/Panels/GroupToLibraryCommand.h"
#include "App/Panels/GroupTreeViewControl.h"
#include "App/Panels/InfoBoxControl.h"
#include "App/Panels/RecentModelsControl.h"
#include "App/Panels/TemplateSelectorControl.h"
#include "Editing/BrickConnectSceneManager.h"

namespace PLOQ {
EditPanels::EditPanels(EditMode& owner) : mode(owner), workspace(owner.GetWorkspace()) {}

EditPanels::~EditPanels() = default;

bool EditPanels::Create() {
    CreateGroupTree();
    CreateTemplates();
    CreateInfoBox();
    // The three steps above report no failure. Only these two can stop the mode, and without a
    // palette the recent models aren't tried.
    return CreatePalette() && CreateRecentModels();
}

bool EditPanels::CreatePalette() {
    palette = new EditPalette(mode);
    if (!palette->Create())
        return false;
    // Only now does GetControl have a control to return, as the palette makes it in its own
    // Create.
    mode.GetTools().GetPickupObserver().AddSubject(&palette->GetControl());
    mode.GetTools().GetLookTools().FollowPalette(palette->GetControl());
    return true;
}

void EditPanels::CreateGroupTree() {
    const RefPointer<Control> tree(new GroupTreeViewControl(workspace.controls, workspace.sceneControl));
    mode.Publish("groupTreeViewControl", *tree);
    mode.Publish("groupBricks", new GroupToBrickGroupCommand(workspace.sceneControl));
}

void EditPanels::CreateTemplates() {
    const RefPointer<TemplateSelectorControl> templates(new TemplateSelectorControl(
        workspace.controls, workspace.sceneManager, QMZApplication::Get().GetBrickPalette()));
    mode.GetTools().GetPickupObserver().AddSubject(templates.Get());
    mode.Publish("templatePaletteControl", *templates);
    mode.Publish("groupToLibrary", new GroupToLibraryCommand(workspace.sceneControl));
}

bool EditPanels::CreateRecentModels() {
    const RefPointer<RecentModelsControl> recent(new RecentModelsControl(workspace.controls, workspace.sceneManager));
    // Published only once initialised, so scripts never get a list that failed to start.
    if (!recent->Initialize())
        return false;
    mode.Publish("recentModelsControl", *recent);
    return true;
}

void EditPanels::CreateInfoBox() {
    const RefPointer<RenderControl> container(new RenderControl(workspace.controls));
    const RefPointer<InfoBoxControl> infoBox(new InfoBoxControl(workspace.controls));
    container->Create({});
    // The container has to be created first, since it is the parent here. It has no parent of its
    // own, and both are published.
    infoBox->Create({.parent = container.Get()});
    infoBox->Attach(workspace.sceneControl);
    mode.Publish("infoControlContainer", *container);
    mode.Publish("infoControl", *infoBox);
}

bool EditPanels::OnScriptsCreated() {
    return palette->OnScriptsCreated();
}
}
