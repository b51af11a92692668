/*
 * Keeps materials and textures in maps, one for each way of asking, which FindOrMake searches and
 * fills. The getters may make what they don't find, whereas the Has methods only look, so they can
 * tell whether something is loaded without loading it. The bare pointers that the getters return
 * are kept alive by the references in the maps.
 */
#pragma once
#include "Render/BrickMaterials.h"
#include "View/LazyLoader.h"
#include <array>

namespace PLOQ {
class BrickDatabase;

// The materials and pictures of SceneResources, where they are described.
class MaterialCache {
public:
    MaterialCache(Render& renderer, const BrickDatabase& catalogue, Directory& shaders);
    ~MaterialCache();

    Material* GetMaterial(unsigned material, MaterialSet set);
    Material* GetMaterial(MaterialManual::MaterialType type, const MaterialColors& colors, MaterialSet set);
    Material* GetColoredMaterial(const MaterialColors& colors);
    Material* GetShinyMaterial(MaterialManual::MaterialType type, const MaterialColors& colors, MaterialSet set);
    Material* GetDecalMaterial(unsigned decoration);
    Texture* GetDecorationTexture(unsigned decoration);
    // Not kept in a map: the caller holds the reference.
    RefPointer<Material> CreateWireframeMaterial() const { return withShaders.CreateWireframe(); }

    // Also false for a number that was tried and could not be made.
    bool HasMaterial(unsigned material, MaterialSet set) const { return byNumber.Contains(Pair{set, material}); }
    bool HasDecorationTexture(unsigned decoration) const { return textures.Contains(decoration); }

private:
    // All numbers of MaterialColors.
    using ColorKey = std::array<float, sizeof(MaterialColors) / sizeof(float)>;
    using FinishKey = Pair<MaterialManual::MaterialType, ColorKey>;

    bool UsesShaders(MaterialSet set) const;

    Render& render;
    const BrickDatabase& database;
    const BrickMaterials withShaders, withoutShaders;
    BasicMap<Pair<MaterialSet, unsigned>, RefPointer<Material>> byNumber;
    // Here the set belongs to the key. In `plain` it doesn't, so without shaders all sets share a
    // material of the same type and colours.
    BasicMap<Pair<MaterialSet, FinishKey>, RefPointer<Material>> shiny;
    BasicMap<FinishKey, RefPointer<Material>> plain;
    BasicMap<ColorKey, RefPointer<Material>> colored;
    BasicMap<unsigned, RefPointer<Material>> decals;
    BasicMap<unsigned, RefPointer<Texture>> textures;
};

// What the map has under the key, or else what `make` answers. That is kept, unless it is null.
template <class Map, class Make> auto* FindOrMake(Map& map, const typename Map::key_type& key, Make&& make) {
    if (const auto found = map.find(key); found != map.end())
        return found->second.Get();
    // `make` may ask the cache for something else, as GetMaterial and GetDecalMaterial do, so no
    // iterator is held while it runs.
    const typename Map::mapped_type made = make();
    if (made)
        map.emplace(key, made);
    return made.Get();
}
}
