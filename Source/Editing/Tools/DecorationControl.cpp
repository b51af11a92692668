/*
 * Fills the pop-up from the catalogue's mapping of design and surface to decorations, drawing each
 * on a copy of the brick, and turns a clicked cell back into its decoration. The cell's position
 * is the index into offers, so cells and offers must keep the same order and length.
 */
#include "Editing/Tools/DecorationControl.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "View/QMZBrick.h"

namespace PLOQ {
DecorationControl::DecorationControl(ControlManager& controlManager, BrickConnectSceneManager& resources)
    : BrickChoiceControl(controlManager, resources, {.corner = Vector2(6, 3), .total = Vector2(16, 14)}) {}

bool DecorationControl::CanDecorate(const Part& part, unsigned surface) const {
    return sceneManager.GetDatabase().GetDecorationMapping().contains({part.GetDesignID(), surface});
}

// A thumbnail's eye lies in the direction (sin yaw cos pitch, -sin pitch, cos yaw cos pitch) from what it shows.
static Vector2 GetViewAngles(const BrickConnectSceneControl* control) {
    if (!control)
        return ModelControl::GetDefaultViewAngles();
    const Vector3 toEye = control->GetCamera().GetCameraPosition() - control->GetCamera().GetCameraTarget();
    // With the eye at (3, -4, 0) from the target, hypot gives 3, so the pitch is Atan2(4, 3),
    // about 53 degrees, and the yaw Atan2(3, 0), 90 degrees.
    return {Atan2(-toEye.y, std::hypot(toEye.x, toEye.z)), Atan2(toEye.x, toEye.z)};
}

bool DecorationControl::ShowDecorations(const Part& part, unsigned surface) {
    Close();
    if (!CanDecorate(part, surface))
        return false;

    const RefPointer<PrimitiveElementBrick> copy(new PrimitiveElementBrick(QMZBrick::From(*part.GetBrick())));
    // The search relies on the part belonging to its brick, so that a match exists. With designs
    // 7, 9, 9 and a picked 9, it stops at 1, even when the last part was picked.
    unsigned first = 0;
    while (part.GetBrick()->GetPart(first).GetDesignID() != part.GetDesignID())
        ++first;
    const Vector2 angles = GetViewAngles(sceneManager.GetSceneControl());
    offers.Clear();
    const auto offer = [&](unsigned decoration) {
        copy->SetDecoration(first, surface, decoration);
        // A cell that can't be made gets no entry in offers either, which keeps the indices
        // aligned.
        if (const RefPointer<BricksControl> cell = CreateModelItemControl(*copy, angles, GetItemPlace())) {
            AddCell(cell.Get());
            offers.PushBack(decoration);
        }
    };
    const auto [begin, end] =
        sceneManager.GetDatabase().GetDecorationMapping().equal_range({part.GetDesignID(), surface});
    for (auto mapping = begin; mapping != end; ++mapping)
        offer(mapping->second);
    offer(0);
    return ShowCells();
}

void DecorationControl::OnCellClicked(Control& cell) {
    OnDecorationChosen(offers[static_cast<unsigned>(GetCells().Find(&cell) - GetCells().begin())]);
}
}
