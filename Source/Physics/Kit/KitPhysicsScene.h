#pragma once
#include "Physics/BaseBrickPhysicsScene.h"
#include "Physics/Kit/KitPhysicsGeometry.h"
#include "Physics/Kit/KitQuery.h"
#include "Physics/Kit/KitWorld.h"

namespace PLOQ {
class KitPhysicsPrimitiveElement;
class KitPhysicsSceneryElement;

// The physics of one scene, on a KitWorld, which it owns; each rigid element has a body in it. It answers the tests for
// room with probes, bodies outside the world that hold the shapes in question, and it makes the kit's solvers. Lists,
// updates and the running solver are the business of the base. KitBrickPhysics makes it; one thread at a time may be
// inside.
class KitPhysicsScene : public BaseBrickPhysicsScene {
public:
    KitPhysicsScene(KitGeometryList* newGeometries, std::unique_ptr<KitWorld> newWorld);
    ~KitPhysicsScene() override;
    void OnFinalRelease() override;

    void AddSceneryElement(PhysicsSceneryElement* element, const Matrix3D& transform, unsigned flags) override;
    void RemoveSceneryElement(PhysicsSceneryElement* element) override;
    int CountSceneryElements(unsigned mask) const override;
    PhysicsSceneryElement* FindSceneryElement(int index, unsigned mask) const override;

    bool TestInsertPrimitiveElements(unsigned count, PhysicsPrimitiveElement* const* elements,
                                     const Matrix3D* const* transforms, PhysicsCollisionCallback* callback,
                                     PhysicsProgressCallback* progress) override;
    bool TestInsertScene(PhysicsScene* other, const Matrix3D& transform, PhysicsCollisionCallback* callback) override;
    bool BeginHitTest(PhysicsScene* other) override;
    bool HitTest(const Matrix3D& transform, PhysicsCollisionCallback* callback) override;
    bool EndHitTest() override;
    bool TerrainCastScene(const Matrix3D& transform, const Vector3& target, float& distance, Cast cast) override;
    bool TestCastPrimitiveElement(PhysicsPrimitiveElement* element, const Vector3& target,
                                  PhysicsCollisionCallback* callback) override;
    bool CheckCollision(const BasicArray<ActiveRigidElement>& groups) override;
    // The same for one element, with a judge or without. Touching bricks are no deeper in each other than the limit.
    static constexpr double SolvedTouchingDepth = 0.0139f; // the last bit of room is left to the solvers' rounding
    bool TouchesSomething(BaseBrickPhysicsRigidElement* element, PhysicsCollisionCallback* callback,
                          double limit = SolvedTouchingDepth) const;
    void SetElementTolerance(bool shrunk) override;

    RefPointer<PhysicsSnapshot> CreateSnapshot(PhysicsRigidElement* const* elements, unsigned count) override;
    void ApplySnapshot(PhysicsSnapshot* snapshot) override;

    RefPointer<MoveTogetherPhysicsSolver> MoveTogether(const PhysicsJointEnd& a, const PhysicsJointEnd& b,
                                                       PhysicsCollisionCallback* callback,
                                                       const PhysicsGeometryIdentifier* exempt, int exemptCount,
                                                       PhysicsSolverCallback* solverCallback) override;
    RefPointer<AnchorPhysicsSolver> CreateAnchorSolver(AnchorPhysicsSolverCallback* callback) override;

    void SetToolAssembly(KitAssembly* assembly) override { SetAssembly(tool, assembly, Tool); }
    KitAssembly* GetToolAssembly() const override { return tool; }
    void SetTargetAssembly(KitAssembly* assembly) override { SetAssembly(target, assembly, Target); }
    KitAssembly* GetTargetAssembly() const override { return target; }
    KitWorld* GetUniverse() const override { return world.get(); }
    RefPointer<PhysicsSceneDebugInfo> GetDebugInfo() override;

    void SetGravity(const Vector3& gravity) override;
    void StepPhysics(float seconds) override;
    void ThawElement(BaseBrickPhysicsRigidElement* element) override;
    void HoldElement(BaseBrickPhysicsRigidElement* element) override;
    void SimulateElement(BaseBrickPhysicsRigidElement* element) override;

    // A step for bricks that are moved by hand: they have no momentum from before. Afterwards their speeds tell how far
    // each has really got; what the simulation wanted can be more.
    void StepWithoutMomentum(const BasicArray<BaseBrickPhysicsRigidElement*>& elements, btScalar seconds,
                             KitWorld::Touching touching);

protected:
    RefPointer<BaseBrickPhysicsBaseHingeSolver>
    CreateHingeManualSolver(BaseBrickPhysicsConnectionHelper* helper, PhysicsSide side,
                            const BasicArray<ActiveRigidElement>& groups,
                            const BasicArray<BaseBrickPhysicsConnectionHelper*>& chain) override;
    RefPointer<BaseBrickPhysicsBaseHingeSolver>
    CreateHingeSimulateSolver(BaseBrickPhysicsConnectionHelper* helper, PhysicsSide side,
                              const BasicArray<ActiveRigidElement>& groups,
                              const BasicArray<BaseBrickPhysicsConnectionHelper*>& chain) override;

private:
    // The elements of another scene, as one body.
    struct Probe {
        KitBody body;
        BasicArray<RefPointer<PhysicsPrimitiveElement>> elements; // the body's composites are theirs
    };
    static std::unique_ptr<Probe> MakeProbe(const PhysicsScene& other);
    bool InsertOneByOne(unsigned count, PhysicsPrimitiveElement* const* elements, const Matrix3D* const* transforms,
                        PhysicsCollisionCallback* callback, PhysicsProgressCallback* progress) const;
    bool HasRoom(const KitBody& probe, PhysicsCollisionCallback* callback) const;
    // The part of the way up to the nearest terrain, for a body or a point; more than 1 when there is none.
    btScalar FindTerrain(const KitBody& probe, const btVector3& way) const;
    btScalar FindTerrain(const btVector3& from, const btVector3& way) const;
    void SetAssembly(KitAssembly*& place, KitAssembly* assembly, unsigned flags);

    RefPointer<KitGeometryList> geometries;
    std::unique_ptr<KitWorld> world;
    BasicArray<KitPhysicsSceneryElement*> scenery;
    std::unique_ptr<Probe> hitTest; // between BeginHitTest and EndHitTest
    KitAssembly* tool = nullptr;
    KitAssembly* target = nullptr;
};
}
