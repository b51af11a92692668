#include "Render/OpenGLRender/OpenGLShader.h"
#include "Foundation/TraceHook.h"
#include "Render/OpenGLRender/OpenGLRender.h"

namespace PLOQ {
OpenGLSharedShader::~OpenGLSharedShader() {
    if (render.MakeCurrent())
        glDeleteShader(handle);
}

OpenGLShader::OpenGLShader(OpenGLRender& renderer) : render(&renderer) {}
OpenGLShader::~OpenGLShader() {
    if (program && render->MakeCurrent())
        glDeleteProgram(program);
}

bool OpenGLShader::Link(const OpenGLSharedShader& vertexShader, const OpenGLSharedShader* pixelShader) {
    program = glCreateProgram();
    glAttachShader(program, vertexShader.GetHandle());
    if (pixelShader)
        glAttachShader(program, pixelShader->GetHandle());
    glLinkProgram(program);
    GLint isLinked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isLinked);
    if (!isLinked && IsTraceVerbose()) {
        GLint length = 0;
        glGetProgramiv(program, GL_INFO_LOG_LENGTH, &length);
        BasicArray<char> log;
        log.Resize(static_cast<std::size_t>(length) + 1);
        glGetProgramInfoLog(program, length, nullptr, log.Data());
        TraceVerbose(String("PROGRAM ERROR INFO:\n\n") + String(log.Data()));
    }
    return isLinked;
}

void OpenGLShader::ValueQueue::Set(GLint location, const Value& value) {
    for (QueuedValue& queued : *this)
        if (queued.location == location) {
            queued.value = value;
            return;
        }
    PushBack({location, value});
}

GLint OpenGLShader::FindLocation(const AString& name, Input input) {
    const bool isAttribute = input == Input::Attribute;
    Locations& locations = isAttribute ? attributeLocations : uniformLocations;
    if (const auto found = locations.find(name); found != locations.end())
        return found->second;
    if (!render->MakeCurrent() || (isAttribute && !render->GetExtensions().openGL20))
        return -1;
    const auto find = isAttribute ? glGetAttribLocation : glGetUniformLocation;
    return locations[name] = find(program, name.Data());
}

void OpenGLShader::Queue(const AString& name, const Value& value, Input input) {
    const GLint location = FindLocation(name, input);
    if (location != -1)
        (input == Input::Attribute ? attributes : uniforms).Set(location, value);
}

void OpenGLShader::Bind() {
    render->GetState().UseProgram(program);
    for (const auto& [location, value] : uniforms)
        switch (value.kind) {
        case Value::Kind::Float1: glUniform1fv(location, 1, value.floats); break;
        case Value::Kind::Float2: glUniform2fv(location, 1, value.floats); break;
        case Value::Kind::Float3: glUniform3fv(location, 1, value.floats); break;
        case Value::Kind::Float4: glUniform4fv(location, 1, value.floats); break;
        case Value::Kind::Int1: glUniform1iv(location, 1, value.ints); break;
        case Value::Kind::Int2: glUniform2iv(location, 1, value.ints); break;
        case Value::Kind::Int3: glUniform3iv(location, 1, value.ints); break;
        case Value::Kind::Int4: glUniform4iv(location, 1, value.ints); break;
        case Value::Kind::Matrix: glUniformMatrix4fv(location, 1, value.transpose, value.floats); break;
        }
    uniforms.Clear();
    for (const auto& [location, value] : attributes)
        switch (value.kind) {
        case Value::Kind::Float1: glVertexAttrib1fv(static_cast<GLuint>(location), value.floats); break;
        case Value::Kind::Float2: glVertexAttrib2fv(static_cast<GLuint>(location), value.floats); break;
        case Value::Kind::Float3: glVertexAttrib3fv(static_cast<GLuint>(location), value.floats); break;
        case Value::Kind::Float4: glVertexAttrib4fv(static_cast<GLuint>(location), value.floats); break;
        default: break; // attributes are floats
        }
    attributes.Clear();
}

void OpenGLShader::Unbind() {
    render->GetState().settings.program = 0;
}
}
