#pragma once
#include "Foundation/BasicArray.h"
#include "Physics/AnchorPhysicsSolver.h"
#include "Physics/Kit/KitAnchorJoint.h"
#include <array>

namespace PLOQ {
class BaseBrickPhysicsRigidElement;
class KitAnchorSolver;

// One hold of a KitAnchorSolver on an element. The solver refers to it until it is detached; afterwards it only tells
// what it was for.
class KitAnchor : public AnchorPhysicsSolverAnchor {
public:
    KitAnchor(KitAnchorSolver& newSolver, BaseBrickPhysicsRigidElement* newElement, const Matrix3D& newLocal,
              const Matrix3D& newTarget, const BasicArray<PhysicsRigidElement*>& newElements);

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<AnchorPhysicsSolverAnchor>(this, id, found);
    }
    void SetUserValue(void* value) override { userValue = value; }
    void* GetUserValue() const override { return userValue; }
    PhysicsRigidElement* GetRigidElement() const override;
    const Matrix3D& GetLocalTransform() const override { return local; }
    const Matrix3D& GetTargetTransform() const override { return target; }
    int GetElementCount() const override { return static_cast<int>(elements.Size()); }
    PhysicsRigidElement* const* GetElements() const override { return elements.Data(); }
    void SetTargetTransform(const Matrix3D& newTarget) override;
    void Detach() override;

    void RemovePull() override { pull.reset(); }
    void SetPull(const Vector3& localPoint, const Vector3& targetPoint) override;
    void RemoveBallJoint() override { Remove(Ball); }
    void SetBallJoint(const Vector3& localPoint, const Vector3& worldPoint) override;
    void RemoveSlideJoint() override { Remove(Slide); }
    void SetSlideJoint(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                       const Vector3& worldAxis, const Vector3& localRow, const Vector3& worldRow) override;
    void RemoveOrientationLock() override { Remove(Orientation); }
    void SetOrientationLock(float strength) override;
    void RemoveAxisAlignmentA() override { Remove(AlignmentA); }
    void SetAxisAlignmentA(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                           const Vector3& worldAxis, const Vector3& worldDirection, float distance) override;
    void RemoveAxisAlignmentB() override { Remove(AlignmentB); }
    void SetAxisAlignmentB(const Vector3& localPoint, const Vector3& localAxis, const Vector3& worldPoint,
                           const Vector3& worldAxis, const Vector3& worldDirection, float distance) override;
    State Check() override;

    void EnableGeometries(const PhysicsGeometryIdentifier* geometries, int count) override;
    void DisableGeometries(const PhysicsGeometryIdentifier* geometries, int count) override;

private:
    friend class KitAnchorSolver;

    enum Kind { Ball, Slide, AlignmentA, AlignmentB, Orientation, KindCount };
    void Add(Kind kind, KitJoint::Kind jointKind, const KitJoint::End& a, const KitJoint::End& b);
    void Remove(Kind kind) { joints[kind].reset(); }
    KitBody& GetBody() const;
    // How many bodies have to be moved. More than so many are moved more slowly, for the brick that is grabbed takes
    // all the force.
    btScalar GetLoad() const { return btMin(elements.Size(), 100u); }
    // Who is drawn to a point nearby is being connected there: its knobs must be let in.
    bool IsSlidingIn() const { return joints[Ball] && joints[Ball]->GetDistance() < 1; }
    // Of the point that is pulled; without one, of the whole body.
    btScalar GetSpeed() const;
    // Switches the shapes that it has disabled on, and off again.
    void SetDisabledShown(bool shown) const;
    // Before each step of the solver, and after each part of it.
    void BeginStep();
    void Update(bool calm);
    // Lets go of everything, and of the solver.
    void Clear();
    void SetPullStrength(btScalar strength);

    KitAnchorSolver* solver; // null once detached
    BaseBrickPhysicsRigidElement* element;
    Matrix3D local, target;
    BasicArray<PhysicsRigidElement*> elements;
    void* userValue = nullptr;
    bool isNew = true; // has changed since the last step, so that nobody knows yet what comes of it
    btTransform placeBeforeStep = btTransform::getIdentity();
    bool wasCalm = true; // nothing of the last step had to be taken back
    std::unique_ptr<KitJoint> pull;
    btScalar pullStrength = 1;
    std::array<std::unique_ptr<KitAnchorJoint>, KindCount> joints;
    std::vector<PhysicsGeometryIdentifier> disabled;
};
}
