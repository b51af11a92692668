#pragma once
#include "Foundation/BasicArray.h"
#include "View/PlacedMesh.h"

// What only developers see.
namespace PLOQ {
class PhysicsSceneDebugInfo;
class Primitive;
class SceneResources;

// Appends a mesh each for the points, the lines and the triangles, as far as there are any.
void BuildPhysicsDebugMeshes(const PhysicsSceneDebugInfo& info, SceneResources& resources,
                             BasicArray<PlacedMesh>& meshes);
// The edge lines of a design in red, in its own frame. Null when it has none.
RefPointer<SingleMesh> BuildEdgeLines(const Primitive& design, SceneResources& resources);
}
