#pragma once
#include "Workshop/Picture.h"
#include "Workshop/Workbench.h"
#include <filesystem>
#include <set>

namespace PLOQ::Workshop {
struct Material {
    int id = 0;
    Colour colour;
    std::string finish = "shinyPlastic";
    // The colours of LDraw that are read as this one. It is written as the first; without one, not at all.
    std::vector<int> ldrawColours;
};

// Two connections that meet. Hinges turn by degrees as their limits count them.
struct Mating {
    Placement theirs, ours; // in the parts that they belong to
    int theirType = 0;

    // Where the part that has `ours` sits, seen from the other one.
    Placement GetSeat(double turnedDegrees) const {
        return theirs * Placement::Turn(Up, theirType % 2 ? turnedDegrees : -turnedDegrees) * ours.Inverse();
    }
};

// A design of several parts, each where its connection to another one puts it.
struct Assembly {
    struct Part {
        int design = 0, material = 0;
        Placement place;
        int on = -1; // the earlier part that it hangs on; -1 for the first one
        Mating joint;
    };
    int id = 0;
    std::string name, group;
    std::vector<Part> parts;
};

struct Decoration {
    int id = 0;
    std::vector<std::pair<int, int>> surfaces; // designs and their surfaces that take it
    Picture picture{1, 1};
};

// Everything in Content that makes the catalogue. Reading throws a DescriptionError at the first mistake.
struct Catalogue {
    explicit Catalogue(const std::filesystem::path& content);

    std::vector<Material> materials;
    std::map<int, Design> designs;
    std::vector<Assembly> assemblies;
    std::vector<Decoration> decorations;
    std::set<int> designsInAssemblies; // they have no palette entry of their own

    // The colour of that number, or null.
    const Material* FindMaterial(int id) const;
    // Writes the folders "db" and "Palettes" and the file "ldraw.xml", and removes what no description asks for any
    // more. Throws when a design has a fault or a file cannot be written.
    void Write(const std::filesystem::path& folder) const;

private:
    std::filesystem::path content;
};

std::vector<Material> ReadMaterials(const std::string& path);
std::string WriteMaterialTable(const std::vector<Material>&);

std::vector<Assembly> ReadAssemblies(const std::string& path, const std::map<int, Design>&);
std::string WriteAssemblyModel(const Assembly&, const std::map<int, Design>&);

std::vector<Decoration> ReadDecorations(const std::string& path, const std::map<int, Design>&);

// The files of all boxes by their paths, such as "Starter/Info.baxml".
std::map<std::string, std::string> WritePalettes(const std::string& path, const Catalogue&);

// Which names designs and colours have in LDraw files.
std::string WriteLDrawMap(const Catalogue&);
}
