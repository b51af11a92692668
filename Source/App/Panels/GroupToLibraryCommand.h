#pragma once
#include "Editing/EditorCommand.h"

namespace PLOQ {
// Keeps the selected bricks, with their groups, as a template of the present edition: in a new file below the user's
// folder "LibraryGroups", and in the application's palette. When the file can't be written the user is told, and there
// is no template.
class GroupToLibraryCommand : public EditorCommand {
public:
    explicit GroupToLibraryCommand(BrickConnectSceneControl& control);
};
}
