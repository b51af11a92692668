#pragma once
#include "Model/Scene.h"

// Those who listen while a scene takes in a model, or many bricks at once.
namespace PLOQ {
// Shows how far a model has been loaded.
class Scene::LoadCallback {
public:
    virtual ~LoadCallback() = default;
    // False leaves the brick out.
    virtual bool AcceptBrick(const StorageScene2::Brick& record, Brick& brick) = 0;
    // In percent. False cancels.
    virtual bool Progress(int percent) = 0;
};

// Hears how far a long insertion has come, in percent. False cancels it.
class Scene::BatchInsertProgressCallback {
public:
    virtual ~BatchInsertProgressCallback() = default;
    virtual bool Report(int percent) = 0;
};

// Hears of each collision that keeps a brick out.
class Scene::CollisionReporter {
public:
    virtual ~CollisionReporter() = default;
    // `rejected` is the one that stays out.
    virtual void OnCollision(const PhysicsGeometryIdentifier& other, const PhysicsGeometryIdentifier& rejected) = 0;
    virtual void OnCollisionOfRejected(const PhysicsGeometryIdentifier& a, const PhysicsGeometryIdentifier& b) = 0;
};
}
