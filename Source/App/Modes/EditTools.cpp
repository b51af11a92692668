#include "App/Modes/EditTools.h"
#include "App/Modes/EditLookTools.h"
#include "App/Modes/EditMode.h"
#include "App/Modes/PickupBricksObserver.h"
#include "Editing/Tools/ClickStickTool.h"
#include "Editing/Tools/CloneTool.h"
#include "Editing/Tools/ConnectedSelectionTool.h"
#include "Editing/Tools/DeleteTool.h"
#include "Editing/Tools/HideTool.h"
#include "Editing/Tools/SameColorAndDesignSelectionTool.h"
#include "Editing/Tools/SameColorSelectionTool.h"
#include "Editing/Tools/SameShapeSelectionTool.h"
#include "Editing/Tools/SingleSelectionTool.h"
#include "Scripting/AdapterBindableLuaObject.h"

namespace PLOQ {
EditTools::EditTools(EditMode& owner)
    : mode(owner), workspace(owner.GetWorkspace()), lookTools(new EditLookTools(owner)) {}

EditTools::~EditTools() = default;

bool EditTools::Create() {
    return CreatePlacingAndSelectionTools() && lookTools->Create(*this);
}

bool EditTools::CreatePlacingAndSelectionTools() {
    clickStickTool = new ClickStickTool(workspace.sceneManager);
    ClickStickTool& carrier = *clickStickTool;
    if (!carrier.Initialise())
        return false;
    Publish("clickStickTool", carrier);
    pickupObserver = new PickupBricksObserver(workspace, carrier);

    const RefPointer<SelectionTool> single(new SingleSelectionTool(carrier));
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

bool EditTools::AddSelectionTool(const char* key, const RefPointer<SelectionTool>& tool) const {
    if (!tool->Initialise(workspace.sceneManager))
        return false;
    Publish(key, *tool);
    return true;
}

void EditTools::Publish(const char* key, BrickConnectSceneControlTool& tool, const char* className) const {
    RegisterLuaObject(workspace.GetLuaState(), "QMZ.tools", key, tool, className);
}
}
