/*
 * Makes shaders from XML descriptions and shares the costly work behind them. Make finds the
 * description, compares its requirements with the card's limits, fetches the compiled sources and
 * links a program, unless the description already has one made of exactly these. Descriptions and
 * compiled sources are kept by path, and the program is kept in its description. What fails to
 * load, compile or link isn't kept, so the next request tries it again.
 */
#include "Render/OpenGLRender/OpenGLShaderFactory.h"
#include "Foundation/TraceHook.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Render/OpenGLRender/ShaderRequirements.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
Object* OpenGLShaderFactory::Make(ObjectFactoryArgs& args) {
    const auto* load = dynamic_cast<Shader::LoadArgs*>(&args);
    if (!load || !render.AreShadersAvailable())
        return nullptr;
    // Points into the map. Nothing further down in this method adds a description, so it stays
    // good until the end.
    Description* description = FindDescription(load->path);
    if (!description || !CanRun(*description))
        return nullptr;
    const auto vertexShader = Compile(description->vertexSource, GL_VERTEX_SHADER, load->recompile);
    if (!vertexShader)
        return nullptr;
    // Stays null when the description names no pixel source; IsMadeOf then matches only a program
    // that has none either.
    RefPointer<OpenGLSharedShader> pixelShader;
    if (!description->pixelSource.IsEmpty()) {
        pixelShader = Compile(description->pixelSource, GL_FRAGMENT_SHADER, load->recompile);
        if (!pixelShader)
            return nullptr;
    }
    // Sources that were compiled anew need a new program.
    if (!description->program || !description->program->IsMadeOf(vertexShader.Get(), pixelShader.Get())) {
        // Held apart until it has linked. On failure the description keeps its former program, and
        // shaders made earlier hold references of their own to theirs.
        const RefPointer<OpenGLProgram> program(new OpenGLProgram(render, vertexShader, pixelShader));
        if (!program->Link())
            return nullptr;
        description->program = program;
    }
    return new OpenGLShader(render, *description->program);
}

OpenGLShaderFactory::Description* OpenGLShaderFactory::FindDescription(const Path& path) {
    if (const auto found = descriptions.find(path); found != descriptions.end())
        return &found->second;
    Description description;
    description.document = new XMLDOMAString;
    String vertexSource, pixelSource;
    // A vertex shader is a must, while a missing or empty pixel shader only leaves that path
    // empty.
    if (!description.document->Load(path) || !description.document->GetAttribute("VertexShader", vertexSource) ||
        vertexSource.IsEmpty())
        return nullptr;
    description.vertexSource = Path(vertexSource, path.GetDirectory().Get());
    if (description.document->GetAttribute("PixelShader", pixelSource) && !pixelSource.IsEmpty())
        description.pixelSource = Path(pixelSource, path.GetDirectory().Get());
    // Stored only once it is complete. The address is that of the copy in the map, not of the
    // local one.
    return &(descriptions[path] = description);
}

bool OpenGLShaderFactory::CanRun(const Description& description) const {
    const XMLDOMNodeAString* requirements = description.document->FindChild("Requirements");
    // The shaders before OpenGL 2.0 tell none of these numbers.
    if (!requirements || !render.GetExtensions().openGL20)
        return true;
    const auto number = [](int limit) { return static_cast<unsigned>(limit); };
    ShaderCapabilities capabilities;
    capabilities.vertexTextureUnits = number(render.GetMaxVertexTextureUnits());
    capabilities.textureUnits = number(render.GetMaxTextureUnits());
    capabilities.combinedTextureUnits = number(render.GetMaxCombinedTextureUnits());
    capabilities.vertexUniformFloats = number(render.GetMaxVertexUniformComponents());
    capabilities.pixelUniformFloats = number(render.GetMaxFragmentUniformComponents());
    capabilities.varyingFloats = number(render.GetMaxVaryingFloats());
    capabilities.shadingLanguage = render.GetExtensions().glslVersion;
    capabilities.renderTargets = render.GetExtensions().frameBufferObjects;
    String unmet;
    // The refusal is traced only if the check has put a reason into `unmet`.
    if (MeetsRequirements(*requirements, capabilities, unmet))
        return true;
    if (!unmet.IsEmpty())
        TraceVerbose(String("OpenGLShaderFactory: Unable to create shader pair ") + description.vertexSource.GetText() +
                     "," + description.pixelSource.GetText() + ". " + unmet);
    return false;
}

RefPointer<OpenGLSharedShader> OpenGLShaderFactory::Compile(const Path& source, GLenum type, bool recompile) {
    // Recompiling passes over the stored shader but still replaces it below. Other descriptions
    // that use this source then find that their program no longer matches, and link anew when they
    // are next asked for.
    if (const auto found = compiled.find(source); found != compiled.end() && !recompile)
        return found->second;
    AString text;
    if (!LoadTextFile(source, text))
        return nullptr;
    const char* lines = text.Data();
    // With the length given, OpenGL doesn't look for a terminating zero.
    const GLint length = static_cast<GLint>(text.Length());
    // Owned from the start, so that the early return after a failed compilation deletes the GL
    // shader too.
    const RefPointer<OpenGLSharedShader> shader(new OpenGLSharedShader(render, glCreateShader(type)));
    const GLuint handle = shader->GetHandle();
    glShaderSource(handle, 1, &lines, &length);
    glCompileShader(handle);
    GLint isCompiled = 0;
    glGetShaderiv(handle, GL_COMPILE_STATUS, &isCompiled);
    if (isCompiled)
        return compiled[source] = shader;
    if (IsTraceVerbose()) {
        GLint logLength = 0;
        glGetShaderiv(handle, GL_INFO_LOG_LENGTH, &logLength);
        BasicArray<char> log;
        // One more than the reported length, so that the array has an element even when the driver
        // reports 0.
        log.Resize(static_cast<std::size_t>(logLength) + 1);
        glGetShaderInfoLog(handle, logLength, nullptr, log.Data());
        TraceVerbose(String("SHADER ERROR INFO FOR FILE: ") + source.GetText() + ":\n\n" + String(log.Data()));
    }
    return nullptr;
}
}
