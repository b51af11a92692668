#pragma once
#include "Foundation/RefPointer.h"

namespace PLOQ {
class BrickGeometry;
class Render;
class VertexBuffer;

// A mesh of the catalogue on the graphics card, ready for the materials that BrickMaterials makes. It has round edges
// when the geometry brings what they need. Null when the renderer can't make it. `dynamic` is for vertices that will
// move; any other buffer is sealed.
RefPointer<VertexBuffer> CreateBrickVertexBuffer(Render& render, const BrickGeometry& geometry, bool dynamic);
}
