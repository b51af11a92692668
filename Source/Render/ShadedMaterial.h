#pragma once
#include "Catalogue/MaterialColors.h"
#include "Foundation/RefPointer.h"
#include "Render/Material.h"

namespace PLOQ {
class Shader;
class Texture;

// Drawn by a shader of its own, which keeps the colours: two materials never share one.
class ShadedMaterial : public Material {
public:
    ShadedMaterial(Shader& program, const MaterialColors& newColors);
    ~ShadedMaterial() override;

    bool IsOpaque() const override;
    bool IsDecal() const override { return false; }
    void Begin(Render& render) override;
    void End(Render& render) override;

protected:
    Shader& GetShader() const { return *shader; }
    // The renderer's colours take the place of the material's own.
    void TakeRendererColors(Render& render);

private:
    void Fade(float opacity);

    const RefPointer<Shader> shader;
    MaterialColors colors;
    // By which the shader's diffuse colour is multiplied already.
    float sentOpacity = 1;
};

// Has the colours that the renderer has whenever it begins.
class ShadedColorChangeMaterial : public ShadedMaterial {
public:
    using ShadedMaterial::ShadedMaterial;

    void Begin(Render& render) override;
};

// With a picture, the shader's "Texture0".
class ShadedTexturedMaterial : public ShadedMaterial {
public:
    ShadedTexturedMaterial(Shader& program, const MaterialColors& newColors, Texture* picture);
    ~ShadedTexturedMaterial() override;

    void Begin(Render& render) override;
    void End(Render& render) override;

private:
    const RefPointer<Texture> texture;
};

// Printed on another surface of the same shape.
class ShadedDecalMaterial : public ShadedTexturedMaterial {
public:
    using ShadedTexturedMaterial::ShadedTexturedMaterial;

    bool IsOpaque() const override { return false; }
    bool IsDecal() const override { return true; }
    void Begin(Render& render) override;
    void End(Render& render) override;
};

// Shows which way surfaces look, for effects that need to know.
class SceneNormalsMaterial : public Material {
public:
    explicit SceneNormalsMaterial(Shader& program);
    ~SceneNormalsMaterial() override;

    bool IsOpaque() const override;
    bool IsDecal() const override { return false; }
    void Begin(Render& render) override;
    void End(Render& render) override;

protected:
    Shader& GetShader() const { return *shader; }

private:
    const RefPointer<Shader> shader;
};
}
