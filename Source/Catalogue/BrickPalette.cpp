/*
 * Files bags of bricks into buckets and finds the palette entry that a brick belongs to. Both rest
 * on the sort key, which holds colours only for restricted editions: a bucket keeps one brick for
 * each key. Bags are copied into their bucket, while the bricks are shared between them. Bricks of
 * a scene are first turned into a flat row of numbers, whose answer is remembered until the
 * current bucket gains a brick or the edition changes. Saved models stand in a list of their own
 * and are told apart by address.
 */
#include "Catalogue/BrickPalette.h"
#include "Catalogue/BrickSortKey.h"
#include "Catalogue/Primitive.h"
#include "Foundation/TraceHook.h"

namespace PLOQ {
bool BrickPalette::Brick::SetDesignById(unsigned design, const BrickDatabase& database) {
    const BrickDatabase::Brick* entry = database.GetBrick(design);
    if (entry)
        SetDesign(*entry, database);
    return entry != nullptr;
}

void BrickPalette::Brick::SetDesign(const BrickDatabase::Brick& entry, const BrickDatabase& database) {
    designID = entry.designID;
    // Without the attribute mainGroupId keeps its value, which is 0 in a new brick.
    if (const auto group = entry.attributes.find("maingroupid"); group != entry.attributes.end()) {
        unsigned pos = 0;
        mainGroupId = 0;
        group->second.ParseInt(pos, mainGroupId);
    }
    // The order matters: the merged group comes from the raw id, and the sort index from the
    // merged group.
    mainGroup = GetCanonicalMainGroup(mainGroupId);
    mainGroupSortIndex = GetMainGroupSortIndex(mainGroup);
    sizeMeasure = GetSizeMeasure(entry, database);
}

// Call it once design, parts and colours are final. A brick that stands in a set or map must keep
// its key, because BrickLess orders by the stored text and the brick could no longer be found
// under a changed one.
void BrickPalette::Brick::BuildSortKey(const BrickDatabase& database, bool includeColours) {
    String key;
    AppendSortKey(key, *this, PaletteBrickColours(*this), database, includeColours);
    sortKey = key;
}

void BrickPalette::Brick::AddParts(const BrickDatabase& database, unsigned material) {
    for (const BrickDatabase::Part& cataloguePart : database.GetBrick(designID)->parts) {
        const Primitive* primitive = database.GetPrimitive(cataloguePart.designID);
        const RefPointer<Part> part(new Part);
        part->designID = cataloguePart.designID;
        part->boneTransforms = cataloguePart.boneTransforms;
        // Entry 0 is the body's colour, so there is room for one face even without a primitive: 3
        // faces give 3 entries, a missing primitive gives 1.
        part->materials.Resize(std::max(primitive ? primitive->faceCount : 0, 1u));
        part->materials[0] = material;
        parts.PushBack(part);
    }
}

// The quantities stay behind because the copy has to count the bucket's own bricks, which
// AddBagToBucket enters afterwards.
RefPointer<BrickPalette::Bag> BrickPalette::Bag::CopyForBucket() const {
    RefPointer<Bag> copy(new Bag);
    copy->path = path;
    copy->name = name;
    copy->brand = brand;
    copy->version = version;
    copy->modules = modules;
    copy->countable = countable;
    copy->buyable = buyable;
    copy->brandFilter = brandFilter;
    return copy;
}

// The key must be there before AddBrick, which sorts by it. Bricks with equal keys share one entry
// and their quantities add up: 2 and then 3 give 5.
void BrickPalette::Bag::AddPaletteBrick(const RefPointer<Brick>& brick, unsigned quantity,
                                        const BrickDatabase& database) {
    brick->BuildSortKey(database, !IsUnrestrictedBrand(brand));
    AddBrick(brick, quantity);
}

unsigned BrickPalette::Bag::GetQuantity(const Brick& brick) const {
    const auto found = quantities.find(brick.sortKey);
    return found == quantities.end() ? 0 : found->second;
}

BrickPalette::BrickPalette(QMZBrands currentBrand)
    : brand(currentBrand), currentBucket(BrandToPaletteKind(currentBrand)) {}

void BrickPalette::OnBrandChanged(QMZBrands newBrand) {
    brand = newBrand;
    currentBucket = BrandToPaletteKind(newBrand);
    // The answers were found in the old bucket and must be gone before observers ask again.
    entryByLook.clear();
    Notify(&BrickPaletteObserver::OnPaletteChanged);
}

void BrickPalette::EndUpdate() {
    // Lowered first, so that changes which observers make in reply are told as usual.
    updating = false;
    Notify(&BrickPaletteObserver::OnPaletteChanged);
}

// A Crafton bag is filed a second time under Others, with a bag copy of its own. A brick that is
// new to both buckets is the same object in both.
void BrickPalette::AddBag(const Bag& bag) {
    AddBagToBucket(bag, BrandToPaletteKind(bag.brand));
    if (bag.brand == QMZBrands::Crafton)
        AddBagToBucket(bag, BrickPaletteBuckets::Others);
}

void BrickPalette::AddBagToBucket(const Bag& bag, BrickPaletteBuckets kind) {
    Bucket& bucket = GetBucket(kind);
    const RefPointer<Bag> copy = bag.CopyForBucket();
    // The copy refers to the brick that the bucket kept, which may be an older one with the same
    // key. Observers hear of these bricks before the bag itself is filed.
    for (const auto& [brick, quantity] : bag.quantities)
        copy->AddBrick(AddBrickToBucket(brick, kind), quantity);
    bucket.bags.PushBack(copy);
    // The latest bag that brings colours wins, also over a grid that GetMaterialGrid made from the
    // bricks.
    if (bag.brandFilter && !bag.materialGrid.IsEmpty())
        bucket.materialGrid = bag.materialGrid;
    if (IsToldOf(kind))
        Notify(&BrickPaletteObserver::OnBagAdded, *copy);
}

RefPointer<BrickPalette::Brick> BrickPalette::AddBrickToBucket(const RefPointer<Brick>& brick,
                                                               BrickPaletteBuckets kind) {
    // When the key is there already, nothing is inserted and `place` points to the older brick.
    const auto [place, isNew] = GetBucket(kind).bricks.insert(brick);
    // A reference of its own keeps the brick alive if observers change the palette during Notify.
    const RefPointer<Brick> kept = *place;
    // A look that was answered from QMZExtended might now match the new brick.
    if (isNew && kind == currentBucket)
        entryByLook.clear();
    // One buyable source makes the entry buyable and brings its item numbers. The stored key is
    // untouched, so the set stays in order.
    if (!isNew && brick->buyable && !kept->buyable) {
        kept->buyable = true;
        kept->itemNos = brick->itemNos;
    }
    if (IsToldOf(kind))
        Notify(&BrickPaletteObserver::OnBrickAdded, *kept);
    return kept;
}

// BrickLess also compares plain text, so no brick has to be made for the search.
BrickPalette::Brick* BrickPalette::FindKey(const String& key, BrickPaletteBuckets bucket) const {
    const Bricks& bricks = GetBricks(bucket);
    const auto found = bricks.find(key);
    return found == bricks.end() ? nullptr : found->Get();
}

const BrickPalette::Brick* BrickPalette::FindBrick(const Brick& brick, const BrickDatabase& database,
                                                   std::optional<BrickPaletteBuckets> bucket) const {
    const BrickPaletteBuckets searched = bucket.value_or(currentBucket);
    String key;
    // The key must be spelled as the searched bucket spells its own, with or without colours, or
    // nothing would match.
    AppendSortKey(key, brick, PaletteBrickColours(brick), database, !IsUnrestrictedBucket(searched));
    return FindKey(key, searched);
}

const BrickPalette::Brick* BrickPalette::FindBrick(const Brick& catalogueBrick, const ColouredBrick& colours,
                                                   const BrickDatabase& database,
                                                   std::optional<BrickPaletteBuckets> bucket) const {
    const BrickPaletteBuckets searched = bucket.value_or(currentBucket);
    String key;
    AppendSortKey(key, catalogueBrick, colours, database, !IsUnrestrictedBucket(searched));
    return FindKey(key, searched);
}

RefPointer<BrickPalette::Brick> BrickPalette::FindOrAddBrick(const AbstractBrick& brick,
                                                             const BrickDatabase& database) {
    // A brick of design 7 with one part of design 7 and two faces gives 7, 7, 2, then material and
    // decoration of face 0 and of face 1: seven numbers.
    Look look(1, brick.GetDesignID());
    for (unsigned index = 0; index < brick.GetPartCount(); ++index) {
        const AbstractPart& part = brick.GetPart(index);
        look += {part.GetDesignID(), part.GetMaterialCount()};
        for (unsigned face = 0; face < part.GetMaterialCount(); ++face)
            look += {part.GetMaterial(face), part.GetDecoration(face)};
    }
    return FindOrAddLook(look, database);
}

// Gives the same layout from the scene's colours. `colours` must answer for each part index of the
// catalogue brick. Missing decorations count as 0.
RefPointer<BrickPalette::Brick> BrickPalette::FindOrAddBrick(const Brick& catalogueBrick, const ColouredBrick& colours,
                                                             const BrickDatabase& database) {
    Look look(1, catalogueBrick.designID);
    for (unsigned part = 0; part < catalogueBrick.parts.Size(); ++part) {
        const BasicArray<unsigned>& materials = colours.GetPartMaterials(part);
        const BasicArray<unsigned>& decorations = colours.GetPartDecorations(part);
        look += {colours.GetPartDesignID(part), materials.Size()};
        for (unsigned face = 0; face < materials.Size(); ++face)
            look += {materials[face], face < decorations.Size() ? decorations[face] : 0};
    }
    return FindOrAddLook(look, database);
}

// Each part of the look colours the first part of its design that has no colour yet.
static void ApplyLook(BrickPalette::Brick& brick, const std::u32string& look) {
    // Each part takes two numbers and two more for each face. With two faces the step is 6, from
    // place 1 to place 7.
    for (std::size_t at = 1; at < look.size(); at += 2 + 2 * look[at + 1]) {
        // Material 0 marks a part as still free, which is why the brick must come from AddParts
        // with material 0.
        const auto part = std::find_if(brick.parts.begin(), brick.parts.end(), [&](const auto& candidate) {
            return candidate->designID == look[at] && candidate->materials[0] == 0;
        });
        if (part == brick.parts.end())
            continue;
        // The look may count more faces than the part has; the surplus is passed over.
        for (unsigned face = 0; face < std::min<unsigned>(look[at + 1], (*part)->materials.Size()); ++face) {
            (*part)->materials[face] = look[at + 2 + 2 * face];
            if (const unsigned decoration = look[at + 3 + 2 * face])
                GrowTo((*part)->decorations, face) = decoration;
        }
    }
}

// Searches the current bucket first, then QMZExtended by a key without colours. An unknown design
// gives null and isn't remembered.
RefPointer<BrickPalette::Brick> BrickPalette::FindOrAddLook(const Look& look, const BrickDatabase& database) {
    if (const auto known = entryByLook.find(look); known != entryByLook.end())
        return known->second;
    const RefPointer<Brick> wanted(new Brick);
    if (!wanted->SetDesignById(look[0], database))
        return nullptr;
    wanted->AddParts(database, 0);
    ApplyLook(*wanted, look);
    wanted->BuildSortKey(database, !IsUnrestrictedBucket(currentBucket));
    RefPointer<Brick> entry = FindKey(wanted->sortKey, currentBucket);
    if (!entry) {
        // The key may be rebuilt here because `wanted` is in no set yet.
        wanted->BuildSortKey(database, false);
        entry = FindKey(wanted->sortKey, BrickPaletteBuckets::QMZExtended);
    }
    if (!entry) // not remembered yet: observers may change the palette
        return AddBrickToBucket(wanted, BrickPaletteBuckets::QMZExtended);
    return entryByLook[look] = entry;
}

const MaterialGrid& BrickPalette::GetMaterialGrid(BrickPaletteBuckets kind, const BrickDatabase& database) {
    std::optional<MaterialGrid>& grid = GetBucket(kind).materialGrid;
    if (!grid)
        grid.emplace().BuildFromPalette(*this, MaterialGrid::DefaultWidth, database);
    return *grid;
}

// Compares addresses, not contents. The pointer leads into the array, so it is good only until a
// group is added or erased.
BrickPalette::LibraryGroup* BrickPalette::FindLibraryGroup(const StorageScene2& model) {
    return std::find_if(libraryGroups.begin(), libraryGroups.end(),
                        [&](const LibraryGroup& group) { return group.model.Get() == &model; });
}

void BrickPalette::AddLibraryGroup(const RefPointer<StorageScene2>& model, const Path& path) {
    QMZBrands modelBrand;
    if (!GetSceneBrand(*model, modelBrand))
        return;
    if (LibraryGroup* known = FindLibraryGroup(*model); known != libraryGroups.end())
        known->path = path;
    else
        libraryGroups.PushBack({model, path});
    // Models of other editions are kept too, but silently.
    if (!updating && modelBrand == brand)
        Notify(&BrickPaletteObserver::OnLibraryGroupAdded, std::ref(*model));
}

bool BrickPalette::RemoveLibraryGroup(const RefPointer<StorageScene2>& model) {
    LibraryGroup* const group = FindLibraryGroup(*model);
    // A model that isn't in the list counts as removed.
    if (group == libraryGroups.end())
        return true;
    // A group whose file stays would be back at the next start.
    if (!group->path.Delete() && group->path.FileExists()) {
        TraceLine(String("BrickPalette: Could not delete library group ") + group->path.GetFullPath());
        return false;
    }
    // `model` may be a reference into the very group that is erased, so the observers' model is
    // held here.
    const RefPointer<StorageScene2> removed = group->model;
    libraryGroups.Erase(group);
    Notify(&BrickPaletteObserver::OnLibraryGroupRemoved, std::ref(*removed));
    return true;
}
}
