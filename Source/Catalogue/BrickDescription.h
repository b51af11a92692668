#pragma once
#include "Catalogue/BrickPalette.h"

namespace PLOQ {
// All that can be said of a palette brick, line by line: name, design, item numbers, group, colours and decorations.
// The user searches in it.
String DescribePaletteBrick(const BrickDatabase& database, const BrickPalette::Brick& brick);
}
