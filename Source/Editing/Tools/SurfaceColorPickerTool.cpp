/*
 * Copies the material of a clicked surface to the swatch it holds. Hovering and the detection of
 * clicks come from the base class; choosing the tool also clears the selection.
 */
#include "Editing/Tools/SurfaceColorPickerTool.h"
#include "Editing/SceneSelection.h"

namespace PLOQ {
SurfaceColorPickerTool::SurfaceColorPickerTool() : SurfacePickTool(Surfaces::ByMaterial) {
    SetCursor(CursorId::ColorPicker);
}

void SurfaceColorPickerTool::OnAttached(BrickConnectSceneControl* control) {
    SurfacePickTool::OnAttached(control);
    control->GetSelection().ClearSelection();
}

void SurfaceColorPickerTool::OnSurfaceClicked(const Surface& surface, const Vector2&) {
    if (target)
        target->SetMaterial(surface.part->GetMaterial(surface.index));
}
}
