/*
 * Sets the render state for unlit lines before a mesh is drawn and puts it back afterwards. The
 * two wide materials wrap the plain one: its Begin runs first and its End last.
 */
#include "View/SceneMaterials.h"
#include "Render/Render.h"

namespace PLOQ {
void OutlineMaterial::Begin(Render& render) {
    render.SetTexture(nullptr, 0);
    render.EnableLighting(false);
    render.SetColor(Color::Black());
}
void OutlineMaterial::End(Render& render) {
    render.EnableLighting(true);
}

void SilhouetteMaterial::Begin(Render& render) {
    OutlineMaterial::Begin(render);
    render.SetPolygonMode(PolygonMode::Lines);
    render.SetLineWidth(2);
}
void SilhouetteMaterial::End(Render& render) {
    // This ends at fixed values, width 1 and filled polygons, whatever was set before Begin.
    render.SetLineWidth(1);
    render.SetPolygonMode(PolygonMode::Fill);
    OutlineMaterial::End(render);
}

void CoordinateSystemMaterial::Begin(Render& render) {
    OutlineMaterial::Begin(render);
    render.SetLineWidth(2);
}
void CoordinateSystemMaterial::End(Render& render) {
    render.SetLineWidth(1);
    OutlineMaterial::End(render);
}
}
