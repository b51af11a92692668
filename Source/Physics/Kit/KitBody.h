#pragma once
#include "Physics/Kit/KitShape.h"
#include "Physics/Kit/KitTree.h"
#include <memory>
#include <vector>

namespace PLOQ {
class KitJoint;
class KitWorld;

// Composites that move as one. A body outside a world collides with nothing by itself; queries use such bodies as
// probes.
//
// Its place is that of its own frame, in which its composites lie. The centre of mass and the inertia matter to the
// simulation alone, and are worked out when it first needs them.
class KitBody {
public:
    // A composite and where it lies in the body.
    struct Placement {
        const KitComposite* composite;
        btTransform transform;
        KitTree::Item item;
        unsigned index;
    };
    enum class Control {
        Held,   // immovable
        Free,   // moved by the simulation
        Carried // passed by: whoever runs the simulation puts the body where it belongs
    };

    KitBody() = default;
    KitBody(const KitBody&) = delete;
    KitBody& operator=(const KitBody&) = delete;
    ~KitBody();

    // The composite must stay until it is removed.
    Placement* Add(const KitComposite& composite, const btTransform& place);
    void Remove(Placement* placement);
    void Clear();
    void Reserve(unsigned count) { tree.Reserve(count); }
    // Whether there is nothing to collide with.
    bool IsEmpty() const { return tree.IsEmpty(); }
    const std::vector<std::unique_ptr<Placement>>& GetPlacements() const { return placements; }
    const KitTree& GetTree() const { return tree; }
    KitBounds GetBounds() const { return tree.GetBounds().In(transform); }

    const btTransform& GetTransform() const { return transform; }
    // Takes away its speed as well. The basis is made a rotation again: inverses are transpositions, so between bodies
    // that carry each other in turn, the least error would grow many times over with every move.
    void SetTransform(const btTransform& newTransform);

    KitWorld* GetWorld() const { return world; }
    Control GetControl() const { return control; }
    // A body that isn't free has no speed.
    void SetControl(Control newControl);

    // The rest is for the simulation.

    // What all shapes together weigh; 1 from the start.
    void SetMass(btScalar newMass) { mass = newMass; }
    btScalar GetMass() const { return mass; }
    btScalar GetVolume() const { return GetMassLayout().volume; }
    btVector3 GetCenterOfMass() const { return transform(GetMassLayout().center); }
    // In world space, about the centre of mass.
    btMatrix3x3 GetInverseInertia() const;

    // Speeds are those of the centre of mass, in world space.
    void SetVelocity(const btVector3& linear, const btVector3& angular);
    const btVector3& GetLinearVelocity() const { return linearVelocity; }
    const btVector3& GetAngularVelocity() const { return angularVelocity; }
    // The greater of the two speeds.
    btScalar GetMotion() const { return btMax(linearVelocity.length(), angularVelocity.length()); }
    // Forgets speeds and forces.
    void Stop();
    // Act during the next step, in world space.
    void AddForce(const btVector3& newForce) { force += newForce; }
    void AddForceAt(const btVector3& newForce, const btVector3& position);
    // Speeds fall to the e-th part in the time mass / damping.
    btScalar linearDamping = 0, angularDamping = 0;
    // Nothing pushes it, and it pushes nothing. Queries find it all the same.
    bool passesThrough = false;

private:
    friend class KitJoint;
    friend class KitSolver;
    friend class KitWorld;

    // How the volume is spread, in the body's frame. Everything is taken to be made of one stuff.
    struct MassLayout {
        btScalar volume = 0;
        btVector3 center{0, 0, 0};
        btMatrix3x3 inverseInertia; // for a mass of 1
        bool isKnown = false;
    };
    const MassLayout& GetMassLayout() const;
    void OnShapesChanged();
    void UpdateBounds();
    // Turns about the centre of mass and moves on by these speeds. The world's tree hears of it at the end of the step.
    void Move(const btVector3& linear, const btVector3& angular, btScalar seconds);

    btTransform transform = btTransform::getIdentity();
    KitTree tree;
    std::vector<std::unique_ptr<Placement>> placements;
    Control control = Control::Held;

    btScalar mass = 1;
    mutable MassLayout layout;
    btVector3 linearVelocity{0, 0, 0}, angularVelocity{0, 0, 0};
    btVector3 force{0, 0, 0}, torque{0, 0, 0};

    KitWorld* world = nullptr;
    unsigned indexInWorld = 0;
    KitTree::Item itemInWorld = KitTree::None;
    BasicArray<KitJoint*> joints;
    int solverIndex = -1; // a note of the running step
};
}
