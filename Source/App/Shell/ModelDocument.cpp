#include "App/Shell/ModelDocument.h"
#include "Foundation/Settings/LocalizedString.h"
#include "Model/BrickConnect.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelLoaderAbstract.h"

namespace PLOQ {
// The name of the model inside a ".qbf" file.
static constexpr const char* ModelInContainer = "IMAGE100.QBFML";

static Path FindModel(const Path& path) {
    const RefPointer<Directory> container = path.FileExists() ? path.OpenDirectory() : nullptr;
    return container && container->FileExists(ModelInContainer) ? Path(ModelInContainer, container.Get()) : path;
}

static void AppendErrors(String& text, const ModelLoader& loader) {
    for (const auto& error : loader.errors) {
        error->AppendDescription(text);
        text += "\n";
    }
}

// How many bricks of which designs are missing, in one line.
static void AppendBricks(String& text, const char* key, const BasicArray<RefPointer<StorageScene2::Brick>>& bricks) {
    if (bricks.IsEmpty())
        return;
    BasicMap<unsigned, unsigned> countByDesign;
    for (const auto& brick : bricks)
        ++countByDesign[brick->designID];
    text += LocalizedString(key);
    const char* separator = " ";
    for (const auto& [designID, count] : countByDesign) {
        text += separator;
        text.AppendUInt(count);
        text += " x ";
        text.AppendUInt(designID);
        separator = ", ";
    }
    text += "\n";
}

ModelDocument OpenModelDocument(const Path& path, const BrickDatabase& database, BrickConnect& brickConnect) {
    ModelDocument document;
    const RefPointer<StorageScene2> model(new StorageScene2);
    ModelLoaderAbstract loader(&database);
    const bool isRead = loader.LoadFile(FindModel(path), *model, 0);
    AppendErrors(document.problems, loader);
    if (!isRead)
        return document;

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
