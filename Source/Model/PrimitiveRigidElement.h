#pragma once
#include "Foundation/Matrix3D.h"
#include "Foundation/Sphere.h"
#include "Model/Element.h"

namespace PLOQ {
class PrimitiveRigidConnection;

// The lowest of the three groupings: elements that are connected rigidly with each other. Regrouping keeps it so.
class PrimitiveRigidElement : public Element {
public:
    using Connections = BasicMap<PrimitiveRigidElement*, RefPointer<PrimitiveRigidConnection>>;

    explicit PrimitiveRigidElement(const Matrix3D& newTransform);
    ~PrimitiveRigidElement() override;

    const BasicArray<RefPointer<PrimitiveElement>>& GetElements() const { return elements; }
    RigidElement* GetRigidElement() const { return rigidElement; }
    // What joins it to others, in whatever way.
    const Connections& GetConnections() const { return connections; }

    // Relative to the rigid element.
    const Matrix3D& GetTransform() const { return transform; }
    Matrix3D GetWorldTransform() const;
    // Both in its own frame.
    BoundingBox GetBoundingBox(Bounds bounds) const override;
    const Sphere& GetBoundingSphere() const { return boundingSphere; }
    Scene* GetScene() const override;

private:
    friend class Regrouping;
    friend class Scene;
    template <class Self, class Node> friend class NodeConnection;

    void UpdateBounds();
    void SetBounds(const BoundingBox& box);

    Matrix3D transform;
    RigidElement* rigidElement = nullptr;
    BoundingBox boundingBox;
    Sphere boundingSphere{1};
    BasicArray<RefPointer<PrimitiveElement>> elements;
    Connections connections;
};
}
