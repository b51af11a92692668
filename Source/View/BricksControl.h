#pragma once
#include "View/ModelControl.h"
#include "View/PrimitiveElementBrick.h"

namespace PLOQ {
// A thumbnail of loose bricks. A single one that is flexible has a badge that says so.
//
//     RefPointer<BricksControl> cell(new BricksControl(manager, resources));
//     cell->Create({.parent = palette, .rectangle = {0, 0, 64, 64}});
//     cell->SetBrick(entry);
class BricksControl : public ModelControl {
public:
    using Bricks = BasicArray<RefPointer<PrimitiveElementBrick>>;
    using ModelControl::ModelControl;

    // Each takes the place of what was shown, and makes it interactive. The first two look from where the design is
    // best seen; for an unknown design they answer false and change nothing.
    bool SetBrick(const BrickPalette::Brick& entry);
    bool SetRenderableBrickDefaultView(const PrimitiveElementBrick& brick);
    // It shows a copy.
    void SetRenderableBrick(const PrimitiveElementBrick& brick, const Vector2& angles);
    void SetBricks(const Bricks& shown, const Vector2& angles);
    // Paints all that it shows.
    void SetMaterial(unsigned material);

    const Bricks& GetBricks() const { return bricks; }

protected:
    void ListNeeds(LazyLoadData& needs) const override;
    bool AddParts(BrickDraw& draw, MaterialSet set) override;

private:
    void RefreshBadge();

    Bricks bricks;
    RefPointer<RenderControl> badge;
};
}
