/*
 * Reads the catalogue's folder into maps keyed by design number and answers questions from them.
 * LoadPrimitives fills the maps: workers parse the primitives, and their results are then entered
 * on the calling thread, along with aliases, assemblies and decorations. ResolveModelBrick uses
 * the maps to turn the numbers and parts of a loaded model into those of the catalogue. Geometry
 * is not kept here but read from storage at each query, so it can be had only while the
 * directories are held.
 */
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/AssemblyParts.h"
#include "Catalogue/BrickGeometry.h"
#include "Catalogue/LoadXMLOperation.h"
#include "Catalogue/Primitive.h"
#include "Foundation/OperationQueue.h"
#include "Foundation/TraceHook.h"
#include "Settings/Preferences.h"
#include "Settings/XMLAttributeReaders.h"
#include "Settings/XMLDOM.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
// Catalogue files begin with the number of their design; 0 when they don't.
static unsigned NumberOfFile(const String& name) {
    unsigned pos = 0, number = 0;
    return name.ParseInt(pos, number) ? number : 0;
}

static void TraceWithNumber(const char* text, unsigned number) {
    String line(text);
    line.AppendUInt(number);
    TraceLine(line);
}

BrickDatabase::BrickDatabase(Directory& root) : materials(new MaterialManual(root)), rootDirectory(&root) {
    ReadVersion();
}

BrickDatabase::~BrickDatabase() = default;

// Without a readable info.xml, or a version in its Bricks element, the version stays as it was.
void BrickDatabase::ReadVersion() {
    const RefPointer<XMLDOM> info(new XMLDOM);
    String text;
    if (!info->Load(Path("info.xml", rootDirectory.Get())))
        return;
    const XMLDOMNode* const designs = info->FindChild("Bricks");
    if (designs && designs->GetAttribute("version", text))
        ParseVersion(version, text);
}

bool BrickDatabase::LoadPrimitives(Directories directories, bool loadAssemblies) {
    // A call with ReleaseDirectories lets the root go, so another call after it ends here with
    // false.
    primitivesDirectory = rootDirectory ? rootDirectory->OpenDirectory("Primitives") : nullptr;
    if (!primitivesDirectory) {
        TraceLine("BrickDatabase: Could not open Primitives directory.");
        return false;
    }
    const Operations operations = ReadPrimitives();
    for (const auto& operation : operations) {
        const RefPointer<Primitive>& primitive = operation->primitive;
        primitives[primitive->designID] = primitive;
        RegisterAliases(primitive->designID, primitive->attributes);
    }
    // Designs in this set stay available as primitives but get no brick of their own below.
    // Without assemblies it is empty, and each parsed primitive becomes a brick.
    BasicSet<unsigned> partDesigns;
    if (loadAssemblies)
        LoadAssemblies("Assemblies", partDesigns);
    // The entry is moved out, as the operations are not needed after this loop.
    for (const auto& operation : operations)
        if (!partDesigns.Contains(operation->primitive->designID))
            bricks[operation->primitive->designID] = std::move(operation->entry);
    // Once released, ReadGeometry answers null, and no decorations are loaded.
    if (directories == ReleaseDirectories) {
        rootDirectory = nullptr;
        primitivesDirectory = nullptr;
    } else {
        LoadDecorations();
    }
    return true;
}

BrickDatabase::Operations BrickDatabase::ReadPrimitives() {
    OperationQueue queue;
    Operations operations;
    // Texts are read here, so that the workers, which start at once, never touch storage.
    for (primitivesDirectory->BeginFiles(); !primitivesDirectory->AtEndOfFiles(); primitivesDirectory->NextFile()) {
        const RefPointer<File> file = primitivesDirectory->OpenCurrentFile(FileAccess::Reading);
        if (!file || !MatchWildcard(file->GetName(), "*.xml"))
            continue;
        const unsigned designID = NumberOfFile(file->GetName());
        // 0 has to be kept out, since LookupAlias uses it for an unknown design.
        if (designID == 0) {
            TraceLine(String("BrickDatabase: No design number in the name of ") + file->GetPath());
            continue;
        }
        const RefPointer<LoadXMLOperation> operation(new LoadXMLOperation(this, designID));
        if (!ReadWholeFile(*file, operation->text)) {
            TraceWithNumber("BrickDatabase: Could not load file for Primitive ", designID);
            continue;
        }
        // The list keeps the operation for the second loop, which collects the results.
        operations.PushBack(operation);
        queue.Add(*operation);
    }
    primitivesDirectory->EndFiles();
    // The workers write the results, so none may be looked at before all are done.
    queue.Wait();

    // A file that can't be parsed costs only its own design; the others still load.
    Operations parsed;
    for (const auto& operation : operations) {
        if (operation->result)
            parsed.PushBack(operation);
        else
            TraceWithNumber("BrickDatabase: Could not parse Primitive ", operation->primitive->designID);
    }
    return parsed;
}

// The design is also entered as an alias of itself, so LookupAlias serves main numbers and aliases
// alike. An alias claimed twice belongs to whichever design was registered last.
void BrickDatabase::RegisterAliases(unsigned designID, const BasicMap<String, String>& attributes) {
    aliases[designID] = designID;
    const auto list = attributes.find("aliases");
    if (list == attributes.end())
        return;
    const String& text = list->second;
    // Whatever is no number is passed over character by character, and 0 is ignored.
    for (unsigned pos = 0; pos < text.Length(); ++pos) {
        unsigned alias = 0;
        if (text.ParseInt(pos, alias) && alias != 0)
            aliases[alias] = designID;
    }
}

// Needs the root directory, so it is called only when the directories are kept.
void BrickDatabase::LoadDecorations() {
    decorationsDirectory = rootDirectory->OpenDirectory("Decorations");
    if (!decorationsDirectory)
        return;
    BasicSet<Descriptor> files;
    decorationsDirectory->Find("*", files);
    // A picture "123.png" is entered as decoration 123; names without a leading number are left
    // out.
    for (const Descriptor& file : files)
        if (MatchWildcard(file.name, "*.bmp") || MatchWildcard(file.name, "*.jpg") || MatchWildcard(file.name, "*.png"))
            if (const unsigned decoration = NumberOfFile(file.name))
                decorationFiles[decoration] = file.name;

    const RefPointer<XMLDOMAString> root(new XMLDOMAString);
    // Without the mapping file the pictures can still be found by number.
    if (!root->Load(Path("DecorationMapping.xml", rootDirectory.Get())))
        return;
    for (const auto& mapping : root->children) {
        unsigned decoration = 0, designID = 0, surface = 0;
        // A mapping counts only when all three numbers can be read and its decoration is known.
        if (mapping->name == "Mapping" && ReadIntAttribute("decorationID", *mapping, decoration) &&
            HasDecoration(decoration) && ReadIntAttribute("designID", *mapping, designID) &&
            ReadIntAttribute("surfaceID", *mapping, surface))
            decorationMapping.insert({{designID, surface}, decoration});
    }
}

// Expects a main number, since aliases are not followed here; callers with numbers from a model go
// through LookupAlias first. The pointer leads into the map and belongs to the database.
const BrickDatabase::Brick* BrickDatabase::GetBrick(unsigned designID) const {
    const auto found = bricks.find(designID);
    return found == bricks.end() ? nullptr : &found->second;
}

const Primitive* BrickDatabase::GetPrimitive(unsigned designID) const {
    const auto found = primitives.find(designID);
    return found == primitives.end() ? nullptr : found->second.Get();
}

// With the language "de" it tries "designname_de", then "designname", and answers an empty text
// when neither exists.
String BrickDatabase::Brick::GetDesignName() const {
    String language;
    auto name = attributes.end();
    if (Preferences::Instance()->GetString("language", language))
        name = attributes.find(String("designname_") + language);
    if (name == attributes.end())
        name = attributes.find("designname");
    return name == attributes.end() ? String() : name->second;
}

const BasicArray<BrickDatabase::Part>* BrickDatabase::GetPartsOf(unsigned designID) const {
    const Brick* brick = GetBrick(designID);
    return brick ? &brick->parts : nullptr;
}

// A single bone doesn't make a design flexible, so the answer is then empty, just as for an
// unknown design.
BasicArray<Matrix3D> BrickDatabase::GetFlexibleBonesOf(unsigned designID) const {
    BasicArray<Matrix3D> transforms;
    if (const Primitive* primitive = GetPrimitive(designID); primitive && primitive->bones.Size() > 1)
        for (const Primitive::Bone& bone : primitive->bones)
            transforms.PushBack(bone.transform);
    return transforms;
}

String BrickDatabase::GetDesignName(unsigned designID) const {
    const Brick* brick = GetBrick(designID);
    return brick ? brick->GetDesignName() : String();
}

// Lists bricks only, so a primitive that merely serves as a part of assemblies is not among them.
void BrickDatabase::GetDesignIDs(BasicArray<unsigned>& designIDs) const {
    designIDs.Clear();
    designIDs.Reserve(bricks.Size());
    for (const auto& [designID, brick] : bricks)
        designIDs.PushBack(designID);
}

// The 0 for an unknown number can be passed straight on to GetBrick or GetPrimitive, which then
// find nothing.
unsigned BrickDatabase::LookupAlias(unsigned designID) const {
    const auto found = aliases.find(designID);
    return found == aliases.end() ? 0 : found->second;
}

// The results are not looked at: a brick that can't be resolved stays in the model, and the rest
// are still tried.
void BrickDatabase::ResolveModelBricks(StorageScene2& model) const {
    for (const auto& brick : model.bricks)
        ResolveModelBrick(*brick);
}

// Works in place. When it answers false, the brick and some of its parts may already carry
// catalogue numbers.
bool BrickDatabase::ResolveModelBrick(StorageScene2::Brick& brick) const {
    const Brick* entry = GetBrick(LookupAlias(brick.designID));
    if (!entry)
        return false;
    brick.designID = entry->designID;
    for (const auto& part : brick.parts) {
        const Primitive* primitive = GetPrimitive(LookupAlias(part->designID));
        if (!primitive)
            return false;
        part->designID = primitive->designID;
        // There is at least one material, that of the body, even for a primitive without faces.
        // Decorations are only cut, never filled up: with three faces, five become three, but one
        // stays one.
        part->materials.Resize(std::max(primitive->faceCount, 1u));
        if (part->decorations.Size() > primitive->faceCount)
            part->decorations.Resize(primitive->faceCount);
    }
    // A single part has no order to find, so it is not compared with the entry.
    if (brick.parts.Size() <= 1)
        return true;
    // AlignParts relies on the order that MatchParts makes, and is skipped when that fails.
    return MatchParts(brick.parts, *entry) && AlignParts(brick.parts, entry->partMappings);
}

bool BrickDatabase::GetDecorationPath(unsigned decoration, Path& path) const {
    const auto file = decorationFiles.find(decoration);
    if (!decorationsDirectory || file == decorationFiles.end())
        return false;
    path = Path(file->second, decorationsDirectory.Get());
    return true;
}

// Faces count from 0, so with three faces 2 is the last that passes.
bool BrickDatabase::HasDecorationFace(unsigned designID, unsigned face) const {
    const Primitive* primitive = GetPrimitive(designID);
    return primitive && face < primitive->faceCount;
}

RefPointer<BrickGeometry> BrickDatabase::QueryMaterialGeometry(const Primitive& primitive,
                                                               unsigned levelOfDetail) const {
    String name;
    name.AppendUInt(primitive.designID);
    // Design 3001 at level 0 is read from "Lod0/3001.g".
    return ReadGeometry(levelOfDetail, name + ".g");
}

RefPointer<BrickGeometry> BrickDatabase::QueryDecorationFaceGeometry(const Primitive& primitive, unsigned face,
                                                                     unsigned levelOfDetail) const {
    String name;
    name.AppendUInt(primitive.designID);
    name += ".g";
    name.AppendUInt(face);
    // The face follows the extension: face 2 of design 3001 at level 0 is "Lod0/3001.g2".
    return ReadGeometry(levelOfDetail, name);
}

// Null when the directories have been released, the file can't be opened or its content can't be
// read; callers have to check.
RefPointer<BrickGeometry> BrickDatabase::ReadGeometry(unsigned levelOfDetail, const String& name) const {
    if (!primitivesDirectory)
        return nullptr;
    String folder("Lod");
    folder.AppendUInt(levelOfDetail);
    const RefPointer<File> file = primitivesDirectory->OpenFile(folder + "/" + name, FileAccess::Reading);
    RefPointer<BrickGeometry> geometry(new BrickGeometry);
    return file && geometry->Read(*file) ? geometry : nullptr;
}
}
