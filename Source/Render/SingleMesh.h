/*
 * Ties a shared vertex buffer to the material kept by Mesh.
 */
#pragma once
#include "Render/Mesh.h"

namespace PLOQ {
class VertexBuffer;

// One vertex buffer with one material.
class SingleMesh : public Mesh {
public:
    SingleMesh(Material* surface, VertexBuffer* geometry);
    ~SingleMesh() override;

    VertexBuffer* GetVertexBuffer() const { return vertexBuffer.Get(); }
    void Apply(Render& render, float depth, bool withMaterial) override;
    void BindExtras(Render& render) override;
    void UnbindExtras(Render& render) override;

private:
    // Const, so another geometry needs another mesh; its contents may still change through
    // GetVertexBuffer.
    const RefPointer<VertexBuffer> vertexBuffer;
};
}
