/*
 * Makes and initialises the tools of the edit mode and publishes them for scripts. The click-stick
 * tool comes first, because the pickup observer and each selection tool are built around it.
 * Posing tools follow, then the look tools, which publish through this same object. A failure
 * anywhere ends Create with false, though tools published up to then stay so.
 */
#include "App/Modes/EditTools.h"
#include "App/Modes/EditLookTools.h"
#include "App/Modes/EditMode.h"
#include "App/Modes/PickupBricksObserver.h"
#include "Editing/Tools/ClickPullTool.h"
#include "Editing/Tools/ClickStickTool.h"
#include "Editing/Tools/CloneTool.h"
#include "Editing/Tools/ConnectedSelectionTool.h"
#include "Editing/Tools/DeleteTool.h"
#include "Editing/Tools/HideTool.h"
#include "Editing/Tools/HingeAlignTool.h"
#include "Editing/Tools/HingeTool.h"
#include "Editing/Tools/MoveTool.h"
#include "Editing/Tools/SameColorAndDesignSelectionTool.h"
#include "Editing/Tools/SameColorSelectionTool.h"
#include "Editing/Tools/SameShapeSelectionTool.h"
#include "Editing/Tools/SingleSelectionTool.h"
#include "Editing/Tools/StringPullTool.h"
#include "Scripting/AdapterBindableLuaObject.h"
#include "UI/ControlManager.h"

namespace PLOQ {
// The mode is still under construction here, so the look tools only store the reference; their
// real work waits for Create.
EditTools::EditTools(EditMode& owner)
    : mode(owner), workspace(owner.GetWorkspace()), lookTools(new EditLookTools(owner)) {}

EditTools::~EditTools() = default;

bool EditTools::Create() {
    return CreatePlacingAndSelectionTools() && CreatePosingTools() && lookTools->Create(*this);
}

bool EditTools::CreatePlacingAndSelectionTools() {
    clickStickTool = new ClickStickTool(workspace.sceneManager);
    ClickStickTool& carrier = *clickStickTool;
    if (!carrier.Initialise())
        return false;
    Publish("clickStickTool", carrier);
    // Made once the carrier has initialised. The panels add the palette and the templates to it
    // later, so it must exist before they are created.
    pickupObserver = new PickupBricksObserver(workspace, carrier);

    const RefPointer<SelectionTool> single(new SingleSelectionTool(carrier));
    // The mode hands this one to the scene manager on entering. It is also published below, like
    // the other selection tools.
    defaultTool = single;
    return AddSelectionTool("singleSelectionTool", single) &&
           AddSelectionTool("multipleSelectionTool", new SelectionTool(carrier)) &&
           AddSelectionTool("connectedSelectionTool", new ConnectedSelectionTool(carrier)) &&
           AddSelectionTool("sameColorSelectionTool", new SameColorSelectionTool(carrier)) &&
           AddSelectionTool("sameShapeSelectionTool", new SameShapeSelectionTool(carrier)) &&
           AddSelectionTool("sameColorAndShapeSelectionTool", new SameColorAndDesignSelectionTool(carrier)) &&
           AddSelectionTool("cloneTool", new CloneTool(carrier)) &&
           AddSelectionTool("hideTool", new HideTool(carrier)) &&
           AddSelectionTool("deleteTool", new DeleteTool(carrier));
}

bool EditTools::CreatePosingTools() const {
    const RefPointer<MoveTool> move(new MoveTool(workspace.sceneManager));
    const RefPointer<HingeTool> hinge(new HingeTool);
    const RefPointer<HingeAlignTool> hingeAlign(new HingeAlignTool);
    const RefPointer<StringPullTool> stringPull(new StringPullTool);
    const RefPointer<ClickPullTool> clickPull(new ClickPullTool);
    Render& render = workspace.controls.GetRender();
    // Each of these needs something different to start with, so they can't share AddSelectionTool.
    // None is published unless all five have initialised.
    if (!move->Initialise() || !hinge->Initialise(workspace.controls, workspace.sceneManager) ||
        !hingeAlign->Initialise(render) || !stringPull->Initialise(render) ||
        !clickPull->Initialise(workspace.sceneManager))
        return false;
    Publish("moveTool", *move);
    // Given its own script class, which carries the setters for its panel's buttons and fields; as
    // a plain Tool it would lack them.
    Publish("hingeTool", *hinge, "HingeTool");
    Publish("hingeAlignTool", *hingeAlign);
    Publish("stringPullTool", *stringPull);
    Publish("clickPullTool", *clickPull);
    return true;
}

bool EditTools::AddSelectionTool(const char* key, const RefPointer<SelectionTool>& tool) const {
    // Initialised before it is published, so a tool that fails never reaches the scripts.
    if (!tool->Initialise(workspace.sceneManager))
        return false;
    Publish(key, *tool);
    return true;
}

// The class name has to be one that scripts know: RegisterEditorScriptClasses sets up both Tool
// and HingeTool.
void EditTools::Publish(const char* key, BrickConnectSceneControlTool& tool, const char* className) const {
    RegisterLuaObject(workspace.GetLuaState(), "QMZ.tools", key, tool, className);
}
}
