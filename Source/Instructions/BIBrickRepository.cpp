/*
 * Divides a scene into primitives, makes substeps from sets of them on request, and tracks which
 * bricks are available. The serial of a brick is also its index in the entries, so entries are
 * added at the end and not removed, and a change of state goes straight to that index. GetSubstep
 * first looks by hash for a substep of the same members, and makes a new one only when none is
 * left that may be used. The collecting methods filter the entries by state.
 */
#include "Instructions/BIBrickRepository.h"
#include "Instructions/ConnectionAnalysis.h"
#include "Instructions/GuideDesigns.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include <algorithm>

namespace PLOQ {
static bool IsListed(const GuideDesigns::Designs& designs, unsigned designID) {
    return std::ranges::find(designs, designID) != designs.end();
}

// What the elements of one primitive have in common: their brick, their part, or nothing but themselves.
static const Element& GetUnitOf(const PrimitiveElement& element) {
    const Part* part = element.GetPart();
    if (!part)
        return element;
    const Brick* brick = part->GetBrick();
    // A listed assembly falls apart into its parts, while a listed part stands alone and leaves
    // the rest of its brick together.
    if (!brick || IsListed(GuideDesigns::SplitAssemblies, brick->GetDesignID()) ||
        IsListed(GuideDesigns::StandAloneParts, part->GetDesignID()))
        return *part;
    return *brick;
}

static BasicArray<BasicArray<PrimitiveElement*>> GroupElements(const Scene& scene) {
    BasicArray<BasicArray<PrimitiveElement*>> groups;
    std::unordered_map<const Element*, unsigned> places;
    for (const RefPointer<PrimitiveElement>& element : scene.GetPrimitiveElements()) {
        // The size is read before the new group is added, so it is the index that the group will
        // get. Elements of bricks A, B, A make two groups, the first holding elements one and
        // three. The map only serves for lookups, as its order depends on addresses and must not
        // reach the serials.
        const auto [place, isNew] = places.try_emplace(&GetUnitOf(*element), groups.Size());
        if (isNew)
            groups.PushBack({});
        groups[place->second].PushBack(element.Get());
    }
    return groups;
}

BIBrickRepository::BIBrickRepository(const Scene& scene) {
    for (BasicArray<PrimitiveElement*>& elements : GroupElements(scene)) {
        auto primitive = std::make_unique<BIBrickPrimitive>(entries.Size(), std::move(elements));
        for (const PrimitiveElement* element : primitive->GetElements())
            primitivesByElement[element] = primitive.get();
        primitives.insert(primitives.end(), primitive.get());
        // Moving the owner into the entries leaves the primitive itself where it is, so the plain
        // pointers taken above stay valid.
        entries.PushBack({std::move(primitive)});
    }
    // Waits for the first loop to end, so that GetPrimitive knows all elements by the time
    // connections are analyzed.
    for (BIBrickPrimitive* primitive : primitives)
        primitive->SetConnections(AnalyzeConnections(*primitive, *this));
}

BIBrickPrimitive* BIBrickRepository::GetPrimitive(const PrimitiveElement& element) const {
    const auto found = primitivesByElement.find(&element);
    return found != primitivesByElement.end() ? found->second : nullptr;
}

static std::size_t Hash(const BIPrimitiveSet& members) {
    std::size_t hash = 0;
    // Equal sets are in the same serial order and so get the same hash. Adding 1 makes serial 0
    // count: {0, 1} gives 1000005, {1} gives 2. Overflow wraps around.
    for (const BIBrickPrimitive* member : members)
        hash = hash * 1000003 + member->GetSerial() + 1;
    return hash;
}

BIBrickSubstep* BIBrickRepository::FindSubstep(const BIPrimitiveSet& members) const {
    for (auto [same, end] = substepsByHash.equal_range(Hash(members)); same != end; ++same)
        if (entries[same->second->GetSerial()].state != BrickState::Used && same->second->GetPrimitives() == members)
            return same->second;
    return nullptr;
}

BIBrickSubstep* BIBrickRepository::GetSubstep(const BIPrimitiveSet& members, const BIAnalyzer* analyzer, float weight) {
    if (members.Size() < 2)
        return nullptr;
    if (BIBrickSubstep* same = FindSubstep(members)) {
        entries[same->GetSerial()].state = BrickState::Available;
        return same;
    }
    // The serial must match the index that the entry gets below, so nothing may be added to the
    // entries in between.
    auto substep = std::make_unique<BIBrickSubstep>(entries.Size(), members, analyzer, weight);
    BIBrickSubstep* made = substep.get();
    made->SetConnections(AnalyzeConnections(*made, *this));
    substepsByHash.emplace(Hash(members), made);
    entries.PushBack({std::move(substep)});
    return made;
}

BIBrick* BIBrickRepository::GetBrick(const BIPrimitiveSet& members, float weight) {
    if (members.Size() == 1)
        return *members.begin();
    // An empty set ends up here as well and gives null.
    return GetSubstep(members, nullptr, weight);
}

void BIBrickRepository::SetAside(const BIBrickSubstep& substep) {
    entries[substep.GetSerial()].state = BrickState::SetAside;
}

void BIBrickRepository::MarkUsed(const BIBrickSubstep& substep) {
    entries[substep.GetSerial()].state = BrickState::Used;
}

BIBrickSet BIBrickRepository::CollectAvailable() const {
    BIBrickSet bricks;
    // Primitives are among them, since only substeps can be set aside or used.
    for (const Entry& entry : entries)
        if (entry.state == BrickState::Available)
            bricks.insert(bricks.end(), entry.brick.get());
    return bricks;
}

BasicArray<BIBrickSubstep*> BIBrickRepository::CollectAvailableSubsteps() const {
    BasicArray<BIBrickSubstep*> substeps;
    // The primitives took the first serials, so the substeps begin right after them.
    for (unsigned serial = primitives.Size(); serial < entries.Size(); ++serial)
        if (entries[serial].state == BrickState::Available)
            substeps.PushBack(entries[serial].brick->AsSubstep());
    return substeps;
}

BIBrickSet BIBrickRepository::CollectAvailableWithin(const BIPrimitiveSet& set) const {
    BIBrickSet bricks;
    // The primitive of a set of one would be all of it, so it is left out. A set of three gives
    // its three primitives and the available substeps of two among them.
    if (set.Size() > 1)
        bricks.insert(set.begin(), set.end());
    for (BIBrickSubstep* substep : CollectAvailableSubsteps())
        if (substep->GetPrimitiveCount() < set.Size() && substep->IsWithin(set))
            bricks.insert(substep);
    return bricks;
}
}
