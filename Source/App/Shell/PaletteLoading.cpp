/*
 * Reads bags of bricks and saved models from folders through an operation queue and puts them into
 * a BrickPalette. LoadPalettes drives it: each bag folder goes through LoadBag, which queues one
 * operation for the brick list and one for each model file, waits, and then hands the finished bag
 * over. Each operation writes to its own members, so the palette and the set of names are touched
 * only by the calling code, after Wait has returned. LoadLibraryGroups works the same way, with
 * one queue for all its subfolders.
 */
#include "App/Shell/PaletteLoading.h"
#include "Catalogue/BrickSortKey.h"
#include "Catalogue/Primitive.h"
#include "Foundation/OperationQueue.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include <algorithm>

namespace PLOQ {
// Reads one model file. Whoever queues it keeps a reference, and looks at the result and the model
// only after the queue's Wait, because Run fills them.
class LoadModuleOperation : public Operation {
public:
    LoadModuleOperation(const Descriptor& file, Directory* folder, const BrickDatabase& catalogue)
        : path(file.name, folder), writeTime(file.times.lastWrite), database(catalogue) {}

    const Path path;
    const std::uint64_t writeTime;
    const RefPointer<StorageScene2> model{new StorageScene2};
    // Stays false until Run has succeeded, so a file that can't be loaded is passed over later.
    bool result = false;

protected:
    // Each run makes a loader of its own, so what the operations share is the database, which they
    // see as const.
    void Run() override { result = ModelLoaderAbstract(&database).LoadFile(path, *model, 0); }

private:
    const BrickDatabase& database;
};

class LoadPaletteBricksOperation : public Operation {
public:
    LoadPaletteBricksOperation(const RefPointer<Directory>& bagFolder, const BrickDatabase& catalogue)
        : folder(bagFolder), database(catalogue) {}

    const RefPointer<BrickPalette::Bag> bag{new BrickPalette::Bag};
    // Belongs to one bag until LoadBag merges it after the wait, so no two operations write to the
    // same set.
    BasicSet<CollectionEntry> names;
    bool result = false;

protected:
    void Run() override { result = BrickPaletteBagLoaderPAXML::Load(*folder, *bag, database, names); }

private:
    const RefPointer<Directory> folder;
    const BrickDatabase& database;
};

using Folders = BasicArray<RefPointer<Directory>>;
using Modules = BasicArray<RefPointer<LoadModuleOperation>>;

// Entries that can't be opened are left out, so callers may dereference each folder they get.
static Folders GetSubfolders(Directory& folder) {
    BasicSet<Descriptor> entries;
    folder.Find("*", entries);
    Folders subfolders;
    for (const Descriptor& entry : entries)
        if (const RefPointer<Directory> subfolder =
                entry.attributes.directory ? folder.OpenDirectory(entry.name) : nullptr)
            subfolders.PushBack(subfolder);
    return subfolders;
}

// Starts reading every model in the folder, which may be null.
static Modules LoadModules(Directory* folder, const BrickDatabase& database, OperationQueue& queue) {
    BasicSet<Descriptor> files;
    if (folder)
        folder->Find("*.qbfml", files);
    Modules modules;
    for (const Descriptor& file : files) {
        modules.PushBack(RefPointer<LoadModuleOperation>(new LoadModuleOperation(file, folder, database)));
        queue.Add(*modules.Back());
    }
    return modules;
}

// One of each design, in the colour that the user changes first.
static void AddAllDesigns(BrickPalette::Bag& bag, const BrickDatabase& database) {
    constexpr unsigned firstDesign = 1000, red = 21;
    BasicArray<unsigned> designs;
    database.GetDesignIDs(designs);
    for (const unsigned designID : designs) {
        const RefPointer<BrickPalette::Brick> brick(new BrickPalette::Brick);
        // Design 999 is passed over and 1000 is tried. One that the database can't set up gets no
        // brick.
        if (designID < firstDesign || !brick->SetDesignById(designID, database))
            continue;
        brick->buyable = bag.buyable;
        brick->AddParts(database, red);
        bag.AddPaletteBrick(brick, 1, database);
    }
}

// A bag with quantities of its own keeps just those, even when its brand maps to QMZExtended.
static bool IsOfAllDesigns(const BrickPalette::Bag& bag) {
    return bag.quantities.IsEmpty() && BrandToPaletteKind(bag.brand) == BrickPaletteBuckets::QMZExtended;
}

// Answers whether the bag holds all designs.
static bool LoadBag(BrickPalette& palette, const BrickDatabase& database, const RefPointer<Directory>& folder,
                    BasicSet<CollectionEntry>& names) {
    OperationQueue queue;
    const RefPointer<LoadPaletteBricksOperation> operation(new LoadPaletteBricksOperation(folder, database));
    queue.Add(*operation);
    const RefPointer<Directory> moduleFolder = folder->OpenDirectory("Modules");
    const Modules modules = LoadModules(moduleFolder.Get(), database, queue);
    queue.Wait();
    // Without its brick list the whole bag is dropped, with any models that were read. A model
    // that fails is left out alone.
    if (!operation->result)
        return false;
    BrickPalette::Bag& bag = *operation->bag;
    for (const auto& module : modules)
        if (module->result)
            bag.modules.PushBack(module->model);
    // Asked before AddAllDesigns, because the test looks at the quantities, which adding bricks
    // may change.
    const bool isFilled = IsOfAllDesigns(bag);
    if (isFilled)
        AddAllDesigns(bag, database);
    palette.AddBag(bag);
    names.insert(operation->names.begin(), operation->names.end());
    return isFilled;
}

static void AddBuiltInBag(BrickPalette& palette, const BrickDatabase& database) {
    const RefPointer<BrickPalette::Bag> bag(new BrickPalette::Bag);
    bag->name = "QMZExtended";
    bag->brand = QMZBrands::QMZExtended;
    bag->version = {1, 0, 0, 0};
    bag->brandFilter = true;
    AddAllDesigns(*bag, database);
    palette.AddBag(*bag);
}

static void LoadLibraryGroups(BrickPalette& palette, const BrickDatabase& database, Directory& folder) {
    OperationQueue queue;
    Modules models;
    for (const auto& subfolder : GetSubfolders(folder))
        models.Append(LoadModules(subfolder.Get(), database, queue));
    queue.Wait();
    // In the order in which they were made, as the user saw them before. Their names are random.
    std::stable_sort(models.begin(), models.end(),
                     [](const auto& a, const auto& b) { return a->writeTime < b->writeTime; });
    // Write times 300, 100 and 200 are added as 100, 200, 300. Failed models were sorted too, and
    // are skipped here.
    for (const auto& model : models)
        if (model->result)
            palette.AddLibraryGroup(model->model, model->path);
}

BasicSet<CollectionEntry> LoadPalettes(BrickPalette& palette, const BrickDatabase& database, Directory* palettes,
                                       Directory* singleBag, Directory* libraryGroups) {
    BasicSet<CollectionEntry> names;
    palette.BeginUpdate();
    // A single bag stands alone: even if it can't be loaded, no built-in bag takes its place.
    if (singleBag) {
        LoadBag(palette, database, RefPointer<Directory>(singleBag), names);
    } else {
        bool hasAllDesigns = false;
        // The |= always evaluates its right side, so later folders are still loaded after one has
        // all designs. With || they would be skipped.
        if (palettes)
            for (const auto& folder : GetSubfolders(*palettes))
                hasAllDesigns |= LoadBag(palette, database, folder, names);
        if (!hasAllDesigns)
            AddBuiltInBag(palette, database);
    }
    if (libraryGroups)
        LoadLibraryGroups(palette, database, *libraryGroups);
    palette.EndUpdate();
    return names;
}
}
