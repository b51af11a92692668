#pragma once
#include "Catalogue/BrickPaletteBagLoaderPAXML.h"

namespace PLOQ {
// Fills the palette from the bag folders inside `palettes`, or from the one folder `singleBag` instead, and with the
// saved models of `libraryGroups`. All folders may be null. An edition in which every design is free gets a bag of all
// designs when none is there. Answers which palettes there were.
BasicSet<CollectionEntry> LoadPalettes(BrickPalette& palette, const BrickDatabase& database, Directory* palettes,
                                       Directory* singleBag, Directory* libraryGroups);
}
