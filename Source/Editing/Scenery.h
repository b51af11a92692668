#pragma once
#include "Foundation/BasicArray.h"
#include "View/PlacedMesh.h"

namespace PLOQ {
class BrickConnectSceneControl;
class PhysicsScene;
class PhysicsSceneryElement;
class RenderQueue;

// What stands in the scene control's scene without being a brick, such as terrain. Bricks collide with it; it is
// neither edited nor saved.
class Scenery {
public:
    explicit Scenery(BrickConnectSceneControl& owner);
    ~Scenery();

    // `kind` is one of PhysicsScene::SceneryFlags. The meshes lie in the frame of the object.
    void AddSceneryElement(PhysicsSceneryElement& object, const Matrix3D& placement, unsigned kind,
                           const BasicArray<PlacedMesh>& meshes);
    // Does nothing for an object that is no scenery.
    void RemoveSceneryElement(PhysicsSceneryElement& object);

    void Queue(RenderQueue& queue) const;
    unsigned CountTriangles() const;

private:
    struct SceneryElement {
        RefPointer<PhysicsSceneryElement> object;
        RefPointer<PhysicsScene> physicsScene;
        BasicArray<PlacedMesh> meshes;
    };

    BrickConnectSceneControl& control;
    BasicArray<SceneryElement> elements;
};
}
