// DrawSheet CONTENT OUT.png [FIRST [LAST [below]]]
//
// Draws the designs from one number to another on one sheet, to look at them; "below" shows their undersides.
// Assemblies are drawn put together, in their colours. Tells for each what it costs.
#include "Workshop/Catalogue.h"
#include <cstdio>
#include <fstream>
#include <iostream>

using namespace PLOQ::Workshop;

// Gathers one picture for each design and assembly whose number lies in the range, then draws them
// all into a grid and saves it as a PNG. A picture is a list of placed skins: one for a design,
// one per part for an assembly. Designs come first, then assemblies, and the costs are printed
// while the pictures are gathered.
static constexpr int Columns = 8, Cell = 200;

// Works on a copy of the solid, so the design in the catalogue stays as it is while the attached
// shapes are added.
static Skin SkinOf(const Design& design) {
    Solid all = design.skin;
    all.Append(design.attached);
    return MakeSkin(all.GetPolygons());
}

// A material that the catalogue doesn't know gives the default colour instead of an error.
static Colour ColourOf(const Catalogue& catalogue, int material) {
    const Material* found = catalogue.FindMaterial(material);
    return found ? found->colour : Colour();
}

static void Draw(const Catalogue& catalogue, int first, int last, Vec from, const std::string& path) {
    std::vector<std::vector<PlacedSkin>> pictures;
    for (const auto& [id, design] : catalogue.designs) {
        if (id < first || id > last)
            continue;
        const Skin skin = SkinOf(design);
        std::size_t triangles = 0;
        for (const Mesh& mesh : skin.surfaces)
            triangles += mesh.indices.size() / 3;
        // Only the first fault of a skin is printed, though there may be more.
        std::printf("%5d %-40s %6zu triangles %3zu boxes %s\n", id, design.name.c_str(), triangles,
                    MakeCollisionBoxes(design.bumper).size(), skin.faults.empty() ? "" : skin.faults[0].c_str());
        pictures.push_back({{skin, {}, ColourOf(catalogue, 21)}});
    }
    for (const Assembly& assembly : catalogue.assemblies) {
        if (assembly.id < first || assembly.id > last)
            continue;
        std::printf("%5d %s\n", assembly.id, assembly.name.c_str());
        // The reference is good only until pictures grows again, so nothing else may be added to
        // it in this pass.
        std::vector<PlacedSkin>& parts = pictures.emplace_back();
        for (const Assembly::Part& part : assembly.parts)
            parts.push_back(
                {SkinOf(catalogue.designs.at(part.design)), part.place, ColourOf(catalogue, part.material)});
    }
    // Rounds up: 17 pictures give (17 + 7) / 8 = 3 rows. With none it gives 0, and the sheet still
    // gets one row.
    const int rows = static_cast<int>((pictures.size() + Columns - 1) / Columns);
    Picture sheet(Columns * Cell, std::max(rows, 1) * Cell, {0.6, 0.65, 0.7});
    // Picture 10 goes to column 2 of row 1, with its corner at 400, 200.
    for (std::size_t i = 0; i < pictures.size(); ++i)
        DrawSkins(sheet, static_cast<int>(i) % Columns * Cell, static_cast<int>(i) / Columns * Cell, Cell, pictures[i],
                  from);
    std::ofstream(path, std::ios::binary) << sheet.MakePNG();
}

int main(int count, char** arguments) {
    if (count < 3) {
        std::cerr << "DrawSheet CONTENT OUT.png [FIRST [LAST [below]]]\n";
        return 2;
    }
    try {
        const Catalogue catalogue(arguments[1]);
        // Both ends belong to the range. Text that is no number makes stoi throw, which ends in
        // the message below.
        const int first = count > 3 ? std::stoi(arguments[3]) : 0, last = count > 4 ? std::stoi(arguments[4]) : 99999;
        Draw(catalogue, first, last, {0.7, count > 5 ? -0.6 : 0.6, 1}, arguments[2]);
    } catch (const std::exception& problem) {
        std::cerr << problem.what() << '\n';
        return 1;
    }
}
