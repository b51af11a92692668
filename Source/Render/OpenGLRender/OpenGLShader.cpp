/*
 * Links GLSL programs and feeds them the uniforms and attributes that shaders queue by name. The
 * program turns a uniform's name into a place in its own list, and each shader keeps its values in
 * that order, so several shaders can share one program. Bind makes the program current, sends the
 * uniforms that differ from what the program last received, then the attributes. Names can be
 * looked up only once Link has succeeded, and uniforms sent only while the program is in use.
 */
#include "Render/OpenGLRender/OpenGLShader.h"
#include "Foundation/TraceHook.h"
#include "Render/OpenGLRender/OpenGLRender.h"

namespace PLOQ {
OpenGLSharedShader::~OpenGLSharedShader() {
    if (render.MakeCurrent())
        glDeleteShader(handle);
}

OpenGLProgram::OpenGLProgram(OpenGLRender& renderer, const RefPointer<OpenGLSharedShader>& vertexSource,
                             const RefPointer<OpenGLSharedShader>& pixelSource)
    : render(renderer), vertexShader(vertexSource), pixelShader(pixelSource) {}

// The body runs before the members go, so the program is deleted while it still holds its
// references to the shaders. A handle of 0 means that Link never made one.
OpenGLProgram::~OpenGLProgram() {
    if (handle && render.MakeCurrent())
        glDeleteProgram(handle);
}

bool OpenGLProgram::Link() {
    handle = glCreateProgram();
    glAttachShader(handle, vertexShader->GetHandle());
    if (pixelShader)
        glAttachShader(handle, pixelShader->GetHandle());
    glLinkProgram(handle);
    GLint isLinked = 0;
    glGetProgramiv(handle, GL_LINK_STATUS, &isLinked);
    if (!isLinked && IsTraceVerbose()) {
        GLint length = 0;
        glGetProgramiv(handle, GL_INFO_LOG_LENGTH, &length);
        BasicArray<char> log;
        log.Resize(static_cast<std::size_t>(length) + 1);
        glGetProgramInfoLog(handle, length, nullptr, log.Data());
        TraceVerbose(String("PROGRAM ERROR INFO:\n\n") + String(log.Data()));
    }
    return isLinked;
}

int OpenGLProgram::FindUniform(const AString& name) {
    // Misses are found here too: -1 is stored below, so a name that the program doesn't use costs
    // one question to the driver.
    if (const auto found = uniformPlaces.find(name); found != uniformPlaces.end())
        return found->second;
    // Without a context nothing is stored, so a later call asks again.
    if (!render.MakeCurrent())
        return -1;
    const GLint location = glGetUniformLocation(handle, name.Data());
    if (location == -1)
        return uniformPlaces[name] = -1;
    // A place is an index into this list, not a GL location: the first name found gets place 0,
    // even if its location is 7.
    uniforms.PushBack({location, {}});
    return uniformPlaces[name] = static_cast<int>(uniforms.Size()) - 1;
}

GLint OpenGLProgram::FindAttribute(const AString& name) {
    if (const auto found = attributeLocations.find(name); found != attributeLocations.end())
        return found->second;
    if (!render.MakeCurrent() || !render.GetExtensions().openGL20)
        return -1;
    return attributeLocations[name] = glGetAttribLocation(handle, name.Data());
}

static void Send(GLint location, const Shader::Value& value) {
    using Kind = Shader::Value::Kind;
    // The count of 1 means one vector or matrix, not one number. These calls act on whatever
    // program is in use, so the caller must have chosen it.
    switch (value.kind) {
    case Kind::Unset: break;
    case Kind::Float1: glUniform1fv(location, 1, value.floats); break;
    case Kind::Float2: glUniform2fv(location, 1, value.floats); break;
    case Kind::Float3: glUniform3fv(location, 1, value.floats); break;
    case Kind::Float4: glUniform4fv(location, 1, value.floats); break;
    case Kind::Int1: glUniform1iv(location, 1, value.ints); break;
    case Kind::Int2: glUniform2iv(location, 1, value.ints); break;
    case Kind::Int3: glUniform3iv(location, 1, value.ints); break;
    case Kind::Int4: glUniform4iv(location, 1, value.ints); break;
    case Kind::Matrix: glUniformMatrix4fv(location, 1, value.transpose, value.floats); break;
    }
}

void OpenGLProgram::SetUniforms(const BasicArray<Shader::Value>& values) {
    // Runs over the program's places, not the shader's values. With five places and a shader that
    // filled two, places 2 to 4 count as unset.
    for (unsigned i = 0; i < uniforms.Size(); ++i) {
        Uniform& uniform = uniforms[i];
        const bool isSet = i < values.Size() && values[i].kind != Shader::Value::Kind::Unset;
        // What another shader has left behind counts for nothing.
        const Shader::Value nothing{uniform.value.kind, {}, {}, false};
        // An unset place gets zeros of the kind that was sent last: after another shader's Float3
        // of (1, 2, 3), this one sends (0, 0, 0) by the same call.
        const Shader::Value& value = isSet ? values[i] : nothing;
        if (value == uniform.value)
            continue;
        Send(uniform.location, value);
        // This stays true while other programs are in use, since OpenGL keeps uniforms with their
        // program.
        uniform.value = value;
    }
}

OpenGLShader::OpenGLShader(OpenGLRender& renderer, OpenGLProgram& sharedProgram)
    : render(&renderer), program(&sharedProgram) {}
OpenGLShader::~OpenGLShader() = default;

void OpenGLShader::Queue(const AString& name, const Value& value, Input input) {
    if (input == Input::Uniform) {
        const int place = program->FindUniform(name);
        if (place == -1)
            return;
        // Places follow the order in which the sharing shaders first asked for names, so this
        // shader's first value may have place 4; the array then grows to 5.
        if (uniforms.Size() <= static_cast<unsigned>(place))
            uniforms.Resize(static_cast<std::size_t>(place) + 1);
        uniforms[place] = value;
    } else if (const GLint location = program->FindAttribute(name); location != -1) {
        attributes.PushBack({location, value});
    }
}

void OpenGLShader::Bind() {
    render->GetState().UseProgram(program->GetHandle());
    program->SetUniforms(uniforms);
    for (const auto& [location, value] : attributes)
        switch (value.kind) {
        case Value::Kind::Float1: glVertexAttrib1fv(static_cast<GLuint>(location), value.floats); break;
        case Value::Kind::Float2: glVertexAttrib2fv(static_cast<GLuint>(location), value.floats); break;
        case Value::Kind::Float3: glVertexAttrib3fv(static_cast<GLuint>(location), value.floats); break;
        case Value::Kind::Float4: glVertexAttrib4fv(static_cast<GLuint>(location), value.floats); break;
        default: break; // attributes are floats
        }
    // Uniforms stay queued for every later Bind, but attributes belong to the context and not to
    // the program, so they must be queued anew each time.
    attributes.Clear();
}

void OpenGLShader::Unbind() {
    render->GetState().settings.program = 0;
}
}
