#pragma once
#include "Catalogue/BrickDatabase.h"

namespace PLOQ {
// How the parts of an assembly in a file find their places in the catalogue's order.
using ModelParts = BasicArray<RefPointer<StorageScene2::Part>>;

// Puts the parts into the order of the catalogue's entry, by design. False, and everything as it was, when they are not
// the same parts.
bool MatchParts(ModelParts& parts, const BrickDatabase::Brick& entry);

// Exchanges identical parts until each lies where its mapping wants it. False when some place stays empty, or when a
// part has no bone and so lies nowhere.
bool AlignParts(ModelParts& parts, const BasicArray<BrickDatabase::AssemblyPartMapping>& mappings);
}
