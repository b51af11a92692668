#pragma once
#include "Foundation/AString.h"
#include "Foundation/Version.h"
#include <functional>

namespace PLOQ {
// What a driver says of itself. The renderer asks the context that is current.
struct GLDriver {
    // Separated by blanks.
    AString extensions;
    AString version;
    AString shadingLanguageVersion;
    // Null where the driver has no such function. An answer is no proof that the function works.
    std::function<void*(const char* name)> findFunction;

    static GLDriver Current(std::function<void*(const char* name)> findFunction);
};

// What the renderer may use. Users whose driver fails raise the compatibility mode level, and each step leaves more of
// the newer features alone, down to plain OpenGL 1.1:
//
//     20  no shaders, float textures, multiple draw buffers and render targets with several samples
//     40  no frame buffer objects: everything is drawn to the window
//     60  no vertex buffer objects: geometry travels with each draw
//     80  one texture at a time, and no compression, cube maps, volume textures, occlusion queries and separate
//         blending
struct GLExtensions {
    // Loads the functions of all features that are on.
    GLExtensions(const GLDriver& driver, unsigned compatibilityModeLevel);

    bool HasShaders() const { return openGL20 || shaderObjects; }

    bool textureCompression = false;
    bool cubeMap = false;
    bool multitexture = false;
    bool vertexBufferObjects = false;
    bool texture3D = false;
    bool floatTextures = false;
    bool frameBufferObjects = false;
    bool multisampleFrameBuffers = false;
    bool drawBuffers = false;
    bool openGL20 = false;
    bool glsl120 = false;
    // The shaders of drivers older than OpenGL 2.0.
    bool shaderObjects = false;
    bool occlusionQuery = false;
    // Alpha blends by other factors than the colours.
    bool separateBlending = false;
    // As the driver tells them, whatever the level. The second is 0 before OpenGL 2.0.
    Version openGLVersion, glslVersion;
};
}
