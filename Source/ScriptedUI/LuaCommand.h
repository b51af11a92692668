#pragma once
#include "Foundation/Command.h"
#include "Scripting/BindableLuaObject.h"

namespace PLOQ {
// A command that a script has made: the methods Do and UpdateEnable of its table do the work. Without its table it is
// disabled.
class LuaCommand : public Command, public BindableLuaObject {
public:
    using Command::Command;

    void Do() override;
    void UpdateEnable() override;

private:
    void OnUnbound() override { SetEnable(false); }
};

// "Command" for those of scripts, and "CommandAdapter" for those of the program.
void RegisterCommandClasses(LuaState& state);

// The command of a table of either class; else null.
RefPointer<Command> CommandOf(const LuaObject& value);
// Its table, which is made when it has none.
LuaObject GetLuaObjectForCommand(LuaState& state, Command* command);
// With nil the observer leaves its command. A value that is no command changes nothing, and answers false.
bool ConnectCommandObserver(CommandObserver& observer, const LuaObject& value);
}
