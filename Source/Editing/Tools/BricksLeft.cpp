/*
 * Decides whether thumbnails show how many bricks are left, and puts that number on a cell.
 */
#include "Editing/Tools/BricksLeft.h"
#include "Catalogue/BrickFilter.h"
#include "Editing/BrickCounts.h"
#include "Program/QMZApplication.h"
#include "Settings/Preferences.h"
#include "View/BrickCountAugmentation.h"

namespace PLOQ {
bool AreBricksLeftShown(const BrickFilter& boxes) {
    return boxes.IsCounted() && !QMZApplication::Get().IsRestrictedBrand() &&
           Preferences::Instance()->GetBoolOr(ShowBrickCountsKey, false);
}

void ShowBricksLeft(Control& cell, const BrickPalette::Brick& entry, const BrickFilter& boxes,
                    const BrickCounts& used) {
    // The number may fall below zero: with 3 in the boxes and 5 used, it is -2.
    BrickCountAugmentation::AddTo(cell).ShowCount(static_cast<int>(boxes.GetCount(entry) - used.GetBrickCount(entry)));
}
}
