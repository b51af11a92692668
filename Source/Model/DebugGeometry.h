#pragma once
#include "Foundation/BoundingBox.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/Sphere.h"
#include "Physics/PhysicsSceneDebugInfo.h"

namespace PLOQ {
class ConnectionField;

// Shapes for developers to look at, made of lines or of triangles. All of them append to `info`; shapes are given in
// the frame `transform`.
enum class DebugStyle { Lines, Filled };

void AddBoxDebugGeometry(SimplePhysicsSceneDebugInfo& info, const Matrix3D& transform, const BoundingBox& box,
                         const Color& color, DebugStyle style);
void AddSphereDebugGeometry(SimplePhysicsSceneDebugInfo& info, const Matrix3D& transform, const Sphere& sphere,
                            const Color& color, DebugStyle style);
// Along x from the origin, as those of the physics.
void AddCapsuleDebugGeometry(SimplePhysicsSceneDebugInfo& info, const Matrix3D& transform, float radius, float length,
                             const Color& color, DebugStyle style);

// The axes or cells of a field, in colours that tell whether it is full. `transform` is that of its element.
void AddConnectionFieldDebugLines(SimplePhysicsSceneDebugInfo& info, const Matrix3D& transform,
                                  const ConnectionField& field);
}
