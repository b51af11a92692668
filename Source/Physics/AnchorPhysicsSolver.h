#pragma once
#include "Foundation/Matrix3D.h"
#include "Physics/PhysicsCallbacks.h"
#include "Physics/PhysicsSolver.h"

namespace PLOQ {
class PhysicsRigidElement;

// Holds on to one brick and draws it to a target. A grabbed point or axis is given in the brick's own frame, the one
// that it shall meet in world space. Each kind of joint exists once in an anchor; setting it again replaces it.
class AnchorPhysicsSolverAnchor : public IUnknown {
public:
    static constexpr InterfaceId Id{"d0e68191-6a2a-4710-ac8a-5ee547719926"};

    // A pointer for the owner. The solver only keeps it.
    virtual void SetUserValue(void* value) = 0;
    virtual void* GetUserValue() const = 0;

    virtual PhysicsRigidElement* GetRigidElement() const = 0;
    virtual const Matrix3D& GetLocalTransform() const = 0;
    virtual const Matrix3D& GetTargetTransform() const = 0;
    // The elements that this anchor sets free to move.
    virtual int GetElementCount() const = 0;
    virtual PhysicsRigidElement* const* GetElements() const = 0;
    // Without a callback that hears of it, the brick is pulled to the new target.
    virtual void SetTargetTransform(const Matrix3D& target) = 0;
    // Takes the anchor out of its solver.
    virtual void Detach() = 0;

    virtual void RemovePull() = 0;
    virtual void SetPull(const Vector3& localPoint, const Vector3& targetPoint) = 0;
    virtual void RemoveBallJoint() = 0;
    virtual void SetBallJoint(const Vector3& localPoint, const Vector3& worldPoint) = 0;
    virtual void RemoveSlideJoint() = 0;
    // With two directions across the axes, these end up whole quarter turns apart, as rows of knobs need.
    virtual void SetSlideJoint(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                               const Vector3& worldAxis, const Vector3& localRow = {},
                               const Vector3& worldRow = {}) = 0;
    virtual void RemoveOrientationLock() = 0;
    virtual void SetOrientationLock(float strength) = 0;
    // Both hold the brick's axis parallel to the world axis, free to slide along it and to turn about it. With A it
    // lies `distance` away from the world axis in the given direction; with B just so far away, whatever the direction.
    virtual void RemoveAxisAlignmentA() = 0;
    virtual void SetAxisAlignmentA(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                                   const Vector3& worldAxis, const Vector3& worldDirection, float distance) = 0;
    virtual void RemoveAxisAlignmentB() = 0;
    virtual void SetAxisAlignmentB(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                                   const Vector3& worldAxis, const Vector3& worldDirection, float distance) = 0;

    // Moving as well until the solver has made a step with what was set last. Once it has arrived, what hangs on it may
    // still be creeping on, but everything can stay as it is.
    enum State { Moving = 0, Stuck = 1, Arrived = 2 };
    virtual State Check() = 0;

    // Switch shapes out of all collisions and in again.
    virtual void EnableGeometries(const PhysicsGeometryIdentifier* geometries, int count) = 0;
    virtual void DisableGeometries(const PhysicsGeometryIdentifier* geometries, int count) = 0;
};

// Hears of the anchors as well.
class AnchorPhysicsSolverCallback : public PhysicsSolverCallback {
public:
    static constexpr InterfaceId Id{"8e11929b-f02e-42d3-9ae1-296f3b1b8946"};

    virtual void OnAnchorAdded(AnchorPhysicsSolverAnchor*) {}
    virtual void OnAnchorRemoved(AnchorPhysicsSolverAnchor*) {}
    virtual void OnAnchorTargetChanged(AnchorPhysicsSolverAnchor*) {}
    // Tells which contacts may stay when the bricks are let go. Null: none.
    virtual PhysicsCollisionCallback* GetContactJudge() { return nullptr; }
};

// Lets people drag bricks: whatever an anchor holds is drawn to its target, and what hangs on it follows. When
// an anchor or the solver goes, the bricks are left where they last had room and all joints held.
class AnchorPhysicsSolver : public IUnknown {
public:
    static constexpr InterfaceId Id{"e9da863d-ec13-40da-ac0d-7d81c21a66d9"};

    virtual PhysicsSolverCallback* GetCallback() const = 0;
    // `local` is the grabbed frame in the element's own space, `target` the world frame that it shall come to. Sets the
    // listed elements free, and the grabbed one. Null once the solver has ended.
    virtual RefPointer<AnchorPhysicsSolverAnchor> CreateAnchor(PhysicsRigidElement* element, const Matrix3D& local,
                                                               const Matrix3D& target, int count,
                                                               PhysicsRigidElement* const* elements) = 0;
};
}
