#pragma once
#include "Foundation/Ray.h"
#include "Model/PullSolverCallback.h"

namespace PLOQ {
// Pulls a body to what the pointer shows, and connects it there by its knobs or axles; never under what lies on the
// ground, unless it is seen from below:
//
//     RefPointer<ClickPullSolverCallback> pull = scene->CreateClickPullSolverCallback();
//     pull->AddAnchor(body, grabbed, goal, moved, ray, point);
//     pull->Update(ray);              // whenever the pointer moves
//     scene->StepSolver(seconds);
//     if (pull->GetAlignmentState() == AnchorPhysicsSolverAnchor::Arrived && pull->CommitConnections(found))
//         scene->ApplyPrimitiveConnections(found.connections);
class ClickPullSolverCallback : public PullSolverCallback {
public:
    explicit ClickPullSolverCallback(Scene& newScene) : PullSolverCallback(newScene) {}

    // `grabbed` is a frame of the body that shall come to the frame `goal` in the world; `moved` are the bodies that
    // may move along. Fields near `point` are preferred. Null when one is there already, or without a solver.
    RefPointer<AnchorPhysicsSolverAnchor> AddAnchor(RigidElement& body, const Matrix3D& grabbed, const Matrix3D& goal,
                                                    const BasicArray<RigidElement*>& moved, const Ray& ray,
                                                    const Vector3& point);
    // The direction has length 1.
    void Update(const Ray& ray);

    // Stuck without an anchor.
    AnchorPhysicsSolverAnchor::State GetAlignmentState() const;
    // Finds the connections that the pulled bodies make where they are, for the scene to apply; there may be none.
    // False without an anchor.
    [[nodiscard]] bool CommitConnections(Placement& found) const;

private:
    class Anchor : public PullAnchor {
    public:
        Anchor(Scene& newScene, AnchorPhysicsSolverAnchor& newSolverAnchor, const Vector3& point);
        void Update(const Ray& ray);

    private:
        void PickAround(const Ray& ray, Scene::OrderedHits& hits) const;
        void DragInPlane(const Ray& ray);
        bool IsOnSeenGround(const ConnectionField& field, const Vector3& place, const Ray& ray) const;

        const float ground;                       // where it was when the pull began
        ConnectionField::PickerAccumulator picks; // the fields of the body that may find a partner
    };
};
}
