/*
 * Loads shaders from descriptions in a memory folder and judges them by the colour of a box they
 * draw or by the messages they trace. The fixture writes two small sources that the tests combine,
 * overwrite or break. Load makes a shader from a description, and DrawWith draws one frame with it
 * and answers the pixel in the middle of the box. Several tests depend on the order of writing and
 * loading, since compiled sources are kept until a recompile is asked for.
 */
#include "Support/DrawingTest.h"
#include "Support/TraceListener.h"

namespace PLOQ {
class ShaderTest : public DrawingTest {
protected:
    ShaderTest() {
        // The flag belongs to the one hook of the whole process, so the destructor clears it for
        // the tests that follow.
        TraceHook::Instance().SetFlag(TraceHook::Verbose);
        folder.Write("plain.vert", "void main() { gl_Position = ftransform(); gl_FrontColor = gl_Color; }");
        folder.Write("colour.frag", "uniform vec4 DiffuseColor; void main() { gl_FragColor = DiffuseColor; }");
    }
    ~ShaderTest() override { TraceHook::Instance().SetFlag(TraceHook::Verbose, false); }

    RefPointer<Shader> Load(const char* name, bool recompile = false) {
        Shader::LoadArgs args(folder.GetPath(name));
        args.recompile = recompile;
        return render->CreateShader(args);
    }

    // The colour of a box that the shader draws.
    QRgb DrawWith(Shader& shader) {
        BeginPicture();
        render->SetShader(&shader);
        render->DrawBox({0, 0, 0}, {100, 100, 100}, false);
        const QRgb color = ReadPicture().pixel(50, 50);
        render->EndFrame();
        // Drops the alpha, so that the expected colours are plain RGB.
        return color & 0xFFFFFF;
    }

    TraceListener trace;
};

TEST_F(ShaderTest, DrawsWithTheValuesOfTheLastBind) {
    folder.Write("colour.sh", "<Shader VertexShader='plain.vert' PixelShader='colour.frag'/>");
    const RefPointer<Shader> shader = Load("colour.sh");
    ASSERT_TRUE(shader);
    MaterialColors colors;
    colors.diffuse = Color(1, 0, 0, 0.5f);
    // Reaches the shader as its uniform DiffuseColor. The alpha of 0.5 makes it not opaque, yet
    // the red arrives undimmed.
    shader->SetMaterialColors(colors);
    EXPECT_FALSE(shader->IsOpaque());
    EXPECT_EQ(DrawWith(*shader), 0xFF0000u);

    render->SetShader(shader.Get());
    // Set while the shader is bound, the value must survive the unbinding. A name that the program
    // lacks is passed over.
    shader->SetUniformFloat4("DiffuseColor", 0, 0, 1, 1);
    shader->SetUniformFloat1("NoSuchUniform", 1);
    render->SetShader(nullptr);
    EXPECT_EQ(DrawWith(*shader), 0x0000FFu);
}

// Shaders of one description share a program, but not what it holds.
TEST_F(ShaderTest, EachShaderKeepsItsOwnValues) {
    folder.Write("colour.sh", "<Shader VertexShader='plain.vert' PixelShader='colour.frag'/>");
    const RefPointer<Shader> red = Load("colour.sh"), blue = Load("colour.sh"), unset = Load("colour.sh");
    ASSERT_TRUE(red && blue && unset);
    red->SetUniformFloat4("DiffuseColor", 1, 0, 0, 1);
    blue->SetUniformFloat4("DiffuseColor", 0, 0, 1, 1);
    EXPECT_EQ(DrawWith(*red), 0xFF0000u);
    EXPECT_EQ(DrawWith(*blue), 0x0000FFu);
    // Red again after blue: the values must be handed to the shared program at every change of
    // shader.
    EXPECT_EQ(DrawWith(*red), 0xFF0000u);
    // A shader without values draws with zeros, not with the red that was used last.
    EXPECT_EQ(DrawWith(*unset), 0u);
    // Those that are there keep their program when the sources are read anew.
    folder.Write("colour.frag", "uniform vec4 DiffuseColor; void main() { gl_FragColor = DiffuseColor.bgra; }");
    const RefPointer<Shader> swapped = Load("colour.sh", /*recompile*/ true);
    ASSERT_TRUE(swapped);
    swapped->SetUniformFloat4("DiffuseColor", 1, 0, 0, 1);
    // The new source swaps red and blue, so the same value comes out blue, while the older shader
    // still draws red.
    EXPECT_EQ(DrawWith(*swapped), 0x0000FFu);
    EXPECT_EQ(DrawWith(*red), 0xFF0000u);
}

TEST_F(ShaderTest, LinksSamplersOfDifferentKinds) {
    // Neither sampler is given a unit, so both start at unit 0, which OpenGL forbids for drawing
    // with two kinds of sampler. Loading must succeed nevertheless.
    folder.Write("two.frag", "uniform sampler2D flat; uniform samplerCube sky; void main() {"
                             "gl_FragColor = texture2D(flat, vec2(0.0)) + textureCube(sky, vec3(1.0)); }");
    folder.Write("two.sh", "<Shader VertexShader='plain.vert' PixelShader='two.frag'/>");
    EXPECT_TRUE(Load("two.sh"));
}

TEST_F(ShaderTest, ReadsAndCompilesEachFileOnce) {
    folder.Write("plain.sh", "<Shader VertexShader='plain.vert'/>");
    const RefPointer<Shader> first = Load("plain.sh");
    ASSERT_TRUE(first);
    // From here on the file can't be compiled, so a load succeeds only with what was compiled
    // before. Names that differ in letter case mean the same file.
    folder.Write("plain.vert", "this is no shader");
    folder.Write("other.sh", "<Shader VertexShader='PLAIN.vert'/>");
    EXPECT_TRUE(Load("other.sh"));
    // The compiled source is shared, but each load makes a shader of its own.
    EXPECT_NE(Load("plain.sh"), first);
    EXPECT_FALSE(Load("plain.sh", /*recompile*/ true));
    // Only the recompile has read the broken text.
    EXPECT_EQ(trace.Count("SHADER ERROR INFO FOR FILE: plain.vert"), 1u);
}

TEST_F(ShaderTest, RefusesWhatCannotRun) {
    // Compiles, as the function is declared, but can't be linked without its body.
    folder.Write("half.vert", "void Missing(); void main() { Missing(); }");
    const struct {
        const char *file, *description, *trace;
    } cases[] = {
        {"broken.sh", "<Shader", ""},
        {"nameless.sh", "<Shader VertexShader='' PixelShader='colour.frag'/>", ""},
        {"missing.sh", "<Shader VertexShader='plain.vert' PixelShader='missing.frag'/>", ""},
        {"half.sh", "<Shader VertexShader='half.vert'/>", "PROGRAM ERROR INFO:"},
    };
    for (const auto& c : cases) {
        folder.Write(c.file, c.description);
        EXPECT_FALSE(Load(c.file)) << c.file;
        // Cases with an empty trace are checked for the refusal alone.
        EXPECT_TRUE(!*c.trace || trace.Count(c.trace) == 1) << c.file;
    }
    render = MakeRender(20);
    folder.Write("plain.sh", "<Shader VertexShader='plain.vert'/>");
    EXPECT_FALSE(Load("plain.sh")) << "without shaders";
}

TEST_F(ShaderTest, SaysWhatTheCardLacks) {
    if (!render->GetExtensions().openGL20)
        GTEST_SKIP() << "Older drivers tell no limits.";
    folder.Write("much.sh", "<Shader VertexShader='plain.vert'>"
                            "<Requirements><GLSLVersion major='9' minor='0'/></Requirements></Shader>");
    EXPECT_FALSE(Load("much.sh"));
    // No pixel shader is named, hence nothing after the comma. The text stops before the supported
    // value, which depends on the driver.
    EXPECT_EQ(trace.Count("OpenGLShaderFactory: Unable to create shader pair plain.vert,. Requirement for "
                          "'GLSLVersion' attribute 'major' is 9."),
              1u);
}
}
