#pragma once
#include "Instructions/BIGraphList.h"
#include <optional>
#include <tuple>

namespace PLOQ {
class BIBrickRepository;
class Scene;

// The primitives that are in place at one moment of a guide, and how others can come and go. The model's own scene
// stays whole all the while; its physics is only asked what lies in the way.
class BGScene {
public:
    BGScene(const Scene& newScene, const BIBrickRepository& newRepository)
        : scene(newScene), repository(newRepository) {}

    const BIPrimitiveSet& GetPresent() const { return present; }
    bool IsPresent(const BIBrickPrimitive& primitive) const { return groups.FindGraph(primitive) != nullptr; }
    bool CanBeHit(const BIBrickPrimitive& primitive) const {
        return IsPresent(primitive) && primitive.IsCollisionEnabled();
    }
    bool IsEmpty() const { return present.IsEmpty(); }
    bool Overlaps(const BIBrick& brick) const { return brick.OverlapsAny(present); }
    // The middle of what is present, each primitive weighted by its size.
    Vector3 GetCenter() const;
    // The pieces that hang together.
    const BIGraphList& GetGroups() const { return groups; }

    void AddBricks(const BIPrimitiveSet& primitives);
    void RemoveBricks(const BIPrimitiveSet& primitives);
    void Clear();

    // Puts a table under what is present: from now on, what stands on it has no way down. Wheels don't stand, since a
    // car is lifted to get them.
    void PutOnGround();
    // Whether all that the brick holds together stands by itself without it, each piece on the ground.
    bool StandsWithout(const BIBrick& brick) const;

    // Joints alone are quickly asked. A sweep also moves the brick all the way out of the model, to see what it hits.
    enum class Sweep { No, Yes };
    // In which direction the brick can leave; only upwards when nothing holds it. `also` count as present for the
    // joints.
    std::optional<Vector3> FindRemovalDirection(const BIBrick& brick, Sweep sweep,
                                                const BIPrimitiveSet& also = {}) const;
    // From which direction it can come, such that its missing neighbours can still come after it, and theirs after
    // them, `depth` times.
    std::optional<Vector3> FindInsertionDirection(const BIBrick& brick, unsigned depth, Sweep sweep,
                                                  const BIPrimitiveSet& also = {}) const;
    bool AllowsDirection(const BIBrick& brick, const Vector3& direction, const BIPrimitiveSet& also = {}) const;
    bool IsPathFree(const BIBrick& brick, const Vector3& direction) const;

    // From the brick's place to where it is to fly in from, BIBrick::WayLength long. The brick remembers it. Zero when
    // it has no way.
    Vector3 GetDirection(BIBrick& brick, Sweep sweep) const;

private:
    bool StandsOnGround(const BIBrick& primitive) const;
    bool ReachesGround(BIBrickPrimitive& start, const BIPrimitiveSet& without, BIPrimitiveSet& standing) const;
    bool IsHeldByGround(const BIBrick& brick) const;
    void Weigh(const BIBrick& primitive, double sign);
    // Around the others that lie near the brick's way, however far it goes.
    BoundingBox MeasureObstacles(const BIBrick& brick, const Vector3& direction) const;

    const Scene& scene;
    const BIBrickRepository& repository;
    BIPrimitiveSet present;
    BIGraphList groups;
    float ground = -MaxFloat;
    // What each brick has last hit on its way out, by serial and direction; null for nothing. All keep their places, so
    // while that is present, the way is blocked, and a substep, which may be a building, needn't be swept again.
    mutable BasicMap<std::tuple<unsigned, float, float, float>, const BIBrickPrimitive*> lastHits;
    // Sums over what is present, in double precision because thousands of primitives come and go.
    double totalSize = 0, weightedCenters[3] = {};
};
}
