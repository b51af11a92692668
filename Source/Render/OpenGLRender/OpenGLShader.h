#pragma once
#include "Foundation/Containers.h"
#include "Foundation/RefPointer.h"
#include "Render/OpenGLRender/GLFunctions.h"
#include "Render/Shader.h"

namespace PLOQ {
class OpenGLRender;

// One compiled source file. All programs that are made of it share it.
class OpenGLSharedShader : public Object {
public:
    // Takes the shader over. The renderer keeps this object, and not the other way round.
    OpenGLSharedShader(OpenGLRender& renderer, GLuint shader) : render(renderer), handle(shader) {}
    ~OpenGLSharedShader() override;

    GLuint GetHandle() const { return handle; }

private:
    OpenGLRender& render;
    const GLuint handle;
};

// A linked program. Linking takes a driver long, and every colour of brick has a shader of its own; so all shaders of
// one description share the program, and it remembers what its uniforms hold: when one shader takes over from another,
// only what differs is sent.
class OpenGLProgram : public Object {
public:
    // Without a pixel shader the card colours pixels as it does without a program.
    OpenGLProgram(OpenGLRender& renderer, const RefPointer<OpenGLSharedShader>& vertexSource,
                  const RefPointer<OpenGLSharedShader>& pixelSource);
    ~OpenGLProgram() override;
    // False, with the reason traced, when the two don't fit together.
    [[nodiscard]] bool Link();
    bool IsMadeOf(const OpenGLSharedShader* vertexSource, const OpenGLSharedShader* pixelSource) const {
        return vertexSource == vertexShader.Get() && pixelSource == pixelShader.Get();
    }

    GLuint GetHandle() const { return handle; }
    // Its place among the uniforms that shaders have asked for; -1 for names that the program doesn't use.
    int FindUniform(const AString& name);
    // -1 for names that the program doesn't use.
    GLint FindAttribute(const AString& name);
    // One value for each place. The program must be in use.
    void SetUniforms(const BasicArray<Shader::Value>& values);

private:
    struct Uniform {
        GLint location;
        Shader::Value value;
    };

    OpenGLRender& render;
    const RefPointer<OpenGLSharedShader> vertexShader, pixelShader;
    GLuint handle = 0;
    BasicMap<AString, int> uniformPlaces;
    BasicMap<AString, GLint> attributeLocations;
    BasicArray<Uniform> uniforms;
};

class OpenGLShader : public Shader {
public:
    OpenGLShader(OpenGLRender& renderer, OpenGLProgram& sharedProgram);
    ~OpenGLShader() override;

    void Bind() override;
    void Unbind() override;

protected:
    void Queue(const AString& name, const Value& value, Input input) override;

private:
    struct Attribute {
        GLint location;
        Value value;
    };

    const RefPointer<OpenGLRender> render;
    const RefPointer<OpenGLProgram> program;
    // In the order of the program's places.
    BasicArray<Value> uniforms;
    // Those that the next Bind sets.
    BasicArray<Attribute> attributes;
};
}
