#pragma once
#include "Catalogue/MaterialManual.h"
#include "Foundation/RefPointer.h"
#include "Render/Material.h"

namespace PLOQ {
class Directory;
class Render;
class Shader;
class Texture;

// Makes what bricks are drawn with, the way BrickGeometry::GetLoadRoundEdgeData asks for it: with round edges or
// without.
//
//     BrickMaterials materials(render, shaderFolder);    // "Shaders" of the assets
//     RefPointer<Material> red = materials.Create(database->GetMaterials(), 21, BrickMaterials::Use::Scene);
//
// Each call makes a material with a shader of its own, so keep what you get. The answer is null when there is no such
// material, or when a shader that it can't do without is missing.
class BrickMaterials {
public:
    enum class Use {
        Scene,
        BuildingGuide,
        ColorChange, // takes on the colours that the renderer has at the time
    };

    // Without a folder, bricks are drawn without shaders.
    BrickMaterials(Render& renderer, const RefPointer<Directory>& shaders);
    ~BrickMaterials();

    // Some drivers promise shaders, and then fail to compile them. Slow for the first time.
    bool AreShadersUsable() const;

    RefPointer<Material> Create(const MaterialManual& manual, unsigned material, Use use) const;
    // The highlight comes from the type, not from the colours.
    RefPointer<Material> Create(MaterialManual::MaterialType type, MaterialColors colors, Use use) const;
    // For a picture printed on a face.
    RefPointer<Material> CreateDecal(Texture* picture) const;
    // The edges of all triangles in black.
    RefPointer<Material> CreateWireframe() const;

private:
    RefPointer<Shader> LoadShader(const char* name, Use use) const;

    Render& render;
    const RefPointer<Directory> shaderFolder;
};
}
