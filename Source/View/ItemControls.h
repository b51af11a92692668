#pragma once
#include "View/BricksControl.h"

// The cells of the palette and of its pop-ups: thumbnails with an open hand for a cursor, a tooltip and a
// BrickCountAugmentation. What can be bought stands on a tile.
namespace PLOQ {
struct ItemPlace {
    Control& parent;
    SceneResources& resources;
    // It will observe the cell. May be null.
    ControlObserver* observer = nullptr;
};

// The name of the design, or all that can be said of the brick.
enum class ItemTooltip { Name, Detailed };

// Both answer a cell of 64 x 64, or null when its picture or the design is missing.
RefPointer<BricksControl> CreateBrickItemControl(const BrickPalette::Brick& entry, const ItemPlace& place,
                                                 ItemTooltip tooltip);
// For a copy of the brick, seen from that pitch and yaw.
RefPointer<BricksControl> CreateModelItemControl(const PrimitiveElementBrick& brick, const Vector2& viewAngles,
                                                 const ItemPlace& place);
// In the place of the one that such a cell has. `paint` is as for DescribePaletteBrick.
void SetItemTooltip(BricksControl& cell, const BrickDatabase& database, ItemTooltip tooltip, unsigned paint = 0);
}
