/*
 * Changes brick groups and records actions that take the changes back. Performing an action
 * records its opposite in turn, which gives the way forward again: UndoAddGroup dissolves a group
 * and records UndoUnGroup, UndoUnGroup restores it and records UndoAddGroup, and UndoAddParts
 * records another of its kind. The former groups of the parts must be caught before they are
 * overwritten, so the order of noting and changing matters throughout.
 */
#include "Editing/GroupEdits.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneEdits.h"
#include "Editing/UndoManager.h"
#include "Model/BrickGroup.h"
#include "Model/Part.h"
#include "Model/PartSelection.h"
#include "Model/Scene.h"

namespace PLOQ {
static GroupEdits::Parts CompleteBricks(const GroupEdits::Parts& parts) {
    GroupEdits::Parts complete;
    ExpandPartSelection(parts, complete, {.wholeBricks = true, .honourSeparateDesigns = true});
    return complete;
}

static BrickGroup::MovedParts NoteGroups(const GroupEdits::Parts& parts) {
    // The two lists run in step: groups[i] is the group of parts[i], or null for a part in none.
    BrickGroup::MovedParts noted{parts, {}};
    for (const RefPointer<Part>& part : parts)
        noted.groups.PushBack(part->GetGroup());
    return noted;
}

class GroupEdits::UndoAddGroup : public UndoAction {
public:
    UndoAddGroup(GroupEdits& groupEdits, BrickGroup& added, BrickGroup::MovedParts formerGroups)
        : edits(groupEdits), group(&added), former(std::move(formerGroups)) {}
    void Perform() override { edits.UnGroupRestoringParts(*group, former.parts, former.groups); }

private:
    GroupEdits& edits;
    const RefPointer<BrickGroup> group;
    const BrickGroup::MovedParts former;
};

// Brings back the same group, so that older records which name it stay good.
class GroupEdits::UndoUnGroup : public UndoAction {
public:
    // Copies the parent, parts, children and place, so it must be made before the group is
    // dissolved. The reference keeps the group itself alive meanwhile.
    UndoUnGroup(GroupEdits& groupEdits, BrickGroup& dissolved)
        : edits(groupEdits), group(&dissolved), parent(dissolved.GetParent()), parts(dissolved.GetParts()),
          children(dissolved.GetChildren()), place(dissolved.GetPlace()) {}
    void Perform() override {
        Scene& scene = edits.control.GetScene();
        const SceneUpdate update(&scene);
        // Its parts need not be in the group above: they are where they were before it was made, when that was undone.
        edits.control.GetEdits().RecordChangeOfStructure(new UndoAddGroup(edits, *group, NoteGroups(parts)));
        scene.AddBrickGroup(*group, parent.Get(), parts, children);
        group->SetPlace(place);
    }

private:
    GroupEdits& edits;
    const RefPointer<BrickGroup> group, parent;
    const Parts parts;
    const Groups children;
    const unsigned place;
};

class GroupEdits::UndoAddParts : public UndoAction {
public:
    UndoAddParts(GroupEdits& groupEdits, BrickGroup::MovedParts formerGroups)
        : edits(groupEdits), former(std::move(formerGroups)) {}
    void Perform() override { edits.SetPartGroups(former.parts, former.groups); }

private:
    GroupEdits& edits;
    const BrickGroup::MovedParts former;
};

RefPointer<BrickGroup> GroupEdits::AddGroup(BrickGroup* parent, const Parts& parts) {
    if (control.IsLoading())
        return nullptr;
    // Noted before CreateBrickGroup, which takes the parts out of the groups they were in.
    const BrickGroup::MovedParts former = NoteGroups(CompleteBricks(parts));
    const SceneUpdate update(&control.GetScene());
    const RefPointer<BrickGroup> group = control.GetScene().CreateBrickGroup(parent, former.parts);
    control.GetEdits().RecordChangeOfStructure(new UndoAddGroup(*this, *group, former));
    return group;
}

void GroupEdits::UnGroup(BrickGroup& group) {
    UnGroupRestoringParts(group, {}, {});
}

void GroupEdits::UnGroupRestoringParts(BrickGroup& group, const Parts& parts, const Groups& groups) {
    Scene& scene = control.GetScene();
    if (control.IsLoading() || group.GetScene() != &scene)
        return;
    const SceneUpdate update(&scene);
    control.GetEdits().RecordChangeOfStructure(new UndoUnGroup(*this, group));
    // The listed parts go to their former groups first, so that DeleteBrickGroup hands only the
    // rest to the group above. UnGroup passes empty lists, and then everything goes there.
    scene.SetPartGroups(parts, groups);
    scene.DeleteBrickGroup(group);
}

void GroupEdits::AddPartsToGroup(BrickGroup& group, const Parts& parts) {
    if (control.IsLoading())
        return;
    const SceneUpdate update(&control.GetScene());
    BrickGroup::MovedParts moved;
    group.AdoptParts(CompleteBricks(parts), &moved);
    // AdoptParts fills the list with the parts it moved and their former groups; if it is empty,
    // an undo step would do nothing.
    if (!moved.parts.IsEmpty())
        control.GetEdits().RecordChangeOfStructure(new UndoAddParts(*this, std::move(moved)));
}

void GroupEdits::MovePartsToParentGroup(BrickGroup& group, const Parts& parts) {
    if (control.IsLoading())
        return;
    const SceneUpdate update(&control.GetScene());
    BrickGroup::MovedParts moved;
    group.ReleaseParts(CompleteBricks(parts), &moved);
    if (!moved.parts.IsEmpty())
        control.GetEdits().RecordChangeOfStructure(new UndoAddParts(*this, std::move(moved)));
}

void GroupEdits::SetPartGroups(const Parts& parts, const Groups& groups) {
    if (control.IsLoading())
        return;
    const SceneUpdate update(&control.GetScene());
    // NoteGroups must read the groups before the next line replaces them. Undo comes back through
    // here as well, which records the step for redo.
    control.GetEdits().RecordChangeOfStructure(new UndoAddParts(*this, NoteGroups(parts)));
    control.GetScene().SetPartGroups(parts, groups);
}

void GroupEdits::RecordArrival(const Groups& groups) {
    // Parents first, so that they go last.
    Groups all = groups;
    // The list grows while the loop runs, so groups at any depth are reached: from A and B, with C
    // in A, it becomes A, B, C.
    for (unsigned i = 0; i < all.Size(); ++i) {
        all.Append(all[i]->GetChildren());
        control.GetEdits().RecordChangeOfStructure(new UndoAddGroup(*this, *all[i], {}));
    }
}
}
