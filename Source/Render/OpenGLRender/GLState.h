#pragma once
#include "Render/OpenGLRender/GLExtensions.h"
#include "Render/OpenGLRender/GLFunctions.h"
#include "Render/Render.h"

namespace PLOQ {
// Where OpenGL finds one property of the vertices. Without components there is none.
struct VertexStream {
    GLint components = 0;
    GLenum type = GL_FLOAT;
    // An address, or the offset in the vertex buffer object.
    const void* data = nullptr;

    friend bool operator==(const VertexStream&, const VertexStream&) = default;
};

// Where OpenGL finds all that a draw needs. A buffer object of 0 is the program's memory.
struct VertexArrays {
    static constexpr unsigned TexCoordSetCount = 8;

    GLuint buffer = 0, indexBuffer = 0;
    VertexStream positions, normals, colors, texCoords[TexCoordSetCount];

    friend bool operator==(const VertexArrays&, const VertexArrays&) = default;
};

// Switches and functions that are in force while something is drawn. These are OpenGL's own first values.
struct DrawSettings {
    CullMode cullMode = CullMode::None;
    PolygonMode polygonMode = PolygonMode::Fill;
    FrontFace frontFace = FrontFace::CounterClockwise;
    unsigned lineWidth = 1;
    CompareFunc depthFunc = CompareFunc::Less;
    float offsetFactor = 0, offsetUnits = 0;
    CompareFunc alphaFunc = CompareFunc::Always;
    float alphaReference = 0;
    BlendFactor blendSource = BlendFactor::One, blendDestination = BlendFactor::Zero;
    bool blending = false, lighting = false, localViewer = false;
    bool colorWrite = true, alphaWrite = true, depthWrite = true;
    bool alphaTest = false, depthTest = false, polygonOffset = false, fog = false;
    GLuint program = 0;

    friend bool operator==(const DrawSettings&, const DrawSettings&) = default;
};

// Stands between the renderer and OpenGL. Materials switch things off that the next one switches on again, for each of
// thousands of bricks; so whatever is set is only noted here, and OpenGL hears of the differences when something is
// drawn. Whoever goes past this class must tell it.
class GLState {
public:
    // The context must be current; its state becomes the first values.
    explicit GLState(const GLExtensions& extensions);

    // What the next draw shall have.
    DrawSettings settings;
    // A name of 0 empties the unit. Units that the card doesn't have stay empty.
    void SetTexture(unsigned unit, GLenum target, GLuint name);
    void SetVertexArrays(const VertexArrays& newArrays) { arrays = newArrays; }
    bool HasVertexColors() const { return arrays.colors.components != 0; }
    // At once, because uniforms go to the program in use.
    void UseProgram(GLuint program);

    // Makes all of it so. Before each draw and each clear.
    void Apply();

    // Binds a texture to make or change it; draws get back what they had.
    void BindTextureForChange(GLenum target, GLuint name);
    // Deletes textures and buffer objects, whose names may come again for others.
    void DeleteTextures(unsigned count, const GLuint* names);
    void DeleteBuffers(unsigned count, const GLuint* names);

private:
    // A name of 0 is no texture.
    struct Binding {
        GLenum target = GL_TEXTURE_2D;
        GLuint name = 0;
    };
    struct TextureUnit {
        Binding wanted, bound;
        // What drawing without a shader looks at; 0 is nothing.
        GLenum enabledTarget = 0;

        bool IsApplied() const {
            return wanted.name == bound.name &&
                   (wanted.name ? wanted.target == bound.target && enabledTarget == wanted.target : enabledTarget == 0);
        }
    };

    void ApplySettings(bool all);
    void ApplyBlendFunc();
    void SelectUnit(unsigned unit);
    void NoteChange(unsigned unit);
    void EnableTarget(TextureUnit& unit, GLenum target);
    void ApplyTexture(unsigned unit);
    void ApplyArrays();

    const GLExtensions& extensions;
    DrawSettings applied;
    unsigned unitCount = 1, fixedUnitCount = 1, selectedUnit = 0;
    TextureUnit units[Render::TextureUnitCount];
    // A bit for each unit that is not as wanted.
    unsigned changedUnits = 0;
    VertexArrays arrays, appliedArrays;
    bool areArraysValid = false;
};
}
