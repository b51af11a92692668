/*
 * Paints surfaces, lists of parts or the selection with the material of a swatch, all through the
 * scene's edits. Hovering only sets a preview in the view, which is replaced on each change of
 * surface or swatch colour. A material of 0 means there is no paint, and each path checks for it
 * first.
 */
#include "Editing/Tools/SurfacePaintBucketTool.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneRenderer.h"
#include "Editing/SceneSelection.h"
#include "View/PaintPreview.h"
#include "View/SceneView.h"

namespace PLOQ {
SurfacePaintBucketTool::SurfacePaintBucketTool() : SurfacePickTool(Surfaces::ByMaterial, true) {
    SetCursor(CursorId::Paint);
}

// Both base classes have a release step of their own, and this override has to run the two.
void SurfacePaintBucketTool::OnFinalRelease() {
    SurfacePickTool::OnFinalRelease();
    MaterialItemControlObserver::OnFinalRelease();
}

void SurfacePaintBucketTool::SetSwatch(MaterialItemControl* newSwatch) {
    MaterialItemControlObserver::SetSubject(newSwatch);
    swatch = newSwatch;
}

void SurfacePaintBucketTool::OnAttached(BrickConnectSceneControl* control) {
    SurfacePickTool::OnAttached(control);
    // Painting comes before clearing, as it works on what is selected.
    if (GetPaint())
        control->GetEdits().SetSelectionMaterial(GetPaint());
    control->GetSelection().ClearSelection();
}

void SurfacePaintBucketTool::ApplyTo(const BasicArray<RefPointer<Part>>& parts) {
    if (IsAttached() && GetPaint())
        GetSceneControl()->GetEdits().SetPartsMaterial(GetPaint(), parts);
}

void SurfacePaintBucketTool::OnSurfaceClicked(const Surface& surface, const Vector2&) {
    // Or an undo would not be seen until the mouse has moved on.
    ShowPreview({});
    if (GetPaint())
        GetSceneControl()->GetEdits().SetPartFaceMaterial(*surface.part, GetPaint(), surface.index);
}

// The base version isn't called, so the preview takes the place of the pulsing highlight. A
// surface that has the paint already gets none, and an empty surface takes the preview away.
void SurfacePaintBucketTool::OnHoverChanged(const Surface& surface) {
    const bool wouldChange = surface && GetPaint() && surface.part->GetMaterial(surface.index) != GetPaint();
    ShowPreview(wouldChange ? PaintPreview{surface.part, surface.index, GetPaint()} : PaintPreview());
}

void SurfacePaintBucketTool::OnMaterialChanged(unsigned) {
    // The mouse may rest on a surface while the colour changes, and no hover event would follow.
    if (GetHoveredSurface())
        OnHoverChanged(GetHoveredSurface());
}

void SurfacePaintBucketTool::ShowPreview(const PaintPreview& preview) const {
    SceneRenderer& renderer = GetSceneControl()->GetRenderer();
    renderer.GetView().SetPaintPreview(preview);
    renderer.OnMeshesChanged();
}
}
