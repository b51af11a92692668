#pragma once
#include "App/Modes/Mode.h"
#include "Foundation/BasicArray.h"

namespace PLOQ {
class EditMode;
class PrimitiveElementBrick;

// Copies of bricks, which belong to no scene: so they outlive New and Open.
using BricksClipBoard = BasicArray<RefPointer<PrimitiveElementBrick>>;

// The commands of the menu Edit that no panel brings, and the clipboard.
class EditCommands {
public:
    explicit EditCommands(EditMode& owner);
    ~EditCommands();

    void Create();

private:
    void Cut();
    void Copy();
    void Paste();
    void Import();
    void Delete();
    void InvertSelection();

    EditMode& mode;
    BrickConnectSceneControl& control;
    BricksClipBoard clipBoard;
    RefPointer<Command> paste;
};
}
