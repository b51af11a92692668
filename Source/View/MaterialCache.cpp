/*
 * Makes materials and textures when they are first asked for and keeps them, so that equal
 * requests share one object. A material number is turned into a type and colours by the database,
 * and these lead to a shader material or a plain one, as UsesShaders decides for the set. The
 * result is then held twice, under its number and under its finish. Callers get bare pointers,
 * while the maps hold the references.
 */
#include "View/MaterialCache.h"
#include "Catalogue/BrickDatabase.h"
#include "Program/QMZApplication.h"
#include "Render/ColoredMaterial.h"
#include "Render/Render.h"
#include <bit>

namespace PLOQ {
MaterialCache::MaterialCache(Render& renderer, const BrickDatabase& catalogue, Directory& shaders)
    : render(renderer), database(catalogue), withShaders(renderer, &shaders), withoutShaders(renderer, nullptr) {}
MaterialCache::~MaterialCache() = default;

// Reads the application's settings at each call. What is already kept under a number is answered
// without coming here.
bool MaterialCache::UsesShaders(MaterialSet set) const {
    const QMZApplication& application = QMZApplication::Get();
    switch (set) {
    case MaterialSet::Scene:
    case MaterialSet::BuildingGuide: return application.UseShadersInScene();
    case MaterialSet::Palette: return application.UseShadersInPalette();
    case MaterialSet::ColorChange: return application.UseRoundEdges();
    }
    return false;
}

// Thumbnails stand on a pale ground, on which colourless plastic can't be seen. There it is as blue-grey as thick
// glass.
static void TintColorless(MaterialColors& colors) {
    // Only a see-through colour with all three channels above 0.8 is changed, and it keeps its
    // alpha: (0.9, 0.9, 0.95, 0.5) becomes (0.56, 0.65, 0.73, 0.5).
    constexpr float pale = 0.8f;
    const Color own = colors.diffuse;
    if (own.a < 1 && std::min({own.r, own.g, own.b}) > pale)
        colors.diffuse = Color(0.56f, 0.65f, 0.73f, own.a);
}

Material* MaterialCache::GetMaterial(unsigned material, MaterialSet set) {
    return FindOrMake(byNumber, {set, material}, [&]() -> Material* {
        MaterialColors colors;
        MaterialManual::MaterialType type;
        // An unknown number gives null, which is not kept, so the next request asks the database
        // again.
        if (!database.GetMaterialColors(material, colors) || !database.GetMaterialType(material, type))
            return nullptr;
        // Tinted before the colours become a key. The map `plain` has no set in its key, so the
        // tint itself keeps such a material apart from the scene's clear one.
        if (set == MaterialSet::Palette)
            TintColorless(colors);
        return GetMaterial(type, colors, set);
    });
}

Material* MaterialCache::GetMaterial(MaterialManual::MaterialType type, const MaterialColors& colors, MaterialSet set) {
    if (UsesShaders(set))
        return GetShinyMaterial(type, colors, set);
    return FindOrMake(plain, {type, std::bit_cast<ColorKey>(colors)},
                      [&] { return withoutShaders.Create(type, colors, BrickMaterials::Use::Scene); });
}

Material* MaterialCache::GetColoredMaterial(const MaterialColors& colors) {
    return FindOrMake(colored, std::bit_cast<ColorKey>(colors), [&] { return new ColoredMaterial(colors); });
}

// Does not ask UsesShaders, so a direct caller gets a shader material whatever the settings are.
// Scene and Palette are both made for Use::Scene, yet have separate materials, because the set is
// part of the key.
Material* MaterialCache::GetShinyMaterial(MaterialManual::MaterialType type, const MaterialColors& colors,
                                          MaterialSet set) {
    using Use = BrickMaterials::Use;
    const Use use = set == MaterialSet::BuildingGuide ? Use::BuildingGuide
                    : set == MaterialSet::ColorChange ? Use::ColorChange
                                                      : Use::Scene;
    const FinishKey finish{type, std::bit_cast<ColorKey>(colors)};
    return FindOrMake(shiny, {set, finish}, [&] { return withShaders.Create(type, colors, use); });
}

Texture* MaterialCache::GetDecorationTexture(unsigned decoration) {
    return FindOrMake(textures, decoration, [&] {
        Texture::LoadArgs2D picture;
        picture.mipmapMode = Texture::MipmapMode::Mipmaps;
        picture.wrapMode = Texture::WrapMode::ClampToEdge;
        return database.GetDecorationPath(decoration, picture.path) ? render.CreateTexture(picture) : nullptr;
    });
}

// Decals follow the setting of the scene, as it is when the decal is first made. Without its
// texture there is no decal, and the next request tries again.
Material* MaterialCache::GetDecalMaterial(unsigned decoration) {
    return FindOrMake(decals, decoration, [&] {
        Texture* picture = GetDecorationTexture(decoration);
        return picture ? (UsesShaders(MaterialSet::Scene) ? withShaders : withoutShaders).CreateDecal(picture)
                       : nullptr;
    });
}
}
