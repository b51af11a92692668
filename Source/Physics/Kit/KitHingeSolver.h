#pragma once
#include "Physics/BaseBrickPhysicsSolver.h"
#include "Physics/Kit/KitPhysicsScene.h"
#include "Physics/PhysicsSnapshot.h"

namespace PLOQ {
// Turns one joint and takes along what hangs on the moving elements. The new places are taken only when nothing
// collides there and no joint has come apart; else everything goes back to where it was, to the last digit. How the
// elements of the chain get to their new places is up to the derived class.
class KitHingeSolver : public BaseBrickPhysicsBaseHingeSolver {
public:
    KitHingeSolver(KitPhysicsScene& newScene, BaseBrickPhysicsConnectionHelper* newConnection, PhysicsSide newSide,
                   const BasicArray<ActiveRigidElement>& newGroups,
                   const BasicArray<BaseBrickPhysicsConnectionHelper*>& newChain)
        : BaseBrickPhysicsBaseHingeSolver(newScene, newConnection, newSide, newGroups, newChain), kitScene(newScene) {}

    void Begin() override;
    void End(bool& succeeded) override;
    bool Change(float angle, const Vector3& axis, const Vector3& position) override;

protected:
    // Brings the bodies of the groups' own elements to their new places. False when they can't get there.
    virtual bool Turn(btScalar angle, const btVector3& axis, const btVector3& position) = 0;
    float GetWorstGapOfChain() const;

    KitPhysicsScene& kitScene;

private:
    void TakeAttachedAlong(const std::vector<btTransform>& before);
    bool JointsHold() const;

    RefPointer<PhysicsSnapshot> snapshot;
    // The joints of all moving elements, and how well each held when the solver began.
    struct Joint {
        BaseBrickPhysicsConnectionHelper* helper;
        Fulfilment fulfilment;
        float gap;
    };
    std::vector<Joint> joints;
};

// Turns a joint that is part of no closed chain: one element turns, and everything else on its side hangs on it.
class KitBrickPhysicsManualHingeSolver : public KitHingeSolver {
public:
    using KitHingeSolver::KitHingeSolver;

protected:
    bool Turn(btScalar angle, const btVector3& axis, const btVector3& position) override;
};
}
