/*
 * Keeps track of which primitives are in place and works out by which way a brick can leave or
 * join them. Adding and removing change the set, the connected groups and the sums for the center
 * together. A search for a direction asks the joints first and, if wanted, then sweeps the brick
 * through the physics, where a callback overlooks whatever isn't in place. Blocked ways are
 * remembered per brick and direction. Until PutOnGround has measured a level, nothing counts as
 * standing.
 */
#include "Instructions/BGScene.h"
#include "Instructions/BIBrickRepository.h"
#include "Instructions/GuideDesigns.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include <algorithm>

namespace PLOQ {
namespace {
// Of the whole model, only what is in place can be hit.
class BICollisionCallback : public PhysicsCollisionCallback {
public:
    BICollisionCallback(const BIBrick& newMoving, const BGScene& newScene, const BIBrickRepository& newRepository)
        : moving(newMoving), scene(newScene), repository(newRepository) {}

    Answer TestContact(const PhysicsGeometryIdentifier&, const PhysicsGeometryIdentifier& other) override {
        // Null for geometry without an element or without a primitive in the repository. Such
        // things are passed through, as are the moving brick's own primitives, which would
        // otherwise get in each other's way.
        BIBrickPrimitive* hit =
            other.element ? repository.GetPrimitive(PrimitiveElement::FromPhysics(*other.element)) : nullptr;
        if (!hit || !scene.CanBeHit(*hit) || moving.GetPrimitives().Contains(hit))
            return Ignored;
        lastHit = hit;
        return Collision;
    }

    const BIBrickPrimitive* lastHit = nullptr;

private:
    const BIBrick& moving;
    const BGScene& scene;
    const BIBrickRepository& repository;
};
}

void BGScene::AddBricks(const BIPrimitiveSet& primitives) {
    // Only a primitive that is new to the set is weighed, so adding it twice doesn't count its
    // size twice. RemoveBricks mirrors this.
    for (BIBrickPrimitive* primitive : primitives)
        if (present.insert(primitive).second)
            Weigh(*primitive, 1);
    groups.Add(primitives);
}

void BGScene::RemoveBricks(const BIPrimitiveSet& primitives) {
    groups.Remove(primitives);
    for (BIBrickPrimitive* primitive : primitives)
        if (present.erase(primitive) != 0)
            Weigh(*primitive, -1);
}

void BGScene::Clear() {
    present.Clear();
    groups.Clear();
    totalSize = 0;
    std::ranges::fill(weightedCenters, 0);
}

void BGScene::Weigh(const BIBrick& primitive, double sign) {
    const double size = sign * primitive.GetSize();
    totalSize += size;
    for (unsigned axis = 0; axis < 3; ++axis)
        weightedCenters[axis] += size * primitive.GetCentroid().Data()[axis];
}

Vector3 BGScene::GetCenter() const {
    Vector3 center;
    // A total near zero, as when nothing is present, skips the division. Sizes 1 at x = 0 and 3 at
    // x = 4 give 12 / 4 = 3.
    for (unsigned axis = 0; axis < 3 && totalSize > Epsilon; ++axis)
        center.Data()[axis] = static_cast<float>(weightedCenters[axis] / totalSize);
    return center;
}

void BGScene::PutOnGround() {
    // The level is measured once and doesn't follow bricks that come or go later. With nothing
    // present it stays at MaxFloat, so that any primitive is low enough.
    ground = MaxFloat;
    for (const BIBrickPrimitive* primitive : present)
        ground = Min(ground, primitive->GetBoundingBox().minimum.y);
}

// Wheels are held by their axle, and a broom by the figure that sweeps.
bool BGScene::StandsOnGround(const BIBrick& primitive) const {
    constexpr float touching = 0.05f;
    return primitive.GetBoundingBox().minimum.y < ground + touching && !primitive.HasMainGroup(GuideDesigns::Wheels) &&
           !primitive.HasMainGroup(GuideDesigns::HandsAndTools);
}

bool BGScene::StandsWithout(const BIBrick& brick) const {
    // Shared by the searches from all neighbours, so that a piece known to stand isn't walked
    // through again.
    BIPrimitiveSet standing;
    return std::ranges::all_of(brick.GetNeighbours(), [&](BIBrickPrimitive* neighbour) {
        return !IsPresent(*neighbour) || ReachesGround(*neighbour, brick.GetPrimitives(), standing);
    });
}

// Mostly the ground is near. What has been passed on the way there joins those that are known to be standing.
bool BGScene::ReachesGround(BIBrickPrimitive& start, const BIPrimitiveSet& without, BIPrimitiveSet& standing) const {
    BIPrimitiveSet reached{&start};
    BasicArray<BIBrickPrimitive*> path{&start};
    for (unsigned next = 0; next < path.Size(); ++next) {
        if (standing.Contains(path[next]) || StandsOnGround(*path[next])) {
            // All in `reached` hang together without the brick, so one that stands proves it for
            // the rest.
            standing.merge(reached);
            return true;
        }
        for (BIBrickPrimitive* neighbour : path[next]->GetNeighbours())
            if (IsPresent(*neighbour) && !without.Contains(neighbour) && reached.insert(neighbour).second)
                path.PushBack(neighbour);
    }
    return false;
}

// Ground plates are not: where there is no other way, one is slipped under the model.
bool BGScene::IsHeldByGround(const BIBrick& brick) const {
    return std::ranges::any_of(brick.GetPrimitives(), [&](const BIBrick* primitive) {
        return StandsOnGround(*primitive) && !primitive->HasMainGroup(GuideDesigns::GroundPlates);
    });
}

std::optional<Vector3> BGScene::FindRemovalDirection(const BIBrick& brick, Sweep sweep,
                                                     const BIPrimitiveSet& also) const {
    // The first present partner that has directions settles the answer, since its round ends in a
    // return either way. Without such a partner, only the way up is tried.
    for (const auto& [partner, connection] : brick.GetConnections()) {
        if (connection.directions.IsEmpty() || !(IsPresent(*partner) || also.Contains(partner)))
            continue;
        // What stands on the ground can't go down through it; a slope down to -0.1 still passes as
        // sideways.
        const bool isHeld = IsHeldByGround(brick);
        // Whatever suits all connections is among the directions of any one of them.
        for (const auto& [direction, weight] : connection.directions)
            if (!(isHeld && direction.y < -0.1f) && AllowsDirection(brick, direction, also) &&
                (sweep == Sweep::No || IsPathFree(brick, direction)))
                return direction;
        return std::nullopt;
    }
    const Vector3 up(0, 1, 0);
    return sweep == Sweep::No || IsPathFree(brick, up) ? std::optional(up) : std::nullopt;
}

std::optional<Vector3> BGScene::FindInsertionDirection(const BIBrick& brick, unsigned depth, Sweep sweep,
                                                       const BIPrimitiveSet& also) const {
    const std::optional<Vector3> direction = FindRemovalDirection(brick, sweep, also);
    if (!direction || depth == 0)
        return direction;
    // The brick now counts as in place for the joints of its missing neighbours, though a sweep
    // still sees only what is present. Neighbours are tried one at a time, not against each other.
    BIPrimitiveSet withBrick = also;
    brick.CollectPrimitives(withBrick);
    for (BIBrickPrimitive* partner : brick.GetNeighbours())
        if (!IsPresent(*partner) && !also.Contains(partner) &&
            !FindInsertionDirection(*partner, depth - 1, sweep, withBrick))
            return std::nullopt;
    return direction;
}

bool BGScene::AllowsDirection(const BIBrick& brick, const Vector3& direction, const BIPrimitiveSet& also) const {
    float weight = 0;
    for (const auto& [partner, connection] : brick.GetConnections())
        if ((IsPresent(*partner) || also.Contains(partner)) && !connection.FindWeight(direction, weight))
            return false;
    return true;
}

// Knobs stand out of the boxes.
static constexpr float BoxMargin = 1;

// What takes a box out of another one: until the two are apart on any one axis.
static Vector3 GetWayOut(const BoundingBox& moving, const Vector3& direction, const BoundingBox& standing) {
    float length = MaxFloat;
    // Moving along +x from 0..2 past 1..5, the overlap is 5 - 0 = 5 and the way 6 long, ending at
    // 6..8. An axis without movement never parts the boxes, and would divide by zero.
    for (unsigned axis = 0; axis < 3; ++axis) {
        const float speed = direction.Data()[axis];
        const float overlap = speed > 0 ? standing.maximum.Data()[axis] - moving.minimum.Data()[axis]
                                        : moving.maximum.Data()[axis] - standing.minimum.Data()[axis];
        if (Abs(speed) > Epsilon)
            length = Min(length, (Max(overlap, 0) + BoxMargin) / Abs(speed));
    }
    return direction * length;
}

// Tests the box around the whole way. On a slanted way it may thus say yes to something that the
// brick passes by.
static bool ComesNear(const BoundingBox& moving, const Vector3& way, const BoundingBox& standing) {
    for (unsigned axis = 0; axis < 3; ++axis)
        if (moving.maximum.Data()[axis] + Max(way.Data()[axis], 0) + BoxMargin < standing.minimum.Data()[axis] ||
            moving.minimum.Data()[axis] + Min(way.Data()[axis], 0) - BoxMargin > standing.maximum.Data()[axis])
            return false;
    return true;
}

BoundingBox BGScene::MeasureObstacles(const BIBrick& brick, const Vector3& direction) const {
    constexpr float beyondAnyModel = 10000;
    const Vector3 way = direction * beyondAnyModel;
    // One box around all obstacles together, so the way out may be longer than any single one
    // requires.
    BoundingBox obstacles = BoundingBox::Empty();
    for (BIBrickPrimitive* other : present)
        if (ComesNear(brick.GetBoundingBox(), way, other->GetBoundingBox()) && !brick.GetPrimitives().Contains(other))
            obstacles.Expand(other->GetBoundingBox());
    return obstacles;
}

bool BGScene::IsPathFree(const BIBrick& brick, const Vector3& direction) const {
    // The first question makes a null entry, and the sweep fills it in through the reference. Only
    // a blocked way is answered from memory; null means sweeping again, since bricks may have been
    // added in the meantime.
    const BIBrickPrimitive*& lastHit = lastHits[{brick.GetSerial(), direction.x, direction.y, direction.z}];
    if (lastHit && CanBeHit(*lastHit))
        return false;
    // The physics has the whole model, and takes its time over all that it passes. So a sweep ends behind the last
    // obstacle, and of a substep, which may be a building, only those bricks are swept that come near one.
    const BoundingBox obstacles = MeasureObstacles(brick, direction);
    const Vector3 way = GetWayOut(brick.GetBoundingBox(), direction, obstacles);
    BICollisionCallback callback(brick, *this, repository);
    const auto passes = [&](const PrimitiveElement* element) {
        const Vector3 target = element->GetWorldTransform().GetPosition() + way;
        return scene.GetPhysicsScene().TestCastPrimitiveElement(&element->GetPhysicsElement(), target, &callback);
    };
    // Stops at the first primitive that is blocked. Those that come near no obstacle pass without
    // a sweep.
    const bool isFree = std::ranges::all_of(brick.GetPrimitives(), [&](const BIBrickPrimitive* primitive) {
        return !ComesNear(primitive->GetBoundingBox(), way, obstacles) ||
               std::ranges::all_of(primitive->GetElements(), passes);
    });
    lastHit = callback.lastHit;
    return isFree;
}

Vector3 BGScene::GetDirection(BIBrick& brick, Sweep sweep) const {
    // A direction found earlier is returned without a new search. If none is found it stays zero,
    // and the next call tries again. For a brick not yet in place, its missing neighbours must be
    // able to follow.
    if (brick.GetDirection().IsNearZero())
        if (const auto found =
                Overlaps(brick) ? FindRemovalDirection(brick, sweep) : FindInsertionDirection(brick, 1, sweep))
            brick.SetDirection(*found);
    return brick.GetDirection();
}
}
