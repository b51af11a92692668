/*
 * Puts its vertex buffer in place before the common Mesh code applies the rest, and passes the
 * same buffer on when extra textures are bound or unbound.
 */
#include "Render/SingleMesh.h"
#include "Render/Render.h"

namespace PLOQ {
SingleMesh::SingleMesh(Material* surface, VertexBuffer* geometry) : Mesh(surface), vertexBuffer(geometry) {}
SingleMesh::~SingleMesh() = default;

void SingleMesh::Apply(Render& render, float depth, bool withMaterial) {
    render.SetVertexBuffer(vertexBuffer.Get());
    Mesh::Apply(render, depth, withMaterial);
}
void SingleMesh::BindExtras(Render& render) {
    render.BindExtraTextures(vertexBuffer.Get());
}
void SingleMesh::UnbindExtras(Render& render) {
    render.UnbindExtraTextures(vertexBuffer.Get());
}
}
