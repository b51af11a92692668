#pragma once
#include "UI/Control.h"

namespace PLOQ {
class BrickConnectSceneControl;
class BrickGroup;
class BrickGroupControl;
class ButtonControl;
class Command;
class RenderControl;

// One row of the GroupTreeViewControl: a box with the group's picture and buttons, and at its left the button that
// folds the rows below. Its controls are children of the tree, and leave it when the row goes.
class GroupTreeBranch : public ControlObserver {
public:
    // `onFolded` is called when the user has opened or closed it.
    GroupTreeBranch(Control& tree, BrickConnectSceneControl& editor, BrickGroup& group, std::function<void()> onFolded);
    ~GroupTreeBranch() override;

    BrickGroup& GetGroup() const;
    BrickGroupControl& GetThumbnail() const { return *thumbnail; }
    RenderControl& GetBox() const { return *box; }
    ButtonControl& GetDisclosureButton() const { return *disclosureButton; }
    bool IsCollapsed() const { return isCollapsed; }

    // In the tree's units, as the next one.
    void ShowAt(const Vector2& corner);
    void Hide();
    bool IsShown() const;
    // Where the lines of the tree meet it.
    Vector2 GetConnectorPoint() const;

    // Null at the top. The tree sets both.
    GroupTreeBranch* parent = nullptr;
    unsigned depth = 0;

private:
    void AddButton(Command* command, const char* look, const Vector2& corner, const char* tooltipKey);
    void OnMouseClicked(Control& sender, const Vector2& point, int button) override;
    void ApplyCurrentTool() const;
    void SetCollapsed(bool collapses);

    BrickConnectSceneControl& sceneControl;
    const std::function<void()> tellFolded;
    const RefPointer<RenderControl> box;
    const RefPointer<BrickGroupControl> thumbnail;
    const RefPointer<ButtonControl> disclosureButton;
    BasicArray<RefPointer<ButtonControl>> buttons;
    bool isCollapsed = false;
};
}
