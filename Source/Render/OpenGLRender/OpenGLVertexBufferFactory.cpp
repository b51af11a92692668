/*
 * Checks the arguments of a vertex buffer and picks the kind of buffer to build from them and from
 * what the card offers. Plain geometry falls back to program memory when a buffer object is not
 * wanted or cannot be had. Round edge geometry has no such fallback and yields null instead.
 */
#include "Render/OpenGLRender/OpenGLVertexBufferFactory.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Render/OpenGLRender/OpenGLVertexBufferVBO.h"
#include "Render/OpenGLRender/OpenGLVertexBufferVBORoundEdge.h"
#include <memory>

namespace PLOQ {
Object* OpenGLVertexBufferFactory::Make(ObjectFactoryArgs& args) {
    // Round edge arguments pass this cast too, so the tests for empty geometry cover both kinds.
    const auto* plain = dynamic_cast<VertexBuffer::CreateArgs*>(&args);
    if (!plain || plain->vertexCount == 0 || plain->indexCount == 0)
        return nullptr;
    const auto* roundEdge = dynamic_cast<VertexBuffer::CreateArgsRoundEdge*>(&args);
    return roundEdge ? MakeRoundEdge(*roundEdge) : MakePlain(*plain);
}

Object* OpenGLVertexBufferFactory::MakePlain(const VertexBuffer::CreateArgs& args) {
    const GLExtensions& extensions = render.GetExtensions();
    if (args.texCoordDims.Size() > 1 && !extensions.multitexture)
        return nullptr;
    if (!args.dynamic && extensions.vertexBufferObjects) {
        auto buffer = std::make_unique<OpenGLVertexBufferVBO>(render, args);
        // If Create fails, the unique_ptr destroys the half-made buffer and the code goes on to
        // the one in program memory.
        if (buffer->Create())
            return buffer.release();
    }
    return new OpenGLVertexBuffer(render, args);
}

Object* OpenGLVertexBufferFactory::MakeRoundEdge(const VertexBuffer::CreateArgsRoundEdge& args) {
    // Two sets of texture coordinates carry addresses, behind at most two of its own.
    if (!render.AreShadersAvailable() || !render.GetExtensions().vertexBufferObjects || args.texCoordDims.Size() > 2)
        return nullptr;
    auto buffer = std::make_unique<OpenGLVertexBufferVBORoundEdge>(render, args);
    return buffer->Create(args.dynamic) ? buffer.release() : nullptr;
}
}
