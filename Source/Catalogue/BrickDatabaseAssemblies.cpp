/*
 * Fills the catalogue with bricks that are described as small models of their parts.
 * LoadAssemblies walks a folder, LoadAssembly takes the design number from a file's name, and an
 * AssemblyReader turns the parsed scene into a brick: it sorts the parts by design, reads the
 * metas, aligns the parts and copies them. The designs of the single parts have to be loaded
 * before, because each is looked up with GetPrimitive. A brick enters the catalogue after all of
 * this has succeeded, so a failure leaves no half of it behind.
 */
#include "Catalogue/AssemblyParts.h"
#include "Catalogue/Primitive.h"
#include "Foundation/TraceHook.h"
#include "ModelFiles/ModelLoaderQBFML4.h"
#include "ModelFiles/ModelLoaderQBFML5.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
// Which parts of an assembly have one design, and how many of them still wait for a mapping.
struct DesignRange {
    // Indices into the sorted parts. `first` stays, while each mapping moves `next` up and
    // `waiting` down by one, so `next + waiting` remains the end of the range.
    unsigned first, next, waiting;
};

// Makes a brick of the catalogue from the model that describes its assembly.
class AssemblyReader {
public:
    // Keeps references to both arguments, so they must outlive the reader.
    AssemblyReader(const StorageScene2& description, BrickDatabase::Brick& result);

    // Empty, or why there can't be such a brick.
    String Read(const BrickDatabase& database);

private:
    void ReadMetas();
    void ReadPartMap(const StorageScene2::Meta& meta);
    void AddPart(const StorageScene2::Part& modelPart, const Primitive& primitive);

    const StorageScene2& model;
    BrickDatabase::Brick& brick;
    ModelParts parts; // of all the model's bricks, sorted by design
    BasicMap<unsigned, DesignRange> ranges;
};

AssemblyReader::AssemblyReader(const StorageScene2& description, BrickDatabase::Brick& result)
    : model(description), brick(result) {
    for (const auto& modelBrick : model.bricks)
        parts.Append(modelBrick->parts);
    // Brings the parts of a design side by side, so that one range can describe them. The sort is
    // stable to keep parts of the same design in the order of the file.
    std::stable_sort(parts.begin(), parts.end(),
                     [](const auto& a, const auto& b) { return a->designID < b->designID; });
    // The first part of a design creates its range, and each part counts itself. Designs 5, 3, 5
    // are sorted to 3, 5, 5 and give {0, 0, 1} for 3 and {1, 1, 2} for 5.
    for (unsigned i = 0; i < parts.Size(); ++i)
        ++ranges.try_emplace(parts[i]->designID, DesignRange{i, i, 0}).first->second.waiting;
}

static float ReadFloat(const StorageScene2::Meta& meta, const char* key, float missing) {
    const String* text = meta.FindAttribute(key);
    unsigned pos = 0;
    float value = 0;
    return text && text->ParseFloat(pos, value) ? value : missing;
}

// An absent attribute gives 0, which for "atIndex" means the first part of the anchor's design.
static unsigned ReadInt(const StorageScene2::Meta& meta, const char* key) {
    const String* text = meta.FindAttribute(key);
    unsigned pos = 0, value = 0;
    if (text)
        text->ParseInt(pos, value);
    return value;
}

static Vector3 ReadPoint(const StorageScene2::Meta& meta, const char* key) {
    Vector3 point;
    const String* text = meta.FindAttribute(key);
    unsigned pos = 0;
    // Steps over the one character between two numbers and stops at the first number that can't be
    // read. The axes from there on aren't set from the text.
    for (int axis = 0; text && axis < 3 && text->ParseFloat(pos, point.Data()[axis]); ++axis)
        ++pos;
    return point;
}

String AssemblyReader::Read(const BrickDatabase& database) {
    if (parts.IsEmpty())
        return "does not contain any parts.";
    // Has to come before AlignParts, which needs the mappings, and before AddPart, whose
    // attributes give way to those of the metas.
    ReadMetas();
    if (!AlignParts(parts, brick.partMappings))
        return "could not be aligned.";
    // The order that `parts` has now becomes the order of the brick's parts.
    for (const auto& modelPart : parts) {
        const Primitive* primitive = database.GetPrimitive(modelPart->designID);
        if (!primitive) {
            String fault("is missing part \"");
            fault.AppendUInt(modelPart->designID);
            return fault + "\".";
        }
        AddPart(*modelPart, *primitive);
    }
    return {};
}

void AssemblyReader::AddPart(const StorageScene2::Part& modelPart, const Primitive& primitive) {
    BrickDatabase::Part part;
    part.designID = modelPart.designID;
    for (const auto& bone : modelPart.bones)
        part.boneTransforms.PushBack(bone->transformation);
    brick.parts.PushBack(std::move(part));
    // An existing key stays as it is, so annotations win over parts, and earlier parts over later
    // ones. Aliases are left out because LoadAssembly registers the brick's aliases for the
    // assembly, and those of a part would then lead to the wrong design.
    for (const auto& [key, value] : primitive.attributes)
        if (key != "aliases")
            brick.attributes.emplace(key, value);
}

void AssemblyReader::ReadMetas() {
    for (const StorageScene2::Meta& meta : model.metas) {
        if (meta.name == "Annotation") {
            // Of two annotations with the same key, the later one holds.
            for (const auto& attribute : meta.attributes)
                brick.attributes[attribute.key] = attribute.value;
        } else if (meta.name == "DefaultCamera") {
            brick.cameraLatitude = ReadFloat(meta, "lat", brick.cameraLatitude);
            brick.cameraLongitude = ReadFloat(meta, "lon", brick.cameraLongitude);
        } else if (meta.name == "PartMap") {
            ReadPartMap(meta);
        }
    }
}

// Each valid meta settles one part of the mapped design. With the range {1, 1, 2}, the first gets
// index 1 with 2 candidates, the second index 2 with 1 candidate, and a third is ignored because
// no part waits any more.
void AssemblyReader::ReadPartMap(const StorageScene2::Meta& meta) {
    const auto mapped = ranges.find(ReadInt(meta, "part"));
    const auto anchor = ranges.find(ReadInt(meta, "relativeTo"));
    if (mapped == ranges.end() || anchor == ranges.end() || mapped->second.waiting == 0)
        return;
    const auto hasAnchorDesign = [&](unsigned index) {
        return index < parts.Size() && parts[index]->designID == anchor->first;
    };
    // `atIndex` counts within the anchor's design, but a mapping holds an index into all sorted
    // parts: 1 in a range that starts at 3 is part 4.
    const unsigned atIndex = ReadInt(meta, "atIndex"), anchorIndex = anchor->second.first + atIndex;
    // The limit on `atIndex` itself catches huge values, whose sum with `first` could wrap round
    // to a small index.
    if (atIndex >= parts.Size() || !hasAnchorDesign(anchorIndex))
        return;
    brick.partMappings.PushBack({anchorIndex, ReadPoint(meta, "relativeToOffset"), mapped->second.next++,
                                 mapped->second.waiting--, ReadPoint(meta, "offset")});
}

void BrickDatabase::LoadAssemblies(const String& folder, BasicSet<unsigned>& partDesigns) {
    const RefPointer<Directory> directory = rootDirectory->OpenDirectory(folder);
    if (!directory)
        return;
    for (directory->BeginFiles(); !directory->AtEndOfFiles(); directory->NextFile()) {
        const RefPointer<File> file = directory->OpenCurrentFile(FileAccess::Reading);
        if (file && MatchWildcard(file->GetName(), "*.qbfml"))
            LoadAssembly(*file, partDesigns);
    }
    directory->EndFiles();
}

// Null, and the trace tells why, when it can't be read.
static RefPointer<StorageScene2> ReadAssemblyFile(File& file) {
    const String failure = String("BrickDatabase: Brick \"") + file.GetPath() + "\" could not be loaded.";
    AString text;
    if (!ReadWholeFile(file, text) || text.IsEmpty()) {
        TraceLine(failure + " Could not open file");
        return nullptr;
    }
    RefPointer<StorageScene2> model(new StorageScene2);
    if (ModelLoaderQBFML5(nullptr).Load(text, *model, 0))
        return model;
    // The first loader may have left something in the model before it failed, and the second must
    // not add to that.
    model->Clear();
    if (ModelLoaderQBFML4().Load(text, *model, 0))
        return model;
    TraceLine(failure);
    return nullptr;
}

void BrickDatabase::LoadAssembly(File& file, BasicSet<unsigned>& partDesigns) {
    Brick brick;
    unsigned pos = 0;
    // Parsing starts at the front of the name, so "1234.qbfml" is design 1234.
    if (!file.GetName().ParseInt(pos, brick.designID) || brick.designID == 0) {
        TraceLine(String("BrickDatabase: No design number in the name of ") + file.GetPath());
        return;
    }
    const RefPointer<StorageScene2> model = ReadAssemblyFile(file);
    if (!model)
        return;
    if (const String fault = AssemblyReader(*model, brick).Read(*this); !fault.IsEmpty()) {
        String line("BrickDatabase: Assembly \"");
        line.AppendUInt(brick.designID);
        TraceVerbose(line + "\" " + fault);
        return;
    }
    // The designs and aliases are read from the brick here, before the move below takes its
    // contents.
    for (const Part& part : brick.parts)
        partDesigns.insert(part.designID);
    RegisterAliases(brick.designID, brick.attributes);
    // Replaces an earlier brick with the same number.
    bricks[brick.designID] = std::move(brick);
}
}
