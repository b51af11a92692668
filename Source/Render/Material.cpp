/*
 * Gives each new material the next number, even across threads, and switches the polygon offset
 * for decals.
 */
#include "Render/Material.h"
#include "Render/Render.h"
#include <atomic>

namespace PLOQ {
static std::atomic<unsigned> materialCount;

// No material at all is number 0.
Material::Material() : number(++materialCount) {}

void Material::LiftDecal(Render& render, bool lift) {
    render.SetPolygonOffset(-0.25f, -4);
    render.EnablePolygonOffset(lift);
}
}
