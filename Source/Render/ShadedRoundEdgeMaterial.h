#pragma once
#include "Render/ShadedMaterial.h"

namespace PLOQ {
class Directory;

// These draw vertex buffers with round edges, whose data the renderer binds on the units 4 to 6, and no others. Each
// has a shader that belongs to its kind: see BrickMaterials.

class ShadedRoundEdgeMaterial : public ShadedMaterial {
public:
    // The pictures that the shaders may want lie in the folder; there need not be any.
    ShadedRoundEdgeMaterial(Render& render, Shader& program, const MaterialColors& newColors, Directory& pictureFolder);
    ~ShadedRoundEdgeMaterial() override;

    void Begin(Render& render) override;
    void End(Render& render) override;

private:
    // For the units from 1 on; null where there is no such picture.
    RefPointer<Texture> textures[3];
};

// Has the colours that the renderer has whenever it begins.
class ShadedRoundEdgeColorChangeMaterial : public ShadedRoundEdgeMaterial {
public:
    using ShadedRoundEdgeMaterial::ShadedRoundEdgeMaterial;

    void Begin(Render& render) override;
};

// Printed on another surface of the same shape.
class ShadedRoundEdgeDecalMaterial : public ShadedMaterial {
public:
    ShadedRoundEdgeDecalMaterial(Shader& program, const MaterialColors& newColors, Texture* picture);
    ~ShadedRoundEdgeDecalMaterial() override;

    bool IsOpaque() const override;
    bool IsDecal() const override { return true; }
    void Begin(Render& render) override;
    void End(Render& render) override;

private:
    const RefPointer<Texture> texture;
};

class ShadedRoundEdgeWireframeMaterial : public ShadedMaterial {
public:
    ShadedRoundEdgeWireframeMaterial(Shader& program, const MaterialColors& newColors);

    void Begin(Render& render) override;
    void End(Render& render) override;
};

class SceneNormalsRoundEdgeMaterial : public SceneNormalsMaterial {
public:
    explicit SceneNormalsRoundEdgeMaterial(Shader& program);

    void Begin(Render& render) override;
};
}
