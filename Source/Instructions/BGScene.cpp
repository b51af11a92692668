#include "Instructions/BGScene.h"
#include "Instructions/BIBrickRepository.h"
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
        BIBrickPrimitive* hit =
            other.element ? repository.GetPrimitive(PrimitiveElement::FromPhysics(*other.element)) : nullptr;
        const bool isInTheWay =
            hit && scene.IsPresent(*hit) && hit->IsCollisionEnabled() && !moving.GetPrimitives().Contains(hit);
        return isInTheWay ? Collision : Ignored;
    }

private:
    const BIBrick& moving;
    const BGScene& scene;
    const BIBrickRepository& repository;
};
}

void BGScene::Add(const BIPrimitiveSet& primitives) {
    for (BIBrickPrimitive* primitive : primitives)
        if (present.insert(primitive).second)
            Weigh(*primitive, 1);
    groups.Add(primitives);
}

void BGScene::Remove(const BIPrimitiveSet& primitives) {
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
    for (unsigned axis = 0; axis < 3 && totalSize > Epsilon; ++axis)
        center.Data()[axis] = static_cast<float>(weightedCenters[axis] / totalSize);
    return center;
}

std::optional<Vector3> BGScene::FindRemovalDirection(const BIBrick& brick, Sweep sweep,
                                                     const BIPrimitiveSet& also) const {
    for (const auto& [partner, connection] : brick.GetConnections()) {
        if (connection.directions.IsEmpty() || !(IsPresent(*partner) || also.Contains(partner)))
            continue;
        // Whatever suits all connections is among the directions of any one of them.
        for (const auto& [direction, weight] : connection.directions)
            if (AllowsDirection(brick, direction, also) && (sweep == Sweep::No || IsPathFree(brick, direction)))
                return direction;
        return std::nullopt;
    }
    return Vector3(0, 1, 0);
}

std::optional<Vector3> BGScene::FindInsertionDirection(const BIBrick& brick, unsigned depth, Sweep sweep,
                                                       const BIPrimitiveSet& also) const {
    const std::optional<Vector3> direction = FindRemovalDirection(brick, sweep, also);
    if (!direction || depth == 0)
        return direction;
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

bool BGScene::IsPathFree(const BIBrick& brick, const Vector3& direction) const {
    BICollisionCallback callback(brick, *this, repository);
    return std::ranges::all_of(brick.GetElements(), [&](const PrimitiveElement* element) {
        const Vector3 target = element->GetWorldTransform().GetPosition() + direction * BIBrick::WayLength;
        return scene.GetPhysicsScene().TestCastPrimitiveElement(&element->GetPhysicsElement(), target, &callback);
    });
}

Vector3 BGScene::GetDirection(BIBrick& brick, Sweep sweep) const {
    if (brick.GetDirection().IsNearZero())
        if (const auto found =
                Overlaps(brick) ? FindRemovalDirection(brick, sweep) : FindInsertionDirection(brick, 1, sweep))
            brick.SetDirection(*found);
    return brick.GetDirection();
}
}
