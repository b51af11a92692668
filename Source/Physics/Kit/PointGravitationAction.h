#pragma once
#include "Foundation/Vector3.h"
#include "Physics/Kit/KitWorld.h"

namespace PLOQ {
// Pulls a point of a body to a place in the world, as a rubber band would.
class PointGravitationAction : public KitForce {
public:
    // `newLoad` is how many bodies hang on this one and have to be pulled along.
    PointGravitationAction(KitWorld& newWorld, KitBody& newBody, btScalar newLoad)
        : world(newWorld), body(newBody), load(newLoad) {
        world.Add(*this);
    }
    ~PointGravitationAction() override { world.Remove(*this); }

    void Apply(btScalar seconds) override;
    // Calm: nothing has come apart in the last step. Otherwise it has pulled too hard.
    void Update(bool calm) { strength = calm ? btMin(1.2 * strength, 1.0) : 0.25 * strength; }

    btVector3 localPoint{0, 0, 0}, target{0, 0, 0};

private:
    KitWorld& world;
    KitBody& body;
    btScalar load, strength = 1;
};
}
