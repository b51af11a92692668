/*
 * Builds and drives the controls of one row: a box that holds the picture and four command
 * buttons, and beside it the fold button, a second child of the tree. The tree places or hides the
 * row with ShowAt and Hide. Clicks arrive in OnMouseClicked: the picture hands the group's parts
 * to the current tool, while the fold button flips the state and then calls back, so that the tree
 * can lay its rows out again. The row itself never touches the rows below it.
 */
#include "App/Panels/GroupTreeBranch.h"
#include "App/Panels/GroupCommands.h"
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Model/Part.h"
#include "Settings/LocalizedString.h"
#include "UI/Skin/CommandButtonControl.h"
#include "UI/Skin/Tooltips.h"
#include "View/BrickGroupControl.h"

namespace PLOQ {
GroupTreeBranch::GroupTreeBranch(Control& tree, BrickConnectSceneControl& editor, BrickGroup& group,
                                 std::function<void()> onFolded)
    : sceneControl(editor), tellFolded(std::move(onFolded)), box(new RenderControl(tree.GetManager())),
      thumbnail(new BrickGroupControl(tree.GetManager(), editor.GetSceneManager())),
      disclosureButton(new ButtonControl(tree.GetManager())) {
    box->Create({.parent = &tree, .isVisible = false});
    box->SetImageByName("QMZgraphics01.groupbox");

    thumbnail->Create({.parent = box.Get(), .rectangle = Rect({58, 12}, 99, 98)});
    thumbnail->SetGroup(&group);
    AddSubject(thumbnail.Get());

    AddButton(new UnGroupCommand(editor, group), "QMZgraphics01.deletebutton", {153, 5}, "DELETEGROUPTOOLTIP");
    AddButton(new AddSubGroupCommand(editor, group), "IconGeneral.createsubgroupbutton", {12, 85},
              "CREATESUBGROUPTOOLTIP");
    AddButton(new AddPartsToGroupCommand(editor, group), "IconGeneral.addbricksbutton", {7, 3}, "ADDTOGROUPTOOLTIP");
    AddButton(new MovePartsToParentGroupCommand(editor, group), "IconGeneral.removebricksbutton", {7, 44},
              "REMOVEFROMGROUPTOOLTIP");

    disclosureButton->Create({.parent = &tree, .isHitWithoutMask = true, .isVisible = false});
    // The flag is false already; the call is made for the look that comes with it.
    SetCollapsed(false);
    AddSubject(disclosureButton.Get());
}

GroupTreeBranch::~GroupTreeBranch() {
    RemoveAllSubjects();
}

void GroupTreeBranch::AddButton(Command* command, const char* look, const Vector2& corner, const char* tooltipKey) {
    const RefPointer<ButtonControl> button(new CommandButtonControl(box->GetManager(), command));
    button->CreateWithLook(look, {.parent = box.Get(), .rectangle = Rect(corner, 0, 0), .isHitWithoutMask = true});
    // One key serves both texts: "ADDTOGROUPTOOLTIP" gives the short one and
    // "ADDTOGROUPTOOLTIPEXTENDED" the long one, so a new button needs both entries.
    CreateExtendedTextTooltip(*button, LocalizedString(tooltipKey), LocalizedString(String(tooltipKey) + "EXTENDED"));
    buttons.PushBack(button);
}

BrickGroup& GroupTreeBranch::GetGroup() const {
    return *thumbnail->GetGroup();
}

// The box is moved right by the button's width even when the button stays hidden, so boxes of one
// depth line up. The button is centred on the box's height: 20 high beside a box of 110, it starts
// 45 below the corner.
void GroupTreeBranch::ShowAt(const Vector2& corner) {
    const Vector2 buttonSize = disclosureButton->GetSize();
    box->SetPosition(corner + Vector2(buttonSize.x, 0));
    box->SetVisible(true);
    disclosureButton->SetPosition(corner + Vector2(0, (box->GetSize().y - buttonSize.y) / 2));
    disclosureButton->SetVisible(!GetGroup().GetChildren().IsEmpty());
}

void GroupTreeBranch::Hide() {
    box->SetVisible(false);
    disclosureButton->SetVisible(false);
}

bool GroupTreeBranch::IsShown() const {
    return box->IsVisible();
}

Vector2 GroupTreeBranch::GetConnectorPoint() const {
    const Vector2 corner = disclosureButton->GetPosition(), size = disclosureButton->GetSize();
    // Without the button, the line goes on to the box.
    const float across = disclosureButton->IsVisible() ? size.x / 2 : size.x;
    // For a button at x 40 that is 17 wide, this gives 48 when it is visible and 57 when it isn't,
    // which is the left edge of the box.
    return {std::floor(corner.x + across), std::floor(corner.y + size.y / 2)};
}

void GroupTreeBranch::OnMouseClicked(Control& sender, const Vector2&, int button) {
    if (button != LeftButton)
        return;
    // The tool may delete the group.
    const RefPointer<GroupTreeBranch> held(this);
    if (&sender == thumbnail.Get())
        return ApplyCurrentTool();
    // Only the picture and this button are observed, so here the sender is the button. The state
    // has to change before the callback, because the tree's layout reads it.
    SetCollapsed(!isCollapsed);
    tellFolded();
}

void GroupTreeBranch::ApplyCurrentTool() const {
    // The reference keeps the tool alive until ApplyTo returns. Without a current tool the click
    // does nothing.
    const RefPointer<BrickConnectSceneControlTool> tool(sceneControl.GetSceneManager().GetCurrentTool());
    BasicArray<RefPointer<Part>> parts;
    GetGroup().CollectParts(parts);
    if (tool)
        tool->ApplyTo(parts);
}

void GroupTreeBranch::SetCollapsed(bool collapses) {
    isCollapsed = collapses;
    // A look is named after what a click would bring.
    disclosureButton->SetLook(isCollapsed ? "QMZgraphics01.disclosurebutton.open"
                                          : "QMZgraphics01.disclosurebutton.closed");
}
}
