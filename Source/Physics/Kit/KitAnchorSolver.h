#pragma once
#include "Physics/BaseBrickPhysicsSolver.h"
#include "Physics/Kit/KitAnchor.h"
#include "Physics/Kit/KitPhysicsScene.h"
#include "Physics/PhysicsSnapshot.h"

namespace PLOQ {
// Lets people drag bricks about until somebody ends it. Anchors come and go meanwhile; an element moves as long as it
// is on the list of one of them. Bricks slide along what they meet. Should a joint come apart all the same, everything
// goes back to where it last was at rest, and all anchors pull less; the same when a brick is pressed into another one.
class KitAnchorSolver : public BaseBrickPhysicsFragileSolver, public AnchorPhysicsSolver {
public:
    KitAnchorSolver(KitPhysicsScene& newScene, AnchorPhysicsSolverCallback* newCallback)
        : BaseBrickPhysicsFragileSolver(newScene, newCallback), kitScene(newScene), anchorCallback(newCallback) {}
    ~KitAnchorSolver() override;

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<AnchorPhysicsSolver, PhysicsSolver>(this, id, found);
    }
    PhysicsSolverCallback* GetCallback() const override { return BaseBrickPhysicsFragileSolver::GetCallback(); }
    RefPointer<AnchorPhysicsSolverAnchor> CreateAnchor(PhysicsRigidElement* element, const Matrix3D& local,
                                                       const Matrix3D& target, int count,
                                                       PhysicsRigidElement* const* elements) override;

    void End(bool& succeeded) override;
    StepResult Step(float seconds) override;

private:
    friend class KitAnchor;

    void OnAnchorsChanged();
    void Detach(KitAnchor& anchor);
    // Takes the present places as those to come back to.
    void TakeSnapshot();
    bool IsJammed() const;
    Fulfilment CheckJoints(const FulfilmentTolerances& tolerances) const;

    KitPhysicsScene& kitScene;
    AnchorPhysicsSolverCallback* anchorCallback; // held by the base
    std::vector<RefPointer<KitAnchor>> anchors;
    BasicArray<BaseBrickPhysicsRigidElement*> moving;      // those on their lists, each once
    std::vector<BaseBrickPhysicsConnectionHelper*> joints; // of these elements, each once
    RefPointer<PhysicsSnapshot> snapshot;                  // where they last were at rest
    bool isSnapshotFree = false;                           // nothing was in anything else there
    int jammedParts = 0;                                   // of steps, in a row
};
}
