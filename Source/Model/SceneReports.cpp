/*
 * Sums up a scene in two ways: as statistics, and as points with radii that enclose its collision
 * volumes. Both walk down from the hinged elements through bodies and groups to the single
 * elements, so they see what the groupings hold. For the statistics, the walk counts the upper
 * levels itself and hands each element to a Counter, whose GetResult turns the raw sums into the
 * final numbers. For the points, a visitor turns each capsule, box or sphere into entries of the
 * caller's array.
 */
#include "Catalogue/Primitive.h"
#include "Model/Brick.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/Scene.h"
#include <unordered_set>

// What a scene consists of, for people and cameras.
namespace PLOQ {
// --- Statistics ---

namespace {
// Plain sums go straight into counts, to which GetStatistics adds as well. What must count once,
// however often it comes by, goes into the sets, whose sizes are read at the end.
class Counter {
public:
    void Add(const PrimitiveElement& element);
    Scene::Statistics GetResult();

    Scene::Statistics counts;

private:
    void AddPart(const Part& part);
    void AddCollisionVolumes(const PrimitiveElement& element);

    std::unordered_set<unsigned> brickDesigns, partDesigns, materials, decorations;
    std::unordered_set<const Brick*> bricks;
    std::unordered_set<const Part*> parts;
};
}

// Adds connections as seen from this element; the neighbour adds the same ones again. One
// connection with 4 field connections between two elements gives sums of 2 and 8, which GetResult
// halves to 1 and 4.
void Counter::Add(const PrimitiveElement& element) {
    ++counts.primitiveElements;
    ++counts.instanceBones;
    counts.primitiveConnections += element.GetConnections().Size();
    counts.connectionFields += element.GetFields().Size();
    for (const auto& [neighbour, connection] : element.GetConnections())
        counts.fieldConnections += connection->GetConnections().Size();
    AddCollisionVolumes(element);
    if (element.GetPart())
        AddPart(*element.GetPart());
}

// Runs once for each element, so a part with several bones comes by several times; the sets keep a
// single entry for it.
void Counter::AddPart(const Part& part) {
    parts.insert(&part);
    const Primitive& primitive = part.GetPrimitive();
    // Bones count only when the design is new to the set: three parts of one design with 2 bones
    // add 2, not 6.
    if (partDesigns.insert(part.GetDesignID()).second)
        counts.uniqueBones += primitive.bones.Size();
    if (const Brick* brick = part.GetBrick()) {
        bricks.insert(brick);
        brickDesigns.insert(brick->GetDesignID());
    }
    // A face that is redirected to another one doesn't count as an instance, though its material
    // still enters the set. With the table {0, 0, 2}, faces 0 and 2 count and face 1 doesn't. A
    // table that isn't empty needs an entry for each face.
    const BasicArray<unsigned>& redirects = primitive.subMaterialRedirectLookupTable;
    for (unsigned face = 0; face < part.GetMaterialCount(); ++face) {
        materials.insert(part.GetMaterials()[face]);
        counts.instanceMaterials += redirects.IsEmpty() || redirects[face] == face;
    }
    for (const unsigned decoration : part.GetDecorations())
        if (decoration != 0) {
            decorations.insert(decoration);
            ++counts.instanceDecorations;
        }
}

// Compares the configuration each geometry has in the bone template with the one it has now. Both
// lists must have the same order, as one index serves for both. A configurable geometry with 6
// shapes by template and 4 at present adds 6 to the default and 4 to the active volumes.
void Counter::AddCollisionVolumes(const PrimitiveElement& element) {
    PhysicsPlacedConfiguredGeometry placed;
    const auto& untouched = element.GetBoneTemplate().GetGeometries();
    for (int i = 0; element.GetPhysicsElement().GetGeometry(i, placed); ++i) {
        const RefPointer<PhysicsGeometryConfigable> shapes = QueryFor<PhysicsGeometryConfigable>(placed.geometry.Get());
        // Without configurable shapes the geometry is a single volume, active unless its
        // configuration is 0.
        if (!shapes) {
            ++counts.defaultCollisionVolumes;
            counts.activeCollisionVolumes += placed.configuration != 0;
            continue;
        }
        counts.defaultCollisionVolumes += shapes->GetGeometryCount(untouched[i].configuration);
        counts.activeCollisionVolumes += shapes->GetGeometryCount(placed.configuration);
    }
}

// Halves the sums in place, so it may be called only once for a Counter.
Scene::Statistics Counter::GetResult() {
    // Every connection was seen from both sides.
    counts.rigidConnections /= 2;
    counts.primitiveRigidConnections /= 2;
    counts.primitiveConnections /= 2;
    counts.fieldConnections /= 2;
    const auto count = [](const auto& set) { return static_cast<unsigned>(set.size()); };
    counts.uniqueBricks = count(brickDesigns);
    counts.uniqueParts = count(partDesigns);
    counts.uniqueMaterials = count(materials);
    counts.uniqueDecorations = count(decorations);
    counts.instanceBricks = count(bricks);
    counts.instanceParts = count(parts);
    return counts;
}

Scene::Statistics Scene::GetStatistics() const {
    Counter counter;
    for (const RefPointer<HingedElement>& assembly : hingedElements) {
        ++counter.counts.hingedElements;
        for (const RefPointer<RigidElement>& body : assembly->GetRigidElements()) {
            ++counter.counts.rigidElements;
            counter.counts.rigidConnections += body->GetConnections().Size();
            for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements()) {
                ++counter.counts.primitiveRigidElements;
                counter.counts.primitiveRigidConnections += group->GetConnections().Size();
                for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                    counter.Add(*element);
            }
        }
    }
    return counter.GetResult();
}

// --- Points to look at ---

namespace {
class GetSceneCVPointsCollisionVolumeVisitor : public PrimitiveElement::CollisionVolumeVisitor {
public:
    GetSceneCVPointsCollisionVolumeVisitor(BasicArray<Scene::CollisionVolumePoint>& newPoints, float newMargin)
        : points(newPoints), margin(newMargin) {}

    // The capsule starts at its local origin and runs along x. A sphere around each end is enough,
    // as the hull of the two contains all between them.
    void VisitCapsule(const PhysicsGeometryCapsule& capsule, const Matrix3D& world) override {
        for (const float end : {0.0f, capsule.GetLength()})
            points.PushBack({world.TransformPoint({end, 0, 0}), capsule.GetRadius() + margin});
    }
    // The margin is already in the half extents, so the corners have radius 0. Half extents of 1,
    // 2 and 3 with a margin of 0.5 put a corner at 1.5, 2.5, 3.5.
    void VisitBox(const PhysicsGeometryBox& box, const Matrix3D& world) override {
        const Vector3 half = box.GetHalfExtents().AddScalar(margin);
        static constexpr int corners[][3] = {{-1, -1, -1}, {1, 1, 1},  {-1, -1, 1}, {-1, 1, -1},
                                             {1, -1, -1},  {1, 1, -1}, {1, -1, 1},  {-1, 1, 1}};
        for (const auto& [x, y, z] : corners)
            points.PushBack({world.TransformPoint({x * half.x, y * half.y, z * half.z}), 0});
    }
    void VisitSphere(const PhysicsGeometrySphere& sphere, const Matrix3D& world) override {
        points.PushBack({world.GetPosition(), sphere.GetRadius() + margin});
    }

private:
    BasicArray<Scene::CollisionVolumePoint>& points;
    float margin;
};
}

// Appends to points and leaves in place what the caller has there already.
void Scene::GetCollisionVolumePoints(BasicArray<CollisionVolumePoint>& points, float margin) const {
    GetSceneCVPointsCollisionVolumeVisitor visitor(points, margin);
    for (const RefPointer<HingedElement>& assembly : hingedElements)
        for (const RefPointer<RigidElement>& body : assembly->GetRigidElements())
            for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements())
                for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                    element->VisitCollisionVolumes(element->GetWorldTransform(), visitor);
}
}
