#pragma once
#include "Editing/Tools/MaterialGridControl.h"
#include "Editing/Tools/MaterialItemControl.h"

namespace PLOQ {
class BrickConnectSceneControl;

// The swatch of the colour to paint with. A click opens its grid of colours; the one chosen there becomes its own, and
// paints what is selected.
class ToolboxMaterialItemControl : public MaterialItemControl, public MaterialGridControlObserver {
public:
    // The scene control outlives it.
    ToolboxMaterialItemControl(ControlManager& controlManager, const BrickDatabase& catalogue,
                               BrickConnectSceneControl& painted);
    ~ToolboxMaterialItemControl() override;

    // The grid pops up as a child of `gridParent`. False when a picture is missing.
    [[nodiscard]] bool Create(Control& gridParent, Control* newParent, Control* after = nullptr);
    // From its own corner to that of the grid; none at first.
    void SetGridOffset(const Vector2& offset) { gridOffset = offset; }
    MaterialGridControl& GetGrid() const { return *grid; }

    // It takes on the first of these colours that is still made.
    void SetMaterialGrid(const MaterialGrid& colors);
    void SetMaterial(unsigned newMaterial) override;

    void MouseClicked(const Vector2& point, int button) override;
    void Hidden() override;
    void OnFinalRelease() override;

private:
    void OnMaterialSelected(unsigned chosen) override;

    BrickConnectSceneControl& sceneControl;
    const RefPointer<MaterialGridControl> grid;
    Vector2 gridOffset;
};
}
