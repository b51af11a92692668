#pragma once
#include "Connectivity/ConnectionField.h"
#include "Foundation/Sphere.h"
#include "Model/BehaviorElement.h"
#include "Model/BoneTemplate.h"
#include "Physics/PhysicsElements.h"

namespace PLOQ {
class BrickPhysics;
class ConnectionManipulator;
class Part;
class PrimitiveConnection;
struct PhysicsGeometryIdentifier;

// One bone of a part: what the scene inserts, connects, picks and moves. It has connection fields and collision shapes
// of its own.
//
// In a scene it belongs to a PrimitiveRigidElement and has its place relative to that; everywhere else its transform is
// its place in the world, or in its brick.
class PrimitiveElement : public BehaviorElement, public ConnectionFieldContext {
public:
    using Connections = BasicMap<PrimitiveElement*, RefPointer<PrimitiveConnection>>;

    PrimitiveElement(const RefPointer<const BoneTemplate>& newBoneTemplate, const Matrix3D& newTransform,
                     BrickPhysics& physics);
    ~PrimitiveElement() override;
    void OnFinalRelease() override;

    const Primitive& GetPrimitive() const { return boneTemplate->GetPrimitive(); }
    unsigned GetBoneIndex() const { return boneTemplate->GetBoneIndex(); }
    const Primitive::Bone& GetBone() const { return boneTemplate->GetBone(); }
    const BoneTemplate& GetBoneTemplate() const { return *boneTemplate; }

    // Null for none. The element takes its bone's place among the part's elements.
    Part* GetPart() const { return part; }
    void SetPart(Part* newPart);

    Matrix3D GetWorldTransform() const;
    const Matrix3D& GetTransform() const { return transform; }
    // Only while it is in no scene; otherwise see Scene::ApplyPoses.
    void SetTransform(const Matrix3D& newTransform);
    PrimitiveRigidElement* GetPrimitiveRigidElement() const { return primitiveRigidElement; }
    // Null while it is in no scene.
    RigidElement* GetRigidElement() const;

    // The bone's, in the element's own frame.
    BoundingBox GetBoundingBox(Bounds) const override { return GetBone().bounds; }
    const Sphere& GetBoundingSphere() const { return boundingSphere; }
    Sphere GetWorldSphere() const {
        return {GetWorldTransform().TransformPoint(boundingSphere.center), boundingSphere.radius};
    }
    Scene* GetScene() const override;
    Type GetType() const override { return PrimitiveElementType; }
    // See Brick::SetHidden.
    bool IsHidden() const { return hidden; }

    // In the order of the bone.
    const BasicArray<RefPointer<ConnectionField>>& GetFields() const { return fields; }
    // By the element at the other end.
    const Connections& GetConnections() const { return connections; }
    // Whether no field has room for another connection.
    bool AreAllFieldsFull() const;
    // Takes the first joint of this element that can be turned into the user's hand, and the scene's former one out of
    // it. Null when there is none.
    RefPointer<ConnectionManipulator> CreateConnectionManipulator();

    PhysicsPrimitiveElement& GetPhysicsElement() const { return *physicsElement; }
    // Whose field it is.
    static PrimitiveElement& FromField(const ConnectionField& field) {
        return static_cast<PrimitiveElement&>(*field.GetContext());
    }
    // Whose physics it is.
    static PrimitiveElement& FromPhysics(const PhysicsPrimitiveElement& physicsElement) {
        return *static_cast<PrimitiveElement*>(physicsElement.GetUserValue());
    }
    // Appends the shape of the knob on this cell, if there is one.
    void AppendCellGeometry(const ConnectionField& field, int cell,
                            BasicArray<PhysicsGeometryIdentifier>& geometries) const;

    class CollisionVolumeVisitor {
    public:
        virtual ~CollisionVolumeVisitor() = default;
        virtual void VisitCapsule(const PhysicsGeometryCapsule&, const Matrix3D& /*world*/) {}
        virtual void VisitBox(const PhysicsGeometryBox&, const Matrix3D& /*world*/) {}
        virtual void VisitSphere(const PhysicsGeometrySphere&, const Matrix3D& /*world*/) {}
    };
    // Shows all that can collide at present, with the element at `world`.
    void VisitCollisionVolumes(const Matrix3D& world, CollisionVolumeVisitor& visitor) const;

private:
    friend class Part;
    friend class PrimitiveConnection;
    friend class PrimitiveRigidElement;
    friend class Regrouping;
    friend class Scene;
    friend class SceneIndex;
    template <class Self, class Node> friend class NodeConnection;

    Matrix3D GetWorldTransformation() const override { return GetWorldTransform(); }
    bool IsInSameRigidGroup(const ConnectionFieldContext& other) const override;
    VisualDebugger* GetSceneMonitor() const override;

    void SetHidden(bool newHidden, Scene* scene);
    void OnMaterialsChanged(const BasicArray<Pair<bool, unsigned>>& changes);

    Matrix3D transform;
    PrimitiveRigidElement* primitiveRigidElement = nullptr;
    Part* part = nullptr;
    RefPointer<const BoneTemplate> boneTemplate;
    Sphere boundingSphere; // in the element's own frame
    BasicArray<RefPointer<ConnectionField>> fields;
    Connections connections;
    RefPointer<PhysicsPrimitiveElement> physicsElement;
    int indexItem = -1; // in the scene's index
    bool hidden = false;
};
}
