/*
 * Makes the scenes, elements, geometries and connections of the physics engine, and gives all
 * callers the same engine. The engine enters itself in a static pointer when it is built and
 * clears that on its final release, so requests in between share it and a later one builds
 * another. Scenes, boxes, cylinders, spheres and capsules are handed the engine's one list of
 * geometries, while height fields and configurable geometries do without it. Connections are built
 * from their two ends alone.
 */
#include "Physics/Kit/KitBrickPhysics.h"
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitPhysicsGeometry.h"
#include "Physics/Kit/KitPhysicsScene.h"

namespace PLOQ {
namespace {
class KitBrickPhysics : public BrickPhysics {
public:
    // Not a counted reference: that would be a hold of the engine on itself, and its final release
    // would never come.
    static inline KitBrickPhysics* instance = nullptr;

    KitBrickPhysics() { instance = this; }
    // Without this, the next request would be given the engine that has just been released.
    void OnFinalRelease() override { instance = nullptr; }
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<BrickPhysics>(this, id, found);
    }

    // The scene becomes the owner of the universe. A caller must neither delete it afterwards nor
    // pass it to a second scene.
    RefPointer<PhysicsScene> CreateScene(KitWorld* universe) override {
        return new KitPhysicsScene(geometries.Get(), std::unique_ptr<KitWorld>(universe));
    }
    RefPointer<PhysicsRigidElement> CreateRigidElement() override { return new KitPhysicsRigidElement; }
    RefPointer<PhysicsPrimitiveElement>
    CreatePrimitiveElement(const PhysicsPlacedConfiguredGeometry* items, int count,
                           const PhysicsPrimitiveElementDescription& description) override {
        return new KitPhysicsPrimitiveElement(items, count, description);
    }
    RefPointer<PhysicsSceneryElement>
    CreateSceneryElement(const PhysicsPlacedConfiguredGeometry* items, int count,
                         const PhysicsSceneryElementDescription& description) override {
        return new KitPhysicsSceneryElement(items, count, description);
    }

    RefPointer<PhysicsGeometryBox> CreateGeometryBox(const Vector3& halfExtents) override {
        return new KitPhysicsGeometryBox(halfExtents, geometries.Get());
    }
    RefPointer<PhysicsGeometryCylinder> CreateGeometryCylinder(float radius, float height) override {
        return new KitPhysicsGeometryCylinder(radius, height, geometries.Get());
    }
    RefPointer<PhysicsGeometrySphere> CreateGeometrySphere(float radius) override {
        return new KitPhysicsGeometrySphere(radius, geometries.Get());
    }
    RefPointer<PhysicsGeometryCapsule> CreateGeometryCapsule(float radius, float length) override {
        return new KitPhysicsGeometryCapsule(radius, length, geometries.Get());
    }
    RefPointer<PhysicsGeometryConfigable> CreateGeometryConfigable() override {
        return new KitPhysicsGeometryConfigable;
    }
    RefPointer<PhysicsGeometrySampledHeightField>
    CreateGeometrySampledHeightField(int rows, int columns, const Vector3& scale, bool flag,
                                     const BasicArray<float>& heights) override {
        // At least two samples each way are needed to span a cell, and the heights must fill the
        // grid exactly: 3 rows of 4 columns take 12 of them. The product is formed in a wider type
        // because 65536 * 65536 would overflow an int. Callers have to expect null when the sizes
        // don't fit.
        if (rows < 2 || columns < 2 || static_cast<long long>(rows) * columns != heights.Size())
            return nullptr;
        return new KitPhysicsGeometrySampledHeightField(rows, columns, scale, flag, heights);
    }

    RefPointer<PhysicsFreeConnection> CreateFreeConnection(PhysicsRigidElement* a, PhysicsRigidElement* b) override {
        // A free connection is given its elements only; the other fields of both ends keep their
        // empty defaults.
        return new KitPhysicsFreeConnection({a, {}, {}, {}}, {b, {}, {}, {}});
    }
    RefPointer<PhysicsHingeConnection> CreateHingeConnection(const PhysicsJointEnd& a,
                                                             const PhysicsJointEnd& b) override {
        return new KitPhysicsHingeConnection(a, b);
    }
    RefPointer<PhysicsSliderConnection> CreateSliderConnection(const PhysicsJointEnd& a,
                                                               const PhysicsJointEnd& b) override {
        return new KitPhysicsSliderConnection(a, b);
    }
    RefPointer<PhysicsSlideHingeConnection> CreateSlideHingeConnection(const PhysicsJointEnd& a,
                                                                       const PhysicsJointEnd& b) override {
        return new KitPhysicsSlideHingeConnection(a, b);
    }
    RefPointer<PhysicsBallConnection> CreateBallConnection(const PhysicsJointEnd& a,
                                                           const PhysicsJointEnd& b) override {
        return new KitPhysicsBallConnection(a, b);
    }

private:
    // Made together with the engine and never replaced, so Get can be passed on without a check
    // for null.
    RefPointer<KitGeometryList> geometries{new KitGeometryList};
};
}

// The constructor sets the shared pointer, which is why nothing is stored here. The reference
// returned may be the only one: if the caller drops it at once, the engine goes, and the next call
// starts with a new one and a new list of geometries.
RefPointer<BrickPhysics> CreateKitBrickPhysics() {
    return KitBrickPhysics::instance ? KitBrickPhysics::instance : new KitBrickPhysics;
}
}
