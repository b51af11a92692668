#include "UI/Skin/CommandButtonControl.h"

namespace PLOQ {
CommandButtonControl::CommandButtonControl(ControlManager& controlManager, Command* firstCommand)
    : ButtonControl(controlManager) {
    SetCommand(firstCommand);
}

void CommandButtonControl::SetCommand(Command* newCommand) {
    watcher.SetSubject(newCommand);
    command = newCommand;
    if (command)
        SetEnable(command->GetEnable());
}

void CommandButtonControl::ParentChanged() {
    // Create enables every control, just before it gives it its parent.
    if (command)
        SetEnable(command->GetEnable());
    ButtonControl::ParentChanged();
}

void CommandButtonControl::MouseClicked(const Vector2& point, int button) {
    // It may let go of the button, or give it another command.
    if (const RefPointer<Command> kept = command; kept && button == LeftButton && kept->GetEnable())
        kept->Do();
    ButtonControl::MouseClicked(point, button);
}
}
