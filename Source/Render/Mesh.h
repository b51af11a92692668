#pragma once
#include "Foundation/RefPointer.h"
#include "Render/Material.h"

namespace PLOQ {
// What a render queue draws: geometry with a material.
class Mesh : public virtual Object {
public:
    // Null leaves the surface as the renderer's state has it.
    explicit Mesh(Material* surface) : material(surface) {}

    Material* GetMaterial() const { return material.Get(); }
    void SetMaterial(Material* surface) { material = surface; }
    virtual bool IsOpaque() const { return !material || material->IsOpaque(); }
    virtual bool IsDecal() const { return material && material->IsDecal(); }
    // For a decal on a see-through surface, which would cover it: queued at the same depth, it is drawn right behind
    // that surface.
    bool liesOnSeeThrough = false;

    // Puts the mesh in force: the next draw draws it. `depth` is what it was queued with; without `withMaterial` it
    // takes the renderer's default material. BindExtras comes before, UnbindExtras after the draw.
    virtual void Apply(Render& render, float depth, bool withMaterial);
    virtual void BindExtras(Render&) {}
    virtual void UnbindExtras(Render&) {}

private:
    RefPointer<Material> material;
};
}
