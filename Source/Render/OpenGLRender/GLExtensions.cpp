/*
 * Finds out which OpenGL features may be used and fetches the functions they need. The constructor
 * first believes the driver's list of extensions and its version, as far as the compatibility mode
 * level lets it. Then it loads each feature's functions, and one that is missing takes the
 * feature's flag back. So the flags are final only at the end of the constructor, and a context
 * must be current while the driver is asked.
 */
#include "Render/OpenGLRender/GLExtensions.h"
#include "Foundation/String.h"
#include "Render/OpenGLRender/GLFunctions.h"
#include <cstring>

namespace PLOQ {
// The dots swallow the third column that only the shader list has, so one macro serves all lists.
#define DEFINE_GL_FUNCTION(type, name, ...) type name = nullptr;
MULTITEXTURE_FUNCTIONS(DEFINE_GL_FUNCTION)
TEXTURE_3D_FUNCTIONS(DEFINE_GL_FUNCTION)
SEPARATE_BLENDING_FUNCTIONS(DEFINE_GL_FUNCTION)
VERTEX_BUFFER_FUNCTIONS(DEFINE_GL_FUNCTION)
FRAME_BUFFER_FUNCTIONS(DEFINE_GL_FUNCTION)
MULTISAMPLE_FUNCTIONS(DEFINE_GL_FUNCTION)
OCCLUSION_QUERY_FUNCTIONS(DEFINE_GL_FUNCTION)
SHADER_FUNCTIONS(DEFINE_GL_FUNCTION)
SHADER_ATTRIBUTE_FUNCTIONS(DEFINE_GL_FUNCTION)

GLDriver GLDriver::Current(std::function<void*(const char* name)> findFunction) {
    const auto text = [](GLenum name) { return AString(reinterpret_cast<const char*>(glGetString(name))); };
    return {text(GL_EXTENSIONS), text(GL_VERSION), text(GL_SHADING_LANGUAGE_VERSION), std::move(findFunction)};
}

namespace {
// Finds functions one after another and remembers whether any was missing.
class FunctionLoader {
public:
    explicit FunctionLoader(const GLDriver& glDriver) : driver(glDriver) {}

    template <class Function> void Load(Function& function, const char* name) {
        // An empty findFunction would throw here, as soon as any feature with functions is on.
        void* found = driver.findFunction(name);
        // The bytes are copied because C++ doesn't promise a cast from void* to a function
        // pointer. A function that isn't found leaves the pointer as it was.
        if (found)
            std::memcpy(&function, &found, sizeof found);
        // One miss spoils the whole list, though the rest is still loaded. Some pointers may then
        // be set while the flag is off.
        isComplete &= found != nullptr;
    }
    bool IsComplete() const { return isComplete; }

private:
    const GLDriver& driver;
    bool isComplete = true;
};
}

static Version ParseVersion(const AString& text) {
    Version version;
    unsigned pos = 0;
    Version::Parse(text, pos, version);
    return version;
}

GLExtensions::GLExtensions(const GLDriver& driver, unsigned compatibilityModeLevel) {
    // Every name with the blank behind it, so that none is taken for a longer one.
    const AString names = driver.extensions + " ";
    const auto has = [&](const char* name) { return names.Find(AString(name) + " ") >= 0; };

    openGLVersion = ParseVersion(driver.version);
    if (openGLVersion >= Version{2, 0})
        glslVersion = ParseVersion(driver.shadingLanguageVersion);

    // The limits themselves are excluded: level 50 passes this test and the one for 60, but not
    // those for 40 and 20. It keeps buffer objects and goes without frame buffers and shaders.
    if (compatibilityModeLevel < 80) {
        textureCompression = has("GL_ARB_texture_compression");
        cubeMap = has("GL_ARB_texture_cube_map") || has("GL_EXT_texture_cube_map");
        multitexture = has("GL_ARB_multitexture");
        texture3D = has("GL_EXT_texture3D");
        occlusionQuery = has("GL_ARB_occlusion_query");
        // Goes by the version, because the function belongs to the core since 1.4.
        separateBlending = openGLVersion >= Version{1, 4};
    }
    if (compatibilityModeLevel < 60)
        vertexBufferObjects = has("GL_ARB_vertex_buffer_object");
    if (compatibilityModeLevel < 40)
        frameBufferObjects = has("GL_EXT_framebuffer_object");
    if (compatibilityModeLevel < 20) {
        floatTextures = has("GL_ARB_texture_float");
        drawBuffers = frameBufferObjects && has("GL_ARB_draw_buffers");
        multisampleFrameBuffers = has("GL_EXT_framebuffer_multisample") && has("GL_EXT_framebuffer_blit");
        openGL20 = openGLVersion >= Version{2, 0};
        glsl120 = glslVersion >= Version{1, 20};
        shaderObjects = has("GL_ARB_shading_language_100") && has("GL_ARB_shader_objects") &&
                        has("GL_ARB_fragment_shader") && has("GL_ARB_vertex_shader");
    }

#define LOAD_GL_FUNCTION(type, name, ...) loader.Load(name, #name);
#define LOAD_OLD_GL_FUNCTION(type, name, oldName) loader.Load(name, oldName);
// The flag is question and answer at once: a feature that is off is not looked for, and one that
// is on stays so only with all its functions.
#define LOAD_FEATURE(feature, FUNCTIONS, LOAD)                                                                         \
    if (feature) {                                                                                                     \
        FunctionLoader loader(driver);                                                                                 \
        FUNCTIONS(LOAD)                                                                                                \
        feature = loader.IsComplete();                                                                                 \
    }
    LOAD_FEATURE(multitexture, MULTITEXTURE_FUNCTIONS, LOAD_GL_FUNCTION)
    LOAD_FEATURE(texture3D, TEXTURE_3D_FUNCTIONS, LOAD_GL_FUNCTION)
    LOAD_FEATURE(separateBlending, SEPARATE_BLENDING_FUNCTIONS, LOAD_GL_FUNCTION)
    LOAD_FEATURE(vertexBufferObjects, VERTEX_BUFFER_FUNCTIONS, LOAD_GL_FUNCTION)
    LOAD_FEATURE(frameBufferObjects, FRAME_BUFFER_FUNCTIONS, LOAD_GL_FUNCTION)
    drawBuffers &= frameBufferObjects;
    // Loading may just have switched the frame buffers off, and what builds on them must go too.
    multisampleFrameBuffers &= frameBufferObjects;
    LOAD_FEATURE(multisampleFrameBuffers, MULTISAMPLE_FUNCTIONS, LOAD_GL_FUNCTION)
    LOAD_FEATURE(occlusionQuery, OCCLUSION_QUERY_FUNCTIONS, LOAD_GL_FUNCTION)
    LOAD_FEATURE(openGL20, SHADER_FUNCTIONS, LOAD_GL_FUNCTION)
    LOAD_FEATURE(openGL20, SHADER_ATTRIBUTE_FUNCTIONS, LOAD_GL_FUNCTION)
    shaderObjects &= !openGL20;
    // Also reached when a function of 2.0 was missing above. The extension's functions then go
    // into the same pointers, so callers needn't tell the two apart.
    LOAD_FEATURE(shaderObjects, SHADER_FUNCTIONS, LOAD_OLD_GL_FUNCTION)
}
}
