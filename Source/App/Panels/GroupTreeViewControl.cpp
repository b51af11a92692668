/*
 * Keeps a flat list of rows in step with the scene's tree of groups. A new scene or a change of
 * groups runs SyncBranches, which rebuilds the list depth first, and then Relayout, which stacks
 * the rows that aren't folded away, sizes the control and has the buffers keep the pictures in
 * sight. Folding a row goes straight to Relayout, as the list stays the same. Each parent stands
 * before its children in the list, and Relayout depends on that.
 */
#include "App/Panels/GroupTreeViewControl.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Model/Scene.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include "View/BrickGroupControl.h"
#include <ranges>
#include <unordered_map>
#include <unordered_set>

namespace PLOQ {
GroupTreeViewControl::GroupTreeViewControl(ControlManager& controlManager, BrickConnectSceneControl& editor)
    : RenderControl(controlManager), sceneControl(editor) {
    Create({});
    SetTransparent(true);
    SetMaxSize({1 << 24, 1 << 24});
    BrickConnectSceneControlObserver::SetSubject(&editor);
    ControlObserver::AddSubject(&controlManager.GetMainRoot());
    // Does the first filling too: it observes the scene, builds the rows and lays them out.
    OnSceneReplaced();
}

GroupTreeViewControl::~GroupTreeViewControl() = default;

void GroupTreeViewControl::OnSceneReplaced() {
    SceneObserver::SetSubject(&sceneControl.GetScene());
    SyncBranches();
    Relayout();
}

void GroupTreeViewControl::OnGroupsChanged(const Groups&, const Groups& changed, const Groups&, const Groups&) {
    // Rows come first: the refresh looks for pictures in the new list, from which the removed
    // groups are already gone.
    SyncBranches();
    RefreshThumbnails(changed);
    Relayout();
}

void GroupTreeViewControl::SyncBranches() {
    // Holds a reference to each former row, so that a group that is still there gets its own row
    // back, with its folded state.
    std::unordered_map<const BrickGroup*, RefPointer<GroupTreeBranch>> old;
    for (const RefPointer<GroupTreeBranch>& branch : branches)
        old.emplace(&branch->GetGroup(), branch);

    // A stack in place of recursion. Groups are pushed in reverse so that the first is popped
    // first: for A (with children C and D) and B, the rows come out as A, C, D, B.
    BasicArray<Pair<BrickGroup*, GroupTreeBranch*>> waiting;
    const auto await = [&](const Groups& groups, GroupTreeBranch* above) {
        for (const RefPointer<BrickGroup>& group : groups | std::views::reverse)
            waiting.PushBack({group.Get(), above});
    };
    BasicArray<RefPointer<GroupTreeBranch>> present;
    await(SceneObserver::GetSubject()->GetGroups(), nullptr);
    while (!waiting.IsEmpty()) {
        const auto [group, above] = waiting.Back();
        waiting.PopBack();
        const auto known = old.find(group);
        const RefPointer<GroupTreeBranch> branch = known != old.end() ? known->second : BuildBranch(*group);
        // Set for known rows as well, since a group may have moved below another. The pointer
        // doesn't own; the parent is in the same list.
        branch->parent = above;
        branch->depth = above ? above->depth + 1 : 0;
        present.PushBack(branch);
        await(group->GetChildren(), branch.Get());
    }
    // The former list is now in `present`. Rows that the walk didn't reach go with it and `old` on
    // return, unless a click in progress still holds one.
    branches.Swap(present);
}

RefPointer<GroupTreeBranch> GroupTreeViewControl::BuildBranch(BrickGroup& group) {
    const RefPointer<GroupTreeBranch> branch(new GroupTreeBranch(*this, sceneControl, group, [this] { Relayout(); }));
    // OnCursorChanged reaches just the rows that exist at the time, so a later one is given the
    // current cursor here.
    branch->GetThumbnail().SetCursor(thumbnailCursor);
    return branch;
}

void GroupTreeViewControl::RefreshThumbnails(const Groups& groups) {
    std::unordered_set<const BrickGroup*> stale;
    // Climbs to the top, but stops at a group that is already in the set, as those above it are in
    // too. For two changed siblings, the second climb ends at their common parent.
    for (const RefPointer<BrickGroup>& group : groups)
        for (const BrickGroup* holder = group.Get(); holder && stale.insert(holder).second;)
            holder = holder->GetParent();
    for (const RefPointer<GroupTreeBranch>& branch : branches)
        if (stale.contains(&branch->GetGroup()))
            branch->GetThumbnail().OnModelEdited();
}

void GroupTreeViewControl::Relayout() {
    constexpr float indent = 40, gap = 2;
    Vector2 extent;
    float y = 0;
    for (const RefPointer<GroupTreeBranch>& branch : branches) {
        // The parent was placed or hidden earlier in this same pass, so hiding passes down: a row
        // below an open but hidden parent is hidden as well. Hidden rows take up no height.
        if (const GroupTreeBranch* above = branch->parent; above && (above->IsCollapsed() || !above->IsShown())) {
            branch->Hide();
            continue;
        }
        // With boxes 110 high, the rows start at 0, 112, 224 and so on; a row of depth 2 starts at
        // x 80.
        branch->ShowAt({indent * static_cast<float>(branch->depth), y});
        const Vector2 farCorner = branch->GetBox().GetPosition() + branch->GetBox().GetSize();
        extent = {Max(extent.x, farCorner.x), farCorner.y};
        y = farCorner.y + gap;
    }
    SetSize(extent);
    // Rows can move or vanish while the size stays the same, so this doesn't count on
    // RectangleChanged.
    KeepPicturesInSight();
    Invalidate();
}

void GroupTreeViewControl::KeepPicturesInSight() {
    const CellBuffers::Sight sight(*this);
    CellBuffers::Cells inSight;
    for (const RefPointer<GroupTreeBranch>& branch : branches)
        if (branch->IsShown() && sight.Meets(branch->GetBox()))
            inSight.PushBack(&branch->GetThumbnail());
    buffers.Keep(*this, std::move(inSight), CellBuffers::ModelResolution);
}

void GroupTreeViewControl::OnCursorChanged(CursorId shape, bool isForGroups) {
    const CursorId shown = isForGroups ? shape : CursorId::Pointer;
    // The exchange stores the new cursor and gives the old one; when they are equal, no picture
    // needs a change.
    if (std::exchange(thumbnailCursor, shown) == shown)
        return;
    for (const RefPointer<GroupTreeBranch>& branch : branches)
        branch->GetThumbnail().SetCursor(shown);
}

void GroupTreeViewControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    KeepPicturesInSight();
    RenderControl::RectangleChanged(oldPosition, oldSize);
}

void GroupTreeViewControl::ScaleChanged(const Vector2& oldScale) {
    KeepPicturesInSight();
    RenderControl::ScaleChanged(oldScale);
}

void GroupTreeViewControl::Draw(ControlDrawContext& context) {
    RenderControl::Draw(context);
    DrawConnectors(context);
}

// Down from the row above, and across.
void GroupTreeViewControl::DrawConnectors(ControlDrawContext& context) const {
    const Rect clip = context.GetLocalClip();
    const float top = clip.Position().y, bottom = top + clip.Size().y;
    for (const RefPointer<GroupTreeBranch>& branch : branches) {
        if (!branch->parent || !branch->IsShown())
            continue;
        const Vector2 from = branch->parent->GetConnectorPoint(), to = branch->GetConnectorPoint();
        // The parent lies above, so the line runs down from from.y to to.y. It is skipped only
        // when wholly outside the clip: with a clip from 200 to 400, a line from 50 to 600 is
        // still drawn.
        if (to.y < top || from.y > bottom)
            continue;
        context.DrawLine(from, {from.x, to.y}, Color::Black());
        context.DrawLine({from.x, to.y}, to, Color::Black());
    }
}

void GroupTreeViewControl::OnFinalRelease() {
    // The observers let go first, so no notice can rebuild or lay out rows while they are being
    // cleared. The rows go before the base, as their controls are children of this one.
    SceneObserver::OnFinalRelease();
    BrickConnectSceneControlObserver::OnFinalRelease();
    ControlObserver::OnFinalRelease();
    branches.Clear();
    RenderControl::OnFinalRelease();
}
}
