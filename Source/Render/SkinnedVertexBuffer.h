#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class BrickGeometry;
class Primitive;
class Render;
class VertexBuffer;

// The geometry of strings, hoses and other flexible designs, whose vertices follow several bones. `bones` says where
// each bone of the design is in the scene. Main thread only.

// Null when the renderer can't make it.
RefPointer<VertexBuffer> CreateFlexibleElementVertexBuffer(Render& render, const Primitive& design,
                                                           const BrickGeometry& geometry,
                                                           const BasicArray<Matrix3D>& bones);
// After the bones have moved.
void UpdateSkinnedVertexBuffer(const Primitive& design, const BrickGeometry& geometry,
                               const BasicArray<Matrix3D>& bones, VertexBuffer& buffer);
// Only computes the vertices, for whoever wants to hit them.
void SkinVertices(const Primitive& design, const BrickGeometry& geometry, const BasicArray<Matrix3D>& bones,
                  BasicArray<Vector3>& positions, BasicArray<Vector3>& normals);
}
