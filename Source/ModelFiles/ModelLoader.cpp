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

bool ModelLoader::LoadFile(const Path& path, StorageScene2& model, unsigned flags) {
    ClearErrors();
    AString text;
    if (!LoadTextFile(path, text)) {
        AddError(new PathError(path));
        return false;
    }
    if (text.IsEmpty()) {
        AddError(new ContentError(ContentError::Empty));
        return false;
    }
    return Load(text, model, flags);
}

void ModelLoader::AddError(const RefPointer<Error>& error) {
    errors.PushBack(error);
    errorMask |= error->code;
}

void ModelLoader::ClearErrors() {
    errors.Clear();
    errorMask = 0;
}
}
