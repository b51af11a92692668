/*
 * Reads a model file, builds a new scene from it and returns both the scene and one text of all
 * that was left out; it shows no messages for read errors itself.
 */
#include "App/Shell/ModelDocument.h"
#include "Model/BrickConnect.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"

namespace PLOQ {
ModelDocument OpenModelDocument(const Path& path, const BrickDatabase& database, BrickConnect& brickConnect) {
    const RefPointer<StorageScene2> model(new StorageScene2);
    const LoadedModel read = LoadModelFile(path, *model, database, LoadErrors::Hide);
    if (!read)
        return {nullptr, read.problems};
    const RefPointer<Scene> scene = brickConnect.NewScene();
    SceneLoadMap loaded;
    BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
    scene->LoadFromStorageScene2(*model, loaded, unplaced, unbuilt, database, nullptr, nullptr);
    const String leftOut = DescribeLeftOutBricks(unbuilt, unplaced);
    // The line break is added only when both texts have something to say.
    return {scene, read.problems + (read.problems.IsEmpty() || leftOut.IsEmpty() ? "" : "\n") + leftOut};
}
}
