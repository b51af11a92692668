/*
 * Joins surface picking to the pop-up: the panel decides which surfaces are accepted, and a click
 * on one opens it there. Initialise has to succeed first, since accepting, clicking and detaching
 * use the panel without a check. Detaching and any change of the scene's content close it, so it
 * doesn't stay open for a part that may be gone.
 */
#include "Editing/Tools/DecorationTool.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/DecorationToolControl.h"

namespace PLOQ {
DecorationTool::DecorationTool() : SurfacePickTool(Surfaces::ByMesh) {
    SetCursor(CursorId::Decoration);
}

DecorationTool::~DecorationTool() = default;

bool DecorationTool::Initialise(Control& parent, BrickConnectSceneManager& resources) {
    decorationPanel = new DecorationToolControl(parent.GetManager(), resources);
    return SurfacePickTool::Initialise(resources) && decorationPanel->Create(&parent);
}

void DecorationTool::OnAttached(BrickConnectSceneControl* control) {
    SurfacePickTool::OnAttached(control);
    control->GetSelection().ClearSelection();
}

void DecorationTool::OnDetached(BrickConnectSceneControl* control) {
    decorationPanel->Close();
    SurfacePickTool::OnDetached(control);
}

bool DecorationTool::AcceptSurface(const Surface& surface) const {
    return decorationPanel->CanDecorate(*surface.part, surface.index);
}

void DecorationTool::OnSurfaceClicked(const Surface& surface, const Vector2& point) {
    // The point is relative to the scene control, but the panel is placed in its parent's
    // coordinates.
    if (decorationPanel->ShowForTarget(*surface.part, surface.index))
        decorationPanel->PlaceAtPointer(GetSceneControl()->ConvertPoint(decorationPanel->GetParent(), point));
}

void DecorationTool::OnSceneContentChanged() {
    decorationPanel->Close();
    SurfacePickTool::OnSceneContentChanged();
}
}
