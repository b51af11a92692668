/*
 * Mirrors the drawn part of the geometry in two buffer objects, one for vertices and one for
 * indices. Create only reserves the room; the contents arrive later, when the base class's setters
 * call the change hooks. Drawing is left to the base class, whose arrays and index start now refer
 * to these buffers.
 */
#include "Render/OpenGLRender/OpenGLVertexBufferVBO.h"
#include "Render/OpenGLRender/GLErrors.h"
#include "Render/OpenGLRender/OpenGLRender.h"

namespace PLOQ {
OpenGLVertexBufferVBO::~OpenGLVertexBufferVBO() {
    if (render->MakeCurrent())
        render->GetState().DeleteBuffers(2, buffers);
}

// Indices too are written through the binding for vertices: the other one belongs to what is drawn.
static void Allocate(GLuint buffer, std::size_t bytes) {
    glBindBufferARB(GL_ARRAY_BUFFER_ARB, buffer);
    glBufferDataARB(GL_ARRAY_BUFFER_ARB, static_cast<GLsizeiptr>(bytes), nullptr, GL_STATIC_DRAW_ARB);
}

static void Replace(GLuint buffer, std::size_t offset, std::size_t bytes, const void* source) {
    glBindBufferARB(GL_ARRAY_BUFFER_ARB, buffer);
    glBufferSubDataARB(GL_ARRAY_BUFFER_ARB, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(bytes), source);
}

bool OpenGLVertexBufferVBO::Create() {
    // Older errors are collected first, so that the check at the end speaks for these calls alone.
    CheckGLErrors("earlier calls");
    glGenBuffersARB(2, buffers);
    Allocate(buffers[0], drawnSize * sizeof(float));
    Allocate(buffers[1], indices.Size() * sizeof(std::uint32_t));
    // With a null base the streams become byte offsets into the first buffer, and the null
    // indexStart means the beginning of the second.
    arrays = DescribeArrays(nullptr);
    arrays.buffer = buffers[0];
    arrays.indexBuffer = buffers[1];
    indexStart = nullptr;
    return CheckGLErrors("glBufferData") == GLResult::Fine;
}

void OpenGLVertexBufferVBO::OnDataChanged(std::size_t offset, std::size_t count) {
    // Further sets of positions and colours start at drawnSize and have no room on the card. A
    // write stays within one stream, so testing its start is enough.
    if (offset < drawnSize && render->MakeCurrent())
        Replace(buffers[0], offset * sizeof(float), count * sizeof(float), data.Data() + offset);
}

void OpenGLVertexBufferVBO::OnIndicesChanged(unsigned first, unsigned count) {
    if (render->MakeCurrent())
        Replace(buffers[1], first * sizeof(std::uint32_t), count * sizeof(std::uint32_t), indices.Data() + first);
}
}
