/*
 * Gives bricks their geometry and answers how sets of primitives relate: whether they overlap,
 * contain each other or hang together. A brick measures its bones once, when it is made. Its
 * connections arrive later through SetConnections, and CollectComponent walks along the neighbours
 * derived from them. IsConnected, SplitIntoComponents and CreateReduced rest on that walk, so the
 * connections of the primitives must be set before these are called. Sets are in serial order,
 * which makes the order of the components repeatable.
 */
#include "Instructions/BIBrick.h"
#include "Catalogue/BrickDatabase.h"
#include "Foundation/ValueText.h"
#include "Instructions/BIBrickRepository.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include <algorithm>
#include <cassert>
#include <optional>

namespace PLOQ {
// Compares axis by axis. Next to (1, 0, 0), a vector turned by 5 degrees towards y differs by
// 0.087 and matches, while one turned by 6 degrees differs by 0.105 and does not. Two vectors can
// both match a third without matching each other.
bool IsSameDirection(const Vector3& a, const Vector3& b) {
    constexpr float tolerance = 0.1f;
    return AlmostEqual(a.x, b.x, tolerance) && AlmostEqual(a.y, b.y, tolerance) && AlmostEqual(a.z, b.z, tolerance);
}

bool BIBrick::Connection::FindWeight(const Vector3& direction, float& best) const {
    bool isFound = false;
    for (const auto& [vector, weight] : directions) {
        if (IsSameDirection(vector, direction)) {
            // Grows from what the caller put in, so one value can be carried through several
            // connections. Without a match it stays as it was.
            best = Max(best, weight);
            isFound = true;
        }
    }
    return isFound;
}

BIBrick::BIBrick(unsigned newSerial, BasicArray<PrimitiveElement*> newElements)
    : serial(newSerial), elements(std::move(newElements)) {
    Vector3 weightedCenters;
    for (const PrimitiveElement* element : elements) {
        const Matrix3D world = element->GetWorldTransform();
        const BoundingBox& bounds = element->GetBone().bounds;
        // Bounds that hold nothing have a negative size. The position of such a bone still counts
        // for the box, but adds nothing to the size or the centroid.
        if (bounds.SizeX() < 0) {
            box.Expand(world.GetPosition());
            continue;
        }
        const float boneSize = bounds.Size().LengthSquared();
        box.Expand(BoundingBox::Transform(bounds, world));
        size += boneSize;
        weightedCenters += world.TransformPoint(bounds.Center()) * boneSize;
    }
    // Bones with squared diagonals of 4 and 12 and centers at x = 0 and x = 8 give 96 / 16 = 6.
    // When no bone has a size this would divide by zero, so the middle of the box is taken.
    centroid = size > 0 ? weightedCenters / size : box.Center();
}

void BIBrick::CollectPrimitives(BIPrimitiveSet& collected) const {
    collected.insert(primitives.begin(), primitives.end());
}

bool BIBrick::IsWithin(const BIPrimitiveSet& set) const {
    // A larger set can't fit into a smaller one, so comparing the counts first spares the lookups.
    // Equal sets pass.
    return primitives.Size() <= set.Size() &&
           std::ranges::all_of(primitives, [&](BIBrickPrimitive* primitive) { return set.Contains(primitive); });
}

bool BIBrick::OverlapsAny(const BIPrimitiveSet& set) const {
    // Goes through the smaller set and looks up in the other: a primitive against a set of 500
    // takes one lookup.
    const BIPrimitiveSet& fewer = primitives.Size() < set.Size() ? primitives : set;
    const BIPrimitiveSet& more = &fewer == &set ? primitives : set;
    return std::ranges::any_of(fewer, [&](BIBrickPrimitive* primitive) { return more.Contains(primitive); });
}

bool BIBrick::ContainsDesign(unsigned designID) const {
    return std::ranges::any_of(
        elements, [&](const PrimitiveElement* element) { return element->GetPrimitive().designID == designID; });
}

// Nothing when the attribute is missing or can't be parsed, so that a part without a group is not
// mistaken for one in group 0.
static std::optional<unsigned> GetMainGroup(const BasicMap<String, String>& attributes) {
    static const String key = "maingroupid";
    const auto attribute = attributes.find(key);
    std::uint32_t value = 0;
    if (attribute == attributes.end() || !ParseValue(attribute->second, value))
        return std::nullopt;
    return value;
}

bool BIBrick::HasMainGroup(unsigned mainGroup) const {
    return std::ranges::any_of(elements, [&](const PrimitiveElement* element) {
        const Primitive& design = element->GetPrimitive();
        // An empty optional equals no number. A part without a group, or in another one, falls
        // through to the catalogue entry of its brick.
        if (GetMainGroup(design.attributes) == mainGroup)
            return true;
        const Brick* brick = element->GetPart() ? element->GetPart()->GetBrick() : nullptr;
        const auto* entry = brick && design.database ? design.database->GetBrick(brick->GetDesignID()) : nullptr;
        return entry && GetMainGroup(entry->attributes) == mainGroup;
    });
}

bool BIBrick::HasMainGroupIn(const BasicSet<unsigned>& mainGroups) const {
    return std::ranges::any_of(elements, [&](const PrimitiveElement* element) {
        const std::optional<unsigned> mainGroup = GetMainGroup(element->GetPrimitive().attributes);
        return mainGroup && mainGroups.Contains(*mainGroup);
    });
}

void BIBrick::SetConnections(Connections newConnections) {
    connections = std::move(newConnections);
    // The neighbours repeat the keys of the connections and are rebuilt with them, or
    // CollectComponent would walk along old connections.
    neighbours.Clear();
    for (const auto& [neighbour, connection] : connections)
        neighbours.PushBack(neighbour);
}

Vector3 BIBrick::GetPoint(Point point) const {
    switch (point) {
    case Point::BoxMinimum: return box.minimum;
    case Point::BoxMaximum: return box.maximum;
    case Point::BoxCenter: return box.Center();
    case Point::Centroid: return centroid;
    }
    return {};
}

void BIBrick::SetDirection(const Vector3& newDirection) {
    direction = newDirection;
    // Only where the vector points is kept: (0, 2, 0) becomes (0, 10, 0).
    direction.SetLength(WayLength);
}

BIBrickPrimitive::BIBrickPrimitive(unsigned newSerial, BasicArray<PrimitiveElement*> newElements)
    : BIBrick(newSerial, std::move(newElements)) {
    // A primitive is its own single member. IsSubstep and AsPrimitive tell the two kinds apart by
    // that count.
    primitives.insert(this);
}

BIPrimitiveSet BIBrickPrimitive::CollectComponent(const BIPrimitiveSet& allowed) {
    // Starts with itself, whether or not it is allowed. The component is also the record of what
    // has been visited: a primitive can be inserted only once, so rings of neighbours come to an
    // end.
    BIPrimitiveSet component{this};
    BasicArray<BIBrickPrimitive*> open{this};
    while (!open.IsEmpty()) {
        const BIBrickPrimitive* visited = open.Back();
        open.PopBack();
        for (BIBrickPrimitive* neighbour : visited->GetNeighbours())
            if (allowed.Contains(neighbour) && component.insert(neighbour).second)
                open.PushBack(neighbour);
    }
    return component;
}

static BasicArray<PrimitiveElement*> CollectElements(const BIPrimitiveSet& members) {
    BasicArray<PrimitiveElement*> elements;
    for (const BIBrickPrimitive* member : members)
        elements.Append(member->GetElements());
    return elements;
}

BIBrickSubstep::BIBrickSubstep(unsigned newSerial, const BIPrimitiveSet& members, const BIAnalyzer* proposer,
                               float newWeight)
    : BIBrick(newSerial, CollectElements(members)) {
    assert(members.Size() > 1);
    // The base constructor only takes the elements, so the set is empty until here.
    primitives = members;
    analyzer = proposer;
    weight = newWeight;
}

BIBrickSubstep* BIBrickSubstep::CreateReduced(const BIPrimitiveSet& removed, BIBrickRepository& repository) const {
    const BIPrimitiveSet rest = Without(primitives, removed);
    if (rest.Size() == primitives.Size() || rest.Size() < 2 || !IsConnected(rest))
        return nullptr;
    // Three primitives left weigh 0.3, nine weigh 0.1. If the repository already has a substep of
    // the rest, that one keeps its own weight.
    return repository.GetSubstep(rest, analyzer, static_cast<float>(0.9 / rest.Size()));
}

bool IsConnected(const BIPrimitiveSet& primitives) {
    // The component can't leave the set, so an equal count means that it is the whole set.
    return primitives.IsEmpty() || (*primitives.begin())->CollectComponent(primitives).Size() == primitives.Size();
}

BasicArray<BIPrimitiveSet> SplitIntoComponents(BIPrimitiveSet primitives) {
    BasicArray<BIPrimitiveSet> components;
    while (!primitives.IsEmpty()) {
        // Takes the component of the first primitive left and then erases it from the copy, so
        // each round shrinks the set by at least one. If a touches b but not c, the result is {a,
        // b} and {c}.
        components.PushBack((*primitives.begin())->CollectComponent(primitives));
        for (BIBrickPrimitive* member : components.Back())
            primitives.erase(member);
    }
    return components;
}

BIPrimitiveSet Without(const BIPrimitiveSet& primitives, const BIPrimitiveSet& removed) {
    BIPrimitiveSet rest;
    // The members come in ascending order, so the end is the right hint for each insertion.
    for (BIBrickPrimitive* primitive : primitives)
        if (!removed.Contains(primitive))
            rest.insert(rest.end(), primitive);
    return rest;
}

BIBrickSet WithoutOverlapping(BIBrickSet bricks, const BIPrimitiveSet& primitives) {
    std::erase_if(bricks, [&](const BIBrick* brick) { return brick->OverlapsAny(primitives); });
    return bricks;
}

BIPrimitiveSet CollectBrickSetPrimitives(const BIBrickSet& bricks) {
    BIPrimitiveSet primitives;
    for (const BIBrick* brick : bricks)
        brick->CollectPrimitives(primitives);
    return primitives;
}
}
