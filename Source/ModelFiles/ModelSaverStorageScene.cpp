/*
 * Converts the current model into the older StorageScene and passes that to Write, which derived
 * writers supply. Save flattens the bricks into a single group and records which old part stands
 * for which new one. FlattenEvents then turns the event lists into steps and finds their parts
 * through that map, so the bricks have to be done first.
 */
#include "ModelFiles/ModelSaverStorageScene.h"
#include "Foundation/Containers.h"

namespace PLOQ {
using OldParts = BasicMap<const StorageScene2::Part*, StorageScene::Part*>;

// A part with several bones, or none, has no form in the older formats, and its brick would be incomplete without it.
static bool HasOldForm(const StorageScene2::Brick& brick) {
    // Exactly one bone in each part is what lets FlattenBrick read bones[0]. A brick without parts
    // passes and adds nothing.
    for (const auto& part : brick.parts)
        if (part->bones.Size() != 1)
            return false;
    return true;
}

// The brick's own designID survives only in an assembly, which is made for two parts or more; a
// single part keeps just the designID of the part.
static void FlattenBrick(const StorageScene2::Brick& brick, StorageScene::Rigid& group, OldParts& oldParts) {
    RefPointer<StorageScene::Assembly> assembly;
    if (brick.parts.Size() >= 2) {
        assembly = new StorageScene::Assembly;
        assembly->designID = brick.designID;
    }
    for (const auto& part : brick.parts) {
        const RefPointer<StorageScene::Part> old(new StorageScene::Part);
        old->designID = part->designID;
        old->itemNos = brick.itemNos;
        // Entries past LastSurface are cut off, for decorations and materials alike. Decorations
        // change from a list by surface into pairs: {0, 12} becomes the single entry {1, 12}.
        constexpr unsigned mostSurfaces = StorageScene::LastSurface + 1;
        for (unsigned surface = 0; surface < std::min(part->decorations.Size(), mostSurfaces); ++surface)
            if (part->decorations[surface] != 0)
                old->decorations.PushBack({surface, part->decorations[surface]});
        old->materials = part->materials;
        if (old->materials.Size() > mostSurfaces)
            old->materials.Resize(mostSurfaces);
        old->transformation = part->bones[0]->transformation;
        old->assembly = assembly;
        if (assembly)
            assembly->parts.PushBack(old.Get());
        group.parts.PushBack(old);
        // The map holds plain pointers; the group keeps the parts alive.
        oldParts[part.Get()] = old.Get();
    }
}

// Calls itself with the new step as `enclosing`, which is null for the outermost list. Part events
// there are dropped, and so are those whose brick was left out.
static void FlattenEvents(const BasicArray<RefPointer<StorageScene2::BIEvent>>& events, const OldParts& oldParts,
                          BasicArray<RefPointer<StorageScene::BIStep>>& steps, StorageScene::BIStep* enclosing) {
    // A camera event counts for the step behind it.
    RefPointer<StorageScene2::Camera> camera;
    for (const auto& event : events) {
        if (event->type == StorageScene2::BIEvent::Camera) {
            camera = static_cast<const StorageScene2::BICamera&>(*event).camera;
        } else if (event->type == StorageScene2::BIEvent::Step) {
            const auto& step = static_cast<const StorageScene2::BIStep&>(*event);
            const RefPointer<StorageScene::BIStep> old(new StorageScene::BIStep);
            old->name = step.name;
            old->exploded = step.exploded;
            old->a = step.a;
            // Handed to one step only: after Camera, Step, Step the second step has none.
            old->camera = std::move(camera);
            camera = nullptr;
            steps.PushBack(old);
            FlattenEvents(step.children, oldParts, old->children, old.Get());
        } else {
            const auto& placed = static_cast<const StorageScene2::BIPart&>(*event);
            const auto part = oldParts.find(placed.part.Get());
            if (enclosing && part != oldParts.end())
                enclosing->parts.PushBack({part->second, placed.exploded, placed.transformation});
        }
    }
}

bool ModelSaverStorageScene::Save(const Path& path, const StorageScene2& model) {
    const RefPointer<StorageScene> scene(new StorageScene);
    scene->name = model.name;
    scene->cameras = model.cameras;
    scene->sceneCamera = model.camera;
    scene->metas = model.metas;
    scene->models.PushBack({});
    const RefPointer<StorageScene::Rigid> group(new StorageScene::Rigid);
    // The model shares this group, so parts added to it later show up in the scene.
    scene->models[0].rigids.PushBack(group);

    OldParts oldParts;
    // Starts over, so that a saver used twice doesn't add up both saves.
    leftOutBricks = 0;
    for (const auto& brick : model.bricks) {
        if (HasOldForm(*brick))
            FlattenBrick(*brick, *group, oldParts);
        else
            ++leftOutBricks;
    }
    for (const StorageScene2::BI& instructions : model.buildingInstructions) {
        scene->bis.PushBack({instructions.name, nullptr, {}});
        FlattenEvents(instructions.events, oldParts, scene->bis.Back().steps, nullptr);
    }
    return Write(path, *scene);
}
}
