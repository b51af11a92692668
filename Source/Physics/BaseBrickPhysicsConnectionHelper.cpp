/*
 * Keeps the links between a joint, its two elements and its scene consistent, and judges how well
 * the joint holds. Relink enters the joint in the elements' lists and, if it has no scene yet, in
 * that of element A; LeaveElements and JoinScene undo this. A changed joint also waits in the
 * scene's list of changed helpers, with a flag that tells whether it stands there.
 */
#include "Physics/BaseBrickPhysicsConnectionHelper.h"
#include "Physics/BaseBrickPhysicsRigidElement.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
// Takes out one entry at most and does nothing when there is none. A joint with the same element
// at both ends is listed there twice, and LeaveElements calls this once for each end.
template <class T> static void RemoveLast(BasicArray<T*>& list, T* item) {
    // From the end: what solvers add for a while leaves first.
    for (T** place = list.end(); place != list.begin();)
        if (*--place == item)
            return list.Erase(place);
}

BaseBrickPhysicsConnectionHelper::BaseBrickPhysicsConnectionHelper(const PhysicsJointEnd& newA,
                                                                   const PhysicsJointEnd& newB) {
    Relink(newA, newB);
}

// Unlink is no use here: it calls ReleaseConstraint, which is pure virtual at this level.
BaseBrickPhysicsConnectionHelper::~BaseBrickPhysicsConnectionHelper() {
    // The constraint has gone with the derived class.
    LeaveElements();
    JoinScene(nullptr);
}

BaseBrickPhysicsRigidElement* BaseBrickPhysicsConnectionHelper::GetElement(PhysicsSide side) const {
    // The cast relies on each joint end being given an element of this family.
    return static_cast<BaseBrickPhysicsRigidElement*>(GetEnd(side).element);
}

BaseBrickPhysicsRigidElement*
BaseBrickPhysicsConnectionHelper::GetOther(const BaseBrickPhysicsRigidElement* element) const {
    // Whatever isn't A's element counts as B's, so the argument must be one of the two.
    return GetElement(element == a.element ? PhysicsSide::B : PhysicsSide::A);
}

void BaseBrickPhysicsConnectionHelper::MarkChanged() {
    // The flag keeps the joint from being listed twice, however often it changes before the
    // scene's update.
    if (changed || !scene)
        return;
    changed = true;
    scene->changedHelpers.PushBack(this);
}

void BaseBrickPhysicsConnectionHelper::Unlink() {
    // The solver hears of it first, while the elements and the constraint can still be reached
    // through the joint.
    if (scene)
        scene->TellSolver(&BaseBrickPhysicsSimulationSolver::OnConnectionRemoved, this);
    ReleaseConstraint();
    LeaveElements();
    JoinScene(nullptr);
}

void BaseBrickPhysicsConnectionHelper::Relink(const PhysicsJointEnd& newA, const PhysicsJointEnd& newB) {
    LeaveElements();
    a = newA;
    b = newB;
    for (PhysicsSide side : {PhysicsSide::A, PhysicsSide::B})
        if (BaseBrickPhysicsRigidElement* element = GetElement(side))
            element->helpers.PushBack(this);
    // Has to come before MarkChanged, which does nothing without a scene. A joint that already has
    // a scene stays in it.
    if (!scene && a.element)
        JoinScene(GetElement(PhysicsSide::A)->scene);
    MarkChanged();
}

void BaseBrickPhysicsConnectionHelper::LeaveElements() {
    for (PhysicsSide side : {PhysicsSide::A, PhysicsSide::B})
        if (BaseBrickPhysicsRigidElement* element = GetElement(side))
            RemoveLast(element->helpers, this);
    a.element = b.element = nullptr;
}

void BaseBrickPhysicsConnectionHelper::JoinScene(BaseBrickPhysicsScene* newScene) {
    if (scene) {
        RemoveLast(scene->helpers, this);
        if (changed)
            RemoveLast(scene->changedHelpers, this);
    }
    // Cleared so that MarkChanged can enter the joint in the new scene's list.
    changed = false;
    scene = newScene;
    if (scene)
        scene->helpers.PushBack(this);
}

Fulfilment BaseBrickPhysicsConnectionHelper::Judge(const FulfilmentTolerances& tolerances, Measure measure) {
    if (!a.element || !b.element)
        return Fulfilment::Fulfilled;
    Matrix3D worldA, worldB;
    GetElement(PhysicsSide::A)->GetBodyTransform(worldA);
    GetElement(PhysicsSide::B)->GetBodyTransform(worldB);
    const float distanceSquared =
        Vector3::DistanceSquared(worldA.TransformPoint(a.position), worldB.TransformPoint(b.position));
    float cosine = 1;
    // Without the sign, axes that point in opposite directions count as aligned. With Points the
    // cosine stays 1 and the distance alone decides.
    if (measure == Measure::PointsAndAxes)
        cosine = Abs(Vector3::Dot(worldA.TransformVector(a.axis), worldB.TransformVector(b.axis)));

    // With UsualTolerances a gap of 0.02 gives 0.0004 and is fulfilled, 0.1 gives 0.01 and is
    // converging, 0.3 gives 0.09 and is a miss.
    if (distanceSquared < tolerances.fulfilledDistanceSquared && cosine > tolerances.fulfilledAxisCosine) {
        misses = 0;
        return Fulfilment::Fulfilled;
    }
    if (distanceSquared < tolerances.acceptableDistanceSquared && cosine > tolerances.acceptableAxisCosine) {
        misses = 0;
        return Fulfilment::Converging;
    }
    // With 3 allowed misses the first two in a row still pass as converging and the third is
    // dislocated; any better result in between starts the count again.
    return ++misses < tolerances.allowedMisses ? Fulfilment::Converging : Fulfilment::Dislocated;
}
}
