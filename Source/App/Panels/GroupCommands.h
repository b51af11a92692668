#pragma once
#include "Editing/EditorCommand.h"

// What the user can do with groups. Those for one group keep it alive. All but the last work on the selected bricks,
// and are grey without any.
namespace PLOQ {
class BrickGroup;

// A new group at the top.
class GroupToBrickGroupCommand : public EditorCommand {
public:
    explicit GroupToBrickGroupCommand(BrickConnectSceneControl& control);
};

class AddSubGroupCommand : public EditorCommand {
public:
    AddSubGroupCommand(BrickConnectSceneControl& control, BrickGroup& parent);
};

class AddPartsToGroupCommand : public EditorCommand {
public:
    AddPartsToGroupCommand(BrickConnectSceneControl& control, BrickGroup& group);
};

class MovePartsToParentGroupCommand : public EditorCommand {
public:
    MovePartsToParentGroupCommand(BrickConnectSceneControl& control, BrickGroup& group);
};

// Deletes the group, after a question. Its bricks stay in the model.
class UnGroupCommand : public EditorCommand {
public:
    UnGroupCommand(BrickConnectSceneControl& control, BrickGroup& group);
};
}
