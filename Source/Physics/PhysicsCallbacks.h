#pragma once

namespace PLOQ {
class PhysicsPrimitiveElement;

// One collision shape of an element. -1 names all of them.
struct PhysicsGeometryIdentifier {
    PhysicsPrimitiveElement* element = nullptr;
    int geometry = -1;
};

// Judges the contacts that a test finds between bricks. The scene asks only about those that are deeper than touching
// bricks have; without a judge all of them are collisions.
class PhysicsCollisionCallback {
public:
    virtual ~PhysicsCollisionCallback() = default;

    enum Answer { Collision = 0, Connected = 1, Ignored = 2 };
    // `tested` belongs to the element under test. A collision ends the test; the other two answers let it go on.
    virtual Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) = 0;
    // Asked after each of several elements has been tested: whether those that follow need not be tested against it.
    virtual bool IsOutOfTheWay(const PhysicsPrimitiveElement&) const { return false; }
    // How much deeper than touching bricks two may be in each other in a test for room.
    virtual float GetLeeway() const { return 0; }
};

// Hears how far a long test has come.
class PhysicsProgressCallback {
public:
    virtual ~PhysicsProgressCallback() = default;
    // Element `index` of `count` has been tested. False stops the test.
    virtual bool Report(unsigned index, unsigned count) = 0;
};
}
