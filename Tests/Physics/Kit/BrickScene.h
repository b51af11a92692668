/*
 * Gives the physics tests a small world of their own and short calls to fill and question it. Make
 * and MakeBox only create an element; Add puts it into the scene on a rigid element of its own.
 * HasRoom asks whether an element would fit at a place without adding it, so a test can try many
 * places with the same element.
 */
#pragma once
#include "Foundation/Maths.h"
#include "Physics/BrickPhysics.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include "Physics/PhysicsConnection.h"
#include "Physics/PhysicsScene.h"
#include "Physics/PhysicsSnapshot.h"
#include "Support/IsNear.h"
#include <vector>

namespace PLOQ {
inline Matrix3D At(const Vector3& position) {
    Matrix3D transform;
    transform.SetPosition(position);
    return transform;
}
// The thing turns about its own origin and then goes to the position, so the position is not
// turned with it.
inline Matrix3D At(const Vector3& position, const Vector3& axis, float angle) {
    Matrix3D transform;
    transform.SetRotation(axis, angle);
    transform.SetPosition(position);
    return transform;
}

// A physics scene with bricks that are made of one box each.
struct BrickScene {
    // Half the size of a 2 x 4 brick, as the catalogue has it: 0.01 inside its faces.
    static inline const Vector3 Brick2x4{0.79f, 0.47f, 1.59f};

    RefPointer<BrickPhysics> physics = CreateKitBrickPhysics();
    RefPointer<PhysicsScene> scene = physics->CreateScene();
    // Add appends to both lists, so index i names the element and the rigid element of the same
    // call.
    std::vector<RefPointer<PhysicsPrimitiveElement>> elements;
    std::vector<RefPointer<PhysicsRigidElement>> rigids;

    RefPointer<PhysicsPrimitiveElement> Make(const RefPointer<PhysicsGeometry>& geometry,
                                             const Matrix3D& place = Matrix3D::Identity(), int configuration = 1) {
        const PhysicsPlacedConfiguredGeometry item{geometry, place, configuration};
        return physics->CreatePrimitiveElement(&item, 1, {});
    }
    RefPointer<PhysicsPrimitiveElement> MakeBox(const Vector3& halfExtents = Brick2x4) {
        return Make(physics->CreateGeometryBox(halfExtents));
    }

    RefPointer<PhysicsRigidElement> Add(const RefPointer<PhysicsPrimitiveElement>& element, const Matrix3D& transform) {
        elements.push_back(element);
        const RefPointer<PhysicsRigidElement> rigid = physics->CreateRigidElement();
        scene->BeginUpdate();
        rigid->AddPrimitiveElement(element.Get(), Matrix3D::Identity());
        scene->AddRigidElement(rigid.Get(), transform);
        scene->EndUpdate();
        rigids.push_back(rigid);
        return rigid;
    }

    bool HasRoom(const RefPointer<PhysicsPrimitiveElement>& element, const Matrix3D& transform,
                 PhysicsCollisionCallback* callback = nullptr) {
        // The scene takes arrays of pointers, so the addresses of these two locals serve as arrays
        // of length one.
        PhysicsPrimitiveElement* tested = element.Get();
        const Matrix3D* place = &transform;
        return scene->TestInsertPrimitiveElements(1, &tested, &place, callback, nullptr);
    }
};
}
