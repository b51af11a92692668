#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Ray.h"
#include "View/PlacedMesh.h"
#include <optional>

// The very triangles of a part, where it stands now, in a scene or not.
namespace PLOQ {
class Part;
class PrimitiveElement;
class SceneResources;

struct PartHit {
    // Of a flexible part, the element that moves the nearest corner most.
    PrimitiveElement* element = nullptr;
    // Which mesh of the design: 0 is the body.
    unsigned face = 0;
    float distance = 0;
};
// Where the ray first meets the part from outside, if that is nearer than `maxDistance`. The ray is in the world, and
// its direction has length 1. The part need not have been drawn.
std::optional<PartHit> HitPart(const Part& part, const Ray& ray, float maxDistance, SceneResources& resources);

// One face in another material, for lighting it up. Without a mesh when the part has no such face.
PlacedMesh CreateFaceMesh(const Part& part, unsigned face, Material* material, SceneResources& resources);

// By bone, in the world.
BasicArray<Matrix3D> GetBoneTransforms(const Part& part);
}
