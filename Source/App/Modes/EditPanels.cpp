#include "App/Modes/EditPanels.h"
#include "App/Modes/EditLookTools.h"
#include "App/Modes/EditMode.h"
#include "App/Modes/EditPalette.h"
#include "App/Modes/EditTools.h"
#include "App/Modes/PickupBricksObserver.h"
#include "App/Panels/BrickPaletteControl.h"
#include "Catalogue/BrickFilter.h"

namespace PLOQ {
EditPanels::EditPanels(EditMode& owner) : mode(owner), workspace(owner.GetWorkspace()) {}

EditPanels::~EditPanels() = default;

bool EditPanels::Create() {
    return CreatePalette();
}

bool EditPanels::CreatePalette() {
    palette = new EditPalette(mode);
    if (!palette->Create())
        return false;
    mode.GetTools().GetPickupObserver().AddSubject(&palette->GetControl());
    mode.GetTools().GetLookTools().SetPaletteFilter(palette->GetControl().GetFilter());
    return true;
}

bool EditPanels::OnScriptsCreated() {
    return palette->OnScriptsCreated();
}
}
