#pragma once
#include "Physics/PhysicsGeometry.h"

namespace PLOQ {
// How the mass of an element is spread. The physics keeps it for its owner.
struct PhysicsPrimitiveElementDescription {
    Matrix3D inertiaTensor;
    Vector3 centerOfMass;
    float mass = 0;
    int frictionType = 0;
};
// Of scenery, the mass says whether it can ever move: one of 0 never does. A negative one is told without its sign, and
// with the identity for an inertia tensor.
using PhysicsSceneryElementDescription = PhysicsPrimitiveElementDescription;

// What stands in a physics scene: a rigid element or scenery.
class PhysicsSceneElement : public IUnknown {
public:
    static constexpr InterfaceId Id{"dcae698e-59bf-4c9a-b442-bdc88cbcf353"};

    virtual void GetTransform(Matrix3D& transform) const = 0;
    // A pointer for the owner. The physics only keeps it.
    virtual void* GetUserValue() const = 0;
    virtual void SetUserValue(void* value) = 0;
};

// The collision shapes of one brick or of one bone of it. It gets its place in the scene by joining a rigid element.
class PhysicsPrimitiveElement : public IUnknown {
public:
    static constexpr InterfaceId Id{"5364c35b-ee96-46fc-b0c2-b4a70ca9a774"};

    // Switches a configurable geometry over. Without effect on others and beyond the last one. Configuration 0
    // is for a knob that `cover` sits on: solvers keep all others out of its place, for it comes back when that one
    // goes.
    virtual void SetConfiguration(int geometry, int configuration, const PhysicsPrimitiveElement* cover = nullptr) = 0;
    virtual int GetGeometryCount() const = 0;
    virtual bool GetGeometry(int geometry, PhysicsPlacedConfiguredGeometry& found) const = 0;
    // The matrix that begins the element's description.
    virtual const Matrix3D& GetBoneTransform() const = 0;
    // A pointer for the owner, who finds itself in a collision by it.
    virtual void* GetUserValue() const = 0;
    virtual void SetUserValue(void* value) = 0;
    // Partners never collide with each other. Who became a partner twice must be removed twice.
    virtual void AddPartner(PhysicsPrimitiveElement* other) = 0;
    virtual void RemovePartner(PhysicsPrimitiveElement* other) = 0;
    // Its place in the rigid element. Called by the rigid element that it joins.
    virtual void SetLocalTransform(const Matrix3D& transform) = 0;
};

// One body: bricks that only move together. It holds no references to its primitive elements; their owner takes them
// out before they go.
class PhysicsRigidElement : public PhysicsSceneElement {
public:
    static constexpr InterfaceId Id{"452ac4db-9d3b-4e95-8b88-105ad136e669"};

    // GetTransform tells the place at which the element was put or left by the last solver. This is the one that a
    // running simulation has brought it to.
    virtual void GetBodyTransform(Matrix3D& transform) const = 0;
    virtual const Matrix3D& GetBaseTransform() const = 0;
    // Moves the element at once and takes away its speed.
    virtual void SetTransform(const Matrix3D& transform) = 0;
    virtual void AddPrimitiveElement(PhysicsPrimitiveElement* element, const Matrix3D& localTransform) = 0;
    virtual void RemovePrimitiveElement(PhysicsPrimitiveElement* element) = 0;
    virtual bool IsMoving() const = 0;
    virtual void ResetDamping() = 0;
};

// Ground and other things that are no bricks.
class PhysicsSceneryElement : public PhysicsSceneElement {
public:
    static constexpr InterfaceId Id{"116475f6-f800-4d5d-bf2b-d126ae5ef87e"};

    virtual const Matrix3D& GetDescriptionTransform() = 0;
    virtual int GetGeometryCount() const = 0;
    virtual bool GetGeometry(int geometry, PhysicsPlacedConfiguredGeometry& found) const = 0;
    // Without effect when the description's mass is 0.
    virtual void SetMovable(bool movable) = 0;
    virtual bool IsMovable() const = 0;
    // Both act in the next step of the simulation, in world space.
    virtual void AddForce(const Vector3& force) = 0;
    virtual void AddForceAtPosition(const Vector3& force, const Vector3& position) = 0;
};
}
