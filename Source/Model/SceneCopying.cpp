/*
 * Copies whole bricks into another scene and keeps in a SceneCopyMap which copy belongs to which
 * original. The bricks are made and given their behaviors first, then the target takes them in,
 * and groups are rebuilt only for those that found a place. The later steps look up copies in the
 * map, so CopyBrickWithParts has to come before them.
 */
#include "Model/Brick.h"
#include "Model/BrickConnect.h"
#include "Model/BrickGroup.h"
#include "Model/PartSelection.h"
#include "Model/PrimitiveElement.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"

// Bricks with all that belongs to them, once more in another scene.
namespace PLOQ {
static void CopyAttachedBehaviors(const Brick& brick, SceneCopyMap& copies, int copied) {
    if ((copied & Scene::OfBricks) != 0)
        CopyBehaviors(brick, *copies.bricks[&brick]);
    for (const RefPointer<Part>& part : brick.GetParts()) {
        if ((copied & Scene::OfParts) != 0)
            CopyBehaviors(*part, *copies.parts[part.Get()]);
        if ((copied & Scene::OfElements) != 0)
            for (const RefPointer<PrimitiveElement>& element : part->GetElements())
                CopyBehaviors(*element, *copies.elements[element.Get()]);
    }
}

// Takes a brick, its parts and their elements out of the maps, so that nobody who reads them later
// comes upon a copy that never got into the target.
static void Forget(const Brick& brick, SceneCopyMap& copies) {
    copies.bricks.erase(&brick);
    for (const RefPointer<Part>& part : brick.GetParts()) {
        copies.parts.erase(part.Get());
        for (const RefPointer<PrimitiveElement>& element : part->GetElements())
            copies.elements.erase(element.Get());
    }
}

// The group's copy, which may have to be made first, as may those of the groups above it.
static BrickGroup& GetCopy(const BrickGroup& group, Scene& target, SceneCopyMap& copies, int copiedBehaviors) {
    BasicArray<const BrickGroup*> missing;
    const BrickGroup* above = &group;
    // Climbs until a group has a copy already or there is none above. With C in B in A, and only A
    // copied, this collects C and then B, and stops at A.
    for (; above && !copies.groups.Contains(above); above = above->GetParent())
        missing.PushBack(above);
    BrickGroup* parent = above ? copies.groups[above] : nullptr;
    while (!missing.IsEmpty()) {
        // Taken from the back, so the uppermost comes first and each copy finds its parent made.
        // In the example B goes below the copy of A, then C below the copy of B, and C's copy is
        // what is returned.
        const BrickGroup& source = *missing.Back();
        missing.PopBack();
        const RefPointer<BrickGroup> copy = target.GetBrickConnect()->CreateBrickGroup(&target);
        copy->SetName(source.GetName());
        copy->SetFrame(source.GetTransformation(), source.GetPivot());
        if ((copiedBehaviors & Scene::OfGroups) != 0)
            CopyBehaviors(source, *copy);
        // Without parts, as CopyBricksTo puts them in one by one with SetGroup.
        target.AddBrickGroup(*copy, parent, {}, {});
        parent = copies.groups[&source] = copy.Get();
    }
    return *parent;
}

void Scene::CopyBricksTo(const BasicArray<RefPointer<Brick>>& copied, Scene& target, SceneCopyMap& copies,
                         CopyGroups copyGroups, int copiedBehaviors) {
    // Without bricks nothing is copied at all, not even the behaviors of the scene.
    if (&target == this || copied.IsEmpty())
        return;
    const SceneUpdate update(&target);
    BasicArray<RefPointer<Brick>> made, rejected;
    for (const RefPointer<Brick>& brick : copied) {
        made.PushBack(brickConnect->CopyBrickWithParts(*brick, copies));
        CopyAttachedBehaviors(*brick, copies, copiedBehaviors);
    }
    // In an empty scene they can only be in each other's way, as they are here.
    if (target.IsEmpty())
        target.InsertBricks(made);
    else
        target.BatchInsert(made, rejected, nullptr, Collisions::AreIgnored, nullptr);

    // Behaviors of groups need groups to sit on, so asking for them brings the groups along even
    // where copyGroups doesn't.
    const bool hasGroups = copyGroups == CopyGroups::Yes || (copiedBehaviors & OfGroups) != 0;
    for (const RefPointer<Brick>& brick : copied) {
        // Still in no scene means that BatchInsert had no room for it. A group is copied only when
        // a part of an accepted brick asks for it, so one whose bricks were all rejected isn't
        // made.
        if (!copies.bricks[brick.Get()]->GetScene()) {
            Forget(*brick, copies);
            continue;
        }
        for (const RefPointer<Part>& part : brick->GetParts())
            if (hasGroups && part->GetGroup())
                copies.parts[part.Get()]->SetGroup(&GetCopy(*part->GetGroup(), target, copies, copiedBehaviors));
    }
    if ((copiedBehaviors & OfScene) != 0)
        CopyBehaviors(*this, target);
}

void Scene::CopyPartsTo(const BasicArray<RefPointer<Part>>& copied, Scene& target, SceneCopyMap& copies,
                        CopyGroups copyGroups, int copiedBehaviors) {
    BasicArray<RefPointer<Brick>> bricks;
    // Bricks are copied whole: the other parts of a brick come along even if they aren't in the
    // list.
    CollectBricksOfParts(copied, bricks);
    CopyBricksTo(bricks, target, copies, copyGroups, copiedBehaviors);
}
}
