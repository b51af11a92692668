#include "App/Shell/ModelDocument.h"
#include "Foundation/TraceHook.h"
#include "Model/BrickConnect.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelContainer.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
String FindFileProblem(const Path& path) {
    if (!path.Exists())
        return LocalizedString("ModelFileMissing");
    return path.FileExists() ? String() : LocalizedString("ModelIsFolder");
}

// The trace has all that the reader found; the user needs to know what to do.
static String ExplainFailure(const ModelLoader& loader) {
    for (const auto& error : loader.errors)
        if (const auto* version = dynamic_cast<const ModelLoader::VersionError*>(error.Get()))
            if (version->expected < version->actual)
                return LocalizedString("ModelTooNew");
    return LocalizedString(loader.errorMask & ModelLoader::PathErrorCode ? "ModelFileClosed" : "ModelDamaged");
}

static void TraceErrors(const Path& path, const ModelLoader& loader) {
    if (loader.errors.IsEmpty())
        return;
    String text = path.GetFullPath() + ":";
    for (const auto& error : loader.errors) {
        text += "\r\n  ";
        error->AppendDescription(text);
    }
    TraceLine(text);
}

// One line such as "Bricks without a place: 2 x 1004, 1 x 2105". It stays short enough for a message.
static void AppendCounts(String& text, const char* key, const BasicMap<String, unsigned>& countByName) {
    if (countByName.IsEmpty())
        return;
    constexpr int mostNames = 20;
    text += LocalizedString(key);
    int names = 0;
    for (const auto& [name, count] : countByName) {
        text += names ? ", " : " ";
        if (names++ == mostNames) {
            text += "...";
            break;
        }
        text.AppendUInt(count);
        text += " x " + name;
    }
    text += "\n";
}

static void AppendBricks(String& text, const char* key, const BasicArray<RefPointer<StorageScene2::Brick>>& bricks) {
    BasicMap<String, unsigned> countByDesign;
    for (const auto& brick : bricks) {
        String design;
        design.AppendUInt(brick->designID);
        ++countByDesign[design];
    }
    AppendCounts(text, key, countByDesign);
}

// What the reader left out but could name. Answers how many other entries it left out.
static unsigned AppendNamedParts(String& text, const ModelLoader& loader) {
    BasicMap<String, unsigned> countByName;
    unsigned others = 0;
    for (const auto& error : loader.errors) {
        const auto* part = dynamic_cast<const ModelLoader::PartError*>(error.Get());
        ++(part && !part->name.IsEmpty() ? countByName[part->name] : others);
    }
    AppendCounts(text, "ModelPartsUnknown", countByName);
    return others;
}

ModelDocument OpenModelDocument(const Path& path, const BrickDatabase& database, BrickConnect& brickConnect) {
    ModelDocument document;
    document.problems = FindFileProblem(path);
    if (!document.problems.IsEmpty())
        return document;
    const RefPointer<StorageScene2> model(new StorageScene2);
    ModelLoaderAbstract loader(&database);
    const bool isRead = OpenModelFile(path, loader, *model, 0);
    TraceErrors(path, loader);
    const unsigned damagedEntries = AppendNamedParts(document.problems, loader);
    // An empty model is fine, but not when it is only empty because of what was left out.
    if (!isRead || (model->bricks.IsEmpty() && !loader.errors.IsEmpty())) {
        if (document.problems.IsEmpty())
            document.problems = ExplainFailure(loader);
        return document;
    }
    if (damagedEntries > 0) {
        document.problems += LocalizedString("ModelEntriesLeftOut") + " ";
        document.problems.AppendUInt(damagedEntries);
        document.problems += "\n";
    }

    database.ResolveModelBricks(*model);
    document.scene = brickConnect.NewScene();
    SceneLoadMap loaded;
    BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
    document.scene->LoadFromStorageScene2(*model, loaded, unplaced, unbuilt, database, nullptr, nullptr);
    AppendBricks(document.problems, "ModelBricksUnknown", unbuilt);
    AppendBricks(document.problems, "ModelBricksUnplaced", unplaced);
    return document;
}
}
