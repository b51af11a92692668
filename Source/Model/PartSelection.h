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
    // Of separately selectable designs, take only the part itself and what can't be without it.
    bool honourSeparateDesigns = false;
};
// Each part comes once. With nothing to expand, the list is copied as it is.
void ExpandPartSelection(const BasicArray<RefPointer<Part>>& parts, BasicArray<RefPointer<Part>>& expanded,
                         const PartSelection& selection);
// Whether the parts of this design are handled one by one although they are one brick.
bool IsSeparatelySelectableDesign(unsigned designID);

// Appends those that are not in the list yet.
void CollectBricksOfParts(const BasicArray<RefPointer<Part>>& parts, BasicArray<RefPointer<Brick>>& bricks);
// Appends.
void CollectElementsOfParts(const BasicArray<RefPointer<Part>>& parts,
                            BasicArray<RefPointer<PrimitiveElement>>& elements);
}
