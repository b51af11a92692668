#include "ModelFiles/ModelLoader.h"
#include "Storage/WholeFile.h"
#include <iterator>

namespace PLOQ {
struct ErrorNames {
    unsigned code;
    const char* name;
    // By detail; null ends the list.
    const char* details[11];
};

static constexpr ErrorNames KnownErrors[] = {
    {0,                             "noError",      {}                                                  },
    {ModelLoader::PathErrorCode,    "pathError",    {}                                                  },
    {ModelLoader::VersionErrorCode, "versionError", {}                                                  },
    {ModelLoader::JointErrorCode,   "jointError",   {}                                                  },
    {ModelLoader::CameraErrorCode,  "cameraError",  {"nonExistingCamera", "missingRefID", "reusedRefID"}},
    {ModelLoader::BrickErrorCode,   "brickError",   {"missingRefID", "reusedRefID", "missingDesignID"}  },
    {ModelLoader::PartErrorCode,
     "partError",                                   {"missingRefID", "reusedRefID", "missingDesignID", "missingMaterial", "wrongMaterial", "wrongDecoration",
      "notOneMaterial", "assembly", "flex", "misc"}                                    },
    {ModelLoader::BoneErrorCode,    "boneError",    {"missingRefID", "reusedRefID"}                     },
    {ModelLoader::RigidErrorCode,   "rigidError",   {"missingRefID", "reusedRefID"}                     },
    {ModelLoader::BIErrorCode,      "biError",      {"nonExistingCamera", "nonExistingPart"}            },
    {ModelLoader::ParserErrorCode,  "parserError",  {}                                                  },
    {ModelLoader::ContentErrorCode, "unknown",      {"empty", "missingQBFMLTag"}                        },
    {ModelLoader::MiscErrorCode,    "miscError",    {}                                                  },
};

static const ErrorNames* FindNames(unsigned code) {
    for (const ErrorNames& names : KnownErrors)
        if (names.code == code)
            return &names;
    return nullptr;
}

static const char* DetailName(unsigned code, int detail) {
    const ErrorNames* names = FindNames(code);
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

// Models pack to a tenth, very regular ones to a thirtieth. A megabyte holds no 100,000 bricks, which are 25 MB of
// text.
static std::uint64_t GetLargestText(std::uint64_t packedSize) {
    constexpr std::uint64_t megabyte = 1 << 20;
    return packedSize < megabyte ? std::clamp(200 * packedSize, 2 * megabyte, 32 * megabyte) : 200 * packedSize;
}

// Each element becomes a record of some hundred bytes. Those of a model differ, and so take a few bytes when packed.
static bool HasTooManyElements(const AString& text, std::uint64_t packedSize) {
    const std::uint64_t tags = std::count(text.Data(), text.Data() + text.Length(), '<');
    return tags > std::max<std::uint64_t>(packedSize, 500'000);
}

bool ModelLoader::LoadFile(const Path& path, StorageScene2& model, unsigned flags,
                           std::optional<std::uint64_t> packedSize) {
    const auto refuse = [this](const RefPointer<Error>& error) {
        ClearErrors();
        AddError(error);
        return false;
    };
    const char* const swollen = "The model is far too large for its archive";
    try {
        const RefPointer<File> file = path.OpenFile(FileAccess::Reading);
        if (file && packedSize && file->GetSize() > GetLargestText(*packedSize))
            return refuse(new Error(MiscErrorCode, swollen));
        AString text;
        if (!file || !ReadWholeFile(*file, text))
            return refuse(new PathError(path));
        if (text.IsEmpty())
            return refuse(new ContentError(ContentError::Empty));
        if (packedSize && HasTooManyElements(text, *packedSize))
            return refuse(new Error(MiscErrorCode, swollen));
        ClearErrors();
        return Load(text, model, flags);
    } catch (const std::bad_alloc&) {
        model.Clear();
        return refuse(new Error(MiscErrorCode, "There isn't enough memory for the model"));
    }
}

void ModelLoader::AddError(const RefPointer<Error>& error) {
    if (++errorCount <= MostErrors)
        errors.PushBack(error);
    errorMask |= error->code;
}

void ModelLoader::ClearErrors() {
    errors.Clear();
    errorCount = errorMask = 0;
}
}
