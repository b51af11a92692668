#pragma once
#include "Catalogue/MaterialColors.h"
#include "Foundation/Containers.h"
#include "Foundation/Object.h"

namespace PLOQ {
class Directory;

// The materials that bricks are made of: their colours, their finish, and which of them are still made.
class MaterialManual : public Object {
public:
    enum MaterialType { ShinyPlastic, MattePlastic, ShinySteel, BrushedSteel, Glitter, MatteSteel };
    static constexpr unsigned MaterialTypeCount = MatteSteel + 1;

    // Reads "Materials.xml" and "CurrentMaterials.xml" of the folder. Without the first, a built-in table serves.
    explicit MaterialManual(Directory& folder);

    // Each answers false for a material that doesn't exist.
    bool GetMaterialColors(unsigned material, MaterialColors& colors) const;
    bool GetMaterialType(unsigned material, MaterialType& type) const;
    bool HasMaterial(unsigned material) const { return materialTable.Contains(material); }
    BasicArray<unsigned> ListMaterials() const;
    bool IsTransparent(unsigned material) const;
    // No longer made. Without a list of current materials none is.
    bool IsRetired(unsigned material) const;

    // Where the material stands when colours are shown side by side. Unlisted ones follow at the end.
    static unsigned GetOrderIndex(unsigned material);
    struct OrderedMaterialLess {
        bool operator()(unsigned a, unsigned b) const { return GetOrderIndex(a) < GetOrderIndex(b); }
    };

private:
    void ReadMaterials(const AString& text);
    void ReadCurrentMaterials(Directory& folder);
    void UseBuiltInTable();

    BasicMap<unsigned, Pair<Color, MaterialType>> materialTable;
    BasicSet<unsigned> currentMaterials;
};
}
