#pragma once
#include "Foundation/Matrix3D.h"
#include "Physics/IUnknown.h"
#include "Physics/PhysicsCallbacks.h"

namespace PLOQ {
class AnchorPhysicsSolver;
class AnchorPhysicsSolverCallback;
class AnimatePhysicsSolver;
class KitAssembly;
class KitWorld;
class MoveTogetherPhysicsSolver;
class PhysicsRigidElement;
class PhysicsSceneDebugInfo;
class PhysicsSceneryElement;
class PhysicsSnapshot;
class PhysicsSolver;
class PhysicsSolverCallback;
struct PhysicsJointEnd;

// The bodies of one scene: tells what collides, and moves bricks through its solvers. Elements are not referred to by
// the scene; their owners take them out before they go. One thread at a time may be inside a scene.
//
//     scene->BeginUpdate();
//     scene->AddRigidElement(element, transform);
//     scene->EndUpdate();
class PhysicsScene : public IUnknown {
public:
    static constexpr InterfaceId Id{"d5384287-a4a8-4f41-9a63-c4955cd77488"};

    // Updates nest; changes take effect at the end of the outermost one. It ends most solvers and empties snapshots.
    virtual bool BeginUpdate() = 0;
    virtual bool EndUpdate() = 0;
    virtual void AddRigidElement(PhysicsRigidElement* element, const Matrix3D& transform) = 0;
    virtual void RemoveRigidElement(PhysicsRigidElement* element) = 0;

    // Scenery is called by its flags: an element is meant when it shares one with the mask.
    enum SceneryFlags : unsigned { Tool = 1, Target = 2, Terrain = 4 };
    virtual void AddSceneryElement(PhysicsSceneryElement* element, const Matrix3D& transform, unsigned flags) = 0;
    virtual void RemoveSceneryElement(PhysicsSceneryElement* element) = 0;
    virtual int CountSceneryElements(unsigned mask) const = 0;
    virtual PhysicsSceneryElement* FindSceneryElement(int index, unsigned mask) const = 0;

    // The tests answer true when there is room. They end a running solver.

    // Elements that are not in the scene, each at its world transform. They must not collide with each other either.
    virtual bool TestInsertPrimitiveElements(unsigned count, PhysicsPrimitiveElement* const* elements,
                                             const Matrix3D* const* transforms, PhysicsCollisionCallback* callback,
                                             PhysicsProgressCallback* progress) = 0;
    // All of another scene as one block. False as well when there is nothing in it that could collide.
    virtual bool TestInsertScene(PhysicsScene* other, const Matrix3D& transform,
                                 PhysicsCollisionCallback* callback) = 0;
    // The same for many places in turn: BeginHitTest reads the other scene once, and holds its elements until the end.
    // Without a series there is always room.
    virtual bool BeginHitTest(PhysicsScene* other) = 0;
    virtual bool HitTest(const Matrix3D& transform, PhysicsCollisionCallback* callback) = 0;
    virtual bool EndHitTest() = 0;

    // How far it is from `transform` to the terrain, on the way to `target`: along a ray, or for all that is in the hit
    // test. False when there is none; then a ray leaves `distance` alone, and the hit test tells the whole way.
    enum class Cast { HitTest, Ray };
    virtual bool TerrainCastScene(const Matrix3D& transform, const Vector3& target, float& distance, Cast cast) = 0;
    // Can this element of the scene move from its place to `target` without turning? The callback judges what it meets
    // on the way. Sliding along a touching brick is no collision.
    virtual bool TestCastPrimitiveElement(PhysicsPrimitiveElement* element, const Vector3& target,
                                          PhysicsCollisionCallback* callback) = 0;
    // `shrunk` takes 0.007 off all shapes of the engine, in every scene; false gives them their own sizes back.
    virtual void SetElementTolerance(bool shrunk) = 0;

    virtual RefPointer<PhysicsSnapshot> CreateSnapshot(PhysicsRigidElement* const* elements, unsigned count) = 0;
    virtual void RestoreSnapshot(PhysicsSnapshot* snapshot) = 0;

    // Starting a solver ends the one before. Whoever starts it steps it until it has finished, or ends it.

    // Brings `a`, with all that hangs on it, to `b`, which stays where it is, until their positions and axes meet; if
    // both have references, these end up whole quarter turns apart, as bricks with several knobs need, unless the two
    // hang together already: then their joints decide the angle. `exempt` shapes don't collide while the solver runs.
    // Null without two elements of this scene and an axis each.
    virtual RefPointer<MoveTogetherPhysicsSolver> MoveTogether(const PhysicsJointEnd& a, const PhysicsJointEnd& b,
                                                               PhysicsCollisionCallback* callback,
                                                               const PhysicsGeometryIdentifier* exempt, int exemptCount,
                                                               PhysicsSolverCallback* solverCallback) = 0;
    virtual RefPointer<AnchorPhysicsSolver> CreateAnchorSolver(AnchorPhysicsSolverCallback* callback) = 0;
    // Null: the usual gravity.
    virtual RefPointer<AnimatePhysicsSolver> CreateAnimatingSolver(PhysicsRigidElement* const* elements, unsigned count,
                                                                   const Vector3* gravity) = 0;
    enum StepResult { Running = 0, Succeeded = 1, Failed = 2, NoSolver = 3 };
    virtual StepResult StepSolver(float seconds) = 0;
    // Answers whether the outcome stands. Without a solver there is nothing to object to.
    virtual bool EndSolver(bool succeeded) = 0;
    // Null when none runs.
    virtual PhysicsSolver* GetSolver() = 0;

    // Bodies from outside, held but not owned by the scene.
    virtual void SetToolAssembly(KitAssembly* assembly) = 0;
    virtual KitAssembly* GetToolAssembly() const = 0;
    virtual void SetTargetAssembly(KitAssembly* assembly) = 0;
    virtual KitAssembly* GetTargetAssembly() const = 0;
    virtual KitWorld* GetUniverse() const = 0;
    virtual void SetGravity(const Vector3& gravity) = 0;
    // Joints and collision boxes as coloured lines.
    virtual RefPointer<PhysicsSceneDebugInfo> GetDebugInfo() = 0;
};
}
