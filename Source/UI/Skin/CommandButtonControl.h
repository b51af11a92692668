#pragma once
#include "Foundation/Command.h"
#include "UI/ButtonControl.h"

namespace PLOQ {
// A button that runs a command when it is clicked, and is enabled while the command is.
class CommandButtonControl : public ButtonControl {
public:
    explicit CommandButtonControl(ControlManager& controlManager, Command* firstCommand = nullptr);

    // Held. Without one a click does nothing.
    Command* GetCommand() const { return command.Get(); }
    void SetCommand(Command* newCommand);

    void ParentChanged() override;
    void MouseClicked(const Vector2& point, int button) override;

private:
    class Watcher : public CommandObserver {
    public:
        explicit Watcher(Control& owner) : button(owner) {}
        void OnEnableChanged(bool isEnabled) override { button.SetEnable(isEnabled); }

    private:
        Control& button;
    };

    RefPointer<Command> command;
    Watcher watcher{*this};
};
}
