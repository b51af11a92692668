/*
 * Draws all its boxes with one shared mesh, so that each box is only a matrix that places this
 * mesh. Initialise must succeed before anything is queued, as the mesh is passed on unchecked.
 */
#include "Editing/Tools/OutlineBoxes.h"
#include "Render/RenderQueue.h"
#include "Render/SimpleMeshes.h"
#include "View/SceneResources.h"

namespace PLOQ {
OutlineBoxes::OutlineBoxes() = default;

OutlineBoxes::~OutlineBoxes() = default;

bool OutlineBoxes::Initialise(SceneResources& resources, const Color& color) {
    mesh = CreateBoxMesh(resources.GetRender(), color, resources.GetSilhouetteMaterial(), false);
    return mesh != nullptr;
}

void OutlineBoxes::Queue(RenderQueue& opaque) const {
    for (const Matrix3D& box : boxes)
        QueueOne(opaque, box);
}

void OutlineBoxes::QueueOne(RenderQueue& opaque, const Matrix3D& box) const {
    opaque.Add(mesh.Get(), box, 0, 0, 1);
}
}
