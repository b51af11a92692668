#pragma once
#include "Physics/BaseBrickPhysicsConnectionHelper.h"
#include "Physics/Kit/KitJoint.h"

namespace PLOQ {
// A hinge whose ends are far apart, and led together step by step: the points along the straight way, the axes by
// turning one onto the other.
class KitMoveTogetherHinge : public BaseBrickPhysicsConnectionHelper {
public:
    // How far it leads them in one step, in units and in radians.
    static constexpr btScalar Stride = 2 / 60.0;

    using BaseBrickPhysicsConnectionHelper::BaseBrickPhysicsConnectionHelper;

    int GetType() const override { return SolverJoint; }
    bool HasConstraint() const override { return joint != nullptr; }
    Fulfilment CheckFulfilled(const FulfilmentTolerances& tolerances) override {
        return Judge(tolerances, Measure::PointsAndAxes);
    }
    bool Rebuild() override;
    void ReleaseConstraint() override { joint.reset(); }

    // Prepares the next step. Once the ends have met, they stay together for good.
    void LeadOn();
    // How far the points are apart, and how far the axes are turned against each other; together.
    btScalar GetMissing() const;

private:
    std::unique_ptr<KitJoint> joint;
};
}
