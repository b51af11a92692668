#pragma once
#include "Catalogue/MaterialColors.h"
#include "Render/Material.h"

namespace PLOQ {
// One set of colours in the light of the scene, drawn without a shader.
class ColoredMaterial : public Material {
public:
    explicit ColoredMaterial(const MaterialColors& newColors) : colors(newColors) {}

    bool IsOpaque() const override { return colors.diffuse.a == 1; }
    bool IsDecal() const override { return false; }
    void Begin(Render& render) override;
    void End(Render& render) override;

private:
    const MaterialColors colors;
};

// Only the edges of the triangles, a little in front of the surface that they belong to.
class WireframeMaterial : public ColoredMaterial {
public:
    using ColoredMaterial::ColoredMaterial;

    void Begin(Render& render) override;
    void End(Render& render) override;
};

// Out of the light and seen from both sides, for markers.
class FilledMaterial : public Material {
public:
    explicit FilledMaterial(const MaterialColors& newColors) : colors(newColors) {}

    bool IsOpaque() const override { return colors.diffuse.a == 1; }
    bool IsDecal() const override { return false; }
    void Begin(Render& render) override;
    void End(Render& render) override;

private:
    const MaterialColors colors;
};
}
