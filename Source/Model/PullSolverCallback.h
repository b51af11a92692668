#pragma once
#include "Model/Aligner.h"
#include "Model/CanConnectPhysicsCollisionCallbackHelper.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/Scene.h"
#include "Physics/AnchorPhysicsSolver.h"

namespace PLOQ {
// The hold of a pull on one body. While the solver runs, it looks for free fields of the body that fit something in the
// scene, and has an aligner bring them together. It is the user value of its solver anchor.
class PullAnchor : public Object {
public:
    PullAnchor(Scene& newScene, AnchorPhysicsSolverAnchor& newSolverAnchor);

    AnchorPhysicsSolverAnchor& GetSolverAnchor() const { return *solverAnchor; }
    void Step(float seconds);

protected:
    RigidElement& GetBody() const;
    bool IsOfBody(const PrimitiveElement& element) const { return element.GetRigidElement() == &GetBody(); }
    template <class Visit> void ForEachFieldOfBody(Visit&& visit) const;
    // The best pair of fields that was found, or two empty ones.
    void SetFields(const Aligner::Field& newMoving, const Aligner::Field& newTarget);

    Scene& scene;

private:
    // With the fields that were found, or pulls the body to its goal when there are none.
    void GoOn();

    const RefPointer<AnchorPhysicsSolverAnchor> solverAnchor;
    Aligner::Field moving, target;
    RefPointer<Aligner> aligner; // ends before the anchor that it steers
};

// What the two ways of pulling have in common. The scene makes them together with their solver, and outlives them.
class PullSolverCallback : public AnchorPhysicsSolverCallback {
public:
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<AnchorPhysicsSolverCallback, PhysicsSolverCallback>(this, id, found);
    }
    void OnSolverStarted(PhysicsSolver* newSolver) override { solver = newSolver; }
    void OnSolverEnded(bool& succeeded) override;
    void OnSolverStepped(float seconds) override;
    void OnAnchorRemoved(AnchorPhysicsSolverAnchor* solverAnchor) override;
    PhysicsCollisionCallback* GetContactJudge() override { return &contacts; }

protected:
    explicit PullSolverCallback(Scene& newScene) : scene(newScene) {}

    // Null when the solver has ended, or when it refuses the body.
    RefPointer<AnchorPhysicsSolverAnchor> CreateSolverAnchor(RigidElement& body, const Matrix3D& grabbed,
                                                             const Matrix3D& goal,
                                                             const BasicArray<RigidElement*>& moved);

    Scene& scene;
    BasicArray<RefPointer<PullAnchor>> anchors;

private:
    PhysicsSolver* solver = nullptr;                   // while it runs
    CanConnectPhysicsCollisionCallbackHelper contacts; // as they are judged when the model is loaded
};

template <class Visit> void PullAnchor::ForEachFieldOfBody(Visit&& visit) const {
    for (const RefPointer<PrimitiveRigidElement>& group : GetBody().GetPrimitiveRigidElements())
        for (const RefPointer<PrimitiveElement>& element : group->GetElements())
            for (const RefPointer<ConnectionField>& field : element->GetFields())
                visit(*element, *field);
}
}
