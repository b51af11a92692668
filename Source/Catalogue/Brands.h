#pragma once
#include "Foundation/String.h"

namespace PLOQ {
class StorageScene2;

// The editions of the program.
enum class QMZBrands { None = -1, Crafton, Robokin, PLOQVennmoor, Vantrel, QMZExtended, Zorvane };

// Groups of editions that share a palette.
enum class BrickPaletteBuckets { Crafton, PLOQVennmoor, QMZExtended, Others };

// Reads a name at `pos`, in any letter case; the text, a comma or white space must end behind it. "Zorvane" is an old
// name of QMZExtended. False for anything else.
bool BrandFromName(QMZBrands& brand, const String& text, unsigned pos = 0);
// False, with nothing written, for a value that no text stands for.
bool BrandToName(QMZBrands brand, String& name);
// From the model's own records. False when it names none.
bool GetSceneBrand(const StorageScene2& model, QMZBrands& brand);

BrickPaletteBuckets BrandToPaletteKind(QMZBrands brand);
// In these every design may have any colour, so that palettes list it once.
bool IsUnrestrictedBrand(QMZBrands brand);
bool IsUnrestrictedBucket(BrickPaletteBuckets bucket);
}
