#pragma once
#include "Foundation/BasicArray.h"
#include "Physics/PhysicsElements.h"

namespace PLOQ {
class BaseBrickPhysicsConnectionHelper;
class BaseBrickPhysicsPrimitiveElement;
class BaseBrickPhysicsScene;

// What every engine's rigid element keeps: its primitive elements, its joints, and its transform as the scene model
// knows it. The simulation has a transform of its own, which GetBodyTransform tells and ReadBodyTransform takes over.
class BaseBrickPhysicsRigidElement : public PhysicsRigidElement {
public:
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsRigidElement, PhysicsSceneElement>(this, id, found);
    }
    void OnFinalRelease() override;

    void GetTransform(Matrix3D& out) const override { out = transform; }
    const Matrix3D& GetBaseTransform() const override { return baseTransform; }
    void* GetUserValue() const override { return userValue; }
    void SetUserValue(void* value) override { userValue = value; }
    void AddPrimitiveElement(PhysicsPrimitiveElement* element, const Matrix3D& localTransform) override;
    void RemovePrimitiveElement(PhysicsPrimitiveElement* element) override;

    const Matrix3D& GetTransform() const { return transform; }
    virtual void ReadBodyTransform() { GetBodyTransform(transform); }
    struct Heights {
        float lowest = MaxFloat, highest = -MaxFloat;
    };
    // Of its shapes, in the world; the defaults when it has none.
    virtual Heights GetHeights() const = 0;
    BaseBrickPhysicsScene* GetScene() const { return scene; }
    const BasicArray<BaseBrickPhysicsPrimitiveElement*>& GetPrimitiveElements() const { return primitiveElements; }
    const BasicArray<BaseBrickPhysicsConnectionHelper*>& GetHelpers() const { return helpers; }

protected:
    friend class BaseBrickPhysicsConnectionHelper;
    friend class BaseBrickPhysicsScene;
    friend class HingeGroupCollector;

    // Called after an element has joined and before it leaves.
    virtual void OnAddPrimitiveElement(BaseBrickPhysicsPrimitiveElement* element) = 0;
    virtual void OnRemovePrimitiveElement(BaseBrickPhysicsPrimitiveElement* element) = 0;
    // The end of an update in which the element has changed: brings the body up to date.
    virtual void Flush() = 0;
    // The element leaves its scene.
    virtual void DestroyBody() = 0;

    void MarkChanged();

    Matrix3D transform;

private:
    BaseBrickPhysicsScene* scene = nullptr;
    void* userValue = nullptr;
    Matrix3D baseTransform;
    BasicArray<BaseBrickPhysicsConnectionHelper*> helpers;
    BasicArray<BaseBrickPhysicsPrimitiveElement*> primitiveElements;
    int placeInScene = -1;
    bool changed = false; // stands in the scene's list of changed elements
    bool visited = false; // a note of the scene's walk along the joints
};
}
