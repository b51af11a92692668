#include "Catalogue/AssemblyParts.h"
#include "Catalogue/Primitive.h"
#include "Foundation/TraceHook.h"
#include "ModelFiles/ModelLoaderQBFML4.h"
#include "ModelFiles/ModelLoaderQBFML5.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
// Which parts of an assembly have one design, and how many of them still wait for a mapping.
struct DesignRange {
    unsigned first, next, waiting;
};

// One assembly while it is read.
class AssemblyReader {
public:
    explicit AssemblyReader(const StorageScene2& model);

    void ReadMetas(const StorageScene2& model, BrickDatabase::Brick& brick);
    ModelParts parts;

private:
    void ReadPartMap(const StorageScene2::Meta& meta, BrickDatabase::Brick& brick);

    BasicMap<unsigned, DesignRange> ranges;
};

// The parts of all bricks, sorted by design.
AssemblyReader::AssemblyReader(const StorageScene2& model) {
    for (const auto& brick : model.bricks)
        parts.Append(brick->parts);
    std::stable_sort(parts.begin(), parts.end(),
                     [](const auto& a, const auto& b) { return a->designID < b->designID; });
    for (unsigned i = 0; i < parts.Size(); ++i)
        ++ranges.try_emplace(parts[i]->designID, DesignRange{i, i, 0}).first->second.waiting;
}

static float ReadFloat(const StorageScene2::Meta& meta, const char* key, float missing) {
    const String* text = meta.FindAttribute(key);
    unsigned pos = 0;
    float value = 0;
    return text && text->ParseFloat(pos, value) ? value : missing;
}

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
    for (int axis = 0; text && axis < 3 && text->ParseFloat(pos, point.Data()[axis]); ++axis)
        ++pos;
    return point;
}

void AssemblyReader::ReadMetas(const StorageScene2& model, BrickDatabase::Brick& brick) {
    for (const StorageScene2::Meta& meta : model.metas) {
        if (meta.name == "Annotation") {
            for (const auto& attribute : meta.attributes)
                brick.attributes[attribute.key] = attribute.value;
        } else if (meta.name == "DefaultCamera") {
            brick.cameraLatitude = ReadFloat(meta, "lat", brick.cameraLatitude);
            brick.cameraLongitude = ReadFloat(meta, "lon", brick.cameraLongitude);
        } else if (meta.name == "PartMap") {
            ReadPartMap(meta, brick);
        }
    }
}

void AssemblyReader::ReadPartMap(const StorageScene2::Meta& meta, BrickDatabase::Brick& brick) {
    const auto mapped = ranges.find(ReadInt(meta, "part"));
    const auto anchor = ranges.find(ReadInt(meta, "relativeTo"));
    if (mapped == ranges.end() || anchor == ranges.end() || mapped->second.waiting == 0)
        return;
    const auto hasAnchorDesign = [&](unsigned index) {
        return index < parts.Size() && parts[index]->designID == anchor->first;
    };
    const unsigned atIndex = ReadInt(meta, "atIndex"), anchorIndex = anchor->second.first + atIndex;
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

void BrickDatabase::LoadAssembly(File& file, BasicSet<unsigned>& partDesigns) {
    const String quotedPath = String("\"") + file.GetPath() + "\"";
    Brick brick;
    unsigned pos = 0;
    if (!file.GetName().ParseInt(pos, brick.designID) || brick.designID == 0) {
        TraceLine(String("BrickDatabase: No design number in the name of ") + file.GetPath());
        return;
    }
    AString text;
    if (!ReadWholeFile(file, text) || text.IsEmpty()) {
        TraceLine(String("BrickDatabase: Brick ") + quotedPath + " could not be loaded. Could not open file");
        return;
    }
    const RefPointer<StorageScene2> model(new StorageScene2);
    if (!ModelLoaderQBFML5(nullptr).Load(text, *model, 0)) {
        model->Clear();
        if (!ModelLoaderQBFML4().Load(text, *model, 0)) {
            TraceLine(String("BrickDatabase: Brick ") + quotedPath + " could not be loaded.");
            return;
        }
    }

    String assembly("BrickDatabase: Assembly \"");
    assembly.AppendUInt(brick.designID);
    assembly += "\"";
    AssemblyReader reader(*model);
    if (reader.parts.IsEmpty()) {
        TraceVerbose(assembly + " does not contain any parts.");
        return;
    }
    reader.ReadMetas(*model, brick);
    if (!AlignParts(reader.parts, brick.partMappings)) {
        TraceVerbose(assembly + " could not be aligned.");
        return;
    }
    for (const auto& modelPart : reader.parts) {
        const Primitive* primitive = GetPrimitive(modelPart->designID);
        if (!primitive) {
            String line = assembly + " is missing part \"";
            line.AppendUInt(modelPart->designID);
            TraceVerbose(line + "\".");
            return;
        }
        Part part;
        part.designID = modelPart->designID;
        for (const auto& bone : modelPart->bones)
            part.boneTransforms.PushBack(bone->transformation);
        brick.parts.PushBack(std::move(part));
        for (const auto& [key, value] : primitive->attributes)
            if (key != "aliases")
                brick.attributes.emplace(key, value);
    }
    for (const Part& part : brick.parts)
        partDesigns.insert(part.designID);
    RegisterAliases(brick.designID, brick.attributes);
    bricks[brick.designID] = std::move(brick);
}
}
