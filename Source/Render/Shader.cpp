/*
 * Turns typed shader parameters into one common form, Value, and hands each to the virtual Queue,
 * which keeps it until the program is bound. The setters differ only in the kind they note and in
 * whether they fill the floats or the ints.
 */
#include "Render/Shader.h"
#include "Catalogue/MaterialColors.h"
#include <algorithm>

namespace PLOQ {
void Shader::SetMaterialColors(const MaterialColors& colors) {
    // Compared exactly, so an alpha of 0.99 already counts as translucent. IsOpaque changes at
    // once, while the colours wait for the next bind.
    opaque = colors.diffuse.a == 1;
    const auto set = [this](const char* name, const Color& c) { SetUniformFloat4(name, c.r, c.g, c.b, c.a); };
    set("AmbientColor", colors.ambient);
    set("DiffuseColor", colors.diffuse);
    set("SpecularColor", colors.specular);
    set("EmissiveColor", colors.emission);
    SetUniformFloat1("Shininess", colors.shininess);
}

void Shader::SetUniformMatrix4(const AString& name, const float* matrix, bool transpose, Input input) {
    Value value{Value::Kind::Matrix, {}, {}, transpose};
    // Copies all 16 numbers, so the caller's array needn't outlive the call. `transpose` only goes
    // along; nothing is swapped here.
    std::copy_n(matrix, 16, value.floats);
    Queue(name, value, input);
}
void Shader::SetUniformInt4(const AString& name, int a, int b, int c, int d, Input input) {
    Queue(name, {Value::Kind::Int4, {}, {a, b, c, d}, false}, input);
}
void Shader::SetUniformInt3(const AString& name, int a, int b, int c, Input input) {
    Queue(name, {Value::Kind::Int3, {}, {a, b, c, 0}, false}, input);
}
void Shader::SetUniformInt2(const AString& name, int a, int b, Input input) {
    Queue(name, {Value::Kind::Int2, {}, {a, b, 0, 0}, false}, input);
}
void Shader::SetUniformInt1(const AString& name, int a, Input input) {
    // Unused places are zero, here {a, 0, 0, 0}, so that two Values with the same kind and content
    // compare equal.
    Queue(name, {Value::Kind::Int1, {}, {a, 0, 0, 0}, false}, input);
}
void Shader::SetUniformFloat4(const AString& name, float a, float b, float c, float d, Input input) {
    Queue(name, {Value::Kind::Float4, {a, b, c, d}, {}, false}, input);
}
void Shader::SetUniformFloat3(const AString& name, float a, float b, float c, Input input) {
    Queue(name, {Value::Kind::Float3, {a, b, c}, {}, false}, input);
}
void Shader::SetUniformFloat2(const AString& name, float a, float b, Input input) {
    Queue(name, {Value::Kind::Float2, {a, b}, {}, false}, input);
}
void Shader::SetUniformFloat1(const AString& name, float a, Input input) {
    Queue(name, {Value::Kind::Float1, {a}, {}, false}, input);
}
}
