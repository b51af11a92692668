#pragma once
#include "Catalogue/MaterialManual.h"
#include "Storage/Path.h"

namespace PLOQ {
class BrickDatabase;
class BrickPalette;
class XMLDOMNodeAString;

// The colours that a picker offers, in rows: solid ones, transparent ones, other finishes, and those no longer made.
// Each kind starts on a row of its own.
class MaterialGrid {
public:
    enum Group { Solid, Transparent, OtherFinish, Retired, GroupCount };
    static constexpr unsigned DefaultWidth = 8;

    void Clear();
    // Only sorts it in; Layout makes the rows.
    void AddMaterial(unsigned material, const BrickDatabase& database);
    void Layout(unsigned width);

    // "MaterialSelector.xml". False when it can't be read; the grid then stays as it was.
    [[nodiscard]] bool Load(const Path& path, const BrickDatabase& database);
    void Read(const XMLDOMNodeAString& root, const BrickDatabase& database);
    // All colours of the bricks in the palette's current bucket.
    void BuildFromPalette(const BrickPalette& palette, unsigned width, const BrickDatabase& database);

    // Retired colours alone count as none.
    bool IsEmpty() const;
    // Each row has as many places as the grid is wide; 0 is an empty one.
    const BasicArray<BasicArray<unsigned>>& GetRows(Group group) const { return groups[group].rows; }

private:
    struct Materials {
        BasicArray<BasicArray<unsigned>> rows;
        BasicSet<unsigned, MaterialManual::OrderedMaterialLess> materials;
    };
    Materials groups[GroupCount];
};
}
