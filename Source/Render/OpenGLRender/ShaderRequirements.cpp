/*
 * Compares the children of a requirements element with what a card offers, one after the other,
 * and stops at the first that isn't met. A version has its own comparison because it consists of
 * two numbers; the other tags are looked up in a table that pairs each with an attribute and the
 * card's value. The answer is false for unmet and unreadable children alike, and only the text in
 * `unmet` tells them apart.
 */
#include "Render/OpenGLRender/ShaderRequirements.h"

namespace PLOQ {
namespace {
struct Requirement {
    const char* tag;
    const char* attribute;
    unsigned available;
};
}

// Text behind the number is ignored.
static bool ReadNumber(const XMLDOMNodeAString& element, const char* attribute, std::uint32_t& number) {
    String text;
    unsigned pos = 0;
    return element.GetAttribute(attribute, text) && text.ParseInt(pos, number);
}

static String Describe(const Requirement& requirement, unsigned required) {
    String text("Requirement for '");
    text.AppendAscii(requirement.tag);
    text.AppendAscii("' attribute '");
    text.AppendAscii(requirement.attribute);
    text.AppendAscii("' is ");
    text.AppendUInt(required);
    text.AppendAscii(". Supported value is ");
    text.AppendUInt(requirement.available);
    text.AppendAscii(".");
    return text;
}

static bool MeetsVersion(const XMLDOMNodeAString& element, const Version& available, String& unmet) {
    std::uint32_t major = 0, minor = 0;
    // Both numbers have to be there: a version with only a major number is refused without a text.
    if (!ReadNumber(element, "major", major) || !ReadNumber(element, "minor", minor))
        return false;
    if (Version{available.major, available.minor} >= Version{major, minor})
        return true;
    // Names the number that decides: on a card with 1.10, a wish for 1.20 is told as minor 20
    // against 10, one for 2.0 as major 2 against 1.
    unmet = available.major == major ? Describe({"GLSLVersion", "minor", available.minor}, minor)
                                     : Describe({"GLSLVersion", "major", available.major}, major);
    return false;
}

static bool MeetsRequirement(const XMLDOMNodeAString& element, const ShaderCapabilities& card, String& unmet) {
    if (element.name.EqualsNoCase("GLSLVersion"))
        return MeetsVersion(element, card.shadingLanguage, unmet);
    // `renderTargets` becomes 0 or 1 here, so a required 1 needs a card that has them, and 0 is
    // met either way.
    const Requirement requirements[] = {
        {"NumberOfVertexShaderTextureUnits", "min", card.vertexTextureUnits},
        {"NumberOfPixelShaderTextureUnits", "min", card.textureUnits},
        {"NumberOfCombinedShaderTextureUnits", "min", card.combinedTextureUnits},
        {"NumberOfVertexShaderUniformFloats", "min", card.vertexUniformFloats},
        {"NumberOfPixelShaderUniformFloats", "min", card.pixelUniformFloats},
        {"NumberOfVaryingFloats", "min", card.varyingFloats},
        {"RenderTarget", "supported", card.renderTargets},
    };
    for (const Requirement& requirement : requirements) {
        if (!element.name.EqualsNoCase(requirement.tag))
            continue;
        std::uint32_t required = 0;
        if (!ReadNumber(element, requirement.attribute, required))
            return false;
        if (required <= requirement.available)
            return true;
        unmet = Describe(requirement, required);
        return false;
    }
    return false;
}

bool MeetsRequirements(const XMLDOMNodeAString& requirements, const ShaderCapabilities& capabilities, String& unmet) {
    // Text from an earlier call must not pass for a reason of this one.
    unmet.Clear();
    for (const auto& element : requirements.children)
        if (!MeetsRequirement(*element, capabilities, unmet))
            return false;
    return true;
}
}
