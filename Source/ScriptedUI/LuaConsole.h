#pragma once
#include "Scripting/LuaPrompt.h"
#include "UI/ContainerControl.h"
#include "UI/TextInputControl.h"
#include "UI/TextOutputControl.h"

namespace PLOQ {
// Where a developer types Lua: an input line, and above it what the lines have printed. See LuaPrompt.
class LuaConsole : public BufferedAbleRenderControl {
public:
    // The container becomes its child, and shows the output.
    LuaConsole(ControlManager& controlManager, ContainerControl& container, LuaState& state);

    // False when there is no font.
    [[nodiscard]] bool Create();

    TextInputControl& GetInput() const { return *input; }
    const TextOutputControl& GetOutput() const { return *output; }

private:
    class InputWatcher : public TextInputControlObserver, public ControlObserver {
    public:
        explicit InputWatcher(LuaConsole& owner) : console(owner) {}
        void OnTextEntered(TextInputControl&) override { console.RunLine(); }
        void OnShown(Control& line) override { line.SetKeyboardFocus(true); }
        void OnFinalRelease() override {}

    private:
        LuaConsole& console;
    };

    void RunLine();
    void Print(const String& text);

    const RefPointer<TextInputControl> input;
    const RefPointer<TextOutputControl> output;
    const RefPointer<ContainerControl> scroller;
    LuaPrompt prompt;
    InputWatcher watcher{*this};
};

// A console in a hidden window of its own, as the global `console`, which keeps it alive, and the command
// `consoleToggle` that shows and hides it. After RegisterScriptClasses. Null when a picture or the font is missing.
RefPointer<LuaConsole> CreateLuaConsole(LuaState& state, ControlManager& manager);
}
