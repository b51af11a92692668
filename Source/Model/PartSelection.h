#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class Brick;
class Part;
class PrimitiveElement;

// How far a selection of parts reaches beyond them.
struct PartSelection {
    bool wholeBricks = false;
    bool wholeGroups = false; // up to the topmost one
    // Of designs that may lie in pieces (SpecialDesigns.h), take only the piece.
    bool honourSeparateDesigns = false;
};
// Each part comes once. With nothing to expand, the list is copied as it is.
void ExpandPartSelection(const BasicArray<RefPointer<Part>>& parts, BasicArray<RefPointer<Part>>& expanded,
                         const PartSelection& selection);

// Appends those that are not in the list yet.
void CollectBricksOfParts(const BasicArray<RefPointer<Part>>& parts, BasicArray<RefPointer<Brick>>& bricks);
// Appends.
void CollectElementsOfParts(const BasicArray<RefPointer<Part>>& parts,
                            BasicArray<RefPointer<PrimitiveElement>>& elements);
}
