#pragma once
#include "Physics/Kit/KitBody.h"
#include <array>
#include <limits>

namespace PLOQ {
// Holds two bodies together, or one to the world. A joint is made of up to eight ways in which its end B can move
// against its end A; each is free, or controlled by itself:
//
//     KitJoint door(KitJoint::Hinge, {&wall, axis, reference, position}, {&leaf, axis, reference, position});
//     door[KitJoint::Twist].Drive(2).Limit(0, angle);
//     world.Add(door);
//
// It leaves its world by itself when it or one of its bodies goes. While a body is not in the world, the joint rests.
class KitJoint {
public:
    // One end, in the frame of its body; in world space when the body is null. The reference is perpendicular to the
    // axis.
    struct End {
        KitBody* body;
        btVector3 axis, reference, position;
    };

    // Lengths are those from the position of A to that of B, angles those by which B is turned against A, seen from the
    // tip of A's axis, reference or third direction (axis x reference).
    enum Way {
        Along, // the axis
        AcrossReference,
        AcrossThird,
        Twist, // about the axis: the angle from A's reference to B's
        SwingReference,
        SwingThird,
        Distance, // between the positions; never below 0
        Tilt,     // between the axes; never below 0
        WayCount
    };

    // Stiffer springs than this count as rigid: they are kept to the last digit, and store no energy.
    static constexpr btScalar Rigid = 1e9;

    // What is done about one way. Forces are torques for angles.
    struct Control {
        enum State { Free, Locked, Driven } state = Free;
        btScalar target = 0; // Locked: the position. Driven: the speed
        btScalar stiffness = Rigid, damping = 0;
        bool isLimited = false;
        btScalar low = 0, high = 0;
        btScalar maxForce = std::numeric_limits<btScalar>::infinity();

        Control& Lock(btScalar position = 0) { return Set(Locked, position); }
        Control& Drive(btScalar speed) { return Set(Driven, speed); }
        Control& Release() { return Set(Free, 0); }
        Control& Soften(btScalar newStiffness, btScalar newDamping) {
            stiffness = newStiffness;
            damping = newDamping;
            return *this;
        }
        // Bounds for the position, in any order. A drive stops there.
        Control& Limit(btScalar newLow, btScalar newHigh) {
            isLimited = true;
            low = btMin(newLow, newHigh);
            high = btMax(newLow, newHigh);
            return *this;
        }
        Control& SetMaxForce(btScalar newMaxForce) {
            maxForce = newMaxForce;
            return *this;
        }

    private:
        Control& Set(State newState, btScalar newTarget) {
            state = newState;
            target = newTarget;
            return *this;
        }
    };

    // The usual joints, by what they lock.
    enum Kind {
        Hinge,       // all but Twist
        Prismatic,   // all but Along
        Cylindrical, // all but Along and Twist
        Ball,        // the positions
        Fixed,       // everything
        Custom       // nothing yet
    };
    KitJoint(Kind kind, const End& newA, const End& newB);
    KitJoint(const KitJoint&) = delete;
    KitJoint& operator=(const KitJoint&) = delete;
    ~KitJoint();

    Control& operator[](Way way) { return controls[way]; }
    const Control& operator[](Way way) const { return controls[way]; }

    // As the bodies are now.
    btScalar GetPosition(Way way) const;
    // What the last step needed to hold or drive this way.
    btScalar GetForce(Way way) const { return forces[way]; }
    // Whether it had all the force that it wanted.
    bool IsAtMaxForce(Way way) const { return btFabs(forces[way]) >= controls[way].maxForce * (1 - 1e-6); }

    const End& GetA() const { return a; }
    const End& GetB() const { return b; }
    KitWorld* GetWorld() const { return world; }
    // Whether its bodies are in its world.
    bool IsComplete() const;

private:
    friend class KitBody;
    friend class KitSolver;
    friend class KitWorld;

    // One of the bodies goes.
    void Break();

    // Where the ends are in world space.
    struct Frame {
        btVector3 axis, reference, third, position;
    };
    static Frame GetFrame(const End& end);

    // How one way depends on the motion of the bodies: its speed is
    // linear.(velocity of b - velocity of a) + angularB.(spin of b) - angularA.(spin of a).
    struct Gradient {
        btScalar position;
        btVector3 linear, angularA, angularB;
    };
    Gradient GetGradient(Way way, const Frame& frameA, const Frame& frameB) const;

    End a, b;
    std::array<Control, WayCount> controls;
    std::array<btScalar, WayCount> forces{};
    KitWorld* world = nullptr;
};
}
