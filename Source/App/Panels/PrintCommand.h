#pragma once
#include "Editing/EditorCommand.h"

namespace PLOQ {
// Prints the whole model, as a square in the top left corner of a page. Grey without bricks.
class PrintCommand : public EditorCommand {
public:
    explicit PrintCommand(BrickConnectSceneControl& control);

private:
    void Print();
};
}
