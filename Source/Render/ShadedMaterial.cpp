/*
 * Materials that set their shader in Begin and take it out again in End, so the two calls belong
 * together. The shaded ones leave their colours in the shader between draws, and Begin sends the
 * diffuse colour anew only when the opacity has changed. Derived classes add a picture or decal
 * state around the base calls.
 */
#include "Render/ShadedMaterial.h"
#include "Render/Render.h"

namespace PLOQ {
ShadedMaterial::ShadedMaterial(Shader& program, const MaterialColors& newColors) : shader(&program), colors(newColors) {
    shader->SetMaterialColors(colors);
}
ShadedMaterial::~ShadedMaterial() = default;

bool ShadedMaterial::IsOpaque() const {
    return shader->IsOpaque();
}

// Starts from the material's own alpha, not the one sent last, so fades don't add up: alpha 0.5 at
// opacity 0.5 sends 0.25, and back at opacity 1 it sends 0.5.
void ShadedMaterial::Fade(float opacity) {
    sentOpacity = opacity;
    const Color& diffuse = colors.diffuse;
    shader->SetUniformFloat4("DiffuseColor", diffuse.r, diffuse.g, diffuse.b, diffuse.a * opacity);
}

void ShadedMaterial::TakeRendererColors(Render& render) {
    colors = render.GetMaterialParameters();
    shader->SetMaterialColors(colors);
    // The colours were just sent without the opacity, so this must follow even when the opacity is
    // the same as before.
    Fade(render.GetOpacity());
}

void ShadedMaterial::Begin(Render& render) {
    if (!AlmostEqual(sentOpacity, render.GetOpacity(), Epsilon))
        Fade(render.GetOpacity());
    render.SetShader(shader.Get());
}
void ShadedMaterial::End(Render& render) {
    render.SetShader(nullptr);
}

void ShadedColorChangeMaterial::Begin(Render& render) {
    TakeRendererColors(render);
    ShadedMaterial::Begin(render);
}

ShadedTexturedMaterial::ShadedTexturedMaterial(Shader& program, const MaterialColors& newColors, Texture* picture)
    : ShadedMaterial(program, newColors), texture(picture) {
    // Unit 0 is where Begin sets the picture.
    program.SetUniformInt1("Texture0", 0);
}
ShadedTexturedMaterial::~ShadedTexturedMaterial() = default;

void ShadedTexturedMaterial::Begin(Render& render) {
    render.SetTexture(texture.Get(), 0);
    ShadedMaterial::Begin(render);
}
void ShadedTexturedMaterial::End(Render& render) {
    render.SetTexture(nullptr, 0);
    ShadedMaterial::End(render);
}

void ShadedDecalMaterial::Begin(Render& render) {
    LiftDecal(render, true);
    ShadedTexturedMaterial::Begin(render);
}
void ShadedDecalMaterial::End(Render& render) {
    LiftDecal(render, false);
    ShadedTexturedMaterial::End(render);
}

SceneNormalsMaterial::SceneNormalsMaterial(Shader& program) : shader(&program) {}
SceneNormalsMaterial::~SceneNormalsMaterial() = default;

bool SceneNormalsMaterial::IsOpaque() const {
    return shader->IsOpaque();
}
void SceneNormalsMaterial::Begin(Render& render) {
    render.SetShader(shader.Get());
}
void SceneNormalsMaterial::End(Render& render) {
    render.SetShader(nullptr);
}
}
