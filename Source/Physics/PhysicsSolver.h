#pragma once
#include "Foundation/Vector3.h"
#include "Physics/IUnknown.h"

namespace PLOQ {
class PhysicsSolverCallback;

// Moves bricks in a physics scene, step by step. A scene runs one at a time; see PhysicsScene::StepSolver.
class PhysicsSolver : public IUnknown {
public:
    static constexpr InterfaceId Id{"f51e7070-9307-4191-9f4a-e930057e64c4"};
    // Null when nobody listens.
    virtual PhysicsSolverCallback* GetCallback() const = 0;
};

// Listens to a solver. Whoever ends it may turn a success into a failure by clearing `succeeded`.
class PhysicsSolverCallback : public IUnknown {
public:
    static constexpr InterfaceId Id{"f70ab650-44d7-4ff2-9ca8-635f96ae842e"};

    virtual void OnSolverStarted(PhysicsSolver*) {}
    // The bricks are still where the solver has them.
    virtual void OnSolverEnding(bool& /*succeeded*/) {}
    // The bricks are at their final places: the new ones after a success, the old ones after a failure.
    virtual void OnSolverEnded(bool& /*succeeded*/) {}
    virtual void OnSolverStepped(float /*seconds*/) {}
};

// Lets bricks fall.
class AnimatePhysicsSolver : public IUnknown {
public:
    static constexpr InterfaceId Id{"115082c3-4c9b-4bdc-bb34-761136dbb756"};
    virtual void SetGravity(const Vector3& gravity) = 0;
};

// Brings two bricks together at a joint that they are to have.
class MoveTogetherPhysicsSolver : public IUnknown {
public:
    static constexpr InterfaceId Id{"868a54f1-67c0-4f4b-a8ef-7f717bf0a1ca"};
    virtual PhysicsSolverCallback* GetCallback() const = 0;
};
}
