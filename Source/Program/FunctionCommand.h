#pragma once
#include "Foundation/Command.h"

namespace PLOQ {
// A command that needs no class of its own. A toggleable one is toggled by its owner, not by being done.
class FunctionCommand : public Command {
public:
    explicit FunctionCommand(std::function<void()> work, Toggleable isToggleable = Toggleable::No)
        : Command(true, isToggleable), action(std::move(work)) {}

    void Do() override {
        if (GetEnable())
            action();
    }
    // Only its owner greys it.
    void UpdateEnable() override {}

private:
    const std::function<void()> action;
};
}
