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

class OpenGLShader : public Shader {
public:
    explicit OpenGLShader(OpenGLRender& renderer);
    ~OpenGLShader() override;
    // Without a pixel shader the card colours pixels as it does without a program. False, with the reason traced, when
    // the two don't fit together.
    [[nodiscard]] bool Link(const OpenGLSharedShader& vertexShader, const OpenGLSharedShader* pixelShader);

    void Bind() override;
    void Unbind() override;

protected:
    void Queue(const AString& name, const Value& value, Input input) override;

private:
    struct QueuedValue {
        GLint location;
        Value value;
    };
    class ValueQueue : public BasicArray<QueuedValue> {
    public:
        void Set(GLint location, const Value& value);
    };
    using Locations = BasicMap<AString, GLint>;

    GLint FindLocation(const AString& name, Input input);

    const RefPointer<OpenGLRender> render;
    GLuint program = 0;
    // -1 for names that the program doesn't use.
    Locations uniformLocations, attributeLocations;
    ValueQueue uniforms, attributes;
};
}
