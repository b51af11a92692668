#pragma once
#include "Editing/Tools/MaterialItemControl.h"
#include "Editing/Tools/SurfacePickTool.h"

namespace PLOQ {
// "Pick a colour": a click gives the material of a surface to a swatch.
class SurfaceColorPickerTool : public SurfacePickTool {
public:
    SurfaceColorPickerTool();

    // It is held. Without one a click does nothing.
    void SetTarget(MaterialItemControl* swatch) { target = swatch; }

    void OnAttached(BrickConnectSceneControl* control) override;

private:
    void OnSurfaceClicked(const Surface& surface, const Vector2& point) override;

    RefPointer<MaterialItemControl> target;
};
}
