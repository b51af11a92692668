#pragma once
#include "Model/CanConnectPhysicsCollisionCallbackHelper.h"
#include "Model/Scene.h"
#include "Physics/PhysicsSolver.h"

namespace PLOQ {
// Listens to the solver of Scene::MoveTogether. When it has succeeded, the moved bricks are connected anew where they
// are; when they can't be, all of them go back.
class MoveTogetherSolverContext : public PhysicsSolverCallback {
public:
    // The scene outlives its solvers.
    explicit MoveTogetherSolverContext(Scene& newScene) : scene(newScene) {}
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsSolverCallback>(this, id, found);
    }

    void OnSolverStarted(PhysicsSolver* solver) override;
    void OnSolverEnded(bool& succeeded) override;

    // Bricks may be pushed onto each other's knobs on the way.
    CanConnectPhysicsCollisionCallbackHelper contacts;

private:
    Scene& scene;
    Scene::Poses before;
};
}
