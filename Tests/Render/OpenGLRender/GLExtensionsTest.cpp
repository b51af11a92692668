/*
 * Checks which OpenGL features GLExtensions switches on for a given extension list, version,
 * shading language version, function finder and compatibility level. The strings come from a
 * table, so different drivers can be played through on one machine. Describe turns the result into
 * letters in a fixed order, so one string comparison covers a whole case.
 */
#include "Render/OpenGLRender/GLExtensions.h"
#include "Support/DrawingTest.h"

namespace PLOQ {
using GLExtensionsTest = DrawingTest;

// The pieces join into one string, so a piece that another follows has to end in a space, or two
// names would run into one.
static const char Everything[] =
    "GL_ARB_multitexture GL_ARB_texture_compression GL_EXT_texture_cube_map GL_EXT_texture3D GL_ARB_occlusion_query "
    "GL_ARB_vertex_buffer_object GL_EXT_framebuffer_object GL_ARB_draw_buffers GL_ARB_texture_float "
    "GL_ARB_shading_language_100 GL_ARB_shader_objects GL_ARB_fragment_shader GL_ARB_vertex_shader";

// One letter for each feature that is on.
static std::string Describe(const GLExtensions& found) {
    std::string features;
    const std::pair<char, bool> all[] = {
        {'m', found.multitexture},
        {'c', found.textureCompression},
        {'q', found.cubeMap},
        {'3', found.texture3D},
        {'o', found.occlusionQuery},
        {'v', found.vertexBufferObjects},
        {'t', found.frameBufferObjects},
        {'d', found.drawBuffers},
        {'f', found.floatTextures},
        {'2', found.openGL20},
        {'g', found.glsl120},
        {'s', found.shaderObjects},
    };
    for (const auto& [letter, isOn] : all)
        if (isOn)
            features += letter;
    return features;
}

TEST_F(GLExtensionsTest, FollowsTheDriverAndTheLevel) {
    // Version 2.1 leaves the s off, while 1.5.1 has s but neither 2 nor g. Shading language 1.2
    // means minor version 2, which is less than 20, so g is off. Level 19 changes nothing yet; 20
    // takes away d, f, 2 and g.
    const struct {
        const char *name, *extensions, *version, *glsl, *missing;
        unsigned level;
        const char* features;
    } cases[] = {
        {"everything", Everything, "2.1 Driver 5", "1.20", "", 0, "mcq3ovtdf2g"},
        {"just below the first step", Everything, "2.1", "1.20", "", 19, "mcq3ovtdf2g"},
        {"no shaders", Everything, "2.1", "1.20", "", 20, "mcq3ovt"},
        {"no frame buffers", Everything, "2.1", "1.20", "", 45, "mcq3ov"},
        {"no vertex buffers", Everything, "2.1", "1.20", "", 60, "mcq3o"},
        {"plain OpenGL", Everything, "2.1", "1.20", "", 80, ""},
        {"shaders before 2.0", Everything, "1.5.1", "1.20", "", 0, "mcq3ovtdfs"},
        {"minor versions are whole numbers", Everything, "2.0", "1.2", "", 0, "mcq3ovtdf2"},
        {"a missing function", Everything, "2.1", "1.20", "glDrawBuffers", 0, "mcq3ovf2g"},
        {"a name inside a longer one", "GL_ARB_multitexture2 GL_EXT_texture3D", "1.2", "", "", 0, "3"},
        {"nothing", "", "1.1", "", "", 0, ""},
    };
    for (const auto& c : cases) {
        const auto findFunction = [&](const char* name) {
            // The other functions are looked up through the window. Making a std::string compares
            // the names by their text and not by their addresses.
            return std::string(name) == c.missing ? nullptr : window->GetProcAddress(name);
        };
        EXPECT_EQ(Describe(GLExtensions({c.extensions, c.version, c.glsl, findFunction}, c.level)), c.features)
            << c.name;
    }
}
}
