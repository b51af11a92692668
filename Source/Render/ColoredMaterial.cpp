/*
 * Each material sets the renderer's state in Begin and undoes it in End, with the drawing in
 * between. End sets fixed values, not those found before, so one material must end before the next
 * begins.
 */
#include "Render/ColoredMaterial.h"
#include "Render/Render.h"

namespace PLOQ {
void ColoredMaterial::Begin(Render& render) {
    render.EnableLighting(true);
    render.SetLocalViewer(true);
    render.SetMaterialParameters(colors);
}
void ColoredMaterial::End(Render& render) {
    render.SetLocalViewer(false);
    render.EnableLighting(false);
}

void WireframeMaterial::Begin(Render& render) {
    render.SetPolygonOffset(-1, 0);
    render.EnablePolygonOffset(true);
    render.SetPolygonMode(PolygonMode::Lines);
    ColoredMaterial::Begin(render);
}
void WireframeMaterial::End(Render& render) {
    render.SetPolygonMode(PolygonMode::Fill);
    render.EnablePolygonOffset(false);
    ColoredMaterial::End(render);
}

void FilledMaterial::Begin(Render& render) {
    render.EnableLighting(false);
    render.SetMaterialParameters(colors);
    render.SetCullMode(CullMode::None);
}
// Lighting stays off, as the other materials leave it too.
void FilledMaterial::End(Render& render) {
    render.SetCullMode(CullMode::Back);
}
}
