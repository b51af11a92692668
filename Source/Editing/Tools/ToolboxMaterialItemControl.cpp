/*
 * Ties a colour swatch to the pop-up grid it opens, and hands a colour chosen there on to the
 * scene's selection. A click shows the grid; the choice comes back through OnMaterialSelected,
 * which sets the swatch first and then the selection. SetMaterial gives grid and swatch the same
 * colour, wherever the change came from.
 */
#include "Editing/Tools/ToolboxMaterialItemControl.h"
#include "Catalogue/MaterialGrid.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneEdits.h"

namespace PLOQ {
ToolboxMaterialItemControl::ToolboxMaterialItemControl(ControlManager& controlManager, const BrickDatabase& catalogue,
                                                       BrickConnectSceneControl& painted)
    : MaterialItemControl(controlManager, catalogue), sceneControl(painted),
      grid(new MaterialGridControl(controlManager, catalogue)) {}

ToolboxMaterialItemControl::~ToolboxMaterialItemControl() = default;

// Both bases have an OnFinalRelease, so this one override must run both, the observer's first.
void ToolboxMaterialItemControl::OnFinalRelease() {
    MaterialGridControlObserver::OnFinalRelease();
    MaterialItemControl::OnFinalRelease();
}

bool ToolboxMaterialItemControl::Create(Control& gridParent, Control* newParent, Control* after) {
    MaterialGridControlObserver::SetSubject(grid.Get());
    // The grid is created only once the swatch itself has been.
    return MaterialItemControl::Create(newParent, after) && grid->Create(&gridParent);
}

void ToolboxMaterialItemControl::SetMaterialGrid(const MaterialGrid& colors) {
    grid->SetMaterialGrid(colors);
    unsigned first = 0;
    for (const MaterialGrid::Group group : {MaterialGrid::Solid, MaterialGrid::Transparent, MaterialGrid::OtherFinish})
        if (const auto& rows = colors.GetRows(group); !rows.IsEmpty()) {
            first = rows.Front().IsEmpty() ? 0 : rows.Front().Front();
            break;
        }
    // 0 means that no first colour was found; the present one is then set again, so that the grid
    // selects it among its new colours.
    SetMaterial(first ? first : GetMaterial());
}

void ToolboxMaterialItemControl::SetMaterial(unsigned newMaterial) {
    grid->SelectMaterial(newMaterial);
    MaterialItemControl::SetMaterial(newMaterial);
}

void ToolboxMaterialItemControl::MouseClicked(const Vector2& point, int button) {
    grid->ShowAt(ConvertPoint(grid->GetParent(), gridOffset));
    MaterialItemControl::MouseClicked(point, button);
}

void ToolboxMaterialItemControl::Hidden() {
    // It would stay open in a mode in which nothing may be painted.
    grid->SetVisible(false);
    MaterialItemControl::Hidden();
}

void ToolboxMaterialItemControl::OnMaterialSelected(unsigned chosen) {
    SetMaterial(chosen);
    sceneControl.GetEdits().SetSelectionMaterial(chosen);
}
}
