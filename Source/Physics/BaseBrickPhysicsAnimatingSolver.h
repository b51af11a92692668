/*
 * Declares a simulation solver that is at the same time the interface through which its user sets
 * the gravity. It keeps its own list of falling elements, which starts with those given to the
 * constructor and follows what enters and leaves the scene.
 */
#pragma once
#include "Physics/BaseBrickPhysicsSolver.h"

namespace PLOQ {
// Lets elements fall until somebody ends it. What is added to the scene meanwhile falls too.
class BaseBrickPhysicsAnimatingSolver : public BaseBrickPhysicsSimulationSolver, public AnimatePhysicsSolver {
public:
    BaseBrickPhysicsAnimatingSolver(BaseBrickPhysicsScene& newScene,
                                    const BasicArray<BaseBrickPhysicsRigidElement*>& newElements)
        : BaseBrickPhysicsSimulationSolver(newScene, nullptr), elements(newElements) {}

    // Names the interface to answer with, as two bases are inherited here.
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<AnimatePhysicsSolver, PhysicsSolver>(this, id, found);
    }
    void SetGravity(const Vector3& newGravity) override;

    void Begin() override;
    void End(bool& succeeded) override;
    StepResult Step(float seconds) override;
    void OnChanges(const BasicArray<BaseBrickPhysicsRigidElement*>& changed,
                   const BasicArray<BaseBrickPhysicsConnectionHelper*>&) override;
    void OnRigidElementAdded(BaseBrickPhysicsRigidElement* element, const Matrix3D&) override;
    void OnRigidElementRemoved(BaseBrickPhysicsRigidElement* element) override;

private:
    // A copy, so the caller's array may change or go. Empty again after End.
    BasicArray<BaseBrickPhysicsRigidElement*> elements;
    // Downwards along y. Until Begin it is merely stored.
    Vector3 gravity{0, -9.82f, 0};
};
}
