/*
 * Reads a model file, decides whether the result is worth opening, and puts into words what went
 * wrong. The loader collects error bits, counts and error objects; from these come the paragraphs
 * for the user and a fuller list for the trace. A usable model then has its bricks resolved and
 * its memory estimated, and a small file with a huge scene needs consent. Bricks that a scene
 * can't build or place later are described with the same counting helpers.
 */
#include "Program/ModelLoading.h"
#include "Catalogue/BrickDatabase.h"
#include "Foundation/TraceHook.h"
#include "Foundation/ValueText.h"
#include "ModelFiles/ModelContainer.h"
#include "Program/Messages.h"
#include "Program/SceneMemory.h"
#include "Settings/LocalizedString.h"
#include "Storage/StandardDirectories.h"

namespace PLOQ {
// In the order in which they are told.
static constexpr struct {
    // A mask: an entry with several bits is told once, whichever of them are set.
    unsigned codes;
    const char* key;
} ErrorKinds[] = {
    {ModelLoader::PathErrorCode, "PATH_LOADFILEERROR"},
    {ModelLoader::VersionErrorCode, "VERSION_LOADFILEERROR"},
    {ModelLoader::ParserErrorCode | ModelLoader::ContentErrorCode, "PARSER_LOADFILEERROR"},
    {ModelLoader::MiscErrorCode, "MISC_LOADFILEERROR"},
    {ModelLoader::BIErrorCode, "BI_LOADFILEERROR"},
    {ModelLoader::PartErrorCode | ModelLoader::BrickErrorCode | ModelLoader::BoneErrorCode, "PART_LOADFILEERROR"},
    {ModelLoader::JointErrorCode | ModelLoader::RigidErrorCode, "JOINT_LOADFILEERROR"},
    {ModelLoader::CameraErrorCode, "CAMERA_LOADFILEERROR"},
};

// Puts a line break only between lines, and leaves an empty line out, so callers may pass a list
// that found nothing.
static void AppendLine(String& text, const String& line) {
    if (!line.IsEmpty())
        text += text.IsEmpty() ? line : "\n" + line;
}

// Such as "Bricks without a place: 2 x 1004, 1 x 2105". It stays short enough for a message.
static String ListCounts(const char* key, const BasicMap<String, unsigned>& countByName) {
    // Without entries there is no heading either, and AppendLine then skips the whole line.
    if (countByName.IsEmpty())
        return {};
    constexpr int mostNames = 20;
    String text = LocalizedString(key);
    int names = 0;
    for (const auto& [name, count] : countByName) {
        text += names ? ", " : " ";
        // The count goes up after the comparison: 20 names are written out, and a 21st becomes
        // "...". With exactly 20 there are no dots.
        if (names++ == mostNames)
            return text + "...";
        text.AppendUInt(count);
        text += " x " + name;
    }
    return text;
}

static void AppendLeftOutParts(String& text, const ModelLoader& loader) {
    AppendLine(text, ListCounts("ModelPartsUnknown", loader.leftOutByName));
    AppendLine(text, ListCounts("ModelColoursUnknown", loader.leftOutByColour));
    AppendLine(text, ListCounts("ModelPartsDistorted", loader.distortedByName));
    // What is left of the errors after those with a name. With 5 errors, 2 unknown parts and 1
    // unknown colour, 2 remain for the last line. This needs every named count to be part of
    // errorCount, as the numbers are unsigned.
    unsigned unnamed = loader.errorCount;
    for (const auto* counts : {&loader.leftOutByName, &loader.leftOutByColour, &loader.distortedByName})
        for (const auto& [name, count] : *counts)
            unnamed -= count;
    if (unnamed == 0)
        return;
    // The space is joined on first, because the number follows directly on the same line.
    AppendLine(text, LocalizedString("ModelEntriesLeftOut") + " ");
    text.AppendUInt(unnamed);
}

// Only a version above the expected one counts: 7 where 5 was expected is too new, 3 is not.
// Errors of other kinds give null in the cast and are passed over.
static bool IsTooNew(const ModelLoader& loader) {
    return std::any_of(loader.errors.begin(), loader.errors.end(), [](const RefPointer<ModelLoader::Error>& error) {
        const auto* const version = dynamic_cast<const ModelLoader::VersionError*>(error.Get());
        return version && version->expected < version->actual;
    });
}

// The trace has all that the reader found; the user needs to know what is missing, and what to do.
static BasicArray<String> DescribeErrors(const ModelLoader& loader, const Path& file, bool isUsable) {
    BasicArray<String> messages;
    for (const auto& kind : ErrorKinds) {
        if (!(loader.errorMask & kind.codes))
            continue;
        // When parts were lost and nothing usable remains, the text says so instead of speaking of
        // some missing parts. That is why isUsable has to be known before the errors are
        // described.
        const bool isNothingLeft = kind.codes & ModelLoader::PartErrorCode && !isUsable;
        String text = LocalizedString(isNothingLeft ? "NothingReadable" : kind.key);
        // FindFileProblem has nothing to say about a file that exists, so a path error on such a
        // file gets a text of its own.
        if (kind.codes & ModelLoader::PathErrorCode && !file.IsEmpty())
            AppendLine(text, file.FileExists() ? LocalizedString("ModelFileClosed") : FindFileProblem(file));
        if (kind.codes & ModelLoader::VersionErrorCode && IsTooNew(loader))
            AppendLine(text, LocalizedString("ModelTooNew"));
        if (kind.codes & ModelLoader::PartErrorCode)
            AppendLeftOutParts(text, loader);
        messages.PushBack(text);
    }
    return messages;
}

// One trace entry for the whole file: its path, then a line for each error. A load without errors
// leaves no trace.
static void TraceErrors(const ModelLoader& loader, const Path& file) {
    if (loader.errors.IsEmpty())
        return;
    String text = file.GetFullPath() + ":";
    for (const auto& error : loader.errors) {
        text += "\r\n  ";
        error->AppendDescription(text);
    }
    TraceLine(text);
}

static constexpr std::uint64_t Megabyte = 1 << 20;

// What the scene of a small file would take, if that is very much. Otherwise 0.
static std::uint64_t FindHugeMemory(const Path& file, const StorageScene2& model, const BrickDatabase& database) {
    // From 1048576 bytes on, a file is never called huge, whatever its scene would take; only a
    // small file with a big scene is suspicious.
    if (GetModelFileSize(file) >= Megabyte)
        return 0;
    const std::uint64_t memory = EstimateSceneMemory(model, database);
    return memory > MostMemoryUnasked ? memory : 0;
}

// A few kilobytes can name enough bricks to fill the computer's memory. So can a true model that is huge and regular,
// and nothing tells the two apart: such a file is refused unless its user insists.
static bool IsHugeModelWanted(const Path& file, std::uint64_t memory, const String& question) {
    // Another file may have taken the place of the one that the user knows, so this has an end too.
    if (memory <= MostMemoryOfRecentModels && QMZApplication::Get().GetRecentModels().Contains(file.GetFullPath()))
        return true;
    // These must stay in the order in which the button texts are passed below: 0 opens, 1 cancels.
    enum { OpenButton, CancelButton };
    const int button =
        QMZApplication::Get().ShowMessage(QuestionMessage, question, LocalizedString("UNABLETOLOADFILE"),
                                          LocalizedString("OpenAnywayButton"), LocalizedString("CANCEL"), {});
    return button == OpenButton;
}

// The model is filled in place and may hold partial content even when the answer is unusable, so
// callers have to check the result first. With Hide neither TellUser nor IsHugeModelWanted is
// reached, and so no message box opens.
LoadedModel LoadModelFile(const Path& path, StorageScene2& model, const BrickDatabase& database, LoadErrors errors,
                          HugeModels hugeModels) {
    ModelLoaderAbstract loader(&database);
    LoadedModel loaded;
    // The loader must run first, as it sets the mask that is read after it. A load that succeeds
    // but left something out is not whole.
    loaded.isWhole = OpenModelFile(path, loader, model, ModelLoader::SkipJoints) && loader.errorMask == 0;
    // This also clears damaged building instructions, so it has to come before the model is used.
    loaded.isUsable = IsModelLoadUsable(loader, model);
    loaded.isContainer = IsModelContainer(path);
    loaded.format = loader.format;
    const String name = "\n\n" + StorageToNativePath(path.GetFullPath());
    const BasicArray<String> problems = DescribeErrors(loader, path, loaded.isUsable);
    loaded.problems = String::Join(problems, "\n\n");
    TraceErrors(loader, path);
    if (errors == LoadErrors::Show)
        for (const String& problem : problems)
            TellUser(WarningMessage, problem + name, "UNABLETOLOADFILE");
    if (!loaded.isUsable)
        return loaded;
    // Comes before the estimate, so that memory is reckoned for the bricks as the catalogue has
    // them now.
    database.ResolveModelBricks(model);
    const std::uint64_t memory = FindHugeMemory(path, model, database);
    loaded.isHuge = memory != 0;
    if (!loaded.isHuge || hugeModels == HugeModels::AreUsable)
        return loaded;
    // Whole megabytes, rounded down: 3221225472 bytes are told as 3072.
    const String problem = FillText("ModelTooLarge", ToText(static_cast<unsigned>(memory / Megabyte)));
    // Hide ends the condition at once, and the model is refused without a question. With Show the
    // user decides, unless the file is a recent one within the higher limit.
    loaded.isUsable = errors == LoadErrors::Show && IsHugeModelWanted(path, memory, problem + name);
    // A refusal is added to the problems; after consent they don't mention the size.
    if (!loaded.isUsable)
        AppendLine(loaded.problems, problem);
    return loaded;
}

bool IsModelLoadUsable(const ModelLoader& loader, StorageScene2& model) {
    // Any of these makes the model unusable, however many bricks were read.
    constexpr unsigned ofTheWholeFile = ModelLoader::PathErrorCode | ModelLoader::VersionErrorCode |
                                        ModelLoader::ParserErrorCode | ModelLoader::ContentErrorCode |
                                        ModelLoader::MiscErrorCode;
    if (loader.errorMask & ofTheWholeFile)
        return false;
    // Damaged instructions alone don't spoil a model: they go, and the bricks decide.
    if (loader.errorMask & ModelLoader::BIErrorCode)
        model.buildingInstructions.Clear();
    // An empty model is fine, but not when it is only empty because of what was left out.
    return loader.errorMask == 0 || std::any_of(model.bricks.begin(), model.bricks.end(),
                                                [](const auto& brick) { return !brick->parts.IsEmpty(); });
}

// Empty only for an existing file; what exists but is no file is told as a folder.
String FindFileProblem(const Path& path) {
    if (!path.Exists())
        return LocalizedString("ModelFileMissing");
    return path.FileExists() ? String() : LocalizedString("ModelIsFolder");
}

// The design numbers become text because ListCounts takes names. A design's first brick starts its
// count from 0.
static String ListBricks(const char* key, const BasicArray<RefPointer<StorageScene2::Brick>>& bricks) {
    BasicMap<String, unsigned> countByDesign;
    for (const auto& brick : bricks) {
        String design;
        design.AppendUInt(brick->designID);
        ++countByDesign[design];
    }
    return ListCounts(key, countByDesign);
}

// Either list may be empty: its line is then left out, without a stray line break.
String DescribeLeftOutBricks(const BasicArray<RefPointer<StorageScene2::Brick>>& unbuilt,
                             const BasicArray<RefPointer<StorageScene2::Brick>>& unplaced) {
    String text = ListBricks("ModelBricksUnknown", unbuilt);
    AppendLine(text, ListBricks("ModelBricksUnplaced", unplaced));
    return text;
}
}
