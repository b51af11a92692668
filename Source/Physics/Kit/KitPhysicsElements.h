#pragma once
#include "Physics/BaseBrickPhysicsPrimitiveElement.h"
#include "Physics/BaseBrickPhysicsRigidElement.h"
#include "Physics/Kit/KitBody.h"
#include "Physics/Kit/KitPlacedGeometries.h"

namespace PLOQ {
class KitPhysicsScene;

class KitPhysicsPrimitiveElement : public BaseBrickPhysicsPrimitiveElement {
public:
    KitPhysicsPrimitiveElement(const PhysicsPlacedConfiguredGeometry* items, int count,
                               const PhysicsPrimitiveElementDescription& newDescription)
        : BaseBrickPhysicsPrimitiveElement(newDescription), geometries(items, count, this) {}

    void SetConfiguration(int geometry, int configuration, const PhysicsPrimitiveElement* cover) override {
        geometries.SetConfiguration(geometry, configuration, cover);
    }
    int GetGeometryCount() const override { return geometries.GetCount(); }
    bool GetGeometry(int geometry, PhysicsPlacedConfiguredGeometry& found) const override {
        return geometries.Get(geometry, found);
    }
    void AddPartner(PhysicsPrimitiveElement* other) override;
    void RemovePartner(PhysicsPrimitiveElement* other) override;

    // Switches shapes out of all collisions and in again; -1 for all of them.
    void SetEnabled(int geometry, bool enabled) { geometries.SetEnabled(geometry, enabled); }
    const KitComposite& GetComposite() const { return geometries.GetComposite(); }

private:
    friend class KitPhysicsRigidElement;

    KitPlacedGeometries geometries;
    KitBody::Placement* placement = nullptr; // in the body of its rigid element
};

// Its body is in the scene's world from the end of the first update in which it has primitive elements, to the end of
// the one in which it loses the last.
class KitPhysicsRigidElement : public BaseBrickPhysicsRigidElement {
public:
    void GetBodyTransform(Matrix3D& out) const override;
    void ReadBodyTransform() override;
    Heights GetHeights() const override;
    void SetTransform(const Matrix3D& newTransform) override;
    bool IsMoving() const override;
    void ResetDamping() override;

    KitBody& GetBody() { return body; }

protected:
    void OnAddPrimitiveElement(BaseBrickPhysicsPrimitiveElement* element) override;
    void OnRemovePrimitiveElement(BaseBrickPhysicsPrimitiveElement* element) override;
    void Flush() override;
    void DestroyBody() override;

private:
    KitBody body;
    btTransform placed; // where the body was when `transform` was set: rounded, the two are the same
};

// Every rigid element of this engine is such a one.
inline KitBody& GetBody(BaseBrickPhysicsRigidElement* element) {
    return static_cast<KitPhysicsRigidElement*>(element)->GetBody();
}

class KitPhysicsSceneryElement : public PhysicsSceneryElement {
public:
    KitPhysicsSceneryElement(const PhysicsPlacedConfiguredGeometry* items, int count,
                             const PhysicsSceneryElementDescription& newDescription)
        : description(newDescription), geometries(items, count, nullptr) {}

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsSceneryElement, PhysicsSceneElement>(this, id, found);
    }
    void OnFinalRelease() override;

    void GetTransform(Matrix3D& transform) const override;
    void* GetUserValue() const override { return userValue; }
    void SetUserValue(void* value) override { userValue = value; }
    const Matrix3D& GetDescriptionTransform() override;
    int GetGeometryCount() const override { return geometries.GetCount(); }
    bool GetGeometry(int geometry, PhysicsPlacedConfiguredGeometry& found) const override {
        return geometries.Get(geometry, found);
    }
    void SetMovable(bool newMovable) override;
    bool IsMovable() const override { return movable; }
    void AddForce(const Vector3& force) override;
    void AddForceAtPosition(const Vector3& force, const Vector3& position) override;

    // Called by the scene that it joins, or leaves with null.
    void JoinScene(KitPhysicsScene* newScene, const Matrix3D& transform, unsigned newFlags);
    KitPhysicsScene* GetScene() const { return scene; }
    unsigned GetFlags() const { return flags; }
    const KitBody& GetBody() const { return body; }

private:
    PhysicsSceneryElementDescription description;
    KitPlacedGeometries geometries;
    KitBody body;
    KitPhysicsScene* scene = nullptr;
    void* userValue = nullptr;
    unsigned flags = 1;
    bool movable = false;
};
}
