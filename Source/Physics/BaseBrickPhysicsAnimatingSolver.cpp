/*
 * Runs the scene's physics on a list of elements, which are free to move between Begin and End and
 * held again afterwards. Step moves the bodies and copies the result back to the elements. The
 * scene's notices keep the list up to date, and gravity is in force just while this solver runs.
 */
#include "Physics/BaseBrickPhysicsAnimatingSolver.h"
#include "Physics/BaseBrickPhysicsRigidElement.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
void BaseBrickPhysicsAnimatingSolver::SetGravity(const Vector3& newGravity) {
    gravity = newGravity;
    // Another solver may be at work, and its gravity must stay; Begin applies the new value later.
    if (scene.GetCurrentSolver() == this)
        scene.SetGravity(gravity);
}

void BaseBrickPhysicsAnimatingSolver::Begin() {
    scene.SetGravity(gravity);
    for (BaseBrickPhysicsRigidElement* element : elements)
        scene.ThawElement(element);
}

void BaseBrickPhysicsAnimatingSolver::End(bool&) {
    scene.SetGravity({0, 0, 0});
    for (BaseBrickPhysicsRigidElement* element : elements)
        scene.HoldElement(element);
    elements.Clear();
}

BaseBrickPhysicsSimulationCallback::StepResult BaseBrickPhysicsAnimatingSolver::Step(float seconds) {
    scene.StepPhysics(seconds);
    for (BaseBrickPhysicsRigidElement* element : elements)
        element->ReadBodyTransform();
    // The solver finds no end by itself, so it has to be stopped from outside.
    return GoOn;
}

void BaseBrickPhysicsAnimatingSolver::OnChanges(const BasicArray<BaseBrickPhysicsRigidElement*>& changed,
                                                const BasicArray<BaseBrickPhysicsConnectionHelper*>&) {
    // A changed element has got its body anew, and new bodies are held.
    for (BaseBrickPhysicsRigidElement* element : changed)
        if (elements.Contains(element))
            scene.ThawElement(element);
}

void BaseBrickPhysicsAnimatingSolver::OnRigidElementAdded(BaseBrickPhysicsRigidElement* element, const Matrix3D&) {
    // Just notes the element. OnChanges thaws it when it is reported there as changed, which works
    // because it is listed by then.
    elements.PushBack(element);
}

void BaseBrickPhysicsAnimatingSolver::OnRigidElementRemoved(BaseBrickPhysicsRigidElement* element) {
    BaseBrickPhysicsRigidElement** place = elements.Find(element);
    if (place == elements.end())
        return;
    scene.HoldElement(element);
    // The order of the list doesn't matter, since each loop treats the elements one by one.
    elements.RemoveUnordered(place);
}
}
