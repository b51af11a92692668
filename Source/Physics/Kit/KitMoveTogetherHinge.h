#pragma once
#include "Physics/BaseBrickPhysicsConnectionHelper.h"
#include "Physics/Kit/KitJoint.h"

namespace PLOQ {
// Draws a point and an axis of one element onto those of another: first as a pull along the straight way, then, from
// nearby, as a hinge that has yet to close, and at last as one that holds to the last digit.
class KitMoveTogetherHinge : public BaseBrickPhysicsConnectionHelper {
public:
    using BaseBrickPhysicsConnectionHelper::BaseBrickPhysicsConnectionHelper;

    int GetType() const override { return SolverJoint; }
    bool HasConstraint() const override { return joint != nullptr; }
    Fulfilment CheckFulfilled(const FulfilmentTolerances& tolerances) override {
        return Judge(tolerances, Measure::PointsAndAxes);
    }
    bool Rebuild() override;
    void ReleaseConstraint() override { joint.reset(); }

    // Goes on to the next of the three if it is time.
    void JoinIfNear();
    // Whether it is a hinge by now.
    bool HasJoined() const { return state != Pulling; }
    // How far the points are apart, and how far the axes are turned against each other; together.
    btScalar GetMissing() const;
    void PullHarder();

private:
    std::unique_ptr<KitJoint> joint;
    enum { Pulling, Closing, Closed } state = Pulling;
};
}
