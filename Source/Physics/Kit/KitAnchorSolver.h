#pragma once
#include "Physics/BaseBrickPhysicsSolver.h"
#include "Physics/Kit/KitAnchor.h"
#include "Physics/Kit/KitPhysicsScene.h"
#include "Physics/PhysicsSnapshot.h"

namespace PLOQ {
// Lets people drag bricks about until somebody ends it. Anchors come and go meanwhile; an element moves as long as it
// is on the list of one of them. Bricks slide along what they meet, and are pushed clear of it after each step.
//
// It remembers the last places that were sound: nothing in anything else, and all joints as tight as their fields want
// them. Everything goes back there when an anchor comes or goes; and when a joint comes apart or a brick is pressed
// into another one, and then all anchors pull less.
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

    // A step is simulated in parts, whatever time has really passed.
    static constexpr int StepParts = 3;
    static constexpr btScalar StepSeconds = 0.1;

    void OnAnchorsChanged();
    void Detach(KitAnchor& anchor);
    // One part of a step. False when it had to be taken back.
    bool MoveOn();
    // Pushes the bodies out of what they have got into, and remembers their places if they are sound then.
    void Settle();
    // False when a joint would come apart; then nothing has moved.
    bool PushClear();
    void GoBackUnlessSound();
    bool IsSound() const;
    bool HaveRoom(const BasicArray<BaseBrickPhysicsRigidElement*>& elements, double limit) const;
    // What has never been sound since it was grabbed has no better place to go to, as long as no more of it is stuck.
    bool CanStay() const;
    bool IsJammed() const;
    Fulfilment CheckJoints(const FulfilmentTolerances& tolerances) const;
    bool IsDislocated() const;

    KitPhysicsScene& kitScene;
    AnchorPhysicsSolverCallback* anchorCallback; // held by the base
    std::vector<RefPointer<KitAnchor>> anchors;
    BasicArray<BaseBrickPhysicsRigidElement*> moving;      // those on their lists, each once
    std::vector<BaseBrickPhysicsConnectionHelper*> joints; // of these elements, each once
    RefPointer<PhysicsSnapshot> snapshot; // where they last were sound; before that, where they last could stay
    BasicArray<BaseBrickPhysicsRigidElement*> freeAtFirst; // those that had room when not all were sound
    bool isSnapshotSound = false, isSound = false;
    int jammedParts = 0; // of steps, in a row
};
}
