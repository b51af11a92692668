#include "App/Modes/EditTools.h"
#include "App/Modes/EditMode.h"
#include "Editing/BrickConnectSceneControlTool.h"
#include "Scripting/AdapterBindableLuaObject.h"

namespace PLOQ {
EditTools::EditTools(EditMode& owner) : mode(owner), workspace(owner.GetWorkspace()) {}

EditTools::~EditTools() = default;

bool EditTools::Create() {
    return true;
}

void EditTools::Publish(const char* key, BrickConnectSceneControlTool& tool, const char* className) const {
    RegisterLuaObject(workspace.GetLuaState(), "QMZ.tools", key, tool, className);
}
}
