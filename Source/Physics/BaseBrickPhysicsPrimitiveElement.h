/*
 * Holds the data of one shape of a body: its description, its placement, a user value and a link
 * back to the owner. The link and the index beside it are written by the rigid element, a friend,
 * which keeps both in step with its own array.
 */
#pragma once
#include "Physics/PhysicsElements.h"

namespace PLOQ {
class BaseBrickPhysicsRigidElement;

// What every engine's primitive element keeps.
class BaseBrickPhysicsPrimitiveElement : public PhysicsPrimitiveElement {
public:
    explicit BaseBrickPhysicsPrimitiveElement(const PhysicsPrimitiveElementDescription& newDescription)
        : description(newDescription) {}

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsPrimitiveElement>(this, id, found);
    }
    void OnFinalRelease() override;

    const Matrix3D& GetBoneTransform() const override { return description.inertiaTensor; }
    void* GetUserValue() const override { return userValue; }
    void SetUserValue(void* value) override { userValue = value; }
    void SetLocalTransform(const Matrix3D& transform) override { localTransform = transform; }

    const Matrix3D& GetLocalTransform() const { return localTransform; }
    // Null while it belongs to none.
    BaseBrickPhysicsRigidElement* GetRigidElement() const { return rigidElement; }

private:
    friend class BaseBrickPhysicsRigidElement;

    PhysicsPrimitiveElementDescription description;
    Matrix3D localTransform;
    void* userValue = nullptr;
    BaseBrickPhysicsRigidElement* rigidElement = nullptr;
    // Index in the owner's primitiveElements, kept so that removal needs no search. It has a
    // meaning only while rigidElement is set.
    unsigned placeInRigidElement = 0;
};
}
