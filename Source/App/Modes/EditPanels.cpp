#include "App/Modes/EditPanels.h"
#include "App/Modes/EditMode.h"

namespace PLOQ {
EditPanels::EditPanels(EditMode& owner) : mode(owner), workspace(owner.GetWorkspace()) {}

EditPanels::~EditPanels() = default;

bool EditPanels::Create() {
    return true;
}

bool EditPanels::OnScriptsCreated() {
    return true;
}
}
