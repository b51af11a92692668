#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Settings/XMLDOMAString.h"
#include "Render/OpenGLRender/OpenGLFactory.h"
#include "Render/OpenGLRender/OpenGLShader.h"

namespace PLOQ {
// Makes programs of shader descriptions: XML files whose root names the source files, relative to the folder that the
// description's own path counts from:
//
//     <Shader VertexShader="Shaders/Plastic.vert" PixelShader="Shaders/Plastic.frag">
//         <Requirements> ... </Requirements>
//     </Shader>
//
// Each description is read once and each source compiled once; every call links a program of its own.
class OpenGLShaderFactory : public OpenGLFactory {
public:
    using OpenGLFactory::OpenGLFactory;

private:
    struct Description {
        Path vertexSource, pixelSource; // the second may be empty
        RefPointer<XMLDOMAString> document;
    };

    Object* Make(ObjectFactoryArgs& args) override;
    const Description* FindDescription(const Path& path);
    bool CanRun(const Description& description) const;
    RefPointer<OpenGLSharedShader> Compile(const Path& source, GLenum type, bool recompile);

    BasicMap<Path, Description> descriptions;
    BasicMap<Path, RefPointer<OpenGLSharedShader>> compiled;
};
}
