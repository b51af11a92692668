#pragma once
#include "Render/ColoredMaterial.h"
#include "Render/Texture.h"

namespace PLOQ {
// Colours with a picture on them, drawn without a shader.
class TexturedMaterial : public ColoredMaterial {
public:
    // Without a texture it is a ColoredMaterial.
    TexturedMaterial(const MaterialColors& newColors, Texture* picture)
        : ColoredMaterial(newColors), texture(picture) {}

    bool IsOpaque() const override;
    void Begin(Render& render) override;
    void End(Render& render) override;

private:
    const RefPointer<Texture> texture;
};

// For the inside of a surface: its triangles show the side that they hide otherwise.
class ReverseWindingTexturedMaterial : public TexturedMaterial {
public:
    using TexturedMaterial::TexturedMaterial;

    void Begin(Render& render) override;
    void End(Render& render) override;
};

// Printed on another surface of the same shape.
class DecalMaterial : public TexturedMaterial {
public:
    using TexturedMaterial::TexturedMaterial;

    bool IsDecal() const override { return true; }
    void Begin(Render& render) override;
    void End(Render& render) override;
};

// Everything that is drawn later lies in front of it.
class TexturedSkyboxMaterial : public TexturedMaterial {
public:
    using TexturedMaterial::TexturedMaterial;

    void Begin(Render& render) override;
    void End(Render& render) override;
};
}
