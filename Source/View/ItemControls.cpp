/*
 * Builds cells of 64 x 64 that show a brick. Both creators make a BricksControl, give it its brick
 * and pass it to Furnish, which puts it under the parent and adds the cursor, tile, observer,
 * tooltip and brick count. The brick has to be in the cell first, because Furnish and
 * SetItemTooltip read the palette entry of the cell's front brick.
 */
#include "View/ItemControls.h"
#include "Catalogue/BrickDescription.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/Tooltips.h"
#include "View/BrickCountAugmentation.h"
#include "View/SceneResources.h"

namespace PLOQ {
// The cell must already hold a brick. `paint` matters only to the detailed text.
void SetItemTooltip(BricksControl& cell, const BrickDatabase& database, ItemTooltip tooltip, unsigned paint) {
    const BrickPalette::Brick& entry = cell.GetBricks().Front()->GetPaletteBrick();
    CreateTextTooltip(cell, tooltip == ItemTooltip::Detailed ? DescribePaletteBrick(database, entry, paint)
                                                             : database.GetDesignName(entry.designID));
}

// For a cell that shows its brick.
static bool Furnish(BricksControl& cell, const ItemPlace& place, ItemTooltip tooltip) {
    // Loaded before Create, so that a missing picture ends the matter before the cell is put under
    // the parent.
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, place.resources.GetRender());
    if (!atlas || !cell.Create({.parent = &place.parent, .rectangle = Rect(0, 0, 64, 64)}))
        return false;
    cell.SetCursor(CursorId::OpenHand);
    if (cell.GetBricks().Front()->GetPaletteBrick().buyable)
        cell.SetImage(atlas.Get(), Rect({99, 317}, 64, 64));
    if (place.observer)
        place.observer->AddSubject(&cell);
    SetItemTooltip(cell, place.resources.GetDatabase(), tooltip);
    BrickCountAugmentation::AddTo(cell);
    return true;
}

RefPointer<BricksControl> CreateBrickItemControl(const BrickPalette::Brick& entry, const ItemPlace& place,
                                                 ItemTooltip tooltip) {
    const RefPointer<BricksControl> cell(new BricksControl(place.parent.GetManager(), place.resources));
    // When SetBrick fails, Furnish is not run, as it would read the front brick.
    return cell->SetBrick(entry) && Furnish(*cell, place, tooltip) ? cell : nullptr;
}

RefPointer<BricksControl> CreateModelItemControl(const PrimitiveElementBrick& brick, const Vector2& viewAngles,
                                                 const ItemPlace& place) {
    const RefPointer<BricksControl> cell(new BricksControl(place.parent.GetManager(), place.resources));
    cell->SetRenderableBrick(brick, viewAngles);
    return Furnish(*cell, place, ItemTooltip::Name) ? cell : nullptr;
}
}
