#pragma once
#include "Model/PullSolverCallback.h"

namespace PLOQ {
// Pulls bodies by strings, and connects axles that come near each other at a string's end. Whoever moves that end calls
// SetTargetTransform of the anchor.
class StringPullSolverCallback : public PullSolverCallback {
public:
    explicit StringPullSolverCallback(Scene& newScene) : PullSolverCallback(newScene) {}

    // See ClickPullSolverCallback::AddAnchor. Null without a solver.
    RefPointer<AnchorPhysicsSolverAnchor> CreateAnchor(RigidElement& body, const Matrix3D& grabbed,
                                                       const Matrix3D& goal, const BasicArray<RigidElement*>& moved) {
        return CreateSolverAnchor(body, grabbed, goal, moved);
    }

    void OnAnchorAdded(AnchorPhysicsSolverAnchor* solverAnchor) override;
    void OnAnchorTargetChanged(AnchorPhysicsSolverAnchor* solverAnchor) override;

private:
    class Anchor : public PullAnchor {
    public:
        Anchor(Scene& newScene, AnchorPhysicsSolverAnchor& newSolverAnchor);
        void Retarget();

    private:
        Vector3 GetStringEnd() const { return GetSolverAnchor().GetTargetTransform().GetPosition(); }

        BasicMultimap<float, Aligner::Field> candidates; // axles of the body, the nearest to the string's end first
    };
};
}
