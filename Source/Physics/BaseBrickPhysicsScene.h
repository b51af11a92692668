#pragma once
#include "Physics/ActiveRigidElement.h"
#include "Physics/BaseBrickPhysicsSolver.h"
#include "Physics/OneThreadInside.h"
#include "Physics/PhysicsScene.h"

namespace PLOQ {
class BaseBrickPhysicsSnapshot;

// What every engine's scene has: the lists of its elements and joints, updates that take effect at their end, the
// running solver, and the search for the elements that a turning joint takes along.
class BaseBrickPhysicsScene : public PhysicsScene {
public:
    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsScene>(this, id, found);
    }
    void OnFinalRelease() override;

    bool BeginUpdate() override;
    bool EndUpdate() override;
    void AddRigidElement(PhysicsRigidElement* element, const Matrix3D& transform) override;
    void RemoveRigidElement(PhysicsRigidElement* element) override;
    void RestoreSnapshot(PhysicsSnapshot* snapshot) override { ApplySnapshot(snapshot); }
    RefPointer<AnimatePhysicsSolver> CreateAnimatingSolver(PhysicsRigidElement* const* elements, unsigned count,
                                                           const Vector3* gravity) override;
    // An engine adds those solvers that it has.
    RefPointer<MoveTogetherPhysicsSolver> MoveTogether(const PhysicsJointEnd&, const PhysicsJointEnd&,
                                                       PhysicsCollisionCallback*, const PhysicsGeometryIdentifier*, int,
                                                       PhysicsSolverCallback*) override;
    RefPointer<AnchorPhysicsSolver> CreateAnchorSolver(AnchorPhysicsSolverCallback*) override;
    StepResult StepSolver(float seconds) override;
    bool EndSolver(bool succeeded) override;
    PhysicsSolver* GetSolver() override { return solver.Get(); }

    // The rest is for solvers.

    // Makes it the current one and starts it. The one before must have been ended.
    void SetSolver(BaseBrickPhysicsSimulationSolver* newSolver);
    BaseBrickPhysicsSimulationSolver* GetCurrentSolver() const { return solver.Get(); }
    // The running solver if it turns this joint and side, else a new one, started: it turns the joint by hand when it
    // stands alone, and by simulation when it is part of a closed chain. Null when the engine has none.
    BaseBrickPhysicsBaseHingeSolver* GetHingeSolver(BaseBrickPhysicsConnectionHelper* helper, PhysicsSide side);
    // Who moves when `helper` turns, if `start` is on the moving side. `chain` becomes the joints of all closed chains
    // that it is part of, itself first; `groups` the elements of these joints, with what hangs on each of them.
    void CollectHingeGroups(BaseBrickPhysicsConnectionHelper* helper, BaseBrickPhysicsRigidElement* start,
                            BasicArray<ActiveRigidElement>& groups,
                            BasicArray<BaseBrickPhysicsConnectionHelper*>& chain);
    // The group that stays where it is while `moved` moves against `far`. That is the one of `far`, unless a
    // closed chain has a body of more bricks, or a lower one of as many: were a pin or an arm held, the whole model
    // would tip instead. With null for `moved`, any of them may stay. Null when `far` has no group.
    static ActiveRigidElement* FindStillGroup(BasicArray<ActiveRigidElement>& groups,
                                              const BaseBrickPhysicsRigidElement* moved,
                                              const BaseBrickPhysicsRigidElement* far);

    // Of every group's element and then its attached ones.
    RefPointer<PhysicsSnapshot> CreateGroupSnapshot(const BasicArray<ActiveRigidElement>& groups);

    const BasicArray<BaseBrickPhysicsRigidElement*>& GetRigidElements() const { return rigidElements; }
    // In the order in which they were made.
    const BasicArray<BaseBrickPhysicsConnectionHelper*>& GetHelpers() const { return helpers; }

    virtual void StepPhysics(float seconds) = 0;
    virtual void ApplySnapshot(PhysicsSnapshot* snapshot) = 0;
    // Whether any element of the groups, or what hangs on them, touches something.
    virtual bool CheckCollision(const BasicArray<ActiveRigidElement>& groups) = 0;

    // A body is moved by the simulation once it has been thawed, and immovable, without any speed, while it is held.
    // One that is told to be simulated is neither: the simulation passes it by, and the solver puts it beside the
    // element that it hangs on.
    virtual void ThawElement(BaseBrickPhysicsRigidElement* element) = 0;
    virtual void HoldElement(BaseBrickPhysicsRigidElement* element) = 0;
    virtual void SimulateElement(BaseBrickPhysicsRigidElement* element) = 0;

protected:
    // Null when the engine has no such solver.
    virtual RefPointer<BaseBrickPhysicsBaseHingeSolver>
    CreateHingeManualSolver(BaseBrickPhysicsConnectionHelper*, PhysicsSide, const BasicArray<ActiveRigidElement>&,
                            const BasicArray<BaseBrickPhysicsConnectionHelper*>&) {
        return nullptr;
    }
    virtual RefPointer<BaseBrickPhysicsBaseHingeSolver>
    CreateHingeSimulateSolver(BaseBrickPhysicsConnectionHelper*, PhysicsSide, const BasicArray<ActiveRigidElement>&,
                              const BasicArray<BaseBrickPhysicsConnectionHelper*>&) {
        return nullptr;
    }

    // Calls one of the solver's functions, if one runs. It may end itself meanwhile.
    template <class... Parameters, class... Arguments>
    void TellSolver(void (BaseBrickPhysicsSimulationSolver::*event)(Parameters...), const Arguments&... arguments) {
        const RefPointer<BaseBrickPhysicsSimulationSolver> told = solver;
        if (told)
            (told.Get()->*event)(arguments...);
    }

    mutable OneThreadInside inside;

private:
    friend class BaseBrickPhysicsConnectionHelper;
    friend class BaseBrickPhysicsRigidElement;
    friend class BaseBrickPhysicsSnapshot;

    void Flush();
    // Both end the running solver and answer whether its outcome stands; the second one without telling its callback.
    bool Stop(bool succeeded);
    bool LetGo(bool succeeded);

    using HelperList = BasicArray<BaseBrickPhysicsConnectionHelper*>;

    BasicArray<BaseBrickPhysicsRigidElement*> rigidElements;
    HelperList helpers;
    BasicArray<BaseBrickPhysicsRigidElement*> changedElements;
    HelperList changedHelpers;
    BasicArray<BaseBrickPhysicsSnapshot*> snapshots;
    RefPointer<BaseBrickPhysicsSimulationSolver> solver;
    int updateNesting = 0;
};
}
