#pragma once
#include "App/Panels/CellBuffers.h"
#include "App/Panels/GroupTreeBranch.h"
#include "Editing/BrickConnectSceneControlObserver.h"
#include "Model/SceneObserver.h"
#include "UI/RenderControl.h"

namespace PLOQ {
// The groups of the model, a row for each, indented below the group that it is in. It follows the scene by itself, and
// is as large as its rows; the layout scrolls and scales it. A row lives as long as its group is in the model.
class GroupTreeViewControl : public RenderControl,
                             private SceneObserver,
                             private BrickConnectSceneControlObserver,
                             private ControlObserver {
public:
    // Visible, and without a parent. The scene control outlives its use.
    GroupTreeViewControl(ControlManager& controlManager, BrickConnectSceneControl& editor);
    ~GroupTreeViewControl() override;

    // From the top down, with those that are folded away.
    const BasicArray<RefPointer<GroupTreeBranch>>& GetBranches() const { return branches; }

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    void ScaleChanged(const Vector2& oldScale) override;
    void Draw(ControlDrawContext& context) override;
    void OnFinalRelease() override;

private:
    using Groups = BasicArray<RefPointer<BrickGroup>>;

    void OnGroupsChanged(const Groups& added, const Groups& changed, const Groups&, const Groups&) override;
    void OnSceneReplaced() override;
    void OnCursorChanged(CursorId shape, bool isForGroups) override;
    // Of the window.
    void OnRectangleChanged(Control&, const Vector2&, const Vector2&) override { KeepPicturesInSight(); }

    void SyncBranches();
    RefPointer<GroupTreeBranch> BuildBranch(BrickGroup& group);
    // With those of all groups above them.
    void RefreshThumbnails(const Groups& groups);
    void Relayout();
    void KeepPicturesInSight();
    void DrawConnectors(ControlDrawContext& context) const;

    BrickConnectSceneControl& sceneControl;
    BasicArray<RefPointer<GroupTreeBranch>> branches;
    CursorId thumbnailCursor = CursorId::Pointer;
    CellBuffers buffers;
};
}
