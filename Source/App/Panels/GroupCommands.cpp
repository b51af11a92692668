/*
 * Builds each command from two functions given to EditorCommand: a condition, and an action that
 * goes through the control's GroupEdits. The actions read the selection when they run, not when
 * the command is made, so one command can serve changing selections. They capture the control by
 * reference, so it has to outlive them.
 */
#include "App/Panels/GroupCommands.h"
#include "Editing/GroupEdits.h"
#include "Editing/SceneSelection.h"
#include "Model/BrickGroup.h"
#include "Model/Part.h"
#include "Program/Messages.h"

namespace PLOQ {
using HeldGroup = RefPointer<BrickGroup>;

// A copy, since whoever hears of an edit may change the selection.
static GroupEdits::Parts GetSelected(const BrickConnectSceneControl& control) {
    return control.GetSelection().GetParts();
}

// The null parent is what sets this apart from AddSubGroupCommand, which passes a group.
GroupToBrickGroupCommand::GroupToBrickGroupCommand(BrickConnectSceneControl& control)
    : EditorCommand(control, HasSelection,
                    [&control] { control.GetGroupEdits().AddGroup(nullptr, GetSelected(control)); }) {}

AddSubGroupCommand::AddSubGroupCommand(BrickConnectSceneControl& control, BrickGroup& parent)
    : EditorCommand(control, HasSelection, [&control, held = HeldGroup(&parent)] {
          control.GetGroupEdits().AddGroup(held.Get(), GetSelected(control));
      }) {}

AddPartsToGroupCommand::AddPartsToGroupCommand(BrickConnectSceneControl& control, BrickGroup& group)
    : EditorCommand(control, HasSelection, [&control, held = HeldGroup(&group)] {
          control.GetGroupEdits().AddPartsToGroup(*held, GetSelected(control));
      }) {}

MovePartsToParentGroupCommand::MovePartsToParentGroupCommand(BrickConnectSceneControl& control, BrickGroup& group)
    : EditorCommand(control, HasSelection, [&control, held = HeldGroup(&group)] {
          control.GetGroupEdits().MovePartsToParentGroup(*held, GetSelected(control));
      }) {}

// Its condition is always true because it works on the held group and not on the selection.
UnGroupCommand::UnGroupCommand(BrickConnectSceneControl& control, BrickGroup& group)
    : EditorCommand(
          control, [](auto&) { return true; },
          [&control, held = HeldGroup(&group)] {
              // The question belongs to the action, so it comes with every run, and a no leaves
              // the group as it is.
              if (AskUser("DOYOUWANTTODELETEGROUP", "DOYOUWANTTODELETEGROUPTITLE"))
                  control.GetGroupEdits().UnGroup(*held);
          }) {}
}
