/*
 * Enters each snapshot in its scene's list, so that the scene can clear it when bodies change or
 * go.
 */
#include "Physics/BaseBrickPhysicsSnapshot.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
BaseBrickPhysicsSnapshot::BaseBrickPhysicsSnapshot(BaseBrickPhysicsScene& newScene) : scene(&newScene) {
    scene->snapshots.PushBack(this);
}

BaseBrickPhysicsSnapshot::~BaseBrickPhysicsSnapshot() {
    if (scene)
        scene->snapshots.RemoveUnordered(scene->snapshots.Find(this));
}
}
