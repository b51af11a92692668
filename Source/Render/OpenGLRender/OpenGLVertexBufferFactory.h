/*
 * Turns creation arguments into a vertex buffer, choosing between program memory and the card, or
 * into null when the request cannot be met.
 */
#pragma once
#include "Render/OpenGLRender/OpenGLFactory.h"
#include "Render/VertexBuffer.h"

namespace PLOQ {
// Puts geometry where this card draws it best.
class OpenGLVertexBufferFactory : public OpenGLFactory {
public:
    using OpenGLFactory::OpenGLFactory;

private:
    Object* Make(ObjectFactoryArgs& args) override;
    Object* MakePlain(const VertexBuffer::CreateArgs& args);
    Object* MakeRoundEdge(const VertexBuffer::CreateArgsRoundEdge& args);
};
}
