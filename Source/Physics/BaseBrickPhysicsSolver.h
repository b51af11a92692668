#pragma once
#include "Foundation/BasicArray.h"
#include "Physics/ActiveRigidElement.h"
#include "Physics/BaseBrickPhysicsConnectionHelper.h"
#include "Physics/PhysicsSolver.h"

namespace PLOQ {
class BaseBrickPhysicsScene;
class PhysicsSceneryElement;

// Something that takes part in a simulation from its begin to its end.
class BaseBrickPhysicsSimulationCallback {
public:
    virtual ~BaseBrickPhysicsSimulationCallback() = default;

    enum StepResult { GoOn = 0, Finished = 1, Failed = 2 };
    virtual void Begin() {}
    // `succeeded` may be cleared, never set.
    virtual void End(bool& /*succeeded*/) {}
    virtual StepResult Step(float seconds) = 0;
};

// The base of every solver. The scene that runs it (BaseBrickPhysicsScene::SetSolver) refers to it, and tells it what
// else happens there.
class BaseBrickPhysicsSimulationSolver : public BaseBrickPhysicsSimulationCallback, public PhysicsSolver {
public:
    BaseBrickPhysicsSimulationSolver(BaseBrickPhysicsScene& newScene, PhysicsSolverCallback* newCallback)
        : scene(newScene), callback(newCallback) {}

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsSolver>(this, id, found);
    }
    PhysicsSolverCallback* GetCallback() const override { return callback.Get(); }

    // Of the outermost update.
    virtual void OnBeginUpdate() {}
    virtual void OnChanges(const BasicArray<BaseBrickPhysicsRigidElement*>&,
                           const BasicArray<BaseBrickPhysicsConnectionHelper*>&) {}
    virtual void OnRigidElementAdded(BaseBrickPhysicsRigidElement*, const Matrix3D& /*transform*/) {}
    virtual void OnRigidElementRemoved(BaseBrickPhysicsRigidElement*) {}
    // Before a joint leaves the scene for good.
    virtual void OnConnectionRemoved(BaseBrickPhysicsConnectionHelper*) {}
    virtual void OnSceneryElementAdded(PhysicsSceneryElement*, const Matrix3D& /*transform*/, unsigned /*flags*/) {}
    virtual void OnSceneryElementRemoved(PhysicsSceneryElement*) {}

protected:
    BaseBrickPhysicsScene& scene;

private:
    friend class BaseBrickPhysicsScene;

    RefPointer<PhysicsSolverCallback> callback;
    bool isEnding = false; // the callback is just being told
};

// The base of the solvers that hold on to elements and joints: any change of the scene ends them, and so does the loss
// of an element or a joint.
class BaseBrickPhysicsFragileSolver : public BaseBrickPhysicsSimulationSolver {
public:
    using BaseBrickPhysicsSimulationSolver::BaseBrickPhysicsSimulationSolver;

    void OnBeginUpdate() override;
    void OnRigidElementRemoved(BaseBrickPhysicsRigidElement*) override;
    void OnConnectionRemoved(BaseBrickPhysicsConnectionHelper*) override;
};

// The base of the solvers that turn one joint. Such a solver stays between the turns, so that dragging a hinge is
// quick, until the scene changes.
class BaseBrickPhysicsBaseHingeSolver : public BaseBrickPhysicsFragileSolver {
public:
    BaseBrickPhysicsBaseHingeSolver(BaseBrickPhysicsScene& newScene, BaseBrickPhysicsConnectionHelper* newConnection,
                                    PhysicsSide newSide, const BasicArray<ActiveRigidElement>& newGroups,
                                    const BasicArray<BaseBrickPhysicsConnectionHelper*>& newChain)
        : BaseBrickPhysicsFragileSolver(newScene, nullptr), connection(newConnection), side(newSide), groups(newGroups),
          chain(newChain) {}

    // It never finishes by itself.
    StepResult Step(float) override { return GoOn; }

    bool IsFor(const BaseBrickPhysicsConnectionHelper* helper, PhysicsSide whichSide) const {
        return helper == connection && whichSide == side;
    }
    // Turns the moving element by `angle` about an axis through `position`, both in its own frame. False: there was no
    // room, and everything stands where it stood.
    virtual bool Change(float angle, const Vector3& axis, const Vector3& position) = 0;

protected:
    BaseBrickPhysicsConnectionHelper* connection;
    PhysicsSide side; // the one that moves
    BasicArray<ActiveRigidElement> groups;
    BasicArray<BaseBrickPhysicsConnectionHelper*> chain;
};
}
