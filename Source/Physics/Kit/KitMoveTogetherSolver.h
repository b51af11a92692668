#pragma once
#include "Physics/BaseBrickPhysicsSolver.h"
#include "Physics/Kit/KitConnectionSpringMirrors.h"
#include "Physics/Kit/KitMoveTogetherHinge.h"
#include "Physics/Kit/KitPhysicsScene.h"
#include "Physics/PhysicsSnapshot.h"

namespace PLOQ {
// Brings element a with everything that hangs on it to element b, which stays where it is. Bricks can't pass through
// each other on the way; they slide along what they meet, and go round element b when they start behind it. Only on the
// last bit, where knobs go in, nothing is in the way; what collides then is for the judge to say. The solver gives up
// when they don't come nearer any more.
//
// When both hang in one assembly, its joints find the way, and its largest or lowest body stays rather than b. A step
// that would tear a joint or make a body leap is taken back, and tried again shorter.
//
// Nothing has any momentum: a step of the simulation takes a whole second, in which masses hardly count against springs
// and everything comes to rest, but the two approach each other by no more than they would in a sixtieth.
class KitMoveTogetherSolver : public BaseBrickPhysicsFragileSolver, public MoveTogetherPhysicsSolver {
public:
    KitMoveTogetherSolver(KitPhysicsScene& newScene, const PhysicsJointEnd& a, const PhysicsJointEnd& b,
                          KitMoveTogetherHinge::Turn turn, PhysicsCollisionCallback* newJudge,
                          const PhysicsGeometryIdentifier* exemptGeometries, int exemptCount,
                          PhysicsSolverCallback* newCallback);

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<MoveTogetherPhysicsSolver, PhysicsSolver>(this, id, found);
    }
    PhysicsSolverCallback* GetCallback() const override { return BaseBrickPhysicsFragileSolver::GetCallback(); }

    void Begin() override;
    void End(bool& succeeded) override;
    StepResult Step(float seconds) override;

private:
    void SetOut();
    // False when even the shortest step is too much.
    bool MoveOn();
    bool TryStep();
    bool IsAtRest() const;
    void SetExemptEnabled(bool enabled);
    bool Collides() const;
    bool AllJointsHold() const;

    KitPhysicsScene& kitScene;
    PhysicsCollisionCallback* judge;
    // Shapes that don't collide until the end. They are held, because nobody tells when they go.
    struct Exempt {
        RefPointer<PhysicsPrimitiveElement> element;
        int geometry;
    };
    std::vector<Exempt> exempt;

    KitMoveTogetherHinge hinge;
    BasicArray<BaseBrickPhysicsRigidElement*> moving;
    BasicArray<BaseBrickPhysicsConnectionHelper*> joints; // of these elements
    KitConnectionSpringMirrors mirrors;
    RefPointer<PhysicsSnapshot> snapshot, lastStep; // the places at the start, and before the running step
    btScalar pace = 1;                              // the part of a whole step that it dares to take

    int stepCount = 0, maxSteps = 0;
    int restingSteps = 0;             // in a row
    btScalar nearest = SIMD_INFINITY; // that the two have come to each other
    int stepsSinceGain = 0;
};
}
