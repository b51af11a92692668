#pragma once
#include "Physics/PhysicsSnapshot.h"

namespace PLOQ {
class BaseBrickPhysicsScene;

// A snapshot that its scene knows of as long as both live. An engine adds the records.
class BaseBrickPhysicsSnapshot : public PhysicsSnapshot {
public:
    explicit BaseBrickPhysicsSnapshot(BaseBrickPhysicsScene& newScene);
    ~BaseBrickPhysicsSnapshot() override;

    int QueryInterface(const InterfaceId& id, void** found) override {
        return AnswerQuery<PhysicsSnapshot>(this, id, found);
    }

private:
    friend class BaseBrickPhysicsScene;

    BaseBrickPhysicsScene* scene;
};
}
