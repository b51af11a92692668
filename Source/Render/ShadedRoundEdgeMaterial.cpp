/*
 * Prepares shaders that take their geometry data from textures on the units 4 to 6, and sets up
 * the renderer around each draw. The constructors tie sampler names to units once. Begin passes on
 * the texel size of what is bound at that moment, sets pictures or modes and then hands over to
 * the base class; End takes these back before it does the same. Uniforms reach a program only when
 * it is next bound, so they are set before the base class begins.
 */
#include "Render/ShadedRoundEdgeMaterial.h"
#include "Render/Render.h"

namespace PLOQ {
static constexpr unsigned VertexUnit = 4, AverageNormalUnit = 5, RoundEdgeUnit = 6;

static void SetVertexSampler(Shader& shader) {
    shader.SetUniformInt1("VertexTexture", VertexUnit);
}
static void SetDataSamplers(Shader& shader) {
    SetVertexSampler(shader);
    shader.SetUniformInt1("PackedAverageNormalTexture", AverageNormalUnit);
    shader.SetUniformInt1("PackedRoundEdgeDataTexture", RoundEdgeUnit);
}

// Tells the shader how far it is from one texel to the next.
static void SetTexelOffset(Render& render, Shader& shader, const AString& name, unsigned unit) {
    // The offset is one part of the allocated width: with 512 texels in a row, neighbours lie
    // 1/512 apart in texture coordinates. With nothing on the unit, the shader keeps the offset it
    // had.
    if (const Texture* texture = render.GetTexture(unit))
        shader.SetUniformFloat1(name, 1 / texture->GetAllocatedSize().x);
}
static void SetVertexTexelOffset(Render& render, Shader& shader) {
    // Static, so that the name isn't built again each time a material begins.
    static const AString name("vertexNormalTexelOffset");
    SetTexelOffset(render, shader, name, VertexUnit);
}
static void SetEdgeTexelOffset(Render& render, Shader& shader) {
    static const AString name("packedRedTexelOffset");
    SetTexelOffset(render, shader, name, RoundEdgeUnit);
}

static RefPointer<Texture> LoadRoundEdgeImage(Directory& folder, Render& render, const char* name) {
    Texture::LoadArgs2D args(Path(name, &folder));
    args.mipmapMode = Texture::MipmapMode::CompressedMipmaps;
    return render.CreateTexture(args);
}

ShadedRoundEdgeMaterial::ShadedRoundEdgeMaterial(Render& render, Shader& program, const MaterialColors& newColors,
                                                 Directory& pictureFolder)
    : ShadedMaterial(program, newColors), textures{LoadRoundEdgeImage(pictureFolder, render, "blue.png"),
                                                   LoadRoundEdgeImage(pictureFolder, render, "red.png"),
                                                   LoadRoundEdgeImage(pictureFolder, render, "magenta.png")} {
    // These units are one higher than the index in `textures`, because Begin puts textures[i] on
    // unit i + 1. The two must change together.
    program.SetUniformInt1("Texture0", 1);
    program.SetUniformInt1("Texture1", 2);
    program.SetUniformInt1("Texture2", 3);
    SetDataSamplers(program);
}
ShadedRoundEdgeMaterial::~ShadedRoundEdgeMaterial() = default;

void ShadedRoundEdgeMaterial::Begin(Render& render) {
    // The renderer must have bound the data of the vertex buffer before this runs. If the vertices
    // or the edges are missing, neither pictures nor offsets are set, but the base class still
    // begins.
    if (render.GetTexture(VertexUnit) && render.GetTexture(RoundEdgeUnit)) {
        for (unsigned i = 0; i < std::size(textures); ++i)
            render.SetTexture(textures[i].Get(), i + 1);
        SetVertexTexelOffset(render, GetShader());
        SetEdgeTexelOffset(render, GetShader());
    }
    ShadedMaterial::Begin(render);
}
void ShadedRoundEdgeMaterial::End(Render& render) {
    for (unsigned i = 0; i < std::size(textures); ++i)
        render.SetTexture(nullptr, i + 1);
    ShadedMaterial::End(render);
}

void ShadedRoundEdgeColorChangeMaterial::Begin(Render& render) {
    // Comes first because the colours are uniforms as well and have to be queued before the base
    // class begins.
    TakeRendererColors(render);
    ShadedRoundEdgeMaterial::Begin(render);
}

ShadedRoundEdgeDecalMaterial::ShadedRoundEdgeDecalMaterial(Shader& program, const MaterialColors& newColors,
                                                           Texture* picture)
    : ShadedMaterial(program, newColors), texture(picture) {
    program.SetUniformInt1("Texture0", 0);
    SetDataSamplers(program);
}
ShadedRoundEdgeDecalMaterial::~ShadedRoundEdgeDecalMaterial() = default;

bool ShadedRoundEdgeDecalMaterial::IsOpaque() const {
    // The picture alone decides; without one there is no alpha that could let the surface below
    // show through.
    return !texture || texture->GetAlphaMode() == Texture::AlphaMode::Opaque;
}
void ShadedRoundEdgeDecalMaterial::Begin(Render& render) {
    SetVertexTexelOffset(render, GetShader());
    SetEdgeTexelOffset(render, GetShader());
    render.SetTexture(texture.Get(), 0);
    // Stays in force for the renderer until End calls it with false, so each Begin needs its End.
    LiftDecal(render, true);
    ShadedMaterial::Begin(render);
}
void ShadedRoundEdgeDecalMaterial::End(Render& render) {
    LiftDecal(render, false);
    render.SetTexture(nullptr, 0);
    ShadedMaterial::End(render);
}

ShadedRoundEdgeWireframeMaterial::ShadedRoundEdgeWireframeMaterial(Shader& program, const MaterialColors& newColors)
    : ShadedMaterial(program, newColors) {
    SetVertexSampler(program);
}
void ShadedRoundEdgeWireframeMaterial::Begin(Render& render) {
    SetVertexTexelOffset(render, GetShader());
    render.SetPolygonMode(PolygonMode::Lines);
    ShadedMaterial::Begin(render);
}
void ShadedRoundEdgeWireframeMaterial::End(Render& render) {
    // Goes back to Fill whatever the mode was before Begin, so wireframe materials can't be nested
    // in another mode.
    render.SetPolygonMode(PolygonMode::Fill);
    ShadedMaterial::End(render);
}

SceneNormalsRoundEdgeMaterial::SceneNormalsRoundEdgeMaterial(Shader& program) : SceneNormalsMaterial(program) {
    SetVertexSampler(program);
}
void SceneNormalsRoundEdgeMaterial::Begin(Render& render) {
    // There is no End to match, since this changes only a uniform of the material's own shader and
    // no state of the renderer.
    SetVertexTexelOffset(render, GetShader());
    SceneNormalsMaterial::Begin(render);
}
}
