/*
 * Loads a catalogue from a content folder, checks it, and writes the files that are made from it.
 * The constructor reads the designs before the assemblies and decorations, which are both read
 * against them. Write leaves the catalogue unchanged and works through OutputFolder, which notes
 * the files written so that stale ones can be deleted. Designs are read and written through ForAll
 * on several threads, so that work may change only data of its own or what a lock guards.
 */
#include "Workshop/Catalogue.h"
#include <algorithm>
#include <atomic>
#include <fstream>
#include <mutex>
#include <thread>

namespace fs = std::filesystem;

namespace PLOQ::Workshop {
// Does the work for all numbers below the count, on as many threads as there are cores. The first exception comes out.
template <class Work> static void ForAll(std::size_t count, Work work) {
    std::atomic<std::size_t> next = 0;
    std::exception_ptr problem;
    std::mutex problemLock;
    const auto run = [&] {
        for (std::size_t i; (i = next++) < count;)
            try {
                work(i);
            } catch (...) {
                const std::lock_guard lock(problemLock);
                if (!problem)
                    problem = std::current_exception();
                // The other threads finish the number they are at and then find none left.
                next = count;
            }
    };
    {
        // The calling thread works too, hence the - 1: 8 cores give 7 further threads, 32 give 15.
        // An unknown number of cores comes as 0, and then the caller does everything alone.
        std::vector<std::jthread> threads(std::clamp(std::thread::hardware_concurrency(), 1u, 16u) - 1);
        for (std::jthread& thread : threads)
            thread = std::jthread(run);
        run();
    }
    // The threads have joined at the end of the block above, so the problem can be read without
    // the lock.
    if (problem)
        std::rethrow_exception(problem);
}

Catalogue::Catalogue(const fs::path& newContent) : content(newContent) {
    materials = ReadMaterials(content / "Materials.txt");
    std::vector<fs::path> files;
    for (const fs::directory_entry& file : fs::directory_iterator(content / "Designs"))
        if (file.path().extension() == ".txt")
            files.push_back(file.path());
    // A directory is listed in no particular order. Sorting settles which of two designs with the
    // same number is reported as the second.
    std::sort(files.begin(), files.end());
    std::vector<std::vector<Design>> read(files.size());
    // Each file has its own slot, so the threads need no lock and the sorted order survives.
    ForAll(files.size(), [&](std::size_t i) { read[i] = ReadDesigns(files[i]); });
    for (std::vector<Design>& some : read)
        for (Design& design : some) {
            // Number and text are made first, since try_emplace moves the design away when the
            // number is new.
            const int id = design.id;
            const std::string what = "design " + std::to_string(id) + ", " + design.name + ": ";
            if (id < 1000 || id > 8999)
                throw DescriptionError(what + "designs have numbers from 1000 to 8999");
            if (const auto [other, isNew] = designs.try_emplace(id, std::move(design)); !isNew)
                throw DescriptionError(what + other->second.name + " has the same number");
        }

    assemblies = ReadAssemblies(content / "Assemblies.txt", designs);
    std::set<int> assemblyIDs;
    for (const Assembly& assembly : assemblies) {
        const std::string what = "assembly " + std::to_string(assembly.id) + ", " + assembly.name + ": ";
        // This range and that of the designs don't overlap, so a number never stands for both.
        if (assembly.id < 9000 || assembly.id > 9999)
            throw DescriptionError(what + "assemblies have numbers from 9000 to 9999");
        if (!assemblyIDs.insert(assembly.id).second)
            throw DescriptionError(what + "another assembly has the same number");
        if (assembly.parts.empty())
            throw DescriptionError(what + "it has no parts");
        for (const Assembly::Part& part : assembly.parts) {
            if (!FindMaterial(part.material))
                throw DescriptionError(what + "there is no colour " + std::to_string(part.material));
            designsInAssemblies.insert(part.design);
        }
    }
    decorations = ReadDecorations(content / "Decorations.txt", designs);
}

const Material* Catalogue::FindMaterial(int id) const {
    const auto found = std::find_if(materials.begin(), materials.end(), [&](const Material& m) { return m.id == id; });
    return found == materials.end() ? nullptr : &*found;
}

namespace {
// Remembers what was written, so that what is left of former builds can go.
class OutputFolder {
public:
    explicit OutputFolder(fs::path newFolder) : folder(std::move(newFolder)) {}

    // Several threads may call this at once. The lock guards the list and the making of folders,
    // but the files are written outside it, side by side, so no two threads may write the same
    // name.
    void Write(const fs::path& name, const std::string& bytes) {
        const fs::path path = folder / name;
        {
            const std::lock_guard guard(lock);
            written.insert(path);
            fs::create_directories(path.parent_path());
        }
        std::ofstream file(path, std::ios::binary);
        file << bytes;
        // Bytes still in the buffer may fail only on closing, so the check comes after it.
        file.close();
        if (!file)
            throw std::runtime_error("cannot write " + path.string());
    }
    // Takes no lock, so all writing must be over. The paths are gathered first, so that nothing is
    // deleted while the folder is being walked. Emptied folders stay.
    void RemoveOthers() const {
        std::vector<fs::path> others;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
            if (entry.is_regular_file() && !written.contains(entry.path()))
                others.push_back(entry.path());
        for (const fs::path& path : others)
            fs::remove(path);
    }

private:
    fs::path folder;
    std::mutex lock;
    std::set<fs::path> written;
};
}

static Skin MakeSkin(const Design& design) {
    Solid all = design.skin;
    all.Append(design.attached);
    Skin skin = MakeSkin(all.GetPolygons());
    if (!skin.faults.empty())
        throw DescriptionError("design " + std::to_string(design.id) + ", " + design.name + ": " + skin.faults[0]);
    return skin;
}

void Catalogue::Write(const fs::path& folder) const {
    OutputFolder db(folder / "db");
    std::vector<const Design*> all;
    for (const auto& [id, design] : designs)
        all.push_back(&design);
    ForAll(all.size(), [&](std::size_t i) {
        // A copy, because the collision boxes are added to it and the catalogue is const. They
        // must be in before WritePrimitiveFile gets the design.
        Design design = *all[i];
        const Skin skin = MakeSkin(design);
        for (const CollisionVolume& box : MakeCollisionBoxes(design.bumper))
            design.AddVolume(box);
        const std::string number = std::to_string(design.id);
        db.Write("Primitives/" + number + ".xml", WritePrimitiveFile(design, skin));
        const std::vector<Mesh> meshes = MakeDrawnMeshes(design, skin);
        // Surface 0 has no number in its name: 4022.g, then 4022.g1, 4022.g2.
        for (std::size_t surface = 0; surface < meshes.size(); ++surface)
            db.Write("Primitives/Lod0/" + number + ".g" + (surface ? std::to_string(surface) : ""),
                     WriteGeometryFile(meshes[surface], design));
    });

    db.Write("info.xml", "<Info><Bricks version=\"1.0.0.0\"/></Info>\n");
    db.Write("Materials.xml", WriteMaterialTable(materials));
    std::string current = "<CurrentMaterials>\n", mapping = "<DecorationMapping>\n";
    for (const Material& material : materials)
        current += "<Material" + XMLAttribute("MatID", material.id) + "/>\n";
    db.Write("CurrentMaterials.xml", current + "</CurrentMaterials>\n");
    for (const Assembly& assembly : assemblies)
        db.Write("Assemblies/" + std::to_string(assembly.id) + ".qbfml", WriteAssemblyModel(assembly, designs));
    for (const Decoration& decoration : decorations) {
        db.Write("Decorations/" + std::to_string(decoration.id) + ".png", decoration.picture.MakePNG());
        for (const auto& [design, surface] : decoration.surfaces)
            mapping += "<Mapping" + XMLAttribute("decorationID", decoration.id) + XMLAttribute("designID", design) +
                       XMLAttribute("surfaceID", surface) + "/>\n";
    }
    db.Write("DecorationMapping.xml", mapping + "</DecorationMapping>\n");
    // Only now is the list complete. An exception before this point leaves without deleting
    // anything.
    db.RemoveOthers();

    OutputFolder palettes(folder / "Palettes");
    for (const auto& [path, text] : WritePalettes(content / "Palettes.txt", *this))
        palettes.Write(path, text);
    palettes.RemoveOthers();
    // No RemoveOthers here: this list holds ldraw.xml alone, so all files in db and Palettes would
    // go.
    OutputFolder(folder).Write("ldraw.xml", WriteLDrawMap(*this));
}
}
