/*
 * Sorts materials into four groups and lays each group out in rows for a picker. Both ways of
 * filling the grid, from XML and from a palette, clear it, add the materials one by one and then
 * call Layout once. The sets keep each material once and in the manual's order, so repeats and the
 * order of adding don't matter. Layout appends rows, so it must not run twice without Clear in
 * between.
 */
#include "Catalogue/MaterialGrid.h"
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/BrickPalette.h"
#include "Settings/XMLAttributeReaders.h"

namespace PLOQ {
void MaterialGrid::Clear() {
    for (Materials& group : groups)
        group = {};
}

static bool IsPlainPlastic(MaterialManual::MaterialType type) {
    switch (type) {
    case MaterialManual::ShinyPlastic:
    case MaterialManual::MattePlastic: return true;
    case MaterialManual::ShinySteel:
    case MaterialManual::BrushedSteel:
    case MaterialManual::Glitter:
    case MaterialManual::MatteSteel: break;
    }
    return false;
}

// The order of the tests decides: a retired transparent material counts as retired, and a
// transparent one with glitter as transparent. A material of unknown type ends up among the other
// finishes.
static MaterialGrid::Group GroupOf(unsigned material, const BrickDatabase& database) {
    if (database.IsMaterialRetired(material))
        return MaterialGrid::Retired;
    if (database.IsMaterialTransparent(material))
        return MaterialGrid::Transparent;
    MaterialManual::MaterialType type;
    const bool isPlastic = database.GetMaterialType(material, type) && IsPlainPlastic(type);
    return isPlastic ? MaterialGrid::Solid : MaterialGrid::OtherFinish;
}

void MaterialGrid::AddMaterial(unsigned material, const BrickDatabase& database) {
    groups[GroupOf(material, database)].materials.insert(material);
}

void MaterialGrid::Layout(unsigned width) {
    for (Materials& group : groups) {
        unsigned column = 0;
        for (const unsigned material : group.materials) {
            // Column 0 opens a row, so an empty group gets none. Ten materials at width 8 make two
            // rows, the second with two materials and six empty places. The width must be at least
            // 1 because of the remainder below.
            if (column == 0) {
                group.rows.PushBack({});
                group.rows.Back().Resize(width);
            }
            group.rows.Back()[column] = material;
            column = (column + 1) % width;
        }
    }
}

bool MaterialGrid::Load(const Path& path, const BrickDatabase& database) {
    const RefPointer<XMLDOMAString> root(new XMLDOMAString);
    if (!root->Load(path))
        return false;
    Read(*root, database);
    return true;
}

void MaterialGrid::Read(const XMLDOMNodeAString& root, const BrickDatabase& database) {
    constexpr unsigned widest = 64;
    Clear();
    // All grids in the file flow into the same groups, and the last width from 1 to 64 holds for
    // all of them.
    unsigned width = DefaultWidth;
    for (const auto& grid : root.children) {
        if (grid->name != "Grid")
            continue;
        unsigned wanted = 0;
        if (ReadIntAttribute("width", *grid, wanted) && wanted >= 1 && wanted <= widest)
            width = wanted;
        for (const auto& element : grid->children) {
            unsigned material = 0;
            if (element->name == "Material" && ReadIntAttribute("id", *element, material) && material != 0)
                AddMaterial(material, database);
        }
    }
    Layout(width);
}

void MaterialGrid::BuildFromPalette(const BrickPalette& palette, unsigned width, const BrickDatabase& database) {
    Clear();
    for (const auto& brick : palette.GetCurrentBricks())
        for (const auto& part : brick->parts)
            for (const unsigned material : part->materials)
                if (material != 0)
                    AddMaterial(material, database);
    Layout(width);
}

bool MaterialGrid::IsEmpty() const {
    return groups[Solid].rows.IsEmpty() && groups[Transparent].rows.IsEmpty() && groups[OtherFinish].rows.IsEmpty();
}
}
