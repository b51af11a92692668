/*
 * Compares the requirements written in a shader description with what a card can do. Each case is
 * parsed as XML and given to MeetsRequirements with one made-up card, so no real graphics card is
 * needed. Both the answer and the text about the first unmet requirement are checked.
 */
#include "Render/OpenGLRender/ShaderRequirements.h"
#include "Support/IsNear.h"

namespace PLOQ {
TEST(ShaderRequirements, AreComparedWithTheCard) {
    // What isn't set here stays 0, which is why the messages about render targets and texture
    // units tell of a supported value of 0.
    ShaderCapabilities card;
    card.varyingFloats = 32;
    card.shadingLanguage = {1, 20};
    // A requirement that is unknown or has no usable number fails too, but with an empty text.
    const struct {
        const char *name, *element;
        bool areMet;
        const char* unmet;
    } cases[] = {
        {"just enough", "<NumberOfVaryingFloats min='32'/>", true, ""},
        {"too much", "<NumberOfVaryingFloats min='33'/>", false,
         "Requirement for 'NumberOfVaryingFloats' attribute 'min' is 33. Supported value is 32."},
        {"any letter case", "<numberofvaryingfloats min='16'/>", true, ""},
        {"text behind the number", "<NumberOfVaryingFloats min=' 16 or so'/>", true, ""},
        {"a negative number", "<NumberOfVaryingFloats min='-1'/>", false, ""},
        {"no number", "<NumberOfVaryingFloats min='many'/>", false, ""},
        {"the version", "<GLSLVersion major='1' minor='20'/>", true, ""},
        {"an older version", "<GLSLVersion major='1' minor='10'/>", true, ""},
        {"a newer minor version", "<GLSLVersion major='1' minor='30'/>", false,
         "Requirement for 'GLSLVersion' attribute 'minor' is 30. Supported value is 20."},
        {"a newer major version", "<GLSLVersion major='2' minor='0'/>", false,
         "Requirement for 'GLSLVersion' attribute 'major' is 2. Supported value is 1."},
        {"no render targets", "<RenderTarget supported='1'/>", false,
         "Requirement for 'RenderTarget' attribute 'supported' is 1. Supported value is 0."},
        {"no matter", "<RenderTarget supported='0'/>", true, ""},
        {"unknown", "<Colours min='1'/>", false, ""},
        {"the second of two", "<RenderTarget supported='0'/><NumberOfPixelShaderTextureUnits min='1'/>", false,
         "Requirement for 'NumberOfPixelShaderTextureUnits' attribute 'min' is 1. Supported value is 0."},
    };
    for (const auto& c : cases) {
        // The extra element around the case is needed because XML allows one root, and the last
        // case has two requirements.
        const RefPointer<XMLDOMAString> requirements(new XMLDOMAString);
        ASSERT_TRUE(requirements->Parse(AString("<Requirements>") + c.element + "</Requirements>")) << c.name;
        // Made anew for each case, so that no earlier message remains.
        String unmet;
        EXPECT_EQ(MeetsRequirements(*requirements, card, unmet), c.areMet) << c.name;
        EXPECT_EQ(unmet, String(c.unmet)) << c.name;
    }
}
}
