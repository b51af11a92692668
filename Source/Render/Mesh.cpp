/*
 * Puts the mesh's own material or the renderer's default in force, whatever the depth.
 */
#include "Render/Mesh.h"
#include "Render/Render.h"

namespace PLOQ {
void Mesh::Apply(Render& render, float, bool withMaterial) {
    if (withMaterial)
        render.SetMaterial(material.Get());
    else
        render.ApplyDefaultMaterial();
}
}
