/*
 * Loads the text of a model with checks around it, and collects the errors. LoadFile first tests
 * size and beginning, then reads the file and hands the text to Load; a packed size marks a file
 * that comes out of an archive and sets the limits for it. Errors go through AddError, which keeps
 * a limited list beside full totals, and describe themselves by the names in one table here.
 */
#include "ModelFiles/ModelLoader.h"
#include "Settings/XMLParser.h"
#include "Storage/WholeFile.h"
#include <iterator>

namespace PLOQ {
struct ErrorNames {
    unsigned code;
    const char* name;
    // By detail; null ends the list.
    const char* details[11];
};

// The place of a name in its list is the number of the detail, so the order has to agree with the
// values that the errors carry. The longest list has ten names, which leaves the eleventh place
// null.
static constexpr ErrorNames KnownErrors[] = {
    {0, "noError", {}},
    {ModelLoader::PathErrorCode, "pathError", {}},
    {ModelLoader::VersionErrorCode, "versionError", {}},
    {ModelLoader::JointErrorCode, "jointError", {}},
    {ModelLoader::CameraErrorCode, "cameraError", {"nonExistingCamera", "missingRefID", "reusedRefID"}},
    {ModelLoader::BrickErrorCode, "brickError", {"missingRefID", "reusedRefID", "missingDesignID"}},
    {ModelLoader::PartErrorCode,
     "partError",
     {"missingRefID", "reusedRefID", "missingDesignID", "missingMaterial", "wrongMaterial", "wrongDecoration",
      "notOneMaterial", "assembly", "flex", "misc"}},
    {ModelLoader::BoneErrorCode, "boneError", {"missingRefID", "reusedRefID"}},
    {ModelLoader::RigidErrorCode, "rigidError", {"missingRefID", "reusedRefID"}},
    {ModelLoader::BIErrorCode, "biError", {"nonExistingCamera", "nonExistingPart"}},
    {ModelLoader::ParserErrorCode, "parserError", {}},
    {ModelLoader::ContentErrorCode, "unknown", {"empty", "missingQBFMLTag"}},
    {ModelLoader::MiscErrorCode, "miscError", {}},
};

static const ErrorNames* FindNames(unsigned code) {
    for (const ErrorNames& names : KnownErrors)
        if (names.code == code)
            return &names;
    return nullptr;
}

static const char* DetailName(unsigned code, int detail) {
    const ErrorNames* names = FindNames(code);
    // The range is tested before the list is read. A detail past the last name, such as 3 for a
    // cameraError, meets a null and becomes "unknown".
    const bool known = names && detail >= 0 && detail < std::ssize(names->details) && names->details[detail];
    return known ? names->details[detail] : "unknown";
}

void ModelLoader::Error::AppendDescription(String& text) const {
    const ErrorNames* names = FindNames(code);
    text.AppendAscii(names ? names->name : "unknown");
    if (!description.IsEmpty()) {
        text.AppendAscii(" Description: ");
        text += description;
    }
}

void ModelLoader::PathError::AppendDescription(String& text) const {
    Error::AppendDescription(text);
    text.AppendAscii(" path ");
    text += path.GetFullPath();
}

void ModelLoader::VersionError::AppendDescription(String& text) const {
    Error::AppendDescription(text);
    text.AppendAscii(" expected Version ");
    expected.ToString(text);
    text.AppendAscii(" actual Version ");
    actual.ToString(text);
}

void ModelLoader::DetailedError::AppendDescription(String& text) const {
    Error::AppendDescription(text);
    text.AppendAscii(" error detail ");
    text.AppendAscii(DetailName(code, detail));
}

void ModelLoader::PartError::AppendDescription(String& text) const {
    DetailedError::AppendDescription(text);
    if (part) {
        text.AppendAscii(" design id ");
        text.AppendUInt(part->designID);
    }
}

// Models pack to a tenth, very regular ones to a thirtieth. An archive below this size holds at most some 70,000
// bricks.
static constexpr std::uint64_t Megabyte = 1 << 20;

static std::uint64_t GetLargestText(std::uint64_t packedSize) {
    // 1,000 bytes would give 200,000 and are raised to 2 MB; 100 KB may become 20,480,000 bytes;
    // 500 KB would give 102,400,000 and are held at 32 MB. From 1 MB on the factor alone counts,
    // so the limit jumps to 200 MB there.
    return packedSize < Megabyte ? std::clamp(200 * packedSize, 2 * Megabyte, 32 * Megabyte) : 200 * packedSize;
}

// Each element, attribute and line takes some hundred bytes once it is read. A brick has about 6 tags and 15 of the
// rest.
static bool HasTooManyRecords(const AString& text, std::uint64_t packedSize) {
    const auto count = [&](char mark) { return std::count(text.begin(), text.end(), mark); };
    // 70,000 bricks have about 420,000 tags and 1,050,000 of the rest, so they stay below both
    // limits.
    return packedSize < Megabyte && (count('<') > 500'000 || count('=') + count('\n') > 1'500'000);
}

// Models are XML or plain text. A film that was chosen by mistake would take long to read.
static bool BeginsLikeModel(File& file) {
    char bytes[4096];
    std::uint64_t count = 0;
    // Going back to the start matters, as the same open file is read as a whole afterwards.
    if (!file.Read(std::min<std::uint64_t>(file.GetSize(), sizeof bytes), bytes, &count) || !file.Seek(0))
        return true; // reading it all will tell what is wrong
    const std::string_view beginning(bytes, count);
    return MayBeXML(beginning) || beginning.find('\0') == beginning.npos;
}

bool ModelLoader::LoadFile(const Path& path, StorageScene2& model, unsigned flags,
                           std::optional<std::uint64_t> packedSize) {
    // Replaces all errors so far by this one, so that a refused file leaves a single reason.
    const auto refuse = [this](const RefPointer<Error>& error) {
        ClearErrors();
        AddError(error);
        return false;
    };
    const char* const swollen = "The model is far too large for its archive";
    try {
        const RefPointer<File> file = path.OpenFile(FileAccess::Reading);
        // Asked before reading, so that the text of a swollen entry never has to fit into memory.
        if (file && packedSize && file->GetSize() > GetLargestText(*packedSize))
            return refuse(new Error(MiscErrorCode, swollen));
        if (file && !packedSize && !BeginsLikeModel(*file))
            return refuse(new ParserError);
        AString text;
        if (!file || !ReadWholeFile(*file, text))
            // What can be found in an archive, but not unpacked, is damaged.
            return refuse(packedSize ? RefPointer<Error>(new ParserError) : RefPointer<Error>(new PathError(path)));
        if (text.IsEmpty())
            return refuse(new ContentError(ContentError::Empty));
        if (packedSize && HasTooManyRecords(text, *packedSize))
            return refuse(new Error(MiscErrorCode, swollen));
        ClearErrors();
        return Load(text, model, flags);
    } catch (const std::bad_alloc&) {
        // What was built so far is dropped first, which also gives back memory before the new
        // error needs some.
        model.Clear();
        return refuse(new Error(MiscErrorCode, "There isn't enough memory for the model"));
    }
}

void ModelLoader::AddError(const RefPointer<Error>& error) {
    // The count goes on when the list is full, so it can be larger than the list. The mask, too,
    // takes in errors that aren't kept.
    if (++errorCount <= MostErrors)
        errors.PushBack(error);
    errorMask |= error->code;
    const auto* const part = dynamic_cast<const PartError*>(error.Get());
    if (!part || part->name.IsEmpty())
        return;
    // A part that isn't distorted counts by its colour if it has one, otherwise by its name.
    BasicMap<String, unsigned>& counts = part->isDistorted        ? distortedByName
                                         : part->colour.IsEmpty() ? leftOutByName
                                                                  : leftOutByColour;
    const String& name = part->colour.IsEmpty() ? part->name : part->colour;
    // A full map takes no new names, but those it has are still counted, so their numbers stay
    // right.
    if (counts.Size() < MostErrors || counts.Contains(name))
        ++counts[name];
}

void ModelLoader::ClearErrors() {
    errors.Clear();
    errorCount = errorMask = 0;
    leftOutByName.Clear();
    leftOutByColour.Clear();
    distortedByName.Clear();
}
}
