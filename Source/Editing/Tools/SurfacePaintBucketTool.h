#pragma once
#include "Editing/Tools/MaterialItemControl.h"
#include "Editing/Tools/SurfacePickTool.h"

namespace PLOQ {
struct PaintPreview;

// "Paint": a click gives a surface the colour of a swatch, and choosing the tool paints what is selected. The surface
// under the mouse shows that colour already, but only in the view: no save, undo or other edit can meet it.
class SurfacePaintBucketTool : public SurfacePickTool, public MaterialItemControlObserver {
public:
    SurfacePaintBucketTool();

    // It is held. Without one, and while that has no colour, nothing is painted.
    void SetSwatch(MaterialItemControl* newSwatch);

    void ApplyTo(const BasicArray<RefPointer<Part>>& parts) override;
    void OnAttached(BrickConnectSceneControl* control) override;
    void OnFinalRelease() override;

private:
    void OnSurfaceClicked(const Surface& surface, const Vector2& point) override;
    void OnHoverChanged(const Surface& surface) override;
    void OnMaterialChanged(unsigned material) override;

    // 0 for none.
    unsigned GetPaint() const { return swatch ? swatch->GetMaterial() : 0; }
    void ShowPreview(const PaintPreview& preview) const;

    RefPointer<MaterialItemControl> swatch;
};
}
