#pragma once
#include "Foundation/Containers.h"
#include "Render/OpenGLRender/OpenGLFactory.h"
#include "Render/OpenGLRender/OpenGLShader.h"
#include "Settings/XMLDOMAString.h"

namespace PLOQ {
// Makes programs of shader descriptions: XML files whose root names the source files, relative to the folder that the
// description's own path counts from:
//
//     <Shader VertexShader="Shaders/Plastic.vert" PixelShader="Shaders/Plastic.frag">
//         <Requirements> ... </Requirements>
//     </Shader>
//
// Each description is read once, each source compiled once, and each program linked once.
class OpenGLShaderFactory : public OpenGLFactory {
public:
    using OpenGLFactory::OpenGLFactory;

private:
    struct Description {
        Path vertexSource, pixelSource; // the second may be empty
        RefPointer<XMLDOMAString> document;
        RefPointer<OpenGLProgram> program; // null until the first shader is made
    };

    Object* Make(ObjectFactoryArgs& args) override;
    Description* FindDescription(const Path& path);
    bool CanRun(const Description& description) const;
    RefPointer<OpenGLSharedShader> Compile(const Path& source, GLenum type, bool recompile);

    BasicMap<Path, Description> descriptions;
    BasicMap<Path, RefPointer<OpenGLSharedShader>> compiled;
};
}
