#include "Model/PartSelection.h"
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/PrimitiveElement.h"
#include "Model/SpecialDesigns.h"
#include "Model/UniqueList.h"

namespace PLOQ {
static void AddWithGroup(Part& part, UniqueList<Part>& found, UniqueList<BrickGroup>& seenGroups) {
    found.Add(&part);
    BrickGroup* top = part.GetGroup();
    while (top && top->GetParent())
        top = top->GetParent();
    if (!top || !seenGroups.Add(top))
        return;
    BasicArray<RefPointer<Part>> grouped;
    top->CollectParts(grouped);
    // Parts that were taken out of the scene keep their groups. Nobody means those.
    for (const RefPointer<Part>& other : grouped)
        if (other->GetScene() == part.GetScene())
            found.Add(other.Get());
}

// Those parts of the brick that hang together with this one.
static UniqueList<Part> FindPiece(Part& part) {
    UniqueList<Part> piece;
    BasicArray<Part*> waiting{&part};
    while (!waiting.IsEmpty()) {
        Part& next = *waiting.Back();
        waiting.PopBack();
        if (!piece.Add(&next))
            continue;
        for (const RefPointer<PrimitiveElement>& element : next.GetElements())
            for (const auto& [neighbour, connection] : element->GetConnections())
                if (neighbour->GetPart()->GetBrick() == part.GetBrick())
                    waiting.PushBack(neighbour->GetPart());
    }
    return piece;
}

static void AddWithBrick(Part& part, UniqueList<Part>& found, bool honourSeparateDesigns) {
    const Brick& brick = *part.GetBrick();
    const bool mayLieInPieces = honourSeparateDesigns && IsSeparatelySelectableDesign(brick.GetDesignID());
    const UniqueList<Part> piece = mayLieInPieces ? FindPiece(part) : UniqueList<Part>();
    for (const RefPointer<Part>& other : brick.GetParts())
        if (!mayLieInPieces || piece.Contains(other.Get()))
            found.Add(other.Get());
}

void ExpandPartSelection(const BasicArray<RefPointer<Part>>& parts, BasicArray<RefPointer<Part>>& expanded,
                         const PartSelection& selection) {
    if (!selection.wholeBricks && !selection.wholeGroups) {
        expanded = parts;
        return;
    }
    BasicArray<RefPointer<Part>> grouped = parts;
    if (selection.wholeGroups) {
        UniqueList<Part> found;
        UniqueList<BrickGroup> seenGroups;
        for (const RefPointer<Part>& part : parts)
            AddWithGroup(*part, found, seenGroups);
        grouped = found.Take();
    }
    UniqueList<Part> found;
    for (const RefPointer<Part>& part : grouped)
        if (selection.wholeBricks && part->GetBrick())
            AddWithBrick(*part, found, selection.honourSeparateDesigns);
        else
            found.Add(part.Get());
    expanded = found.Take();
}

void CollectBricksOfParts(const BasicArray<RefPointer<Part>>& parts, BasicArray<RefPointer<Brick>>& bricks) {
    UniqueList<Brick> found;
    for (const RefPointer<Brick>& brick : bricks)
        found.Add(brick.Get());
    for (const RefPointer<Part>& part : parts)
        if (part->GetBrick())
            found.Add(part->GetBrick());
    bricks = found.Take();
}

void CollectElementsOfParts(const BasicArray<RefPointer<Part>>& parts,
                            BasicArray<RefPointer<PrimitiveElement>>& elements) {
    for (const RefPointer<Part>& part : parts)
        elements.Append(part->GetElements());
}
}
