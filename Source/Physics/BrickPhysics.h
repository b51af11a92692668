#pragma once
#include "Foundation/BasicArray.h"
#include "Physics/PhysicsElements.h"
#include "Physics/PhysicsGeometry.h"

namespace PLOQ {
class KitWorld;
class PhysicsBallConnection;
class PhysicsFreeConnection;
class PhysicsHingeConnection;
class PhysicsScene;
class PhysicsSlideHingeConnection;
class PhysicsSliderConnection;
struct PhysicsJointEnd;

// The engine: makes everything that the physics is made of. There is one for the whole program.
class BrickPhysics : public IUnknown {
public:
    static constexpr InterfaceId Id{"74e91762-2c7c-47d4-8faa-1594574bbb8f"};

    // Called around a long run of tests, such as finding building steps.
    virtual void BeginHook() {}
    virtual void EndHook() {}

    // A scene makes its own universe, or takes over the given one.
    virtual RefPointer<PhysicsScene> CreateScene(KitWorld* universe = nullptr) = 0;
    virtual RefPointer<PhysicsRigidElement> CreateRigidElement() = 0;
    virtual RefPointer<PhysicsPrimitiveElement>
    CreatePrimitiveElement(const PhysicsPlacedConfiguredGeometry* geometries, int count,
                           const PhysicsPrimitiveElementDescription& description) = 0;
    virtual RefPointer<PhysicsSceneryElement>
    CreateSceneryElement(const PhysicsPlacedConfiguredGeometry* geometries, int count,
                         const PhysicsSceneryElementDescription& description) = 0;

    virtual RefPointer<PhysicsGeometryBox> CreateGeometryBox(const Vector3& halfExtents) = 0;
    virtual RefPointer<PhysicsGeometryCylinder> CreateGeometryCylinder(float radius, float height) = 0;
    virtual RefPointer<PhysicsGeometrySphere> CreateGeometrySphere(float radius) = 0;
    virtual RefPointer<PhysicsGeometryCapsule> CreateGeometryCapsule(float radius, float length) = 0;
    virtual RefPointer<PhysicsGeometryConfigable> CreateGeometryConfigable() = 0;
    // `heights` are given row by row. Null when there are fewer than two rows or columns, or not a height for each
    // sample.
    virtual RefPointer<PhysicsGeometrySampledHeightField>
    CreateGeometrySampledHeightField(int rows, int columns, const Vector3& scale, bool flag,
                                     const BasicArray<float>& heights) = 0;

    // Both elements must be in the same scene.
    virtual RefPointer<PhysicsFreeConnection> CreateFreeConnection(PhysicsRigidElement* a, PhysicsRigidElement* b) = 0;
    virtual RefPointer<PhysicsHingeConnection> CreateHingeConnection(const PhysicsJointEnd& a,
                                                                     const PhysicsJointEnd& b) = 0;
    virtual RefPointer<PhysicsSliderConnection> CreateSliderConnection(const PhysicsJointEnd& a,
                                                                       const PhysicsJointEnd& b) = 0;
    virtual RefPointer<PhysicsSlideHingeConnection> CreateSlideHingeConnection(const PhysicsJointEnd& a,
                                                                               const PhysicsJointEnd& b) = 0;
    virtual RefPointer<PhysicsBallConnection> CreateBallConnection(const PhysicsJointEnd& a,
                                                                   const PhysicsJointEnd& b) = 0;
};
}
