#pragma once
#include "Physics/BaseBrickPhysicsConnectionHelper.h"
#include "Physics/Kit/KitJoint.h"

namespace PLOQ {
// A hinge whose ends are far apart, and led together step by step. An element that has its body on one side of its end
// comes from that side, along the axis, as knobs must; others take the straight way.
class KitMoveTogetherHinge : public BaseBrickPhysicsConnectionHelper {
public:
    // How far it leads them in one step, in units and in radians.
    static constexpr btScalar Stride = 2 / 60.0;

    // `Quarter`: the two references are to be parallel in the end, or a quarter or half turn apart.
    enum class Turn { Any, Quarter };
    KitMoveTogetherHinge(const PhysicsJointEnd& a, const PhysicsJointEnd& b, Turn newTurn)
        : BaseBrickPhysicsConnectionHelper(a, b), turn(newTurn) {}

    int GetType() const override { return SolverJoint; }
    bool HasConstraint() const override { return joint != nullptr; }
    Fulfilment CheckFulfilled(const FulfilmentTolerances& tolerances) override {
        return Judge(tolerances, Measure::PointsAndAxes);
    }
    bool Rebuild() override;
    void ReleaseConstraint() override { joint.reset(); }

    // For two elements that hang together already. Their joints decide on the way and on the angle, so it leads them
    // straight, and with springs: forces with bounds would work against each other through these joints.
    void LeaveWayToJoints();
    // For an element that is stopped on the far side of what it is to be joined with, such as a brick below the one
    // that it shall stand on: leads it round there first. False when that isn't what keeps it, or has been tried.
    bool GoAround();
    // Prepares the next step, of this part of a stride. Once the ends have met, they stay together for good.
    void LeadOn(btScalar pace = 1);
    // Whether the rest of the way is where only the two can be, so that they must be allowed to touch.
    bool IsSlidingIn() const { return isSlidingIn; }
    // How far the points still have to go, and how far they have to turn; together.
    btScalar GetMissing() const;

private:
    void Build();
    void ChooseSide();
    // To where the element's end is to go for the moment.
    btScalar GetDistance() const;
    btScalar GetMissingTurn() const;
    btScalar GetNearestTwist() const;
    void Close();

    std::unique_ptr<KitJoint> joint;
    Turn turn;
    btScalar gap = 0; // that is to be between the ends for the moment, along the axis
    bool isSlidingIn = false;
    btScalar side = 0;             // from which the element comes: the gap at the start, 0 for the straight way
    std::vector<btVector3> detour; // places to pass before, in the frame of element b; the next one is the last
    bool hasGoneAround = false, areJoined = false;
};
}
