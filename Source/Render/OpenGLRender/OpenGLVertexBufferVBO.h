#pragma once
#include "Render/OpenGLRender/OpenGLVertexBuffer.h"

namespace PLOQ {
// Geometry that also lies on the graphics card, for what changes rarely.
class OpenGLVertexBufferVBO : public OpenGLVertexBuffer {
public:
    using OpenGLVertexBuffer::OpenGLVertexBuffer;
    ~OpenGLVertexBufferVBO() override;
    // False when the card has no room.
    [[nodiscard]] bool Create();
    bool Seal() override {
        DropCopies();
        return true;
    }

protected:
    void OnDataChanged(std::size_t offset, std::size_t count) override;
    void OnIndicesChanged(unsigned first, unsigned count) override;

private:
    // Vertices and indices.
    GLuint buffers[2] = {};
};
}
