#pragma once
#include "Model/CanConnectPhysicsCollisionCallbackHelper.h"
#include "Model/Scene.h"

namespace PLOQ {
// Finds all those bricks of a batch that are in the way of others. Of two that are, the one that is tested later stays
// out, and is in nobody's way from then on.
class BatchInsertPhysicsCollisionCallback : public CanConnectPhysicsCollisionCallbackHelper {
public:
    BatchInsertPhysicsCollisionCallback(UniqueList<Brick>& newRejected, Scene::CollisionReporter* newReporter)
        : rejected(newRejected), reporter(newReporter) {}
    // Never answers Collision, which would end the test.
    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) override;
    // So a heap of bricks at one place isn't tested each against each, unless somebody wants to hear of every pair.
    bool IsOutOfTheWay(const PhysicsPrimitiveElement& element) const override;

private:
    UniqueList<Brick>& rejected;
    Scene::CollisionReporter* reporter; // may be null
};
}
