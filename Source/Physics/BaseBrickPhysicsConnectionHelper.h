#pragma once
#include "Physics/PhysicsConnection.h"

namespace PLOQ {
class BaseBrickPhysicsRigidElement;
class BaseBrickPhysicsScene;

// How well a joint must hold while a solver works.
struct FulfilmentTolerances {
    float fulfilledDistanceSquared;
    float acceptableDistanceSquared;
    float fulfilledAxisCosine;
    float acceptableAxisCosine;
    // So many misses in a row end the solve; with 0, the first one does.
    unsigned allowedMisses;
};
// Joined within 0.03 and 0.8 degrees; a joint that is more than 0.25 or 10 degrees off has come apart.
inline constexpr FulfilmentTolerances UsualTolerances{0.0009f, 0.0625f, 0.9999f, 0.9848f, 0};
enum class Fulfilment { Fulfilled = 0, Converging = 1, Dislocated = 2 };

// A joint as the scene and its solvers see it: a link between two rigid elements that may hold a constraint of the
// simulation. Connections are such links, and so are the helpers that solvers add for a while.
//
// Helper, elements and scene know each other by plain pointers. Whoever goes first takes leave: once an element has
// gone, the helper joins nothing until it is reconnected.
class BaseBrickPhysicsConnectionHelper {
public:
    // A joint that a solver drives; connections tell their PhysicsConnection::Type.
    static constexpr int SolverJoint = 7;

    BaseBrickPhysicsConnectionHelper(const PhysicsJointEnd& a, const PhysicsJointEnd& b);
    BaseBrickPhysicsConnectionHelper(const BaseBrickPhysicsConnectionHelper&) = delete;
    BaseBrickPhysicsConnectionHelper& operator=(const BaseBrickPhysicsConnectionHelper&) = delete;
    virtual ~BaseBrickPhysicsConnectionHelper();

    virtual int GetType() const = 0;
    virtual bool HasConstraint() const = 0;
    virtual bool HasSpringAttributes() const { return false; }
    // Judges the joint by where the simulation has brought its elements.
    virtual Fulfilment CheckFulfilled(const FulfilmentTolerances&) { return Fulfilment::Fulfilled; }
    // Builds the constraint anew. The scene calls it at the end of an update in which the joint has changed.
    virtual bool Rebuild() = 0;
    virtual void ReleaseConstraint() = 0;

    BaseBrickPhysicsRigidElement* GetElement(PhysicsSide side) const;
    // The element on the other side of `element`.
    BaseBrickPhysicsRigidElement* GetOther(const BaseBrickPhysicsRigidElement* element) const;
    const PhysicsJointEnd& GetEnd(PhysicsSide side) const { return side == PhysicsSide::A ? a : b; }
    BaseBrickPhysicsScene* GetScene() const { return scene; }

    void MarkChanged();
    // Takes the joint out of the simulation, its elements and its scene.
    void Unlink();

protected:
    void Relink(const PhysicsJointEnd& newA, const PhysicsJointEnd& newB);
    // The usual judgement, by the distance of the two positions and, for a hinge, by the angle between the axes.
    enum class Measure { Points, PointsAndAxes };
    Fulfilment Judge(const FulfilmentTolerances& tolerances, Measure measure);

private:
    friend class BaseBrickPhysicsRigidElement;
    friend class BaseBrickPhysicsScene;
    friend class HingeGroupCollector;

    void LeaveElements();
    void JoinScene(BaseBrickPhysicsScene* newScene);

    PhysicsJointEnd a, b;
    BaseBrickPhysicsScene* scene = nullptr;
    unsigned misses = 0;
    bool changed = false; // stands in the scene's list of changed helpers

    // Notes of the scene's walk along the joints.
    bool visited = false;
    int placeOnPath = -1;
};
}
