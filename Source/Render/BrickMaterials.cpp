/*
 * Picks a material class from the round-edge setting, the use and whether a shader could be
 * loaded. Create by number looks up type and colours and passes them to Create by type, which sets
 * the highlight and asks LoadShader for the file. When a shader is missing, round edges give null,
 * while plain bricks get a material that needs none. The setting is read at each call, so a
 * material keeps the kind it was made with.
 */
#include "Render/BrickMaterials.h"
#include "Catalogue/BrickGeometry.h"
#include "Render/Render.h"
#include "Render/ShadedRoundEdgeMaterial.h"
#include "Render/TexturedMaterial.h"
#include <algorithm>
#include <array>

namespace PLOQ {
BrickMaterials::BrickMaterials(Render& renderer, const RefPointer<Directory>& shaders)
    : render(renderer), shaderFolder(shaders) {}
BrickMaterials::~BrickMaterials() = default;

RefPointer<Shader> BrickMaterials::LoadShader(const char* name, Use use) const {
    if (!shaderFolder)
        return nullptr;
    String file;
    // "Decal" becomes "Decal.sh" without round edges, "RoundEdge/REDecal.sh" with them and
    // "RoundEdge/REBGDecal.sh" for a building guide. Without round edges the use doesn't affect
    // the file.
    if (BrickGeometry::GetLoadRoundEdgeData())
        file = use == Use::BuildingGuide ? "RoundEdge/REBG" : "RoundEdge/RE";
    Path path(*shaderFolder);
    if (!path.Append(file + name + ".sh"))
        return nullptr;
    Shader::LoadArgs args(path);
    return render.CreateShader(args);
}

bool BrickMaterials::AreShadersUsable() const {
    // Tries the shaders for the present round-edge setting and stops at the first that fails, so
    // the answer holds for that setting alone.
    return std::ranges::all_of(std::array{"ShinyPlastic", "ShinySteel", "Decal"},
                               [this](const char* name) { return LoadShader(name, Use::Scene) != nullptr; });
}

RefPointer<Material> BrickMaterials::Create(const MaterialManual& manual, unsigned material, Use use) const {
    MaterialColors colors;
    MaterialManual::MaterialType type;
    if (!manual.GetMaterialColors(material, colors) || !manual.GetMaterialType(material, type))
        return nullptr;
    return Create(type, colors, use);
}

RefPointer<Material> BrickMaterials::Create(MaterialManual::MaterialType type, MaterialColors colors, Use use) const {
    // In the order of MaterialType. Below 100 the shaders make a surface duller, above they strew it with glitter.
    static constexpr struct {
        const char* shader;
        float specular, shininess;
    } finishes[] = {
        {"ShinyPlastic", 1, 100}, {"ShinyPlastic", 0.4f, 15}, {"ShinySteel", 1, 100},
        {"ShinySteel", 0.7f, 40}, {"ShinyPlastic", 1, 120},   {"ShinySteel", 0.4f, 10},
    };
    // Catches a type added without a finish, but not a changed order: the type is used directly as
    // the index below.
    static_assert(std::size(finishes) == MaterialManual::MaterialTypeCount);
    const auto& finish = finishes[type];
    colors.specular = Color(finish.specular, finish.specular, finish.specular, 1);
    colors.shininess = finish.shininess;
    const RefPointer<Shader> shader = LoadShader(finish.shader, use);
    const bool changesColor = use == Use::ColorChange;
    if (BrickGeometry::GetLoadRoundEdgeData()) {
        // From here on the folder can be dereferenced, because LoadShader returns null when there
        // is none.
        if (!shader)
            return nullptr;
        if (changesColor)
            return new ShadedRoundEdgeColorChangeMaterial(render, *shader, colors, *shaderFolder);
        return new ShadedRoundEdgeMaterial(render, *shader, colors, *shaderFolder);
    }
    if (!shader) {
        // Lit corner by corner, a highlight covers a whole face: at full strength it would make it white.
        const float faint = 0.3f * finish.specular;
        // A specular of 0.4 ends as 0.12. The shininess from the table stays.
        colors.specular = Color(faint, faint, faint, 1);
        return new ColoredMaterial(colors);
    }
    if (changesColor)
        return new ShadedColorChangeMaterial(*shader, colors);
    return new ShadedMaterial(*shader, colors);
}

RefPointer<Material> BrickMaterials::CreateDecal(Texture* picture) const {
    const MaterialColors colors{Color::White(), {0.1f, 0.1f, 0.1f, 1}, Color::White(), Color::Transparent(), 50};
    const RefPointer<Shader> shader = LoadShader("Decal", Use::Scene);
    // The same missing shader has two outcomes: a plain decal falls back to DecalMaterial, one for
    // round edges is null.
    if (!BrickGeometry::GetLoadRoundEdgeData()) {
        if (!shader)
            return new DecalMaterial(colors, picture);
        return new ShadedDecalMaterial(*shader, colors, picture);
    }
    return shader ? new ShadedRoundEdgeDecalMaterial(*shader, colors, picture) : nullptr;
}

RefPointer<Material> BrickMaterials::CreateWireframe() const {
    const MaterialColors black{Color::Black(), Color::Black(), Color::Black(), Color::Black(), 0};
    // Without round edges no shader is even looked for, so this branch can't fail for want of a
    // file.
    if (!BrickGeometry::GetLoadRoundEdgeData())
        return new WireframeMaterial(black);
    const RefPointer<Shader> shader = LoadShader("Wireframe", Use::Scene);
    return shader ? new ShadedRoundEdgeWireframeMaterial(*shader, black) : nullptr;
}
}
