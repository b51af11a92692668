#pragma once
#include "Foundation/Version.h"
#include "Settings/XMLDOMAString.h"

namespace PLOQ {
// What a graphics card offers to shaders.
struct ShaderCapabilities {
    unsigned vertexTextureUnits = 0, textureUnits = 0, combinedTextureUnits = 0;
    unsigned vertexUniformFloats = 0, pixelUniformFloats = 0, varyingFloats = 0;
    Version shadingLanguage;
    bool renderTargets = false;
};

// Whether a card meets the element "Requirements" of a shader's description. Each child names one thing:
//
//     <Requirements>
//         <NumberOfVertexShaderTextureUnits min="3"/>
//         <GLSLVersion major="1" minor="20"/>
//     </Requirements>
//
// What is not met is told in `unmet`; a child that nobody knows, or that has no readable number, leaves it empty.
[[nodiscard]] bool MeetsRequirements(const XMLDOMNodeAString& requirements, const ShaderCapabilities& capabilities,
                                     String& unmet);
}
