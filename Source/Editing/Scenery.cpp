/*
 * Ties physics objects to the meshes that show them. An element is entered here and in the physics
 * scene together and leaves both together, and adding or removing one tells the renderer that the
 * meshes have changed. For drawing, the object is asked for its present place, and its meshes are
 * queued there.
 */
#include "Editing/Scenery.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneRenderer.h"
#include "Model/Scene.h"
#include "Render/RenderQueue.h"

namespace PLOQ {
Scenery::Scenery(BrickConnectSceneControl& owner) : control(owner) {}

Scenery::~Scenery() {
    // Goes to the physics scene that took the element, which need not be the one that the
    // control's scene has by now.
    for (const SceneryElement& element : elements)
        element.physicsScene->RemoveSceneryElement(element.object.Get());
}

void Scenery::AddSceneryElement(PhysicsSceneryElement& object, const Matrix3D& placement, unsigned kind,
                                const BasicArray<PlacedMesh>& meshes) {
    PhysicsScene& physicsScene = control.GetScene().GetPhysicsScene();
    elements.PushBack({&object, &physicsScene, meshes});
    physicsScene.AddSceneryElement(&object, placement, kind);
    control.GetRenderer().OnMeshesChanged();
}

void Scenery::RemoveSceneryElement(PhysicsSceneryElement& object) {
    const auto found = std::find_if(elements.begin(), elements.end(),
                                    [&](const SceneryElement& element) { return element.object == &object; });
    if (found == elements.end())
        return;
    found->physicsScene->RemoveSceneryElement(&object);
    // Comes last, since `found` can't be used after it. The order of the other elements may
    // change, which nothing here relies on.
    elements.RemoveUnordered(found);
    control.GetRenderer().OnMeshesChanged();
}

void Scenery::Queue(RenderQueue& queue) const {
    for (const SceneryElement& element : elements) {
        Matrix3D place;
        element.object->GetTransform(place);
        for (const PlacedMesh& piece : element.meshes)
            queue.Add(piece.mesh.Get(), place * piece.transform, 0, 0, 1);
    }
}

unsigned Scenery::CountTriangles() const {
    unsigned count = 0;
    for (const SceneryElement& element : elements)
        for (const PlacedMesh& piece : element.meshes)
            count += piece.CountTriangles();
    return count;
}
}
