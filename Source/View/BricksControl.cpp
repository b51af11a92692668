/*
 * Shows loose bricks and marks a single flexible one with a badge. The setters narrow down to
 * SetBricks: a palette entry becomes a brick, a brick is copied into a list of one, and that list
 * replaces the old one. ListNeeds and AddParts then walk the same bricks part by part, the one to
 * tell what must be loaded, the other to draw it.
 */
#include "View/BricksControl.h"
#include "UI/Skin/SkinResources.h"
#include "View/SceneResources.h"

namespace PLOQ {
bool BricksControl::SetBrick(const BrickPalette::Brick& entry) {
    const BrickDatabase::Brick* design = resources.GetDatabase().GetBrick(entry.designID);
    return design && SetRenderableBrickDefaultView(PrimitiveElementBrick(entry, design->defaultOrientation));
}

bool BricksControl::SetRenderableBrickDefaultView(const PrimitiveElementBrick& brick) {
    const BrickDatabase::Brick* design = resources.GetDatabase().GetBrick(brick.GetDesignID());
    if (design)
        SetRenderableBrick(brick, {design->cameraLatitude, design->cameraLongitude});
    return design != nullptr;
}

void BricksControl::SetRenderableBrick(const PrimitiveElementBrick& brick, const Vector2& angles) {
    SetBricks({new PrimitiveElementBrick(brick)}, angles);
}

void BricksControl::SetBricks(const Bricks& shown, const Vector2& angles) {
    // The list is copied but its bricks are shared with the caller, so a later SetMaterial paints
    // the caller's bricks too. SetRenderableBrick avoids this by handing over a copy of its own.
    bricks = shown;
    SetViewAngles(angles);
    RefreshBadge();
    ResetGeometry();
    MakeInteractive();
}

void BricksControl::SetMaterial(unsigned material) {
    for (const RefPointer<PrimitiveElementBrick>& brick : bricks)
        brick->SetAllMaterials(material);
    ResetGeometry();
}

void BricksControl::RefreshBadge() {
    if (bricks.Size() != 1 || !bricks.Front()->HasFlexiblePart()) {
        badge = nullptr;
        return;
    }
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, resources.GetRender());
    // A badge that is there already stays, so going from one flexible brick to another makes no
    // second one.
    if (badge || !atlas)
        return;
    badge = new RenderControl(GetManager());
    badge->Create({.parent = this});
    badge->SetAnchor(AnchorPoint::TopRight, AnchorPoint::TopRight, {0, -20});
    badge->SetImage(atlas.Get(), Rect({183, 294}, 14, 14));
}

void BricksControl::ListNeeds(LazyLoadData& needs) const {
    for (const RefPointer<PrimitiveElementBrick>& brick : bricks)
        for (unsigned part = 0; part < brick->GetPartCount(); ++part)
            needs.AddPart(brick->GetPartDesignID(part), brick->GetPartMaterials(part), brick->GetPartDecorations(part));
}

bool BricksControl::AddParts(BrickDraw& draw, MaterialSet set) {
    // The first part that fails ends it with false; parts added before it stay in `draw`.
    for (const RefPointer<PrimitiveElementBrick>& brick : bricks)
        for (unsigned part = 0; part < brick->GetPartCount(); ++part)
            if (!draw.AddBrickPart(*brick, part, set))
                return false;
    return true;
}
}
