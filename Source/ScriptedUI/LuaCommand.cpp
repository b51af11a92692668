/*
 * Lets scripts make commands and use those of the program. A LuaCommand passes Do and UpdateEnable
 * on to its script table, while the class "CommandAdapter" wraps an existing Command for scripts.
 * Both share the state methods from AddCommandState, and CommandOf accepts a table of either.
 */
#include "ScriptedUI/LuaCommand.h"
#include "ScriptedUI/NewsForScripts.h"
#include "Scripting/AdapterBindableLuaObject.h"
#include "Scripting/LuaClass.h"

namespace PLOQ {
// The defaults for scripts: Do does nothing and UpdateEnable enables, so a script that replaces
// just Do has a command that every update enables.
static constexpr const char* CommandClassScript = R"(
function Command:New(enabled, toggleable)
    local instance = setmetatable({}, self.classMetatable)
    instance:Create(enabled, toggleable)
    return instance
end

function Command:Do()
end

function Command:UpdateEnable()
    self:SetEnable(true)
end
)";

void LuaCommand::Do() {
    // The toggled state arrives as 0 or 1. In Lua 0 counts as true, so a script has to compare the
    // number.
    CallLuaMethod("Do", static_cast<int>(GetToggled()));
}

void LuaCommand::UpdateEnable() {
    CallLuaMethod("UpdateEnable", static_cast<int>(GetToggled()));
}

template <class Self> static LuaClass& AddCommandState(LuaClass& commands) {
    return commands.Add("SetEnable", [](Self& command, TrueByDefault enable) { command.SetEnable(enable); })
        .Add("GetEnable", [](Self& command) { return command.GetEnable(); })
        .Add("GetToggleable", [](Self& command) { return command.GetToggleable(); })
        .Add("GetToggled", [](Self& command) { return command.GetToggled(); })
        .Add("Toggle", [](Self& command, std::optional<bool> toggled) {
            // Without an argument the state flips; with one it is set to that value.
            command.SetToggled(toggled.value_or(!command.GetToggled()));
        });
}

void RegisterCommandClasses(LuaState& state) {
    LuaClass ofScripts = RegisterClass(state, "Command", "Object");
    AddCommandState<LuaCommand>(ofScripts).Add("Create", [](const NewInstance& self, bool enabled, bool toggleable) {
        (new LuaCommand(enabled, toggleable ? Toggleable::Yes : Toggleable::No))->Bind(self);
    });
    // Must follow the registration, because the script adds its functions to the table Command.
    state.DoString(CommandClassScript, "=Command");

    LuaClass ofProgram = RegisterClass(state, "CommandAdapter", "Object");
    AddCommandState<Command>(ofProgram)
        .ForbidNew()
        .Add("Do",
             [](LuaState& lua, Command& command) {
                 // The command runs later, not within the script's call, and the captured
                 // reference keeps it alive until then.
                 DoWhenProgramIsFree(lua, [held = RefPointer<Command>(&command)] { held->Do(); });
             })
        .Add("UpdateCommandEnable", &Command::UpdateEnable);
}

RefPointer<Command> CommandOf(const LuaObject& value) {
    return ObjectOf<Command>(value);
}

LuaObject GetLuaObjectForCommand(LuaState& state, Command* command) {
    return ExposeObject(state, command, "CommandAdapter");
}

bool ConnectCommandObserver(CommandObserver& observer, const LuaObject& value) {
    const RefPointer<Command> command = CommandOf(value);
    // Nil passes on with a null command, which makes the observer let go of its subject.
    if (!command && !value.IsNil())
        return false;
    observer.SetSubject(command.Get());
    return true;
}
}
