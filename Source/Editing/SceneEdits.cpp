/*
 * Edits the bricks of a scene and records how to take the changes back. A typical edit refuses
 * while a model is loading, opens an update, changes the scene, adds an undo action and tells the
 * counts. The undo actions call the same methods again, which record the opposite in turn, and
 * that gives redo. Changes of structure also drop the building guide, changes of looks don't.
 * Parts that a tool carries lie in a scene of their own from LiftParts until PlaceScene, and
 * `lifted` points to it meanwhile.
 */
#include "Editing/SceneEdits.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickCounts.h"
#include "Editing/GroupEdits.h"
#include "Editing/SceneDocument.h"
#include "Editing/SceneSelection.h"
#include "Editing/UndoManager.h"
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/HingedElement.h"
#include "Model/PartSelection.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Physics/PhysicsSnapshot.h"
#include "View/PrimitiveElementBrick.h"
#include <cassert>

namespace PLOQ {
namespace {
// Takes an insertion back through RemoveBricks, which leaves an UndoRemoveSelection in its place.
class UndoInsertSelection : public UndoAction {
public:
    UndoInsertSelection(SceneEdits& sceneEdits, const SceneEdits::Bricks& inserted)
        : edits(sceneEdits), bricks(inserted) {}
    void Perform() override { edits.RemoveBricks(bricks); }

private:
    SceneEdits& edits;
    const SceneEdits::Bricks bricks;
};

class UndoRemoveSelection : public UndoAction {
public:
    UndoRemoveSelection(BrickConnectSceneControl& owner, const SceneEdits::Bricks& removed,
                        BrickGroup::MovedParts formerGroups)
        : control(owner), bricks(removed), memberships(std::move(formerGroups)) {}
    void Perform() override {
        // One update spans both steps. The bricks come first, then the groups that RemoveBricks
        // had taken from them.
        const SceneUpdate update(&control.GetScene());
        control.GetEdits().InsertBricks(bricks);
        control.GetScene().SetPartGroups(memberships.parts, memberships.groups);
    }

private:
    BrickConnectSceneControl& control;
    // These references keep the bricks alive while they are in no scene.
    const SceneEdits::Bricks bricks;
    const BrickGroup::MovedParts memberships;
};

// Reads the present looks when it is made, so it must be made before they change. Perform goes
// through SetPartDescriptions, which again records the looks that it replaces.
class UndoPartDescription : public UndoAction {
public:
    UndoPartDescription(SceneEdits& sceneEdits, const SceneEdits::Parts& changed) : edits(sceneEdits), parts(changed) {
        for (const RefPointer<Part>& part : parts)
            descriptions.PushBack(PartDescription::Of(*part));
    }
    void Perform() override { edits.SetPartDescriptions(parts, descriptions); }

private:
    SceneEdits& edits;
    const SceneEdits::Parts parts;
    BasicArray<PartDescription> descriptions;
};

// Its elements live on in the scene or in the records of their removal, which lie above this one.
class UndoMoveSnapshot : public UndoAction {
public:
    UndoMoveSnapshot(SceneEdits& sceneEdits, const Scene::Poses& former) : edits(sceneEdits), poses(former) {}
    // Recorded as well, so that the move can be redone.
    void Perform() override { edits.ApplyTransforms(poses, SceneEdits::Record::Yes); }

private:
    SceneEdits& edits;
    const Scene::Poses poses;
};
}

PartDescription PartDescription::Of(const Part& part) {
    return {part.GetMaterials(), part.GetDecorations()};
}

// For edits after which the guide no longer fits. SetPartDescriptions adds its record to the
// history directly, and so keeps the guide.
void SceneEdits::RecordChangeOfStructure(UndoAction* action) {
    control.GetUndoManager().Add(action);
    control.GetDocument().DropBuildingGuide();
}

// --- Coming and going ---

// Each once. Null stands for no scene.
static SceneEdits::Bricks GetThoseIn(const Scene* scene, const SceneEdits::Bricks& bricks) {
    UniqueList<Brick> found;
    for (const RefPointer<Brick>& brick : bricks)
        if (brick->GetScene() == scene)
            found.Add(brick.Get());
    return found.Take();
}

void SceneEdits::InsertScene(Scene& source, const Placement& placement) {
    if (control.IsLoading() || source.IsEmpty())
        return;
    // Listed before the merge, which moves them out of the source. The undo action needs these
    // very bricks.
    const Bricks bricks = source.GetBricks();
    UndoManager& history = control.GetUndoManager();
    const SceneUpdate update(&control.GetScene());
    const bool hasGroups = !source.GetGroups().IsEmpty();
    // The groups and the bricks form one step, so a single undo takes back both.
    if (hasGroups) {
        history.BeginGroup();
        control.GetGroupEdits().RecordArrival(source.GetGroups());
    }
    RecordChangeOfStructure(new UndoInsertSelection(*this, bricks));
    if (hasGroups)
        history.EndGroup();
    control.GetScene().MergeScene(source, placement);
    control.GetCounts().OnBricksInserted(bricks);
}

void SceneEdits::InsertBricks(const Bricks& bricks) {
    // Bricks that are already in a scene are passed over. If A is in none and B is in this one,
    // {A, B, A} gives {A}. With nothing left there is no step in the history.
    const Bricks inserted = GetThoseIn(nullptr, bricks);
    if (control.IsLoading() || inserted.IsEmpty())
        return;
    const SceneUpdate update(&control.GetScene());
    control.GetScene().InsertBricks(inserted);
    RecordChangeOfStructure(new UndoInsertSelection(*this, inserted));
    control.GetCounts().OnBricksInserted(inserted);
}

static BrickGroup::MovedParts TakeOutOfGroups(Scene& scene, const SceneEdits::Bricks& bricks) {
    // Two lists in step: the group at an index is that of the part at the same index. A brick with
    // three parts, two of them in group G, gives two parts and {G, G}.
    BrickGroup::MovedParts memberships;
    for (const RefPointer<Brick>& brick : bricks)
        for (const RefPointer<Part>& part : brick->GetParts())
            if (part->GetGroup()) {
                memberships.parts.PushBack(part);
                memberships.groups.PushBack(part->GetGroup());
            }
    BasicArray<RefPointer<BrickGroup>> none;
    // One null for each listed part, which takes it out of its group.
    none.Resize(memberships.parts.Size());
    scene.SetPartGroups(memberships.parts, none);
    return memberships;
}

void SceneEdits::RemoveBricks(const Bricks& bricks) {
    if (control.IsLoading())
        return;
    Scene& scene = control.GetScene();
    // A brick of which a tool carries a part would be torn for good.
    Bricks removed = GetThoseIn(&scene, bricks);
    // One part elsewhere is enough: if one of three parts has been lifted, the other two stay as
    // well.
    const auto isTorn = [&](const RefPointer<Brick>& brick) {
        return std::any_of(brick->GetParts().begin(), brick->GetParts().end(),
                           [&](const RefPointer<Part>& part) { return part->GetScene() != &scene; });
    };
    removed.EraseRange(std::remove_if(removed.begin(), removed.end(), isTorn), removed.end());
    if (removed.IsEmpty())
        return;

    const SceneUpdate update(&scene);
    // The groups are noted and left before the bricks are deleted, since the record must know them
    // to restore them.
    const RefPointer<UndoAction> record(new UndoRemoveSelection(control, removed, TakeOutOfGroups(scene, removed)));
    scene.DeleteBricks(removed);
    // A brick that was hidden when it was removed comes back visible if that is undone.
    for (const RefPointer<Brick>& brick : removed)
        brick->SetHidden(false);
    RecordChangeOfStructure(record.Get());
    control.GetCounts().OnBricksRemoved(removed);
    control.GetSelection().Deselect(removed);
}

void SceneEdits::RemoveBrick(Brick& brick) {
    RemoveBricks({&brick});
}

// Parts don't go alone: one part of a brick takes the whole brick with it.
void SceneEdits::RemoveParts(const Parts& parts) {
    Bricks bricks;
    CollectBricksOfParts(parts, bricks);
    RemoveBricks(bricks);
}

void SceneEdits::DeleteSelection() {
    RemoveParts(control.GetSelection().GetParts());
}

BasicArray<RefPointer<PrimitiveElementBrick>> SceneEdits::CutParts(const Parts& parts) {
    BasicArray<RefPointer<PrimitiveElementBrick>> copies;
    // Copied first, while the parts are still in the scene.
    CreatePrimitiveElementBricks(parts, copies);
    RemoveParts(parts);
    return copies;
}

// --- Carrying ---

void SceneEdits::LiftParts(const Parts& parts, Scene& target) {
    // The counts are told of all bricks in the target, so one that lay there before would pass for
    // lifted.
    assert(target.IsEmpty());
    Parts moved;
    ExpandPartSelection(parts, moved, {.wholeBricks = true, .honourSeparateDesigns = true});
    if (control.IsLoading() || moved.IsEmpty())
        return;
    // `parts` may be the selection's own list, which this empties. From here on only `moved` is
    // used.
    control.GetSelection().ClearSelection();
    const SceneUpdate update(&control.GetScene());
    // Set before the move, and reset in PlaceScene only after the merge, so that a rescue finds
    // the parts even if either breaks off.
    lifted = &target;
    // Nothing is recorded yet. PlaceScene does that, once it is known where the parts end up.
    control.GetScene().MovePartsTo(moved, target);
    control.GetCounts().OnBricksLifted(target.GetBricks());
}

void SceneEdits::PlaceScene(Scene& source, const Placement& placement, Origin origin) {
    if (origin == Origin::New) {
        InsertScene(source, placement);
        return;
    }
    if (control.IsLoading() || source.IsEmpty())
        return;
    Scene::Poses before;
    // Read before the merge, which applies the placement. These are the poses that undo goes back
    // to.
    source.GetAllElementPoses(before);
    const Bricks bricks = source.GetBricks();
    const SceneUpdate update(&control.GetScene());
    control.GetScene().MergeScene(source, placement);
    lifted = nullptr;
    // Parts put back where they were have not changed: the history gets no step and the guide
    // stays.
    if (placement.transform != Matrix3D::Identity())
        RecordPoses(before);
    control.GetCounts().OnBricksInserted(bricks);
}

void SceneEdits::ReturnParts(Scene& source) {
    PlaceScene(source, control.GetScene().FindFormerPlacement(source), Origin::Lifted);
}

// --- Looks ---

void SceneEdits::SetPartDescriptions(const Parts& parts, const BasicArray<PartDescription>& descriptions) {
    assert(parts.Size() == descriptions.Size());
    if (control.IsLoading() || parts.IsEmpty())
        return;
    // Made before the loop below, as it reads the looks that are about to be replaced.
    const RefPointer<UndoAction> record(new UndoPartDescription(*this, parts));
    Bricks bricks;
    CollectBricksOfParts(parts, bricks);

    const SceneUpdate update(&control.GetScene());
    for (unsigned i = 0; i < parts.Size(); ++i) {
        // A copy, because its first entry becomes 0 whatever was asked for: {5, 7} is applied as
        // {0, 7}. An empty list stays empty.
        BasicArray<unsigned> decorations = descriptions[i].decorations;
        if (!decorations.IsEmpty())
            decorations.Front() = 0;
        parts[i]->SetMaterials(descriptions[i].materials);
        parts[i]->SetDecorations(decorations);
    }
    control.GetUndoManager().Add(record.Get());
    control.GetCounts().OnLooksChanged(bricks);
}

// Appends to both lists. `describe` tells the look of a part of `entry` by its number.
template <class Describe>
static void CollectLook(const Brick& brick, const BrickPalette::Brick& entry, const Describe& describe,
                        SceneEdits::Parts& parts, BasicArray<PartDescription>& descriptions) {
    // Parts and entries are matched by design. If the entry has designs 10 and 20 and the brick 20
    // and 30, the first part gets describe(1), and the other is left out and keeps its look.
    for (const RefPointer<Part>& part : brick.GetParts())
        for (unsigned i = 0; i < entry.parts.Size(); ++i)
            if (entry.parts[i]->designID == part->GetDesignID()) {
                parts.PushBack(part);
                descriptions.PushBack(describe(i));
                // Keeps a part from being listed twice when the entry has its design more than
                // once.
                break;
            }
}

void SceneEdits::ApplyPaletteBrickLook(Brick& brick, const BrickPalette::Brick& look) {
    ApplyPaletteBrickLooks({&brick}, {&look});
}

void SceneEdits::ApplyPaletteBrickLooks(const Bricks& bricks, const BasicArray<const BrickPalette::Brick*>& looks) {
    assert(bricks.Size() == looks.Size());
    Parts parts;
    BasicArray<PartDescription> descriptions;
    for (unsigned each = 0; each < bricks.Size(); ++each) {
        const BrickPalette::Brick& look = *looks[each];
        const auto describe = [&](unsigned i) {
            return PartDescription{look.parts[i]->materials, look.parts[i]->decorations};
        };
        CollectLook(*bricks[each], look, describe, parts, descriptions);
    }
    // Applied in one call for all bricks, so that one undo takes back the whole change.
    SetPartDescriptions(parts, descriptions);
}

void SceneEdits::ApplyPaletteItemLook(Brick& brick, const PrimitiveElementBrick& look) {
    Parts parts;
    BasicArray<PartDescription> descriptions;
    // The palette entry serves only to match the designs; the look is the item's own, under the
    // same number.
    const auto describe = [&](unsigned i) {
        return PartDescription{look.GetPartMaterials(i), look.GetPartDecorations(i)};
    };
    CollectLook(brick, look.GetPaletteBrick(), describe, parts, descriptions);
    SetPartDescriptions(parts, descriptions);
}

void SceneEdits::SetPartFaceMaterial(Part& part, unsigned material, unsigned face) {
    // A face that doesn't exist, or has the material already, leaves no step in the history.
    if (face >= part.GetMaterialCount() || part.GetMaterial(face) == material)
        return;
    PartDescription description = PartDescription::Of(part);
    const BasicArray<unsigned>& leaders = part.GetPrimitive().subMaterialRedirectLookupTable;
    // Set on its own, so that it also works with an empty table. Otherwise faces with the same
    // leader change together: with leaders {0, 0, 2}, face 1 takes face 0 along and leaves face 2
    // alone.
    description.materials[face] = material;
    for (unsigned other = 0; other < leaders.Size(); ++other)
        if (leaders[other] == leaders[face])
            description.materials[other] = material;
    SetPartDescriptions({&part}, {description});
}

void SceneEdits::SetPartsMaterial(unsigned material, const Parts& parts) {
    BasicArray<PartDescription> descriptions;
    // Each part is given its own decorations again, so only the material changes.
    for (const RefPointer<Part>& part : parts)
        descriptions.PushBack({{material}, part->GetDecorations()});
    SetPartDescriptions(parts, descriptions);
}

void SceneEdits::SetSelectionMaterial(unsigned material) {
    SetPartsMaterial(material, Parts(control.GetSelection().GetParts()));
}

// --- Moves ---

void SceneEdits::RecordPoses(const Scene::Poses& poses) {
    // Takes the poses to go back to, not the new ones.
    RecordChangeOfStructure(new UndoMoveSnapshot(*this, poses));
}

void SceneEdits::ApplyTransforms(const Scene::Poses& poses, Record record) {
    if (control.IsLoading())
        return;
    Scene& scene = control.GetScene();
    Scene::Poses before;
    // Only the elements in `poses` are noted. If one goes from x = 10 to x = 30, the record holds
    // 10; undo applies that and records 30 in turn.
    scene.GetCurrentPoses(poses, before);
    const SceneUpdate update(&scene);
    scene.ApplyPoses(poses);
    if (record == Record::Yes)
        RecordPoses(before);
}

bool SceneEdits::RecordMove(const Scene::Poses& before) {
    // For a move that has already taken place. Elements that are still where they were are left
    // out, and if none has moved there is neither a step nor a loss of the guide.
    Scene::Poses changed;
    control.GetScene().DiffPoses(before, changed);
    if (changed.IsEmpty())
        return false;
    RecordPoses(changed);
    return true;
}

RefPointer<PhysicsSnapshot> SceneEdits::TakePhysicsSnapshot() const {
    const Scene& scene = control.GetScene();
    BasicArray<PhysicsRigidElement*> bodies;
    for (const RefPointer<HingedElement>& assembly : scene.GetHingedElements())
        for (const RefPointer<RigidElement>& body : assembly->GetRigidElements())
            bodies.PushBack(&body->GetPhysicsElement());
    // Null for a scene without bodies, which callers must expect.
    return bodies.IsEmpty() ? nullptr : scene.GetPhysicsScene().CreateSnapshot(bodies.Data(), bodies.Size());
}

void SceneEdits::RestorePhysicsSnapshot(PhysicsSnapshot& snapshot, Record record) {
    if (control.IsLoading() || snapshot.GetCount() == 0)
        return;
    Scene& scene = control.GetScene();
    // Read before the snapshot is restored, and only for the bodies it contains.
    if (record == Record::Yes) {
        Scene::Poses before;
        for (int i = 0; i < snapshot.GetCount(); ++i) {
            // Holds only as long as the user value of a body is its RigidElement.
            const auto& body = *static_cast<const RigidElement*>(snapshot.GetElement(i)->GetUserValue());
            for (const RefPointer<PrimitiveRigidElement>& rigid : body.GetPrimitiveRigidElements())
                for (const RefPointer<PrimitiveElement>& element : rigid->GetElements())
                    before.PushBack({element.Get(), element->GetWorldTransform()});
        }
        RecordPoses(before);
    }
    scene.GetPhysicsScene().RestoreSnapshot(&snapshot);
    // The snapshot moves the bodies within the physics scene, past the scene's own methods, so the
    // scene has to be told.
    scene.NotifyTransformsChanged();
}
}
