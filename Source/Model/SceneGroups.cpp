/*
 * Keeps the tree of groups in a scene: the scene lists the top ones itself, and the others hang
 * below their parents. Whatever comes or goes is noted in the changes of the scene concerned.
 */
#include "Model/BrickConnect.h"
#include "Model/BrickGroup.h"
#include "Model/Part.h"
#include "Model/Scene.h"

namespace PLOQ {
RefPointer<BrickGroup> Scene::CreateBrickGroup(BrickGroup* parent, const BasicArray<RefPointer<Part>>& parts) {
    const RefPointer<BrickGroup> group = brickConnect->CreateBrickGroup(this);
    AddBrickGroup(*group, parent, parts, {});
    return group;
}

void Scene::AddBrickGroup(BrickGroup& group, BrickGroup* parent, const BasicArray<RefPointer<Part>>& parts,
                          const BasicArray<RefPointer<BrickGroup>>& children) {
    const SceneUpdate update(this);
    group.scene = this;
    // Before SetParent, since MarkGroupReparented passes over a group that is listed as added. A
    // new group is thus told once, not as a reparented one too.
    changes.MarkGroupAdded(group);
    if (parent)
        group.SetParent(parent);
    else
        groups.PushBack(&group);
    group.AdoptParts(parts);
    for (const RefPointer<BrickGroup>& child : children)
        child->SetParent(&group);
    AddBehaviors(group);
}

void Scene::DeleteBrickGroup(BrickGroup& group) {
    // Keeps the group alive until the end, even if the lists held the last references to it.
    const RefPointer<BrickGroup> kept(&group);
    const SceneUpdate update(this);
    group.ReleaseParts(BasicArray<RefPointer<Part>>(group.parts));
    // Ends because each child leaves the list when it gets its new parent. This has to come before
    // the group loses its own parent, or the children would land at the top instead of one level
    // up.
    while (!group.children.IsEmpty())
        group.children.Front()->SetParent(group.parent);
    // Brings the group to the top level, where the search in the next step expects it.
    group.SetParent(nullptr);
    groups.Erase(groups.Find(kept));
    group.LeaveScene();
    RemoveBehaviors(group);
}

void Scene::SetPartGroups(const BasicArray<RefPointer<Part>>& parts,
                          const BasicArray<RefPointer<BrickGroup>>& partGroups) {
    const SceneUpdate update(this);
    BrickGroup::SetPartGroups(parts, partGroups);
}

void Scene::AddGroups(const BasicArray<RefPointer<BrickGroup>>& adopted) {
    const SceneUpdate update(this);
    for (const RefPointer<BrickGroup>& top : adopted) {
        groups.PushBack(top);
        // Groups further down are reached through their top one, so they get the new scene but no
        // entry in the list. The old scene has to be told before its pointer is overwritten.
        for (BrickGroup* group : top->GetWithAllBelow()) {
            if (group->scene)
                group->scene->changes.MarkGroupRemoved(*group);
            group->scene = this;
            changes.MarkGroupAdded(*group);
        }
    }
}
}
