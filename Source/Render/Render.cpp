/*
 * Creates graphics objects by handing the wanted type and the caller's record to the renderer's
 * object factory and casting the general object it answers to that type.
 */
#include "Render/Render.h"

namespace PLOQ {
RefPointer<Texture> Render::CreateTexture(ObjectFactoryArgs& arguments) {
    return ObjectCast<Texture>(GetObjectFactory()->Create(typeid(Texture), arguments));
}
RefPointer<VertexBuffer> Render::CreateVertexBuffer(VertexBuffer::CreateArgs& arguments) {
    return ObjectCast<VertexBuffer>(GetObjectFactory()->Create(typeid(VertexBuffer), arguments));
}
RefPointer<Shader> Render::CreateShader(Shader::LoadArgs& arguments) {
    return ObjectCast<Shader>(GetObjectFactory()->Create(typeid(Shader), arguments));
}
}
