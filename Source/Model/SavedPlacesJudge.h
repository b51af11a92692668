#pragma once
#include "Physics/PhysicsCallbacks.h"

namespace PLOQ {
// Judges whether bricks that come from a file have room there. They had it when they were put there, so a file may have
// what nobody could build now. What is forgiven are settings; another judge decides on all the rest.
class SavedPlacesJudge : public PhysicsCollisionCallback {
public:
    enum class Knobs { CanCollide, AreGoneWhereCovered, AreGone };
    // Models have been built while the links of flexible parts had gaps between them, with strings that run through
    // bricks. A link that passes through keeps nothing out, but for another one at its very place.
    enum class Links { CanCollide, PassThrough };

    SavedPlacesJudge(PhysicsCollisionCallback& judgeOfTheRest, Knobs forgivenKnobs, Links forgivenLinks)
        : rest(judgeOfTheRest), knobs(forgivenKnobs), links(forgivenLinks) {}

    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) override;
    bool IsOutOfTheWay(const PhysicsPrimitiveElement& element) const override { return rest.IsOutOfTheWay(element); }
    // They had room perhaps with none to spare, and every move since has rounded their places.
    float GetLeeway() const override { return 0.002f; }

private:
    bool IsGone(const PhysicsGeometryIdentifier& shape) const;

    PhysicsCollisionCallback& rest;
    const Knobs knobs;
    const Links links;
};
}
