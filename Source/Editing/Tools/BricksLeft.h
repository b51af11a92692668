#pragma once
#include "Catalogue/BrickPalette.h"

// The numbers on thumbnails of bricks: how many the chosen boxes hold, less those that the model uses.
namespace PLOQ {
class BrickCounts;
class BrickFilter;
class Control;

inline constexpr const char* ShowBrickCountsKey = "ShowBrickCounts";

// With that preference, a filter that counts, and an edition without free colours.
bool AreBricksLeftShown(const BrickFilter& boxes);
void ShowBricksLeft(Control& cell, const BrickPalette::Brick& entry, const BrickFilter& boxes, const BrickCounts& used);
}
