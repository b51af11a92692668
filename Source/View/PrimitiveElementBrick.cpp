/*
 * Copies bricks out of a scene into objects that stand alone, and makes real bricks from them
 * again. A copy takes colours, places and stored behaviours from a live brick, or colours and
 * places from an entry of the palette; CreateBrick goes the other way. The copied parts and those
 * of the entry run in parallel: the same index finds the colours in one and the design in the
 * other, so both need the same order and count.
 */
#include "View/PrimitiveElementBrick.h"
#include "Catalogue/BrickDatabase.h"
#include "Model/PartSelection.h"
#include "Model/PrimitiveElement.h"
#include "View/PartSurfaces.h"
#include "View/QMZBrick.h"

namespace PLOQ {
// Whether the entry has the brick's parts, in its order.
static bool Describes(const BrickPalette::Brick* entry, const Brick& brick) {
    return entry && std::ranges::equal(entry->parts, brick.GetParts(), [](const auto& listed, const auto& part) {
               return listed->designID == part->GetDesignID();
           });
}

static RefPointer<const BrickPalette::Brick> FindOrMakeEntry(const QMZBrick& brick) {
    const BrickPalette::Brick* known = brick.GetPaletteBrick();
    // A known entry with other parts can't be used, as its design IDs would then be read for the
    // wrong copies. Materials may differ, since the copy has its own.
    if (Describes(known, brick))
        return known;
    const RefPointer<BrickPalette::Brick> entry(new BrickPalette::Brick);
    entry->designID = brick.GetDesignID();
    entry->itemNos = brick.GetItemNumbers();
    for (const RefPointer<Part>& part : brick.GetParts()) {
        BrickPalette::Part* listed = new BrickPalette::Part;
        entry->parts.PushBack(listed);
        listed->designID = part->GetDesignID();
        listed->materials = part->GetMaterials();
        listed->decorations = part->GetDecorations();
        listed->boneTransforms = GetBoneTransforms(*part);
    }
    return entry;
}

PrimitiveElementBrick::PrimitiveElementBrick(const QMZBrick& brick) : paletteBrick(FindOrMakeEntry(brick)) {
    ToStorage(brick, behaviors);
    for (const RefPointer<Part>& part : brick.GetParts()) {
        PartCopy copy{GetBoneTransforms(*part), part->GetMaterials(), part->GetDecorations(), {}, {}};
        ToStorage(*part, copy.behaviors);
        for (const RefPointer<PrimitiveElement>& element : part->GetElements()) {
            // Added even if the element has no behaviours, so that the index stays the bone
            // number.
            copy.elementBehaviors.PushBack({});
            ToStorage(*element, copy.elementBehaviors.Back());
        }
        parts.PushBack(std::move(copy));
    }
}

PrimitiveElementBrick::PrimitiveElementBrick(const BrickPalette::Brick& entry, const Matrix3D& transform)
    : paletteBrick(&entry) {
    for (const RefPointer<BrickPalette::Part>& part : entry.parts) {
        // No behaviours are stored, not even empty lists by element. The getters answer for those
        // with the shared empty list, which CreateBrick relies on.
        parts.PushBack({{}, part->materials, part->decorations, {}, {}});
        for (const Matrix3D& bone : part->boneTransforms)
            parts.Back().transforms.PushBack(transform * bone);
    }
}

bool PrimitiveElementBrick::HasFlexiblePart() const {
    return std::ranges::any_of(paletteBrick->parts, [](const auto& part) { return part->IsFlexible(); });
}

// The getters return references, so the empty list must outlive the call.
static const PrimitiveElementBrick::Behaviors& GetNoBehaviors() {
    static const PrimitiveElementBrick::Behaviors none;
    return none;
}

const PrimitiveElementBrick::Behaviors& PrimitiveElementBrick::GetPartBehaviors(unsigned part) const {
    return part < parts.Size() ? parts[part].behaviors : GetNoBehaviors();
}

const PrimitiveElementBrick::Behaviors& PrimitiveElementBrick::GetElementBehaviors(unsigned part,
                                                                                   unsigned element) const {
    const bool isThere = part < parts.Size() && element < parts[part].elementBehaviors.Size();
    return isThere ? parts[part].elementBehaviors[element] : GetNoBehaviors();
}

RefPointer<Brick> PrimitiveElementBrick::CreateBrick(BrickConnect& brickConnect, const BrickDatabase& database) const {
    const RefPointer<Brick> brick = brickConnect.CreateBrick(GetDesignID());
    // This also replaces the item numbers with those of the entry.
    QMZBrick::From(*brick).SetPaletteBrick(paletteBrick.Get());
    FromStorage(behaviors, *brick);
    for (unsigned i = 0; i < parts.Size(); ++i) {
        const Primitive* primitive = database.GetPrimitive(GetPartDesignID(i));
        // The transforms are stored by bone number, so a design with another number of bones can't
        // be placed. A single unfit part gives up the whole brick rather than making one with a
        // gap.
        if (!primitive || primitive->bones.IsEmpty() || primitive->bones.Size() != parts[i].transforms.Size())
            return nullptr;
        const RefPointer<Part> part = brickConnect.CreatePart(primitive);
        part->SetBrick(brick.Get());
        for (unsigned bone = 0; bone < primitive->bones.Size(); ++bone) {
            const RefPointer<PrimitiveElement> element =
                brickConnect.CreatePrimitiveElement(primitive, bone, parts[i].transforms[bone]);
            element->SetPart(part.Get());
            FromStorage(GetElementBehaviors(i, bone), *element);
        }
        part->SetMaterials(parts[i].materials);
        part->SetDecorations(parts[i].decorations);
        FromStorage(parts[i].behaviors, *part);
    }
    // A copy without parts gives null as well, so callers never get an empty brick.
    return parts.IsEmpty() ? nullptr : brick;
}

void PrimitiveElementBrick::SetDecoration(unsigned part, unsigned face, unsigned decoration) {
    BasicArray<unsigned>& decorations = parts[part].decorations;
    // Grows the list where needed but never cuts it: with 2 entries, face 4 makes it 5 long, while
    // with 6 entries, face 2 leaves it at 6.
    decorations.Resize(std::max(decorations.Size(), face + 1));
    decorations[face] = decoration;
}

void PrimitiveElementBrick::ClearDecoration(unsigned part, unsigned face) {
    // A face beyond the list has no decoration stored, so there is nothing to clear.
    if (face < parts[part].decorations.Size())
        parts[part].decorations[face] = 0;
}

void PrimitiveElementBrick::SetAllMaterials(unsigned material) {
    // Overwrites each stored entry, also a 0 that followed the body. The number of entries stays.
    for (PartCopy& part : parts)
        std::ranges::fill(part.materials, material);
}

bool PrimitiveElementBrick::BrickLess(const PrimitiveElementBrick* a, const PrimitiveElementBrick* b) {
    if (!a || !b)
        return false;
    if (a->paletteBrick->sortKey != b->paletteBrick->sortKey)
        return a->paletteBrick->sortKey < b->paletteBrick->sortKey;
    // The first part that differs decides, and in it the first face: {1, 5} comes before {1, 7},
    // and {1} before both. Places and decorations don't count.
    return std::ranges::lexicographical_compare(a->parts, b->parts, [](const PartCopy& x, const PartCopy& y) {
        return std::ranges::lexicographical_compare(x.materials, y.materials);
    });
}

bool operator==(const PrimitiveElementBrick& a, const PrimitiveElementBrick& b) {
    constexpr auto materials = &PrimitiveElementBrick::PartCopy::materials;
    // Entries are compared by address. Two copies that each had an entry made for them are
    // therefore unequal, even with the same parts and colours.
    return a.paletteBrick == b.paletteBrick && std::ranges::equal(a.parts, b.parts, {}, materials, materials);
}

void CreatePrimitiveElementBricks(const BasicArray<RefPointer<Part>>& parts,
                                  BasicArray<RefPointer<PrimitiveElementBrick>>& bricks) {
    BasicArray<RefPointer<Brick>> owners;
    CollectBricksOfParts(parts, owners);
    // Each owner is copied whole, also when the list has just some of its parts. It must be a
    // QMZBrick, as From casts without a check.
    for (const RefPointer<Brick>& owner : owners)
        bricks.PushBack(new PrimitiveElementBrick(QMZBrick::From(*owner)));
}
}
