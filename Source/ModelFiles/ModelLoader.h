#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Version.h"
#include "ModelFiles/StorageScene2.h"
#include "Storage/Path.h"

namespace PLOQ {
// Reads one format of model files. A loader is made for one job:
//
//     ModelLoaderAbstract loader(database);     // tries every format
//     if (!loader.LoadFile(path, *model, 0))
//         for (const auto& error : loader.errors)
//             error->AppendDescription(text);
//
// When a load fails, the model may be partly filled. When it succeeds, `errors` still tells what was left out.
class ModelLoader : public Object {
public:
    enum Flags : unsigned {
        SkipJoints = 1,
        // Building instructions may name cameras that the file doesn't define.
        ForgiveMissingCameras = 2,
    };
    // One bit each, so that the mask tells which kinds of errors there were.
    enum ErrorCode : unsigned {
        PathErrorCode = 1,
        VersionErrorCode = 2,
        JointErrorCode = 4,
        CameraErrorCode = 8,
        BrickErrorCode = 16,
        PartErrorCode = 32,
        BoneErrorCode = 64,
        RigidErrorCode = 128,
        BIErrorCode = 256,
        ParserErrorCode = 512,
        ContentErrorCode = 1024,
        MiscErrorCode = 2048,
    };

    class Error : public Object {
    public:
        explicit Error(unsigned errorCode, const String& errorDescription = String())
            : code(errorCode), description(errorDescription) {}
        // Adds one line about this error to the text.
        virtual void AppendDescription(String& text) const;

        unsigned code;
        String description;
    };
    class PathError : public Error {
    public:
        explicit PathError(const Path& unreadable) : Error(PathErrorCode), path(unreadable) {}
        void AppendDescription(String& text) const override;
        Path path;
    };
    class VersionError : public Error {
    public:
        VersionError(const Version& wanted, const Version& found)
            : Error(VersionErrorCode), expected(wanted), actual(found) {}
        void AppendDescription(String& text) const override;
        Version expected, actual;
    };
    class JointError : public Error {
    public:
        JointError() : Error(JointErrorCode) {}
    };
    class ParserError : public Error {
    public:
        ParserError() : Error(ParserErrorCode) {}
    };
    // An error that has kinds, which the description names.
    class DetailedError : public Error {
    public:
        void AppendDescription(String& text) const override;
        int detail;

    protected:
        DetailedError(unsigned errorCode, int kind) : Error(errorCode), detail(kind) {}
    };
    class CameraError : public DetailedError {
    public:
        enum Detail { NonExistingCamera, MissingRefID, ReusedRefID };
        explicit CameraError(Detail kind) : DetailedError(CameraErrorCode, kind) {}
    };
    class BrickError : public DetailedError {
    public:
        enum Detail { MissingRefID, ReusedRefID, MissingDesignID };
        explicit BrickError(Detail kind) : DetailedError(BrickErrorCode, kind) {}
    };
    class PartError : public DetailedError {
    public:
        enum Detail {
            MissingRefID,
            ReusedRefID,
            MissingDesignID,
            MissingMaterial,
            WrongMaterial,
            WrongDecoration,
            NotOneMaterial,
            Assembly,
            Flex,
            Misc
        };
        // `concerned` may be null.
        PartError(StorageScene2::Part* concerned, Detail kind) : DetailedError(PartErrorCode, kind), part(concerned) {}
        void AppendDescription(String& text) const override;
        RefPointer<StorageScene2::Part> part;
        // What the file calls the part, if it does; and its colour, if that is what is unknown.
        String name, colour;
        // The part is known, but the file has it mirrored or stretched.
        bool isDistorted = false;
    };
    class BoneError : public DetailedError {
    public:
        enum Detail { MissingRefID, ReusedRefID };
        explicit BoneError(Detail kind) : DetailedError(BoneErrorCode, kind) {}
    };
    class RigidError : public DetailedError {
    public:
        enum Detail { MissingRefID, ReusedRefID };
        explicit RigidError(Detail kind) : DetailedError(RigidErrorCode, kind) {}
    };
    class BIError : public DetailedError {
    public:
        enum Detail { NonExistingCamera, NonExistingPart };
        explicit BIError(Detail kind) : DetailedError(BIErrorCode, kind) {}
    };
    class ContentError : public DetailedError {
    public:
        enum Detail { Empty, MissingQBFMLTag };
        explicit ContentError(Detail kind) : DetailedError(ContentErrorCode, kind) {}
    };

    // `text` is the whole content of a model file. True when the model was read.
    virtual bool Load(const AString& text, StorageScene2& model, unsigned flags) = 0;
    // The same from a file, which is refused when memory is short. For one that lies in an archive `packedSize` is the
    // size of that: what swells beyond all reason was made to do harm.
    bool LoadFile(const Path& path, StorageScene2& model, unsigned flags, std::optional<std::uint64_t> packedSize = {});

    void AddError(const RefPointer<Error>& error);
    void ClearErrors();

    // What went wrong since the last load began: the first of it in its order, how much it was, and the codes of all.
    static constexpr unsigned MostErrors = 500;
    BasicArray<RefPointer<Error>> errors;
    unsigned errorCount = 0;
    unsigned errorMask = 0;
    // How many of all the errors are about an unknown part, an unknown colour or a distorted part of each name; for the
    // first `MostErrors` names.
    BasicMap<String, unsigned> leftOutByName, leftOutByColour, distortedByName;
};
}
