#pragma once
#include "Catalogue/AbstractBrick.h"
#include "Foundation/Containers.h"
#include "Foundation/Locks.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/RefPointer.h"
#include "Physics/BrickPhysics.h"

namespace PLOQ {
class BoneTemplate;
class Brick;
class BrickGroup;
class KitWorld;
class Part;
class Primitive;
class PrimitiveElement;
class Scene;
struct SceneCopyMap;

// Makes everything that scenes consist of. There is one for the whole program; whoever wants bricks of its own class
// derives from it.
//
//     RefPointer<Scene> scene = brickConnect->NewScene();
//     RefPointer<Brick> brick = brickConnect->CreateBrick(design);
//     RefPointer<Part> part = brickConnect->CreatePart(primitive);
//     part->SetBrick(brick.Get());
//     brickConnect->CreatePrimitiveElement(primitive, 0, transform)->SetPart(part.Get());
//
// Any thread may make bricks.
class BrickConnect : public virtual Object {
public:
    explicit BrickConnect(BrickPhysics* newPhysics);
    ~BrickConnect() override;

    // With a physics scene of its own. Null when the physics has none.
    RefPointer<Scene> NewScene(KitWorld* universe = nullptr);

    virtual RefPointer<Scene> CreateScene(PhysicsScene* physicsScene);
    virtual RefPointer<Brick> CreateBrick(unsigned designID);
    virtual RefPointer<Part> CreatePart(const Primitive* primitive);
    virtual RefPointer<PrimitiveElement> CreatePrimitiveElement(const Primitive* primitive, unsigned boneIndex,
                                                                const Matrix3D& transform);
    virtual RefPointer<BrickGroup> CreateBrickGroup(Scene* scene);

    // These go through the ones above, and copy nothing but what those take. An element's copy lies where it lies in
    // the world.
    virtual RefPointer<Brick> CopyBrick(const AbstractBrick& source);
    virtual RefPointer<Part> CopyPart(const Part& source);
    virtual RefPointer<PrimitiveElement> CopyPrimitiveElement(const PrimitiveElement& source);
    // With its parts, elements, colours and decorations, but not its groups and behaviours. `copies` learns what became
    // of what.
    RefPointer<Brick> CopyBrickWithParts(const Brick& source, SceneCopyMap& copies);

    BrickPhysics& GetPhysics() const { return *physics; }

    // Shapes that are as good as equal are one; they live as long as this does.
    PhysicsGeometryBox* GetBox(const Vector3& halfExtents);
    PhysicsGeometrySphere* GetSphere(float radius);
    PhysicsGeometryCapsule* GetCapsule(float radius, float length);
    // What stands on a cell: a knob or a wall, in the configurations of BoneTemplate::GetFreeConfiguration, and what is
    // left of it to collide with once something hollow is pushed onto it.
    PhysicsGeometryConfigable* GetConnectionShapes() const { return connectionShapes.Get(); }
    RefPointer<const BoneTemplate> GetBoneTemplate(const Primitive& primitive, unsigned boneIndex);

private:
    struct Vector3Less {
        bool operator()(const Vector3& a, const Vector3& b) const { return Vector3::Less(a, b); }
    };
    struct Real32Less {
        bool operator()(float a, float b) const { return IsLessBy(a, b, 0.001f); }
    };

    void BuildConnectionShapes();

    RefPointer<BrickPhysics> physics;
    RefPointer<PhysicsGeometryConfigable> connectionShapes;
    CriticalSection lock; // for what follows
    BasicMap<Vector3, RefPointer<PhysicsGeometryBox>, Vector3Less> boxes;
    BasicMap<float, RefPointer<PhysicsGeometrySphere>, Real32Less> spheres;
    BasicMap<Vector3, RefPointer<PhysicsGeometryCapsule>, Vector3Less> capsules; // by (radius, length, 0)
    BasicMap<const void*, RefPointer<const BoneTemplate>> boneTemplates;         // by Primitive::Bone
};
}
