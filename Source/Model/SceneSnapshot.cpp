/*
 * Writes a scene to a model file in which marked parts stand out by their material. The scene is
 * saved to a storage model first; then all part records get the neutral material, and the marked
 * ones their own. Success and failure are reported only as trace lines.
 */
#include "Model/SceneSnapshot.h"
#include "Foundation/TraceHook.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Storage/StandardDirectories.h"

namespace PLOQ {
static constexpr unsigned NeutralMaterial = 24; // a light grey

// For a marked part that the saved scene doesn't have: wraps it in a brick of its own, with its
// bones where the elements are now. Materials are left to the caller.
static RefPointer<StorageScene2::Part> AddBrick(const Part& part, StorageScene2& model) {
    const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(part.GetDesignID()));
    const RefPointer<StorageScene2::Part> record(new StorageScene2::Part(part.GetDesignID()));
    record->brick = brick.Get();
    for (const RefPointer<PrimitiveElement>& element : part.GetElements()) {
        const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
        bone->part = record.Get();
        bone->transformation = element->GetWorldTransform();
        record->bones.PushBack(bone);
    }
    brick->parts.PushBack(record);
    model.bricks.PushBack(brick);
    return record;
}

void DumpSnapshot(const Scene& scene, const BasicMap<Part*, unsigned>& marked, const String& name) {
    const RefPointer<StorageScene2> model(new StorageScene2);
    model->metas.PushBack({{{"name", "Zorvane"}}, "Brand", {}});
    SceneSaveMap saved;
    scene.SaveToStorageScene2(*model, saved);
    // Has to come before the marked parts, whose materials it would otherwise overwrite.
    for (const RefPointer<StorageScene2::Brick>& brick : model->bricks)
        for (const RefPointer<StorageScene2::Part>& part : brick->parts) {
            part->materials = {NeutralMaterial};
            part->decorations.Clear();
        }
    for (const auto& [part, material] : marked) {
        const auto found = saved.parts.find(part);
        const RefPointer<StorageScene2::Part> record =
            found != saved.parts.end() ? found->second : AddBrick(*part, *model);
        record->materials = {material};
    }

    const RefPointer<Directory> appData = GetStandardDirectory(StandardDirectoryKind::AppData);
    // A missing app data directory and a folder that can't be opened both end up as null here.
    const RefPointer<Directory> folder = appData ? appData->OpenDirectory("PLOQ Company", IfMissing::Create) : nullptr;
    if (!folder) {
        TraceLine("Scene snapshot dump: Unable to open app data directory");
        return;
    }
    const Path path(name + ".qbfml", folder);
    const bool isSaved = ModelSaverQBFML5().Save(path, *model);
    TraceLine(
        (isSaved ? "Scene snapshot dump: saved model file: " : "Scene snapshot dump: Unable to save model file: ") +
        path.GetFullPath());
}
}
