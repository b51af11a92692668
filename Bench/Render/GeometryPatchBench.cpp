/*
 * Measures how fast the meshes of many bricks are merged into one mesh per material. The model
 * loads the geometry of some designs from the catalogue, then collects 10,000 placed bricks into
 * batches by material. It is built once and shared by both figures, and a missing or unreadable
 * catalogue throws. The second figure sets the merging time against a plain copy of about the same
 * amount of data.
 */
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/Primitive.h"
#include "Foundation/StandardFolders.h"
#include "Render/GeometryPatch.h"
#include "Storage/RootDirectory.h"
#include "Support/Figure.h"
#include <cstring>
#include <memory>
#include <stdexcept>
#include <vector>

using namespace PLOQ;

// What people build with: mostly small bricks, plates and slopes, in a dozen colours.
static constexpr unsigned Designs[] = {1001, 1002, 1003, 1004, 1007, 1009, 1102, 1103, 1104, 1107, 1109, 1204, 1301};
static constexpr unsigned BrickCount = 10000, ColorCount = 12;

namespace {
// The least a part needs for collecting patches: one material, no decoration and nothing flexible.
class ColoredPart : public AbstractPart {
public:
    ColoredPart(unsigned newDesign, unsigned newMaterial) : design(newDesign), material(newMaterial) {}

    unsigned GetDesignID() const override { return design; }
    unsigned GetMaterialCount() const override { return 1; }
    unsigned GetMaterial(unsigned) const override { return material; }
    unsigned GetDecoration(unsigned) const override { return 0; }
    bool IsFlexible() const override { return false; }

private:
    const unsigned design, material;
};

// A model of many bricks, collected into batches.
struct Model {
    Model() {
        // Has to come before the geometry is queried below, as the merged round edge values are
        // part of what is measured.
        BrickGeometry::SetLoadRoundEdgeData(true);
        static const bool registered = RegisterStorageFactories();
        const String home = String("file") + GetStandardFolder(StandardDirectoryKind::App);
        const RefPointer<Directory> folder = RootDirectory::Get()->OpenDirectory(home + "/../db");
        if (!registered || !folder)
            throw std::runtime_error("there is no catalogue beside the folder of this program");
        const RefPointer<BrickDatabase> database(new BrickDatabase(*folder));
        if (!database->LoadPrimitives(BrickDatabase::KeepDirectories, false))
            throw std::runtime_error("the catalogue can't be read");
        // The cache gets every design before the loop, which collects the patches from it.
        for (unsigned design : Designs)
            cache[design] = {{database->QueryMaterialGeometry(*database->GetPrimitive(design), 0), {}}};
        for (unsigned brick = 0; brick < BrickCount; ++brick) {
            // 13 designs and 12 colours share no factor, so all 156 pairs occur: brick 0 and brick
            // 13 have the same design but colours 0 and 1.
            parts.push_back(std::make_unique<ColoredPart>(Designs[brick % std::size(Designs)], brick % ColorCount));
            Matrix3D place;
            place.SetRotationAboutY(static_cast<float>(brick % 4) * HalfPi);
            place.SetPosition({static_cast<float>(brick % 100), 0, static_cast<float>(brick / 100)});
            SceneElementRecord element;
            // The record holds a bare pointer. The part stays where it is while the list grows,
            // since the list holds only the owning pointers.
            element.part = parts.back().get();
            CollectElementPatches(cache, element, AllPieces, place, patches);
        }
    }

    GeometryCache cache;
    std::vector<std::unique_ptr<ColoredPart>> parts;
    ElementPatches patches;
};
}

static const Model& GetModel() {
    static const Model model;
    return model;
}

static double MergeMs() {
    // Fetched outside the timed lambda, so that loading the catalogue isn't counted.
    const Model& model = GetModel();
    BrickGeometry merged;
    return Bench::TimeMs([&] {
        for (const auto& [material, batch] : model.patches.byMaterial) {
            MergePatches(batch, merged);
            Bench::Keep(merged.positions.Data());
        }
    });
}

FIGURE("Merging the meshes of 10,000 bricks", AtMost(300, "ms")) {
    return MergeMs();
}

FIGURE("Merging the meshes of 10,000 bricks, against one memcpy of as many bytes", Report()) {
    std::size_t size = 0;
    BrickGeometry merged;
    for (const auto& [material, batch] : GetModel().patches.byMaterial) {
        MergePatches(batch, merged);
        // Two vectors a vertex, three 32-bit numbers for each unit of the index count, and the
        // round edge values. With vectors of 12 bytes, 24 vertices and a count of 12 make 576 +
        // 144 bytes before the edges. The sum is right only as long as a merge replaces what the
        // mesh held before.
        size += merged.GetVertexCount() * 2 * sizeof(Vector3) + merged.GetIndexCount() * 3 * sizeof(std::uint32_t) +
                merged.GetRoundEdgeValueCount() * sizeof(std::uint32_t);
    }
    // Both buffers are filled here, so their memory is already touched before the copy is timed.
    std::vector<char> source(size, 1), target(size);
    return MergeMs() / Bench::TimeMs([&] {
               std::memcpy(target.data(), source.data(), size);
               Bench::Keep(target.data());
           });
}
