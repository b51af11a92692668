#pragma once
#include "Foundation/Matrix3D.h"
#include "Foundation/Sphere.h"
#include "Model/Element.h"
#include "Physics/PhysicsElements.h"

namespace PLOQ {
class ConnectionManipulator;
class HingedElement;
class RigidConnection;

// The middle one of the three groupings: what moves as one body of the physics. Those of its PrimitiveRigidElements
// that are not connected rigidly are held by joints that lock each other. Regrouping keeps it so.
class RigidElement : public Element {
public:
    using Connections = BasicMap<RigidElement*, RefPointer<RigidConnection>>;

    explicit RigidElement(const RefPointer<PhysicsRigidElement>& newPhysicsElement);
    ~RigidElement() override;

    const BasicArray<RefPointer<PrimitiveRigidElement>>& GetPrimitiveRigidElements() const { return rigids; }
    HingedElement* GetHingedElement() const { return hingedElement; }
    // The joints to its neighbours.
    const Connections& GetConnections() const { return connections; }
    // Like PrimitiveElement::CreateConnectionManipulator, for the joints of the whole body.
    RefPointer<ConnectionManipulator> CreateConnectionManipulator();

    // The world transform. The physics keeps it, and solvers change it.
    Matrix3D GetTransform() const;
    PhysicsRigidElement& GetPhysicsElement() const { return *physicsElement; }
    // Both in the body's frame.
    BoundingBox GetBoundingBox(Bounds bounds) const override;
    const Sphere& GetBoundingSphere() const { return boundingSphere; }
    Scene* GetScene() const override;

private:
    friend class Regrouping;
    friend class Scene;
    friend class SceneIndex;
    template <class Self, class Node> friend class NodeConnection;

    void UpdateBounds();
    void SetBounds(const BoundingBox& box);

    HingedElement* hingedElement = nullptr;
    BoundingBox boundingBox;
    Sphere boundingSphere{1};
    BasicArray<RefPointer<PrimitiveRigidElement>> rigids;
    Connections connections;
    RefPointer<PhysicsRigidElement> physicsElement;
    Matrix3D indexedTransform; // where the scene's index has its elements
};
}
