#pragma once
#include "Foundation/AString.h"
#include "Foundation/ObjectFactory.h"
#include "Storage/Path.h"

namespace PLOQ {
struct MaterialColors;

// A program on the graphics card that computes vertices and pixels. Give the path of its description to
// Render::CreateShader; null means that it can't run here, and the trace says why.
//
// Values are kept and reach the program when it is bound the next time; a change to the bound shader therefore needs
// SetShader(nullptr) and SetShader(shader) once more. Main thread only.
class Shader : public virtual Object {
public:
    struct LoadArgs;
    // A uniform is the same for a whole draw; an attribute is what vertices have that bring none of their own.
    enum class Input { Uniform, Attribute };

    // Whether the diffuse colour of the last SetMaterialColors was fully opaque.
    bool IsOpaque() const { return opaque; }
    // Sets "AmbientColor", "DiffuseColor", "SpecularColor", "EmissiveColor" and "Shininess".
    void SetMaterialColors(const MaterialColors& colors);

    void SetUniformMatrix4(const AString& name, const float* matrix, bool transpose, Input input = Input::Uniform);
    void SetUniformInt4(const AString& name, int a, int b, int c, int d, Input input = Input::Uniform);
    void SetUniformInt3(const AString& name, int a, int b, int c, Input input = Input::Uniform);
    void SetUniformInt2(const AString& name, int a, int b, Input input = Input::Uniform);
    void SetUniformInt1(const AString& name, int a, Input input = Input::Uniform);
    void SetUniformFloat4(const AString& name, float a, float b, float c, float d, Input input = Input::Uniform);
    void SetUniformFloat3(const AString& name, float a, float b, float c, Input input = Input::Uniform);
    void SetUniformFloat2(const AString& name, float a, float b, Input input = Input::Uniform);
    void SetUniformFloat1(const AString& name, float a, Input input = Input::Uniform);

    // Called by Render::SetShader.
    virtual void Bind() = 0;
    virtual void Unbind() = 0;

    struct Value {
        enum class Kind { Unset, Float1, Float2, Float3, Float4, Int1, Int2, Int3, Int4, Matrix } kind = Kind::Unset;
        float floats[16] = {};
        int ints[4] = {};
        bool transpose = false;

        friend bool operator==(const Value&, const Value&) = default;
    };

protected:
    // Keeps the value until the program is bound.
    virtual void Queue(const AString& name, const Value& value, Input input) = 0;

private:
    bool opaque = true;
};

struct Shader::LoadArgs : ObjectFactoryArgs {
    explicit LoadArgs(const Path& description) : path(description) {}

    Path path;
    // Reads and compiles the sources again, also for shaders to come.
    bool recompile = false;
};
}
