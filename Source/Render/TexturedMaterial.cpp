/*
 * Sets up the fixed state for drawing with a picture and takes it back afterwards. Each derived
 * Begin changes one state of its own and then lets TexturedMaterial bind the texture and
 * ColoredMaterial do the rest; each Begin needs its End, or that state stays for whatever is drawn
 * next.
 */
#include "Render/TexturedMaterial.h"
#include "Render/Render.h"

namespace PLOQ {
bool TexturedMaterial::IsOpaque() const {
    // A colour key counts as transparency too.
    const bool hasAlpha = texture && texture->GetAlphaMode() != Texture::AlphaMode::Opaque;
    return !hasAlpha && ColoredMaterial::IsOpaque();
}
void TexturedMaterial::Begin(Render& render) {
    render.SetTexture(texture.Get(), 0);
    ColoredMaterial::Begin(render);
}
void TexturedMaterial::End(Render& render) {
    render.SetTexture(nullptr, 0);
    ColoredMaterial::End(render);
}

void ReverseWindingTexturedMaterial::Begin(Render& render) {
    render.SetFrontFace(FrontFace::Clockwise);
    TexturedMaterial::Begin(render);
}
void ReverseWindingTexturedMaterial::End(Render& render) {
    // Sets a fixed value, not the one found by Begin: counter-clockwise is taken as the normal
    // state.
    render.SetFrontFace(FrontFace::CounterClockwise);
    TexturedMaterial::End(render);
}

void DecalMaterial::Begin(Render& render) {
    LiftDecal(render, true);
    TexturedMaterial::Begin(render);
}
void DecalMaterial::End(Render& render) {
    LiftDecal(render, false);
    TexturedMaterial::End(render);
}

void TexturedSkyboxMaterial::Begin(Render& render) {
    render.SetDepthWrite(false);
    TexturedMaterial::Begin(render);
}
void TexturedSkyboxMaterial::End(Render& render) {
    render.SetDepthWrite(true);
    TexturedMaterial::End(render);
}
}
