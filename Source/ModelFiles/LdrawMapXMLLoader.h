#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/String.h"
#include "Storage/Path.h"

namespace PLOQ {
class LDrawQBFContext;

// Reads the file that tells how parts, colours and assemblies of the LDraw format correspond to the catalogue's. It is
// read anew for every import and export.
class LdrawMapXMLLoader {
public:
    struct AssemblyPart {
        String name;
        unsigned colour = 0; // of LDraw
        Matrix3D matrix;     // inside the assembly, in our units
        // The earlier part that it hangs on, if it says so, and the point of the assembly about which it turns there.
        // The two find each other by that point, which holds in every pose.
        std::optional<unsigned> on = {};
        Vector3 joint = {};
    };
    // What the catalogue has as one brick and LDraw as several parts.
    struct Assembly {
        BasicArray<AssemblyPart> parts;
        unsigned id = 0;     // the catalogue's design
        Vector3 translation; // a point by which its parts find each other
    };
    using Names = StringCaseInsensitiveLess<String>;
    using Transformations = BasicMap<String, Matrix3D, Names>;
    using Assemblies = BasicMap<String, Assembly>;

    struct ImportTables {
        BasicMap<String, unsigned, Names> designs; // by LDraw name
        BasicMap<unsigned, unsigned> materials;    // by LDraw colour
        Transformations transformations;           // by LDraw name
        Assemblies assemblies;                     // by LDraw name
    };
    struct ExportTables {
        BasicMap<unsigned, String> names;     // by design
        BasicMap<unsigned, unsigned> colours; // by material
        Transformations transformations;
        Assemblies assemblies;
    };

    // False, with a reason in `message`, when the file can't be read; the tables then hold what came before.
    bool LoadForImport(const Path& path, ImportTables& tables);
    bool LoadForExport(const Path& path, ExportTables& tables);

    // The file that the preference "LDrawMapFile" names in the resource folder. False when there is no such folder.
    static bool GetPath(Path& path);

    String message;

private:
    bool Load(const Path& path, LDrawQBFContext& context);
};
}
