/*
 * Feeds a thumbnail with the parts that a group collects. They are gathered anew on each request
 * for needs or for drawing, so no list is kept here that could grow stale.
 */
#include "View/BrickGroupControl.h"
#include "Model/Part.h"

namespace PLOQ {
void BrickGroupControl::SetGroup(BrickGroup* shown, const Vector2& angles) {
    group = shown;
    SetViewAngles(angles);
    ResetGeometry();
    MakeInteractive();
}

BasicArray<RefPointer<Part>> BrickGroupControl::CollectParts() const {
    BasicArray<RefPointer<Part>> parts;
    if (group)
        group->CollectParts(parts);
    return parts;
}

void BrickGroupControl::ListNeeds(LazyLoadData& needs) const {
    for (const RefPointer<Part>& part : CollectParts())
        needs.AddPart(part->GetDesignID(), part->GetMaterials(), part->GetDecorations());
}

bool BrickGroupControl::AddParts(BrickDraw& draw, MaterialSet set) {
    // The rest of a group says more than a sign.
    const BasicArray<RefPointer<Part>> parts = CollectParts();
    for (const RefPointer<Part>& part : parts)
        draw.AddScenePart(*part, set);
    // Parts that can't be drawn are skipped; false comes back when the group has parts and `draw`
    // is still empty.
    return parts.IsEmpty() || !draw.IsEmpty();
}
}
