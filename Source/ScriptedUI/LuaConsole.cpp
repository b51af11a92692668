/*
 * Builds a developer's console from an input line and a scrolled output, and puts it into a hidden
 * window. A line entered reaches RunLine through the watcher, runs in the prompt, and its output
 * comes back through Print. CreateLuaConsole creates the parts from the inside outwards, then
 * gives scripts the window as `console` and a command that toggles it.
 */
#include "ScriptedUI/LuaConsole.h"
#include "Render/Font.h"
#include "Render/Render.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/LuaState.h"
#include "UI/ControlManager.h"
#include "UI/Skin/QMZWindowControl.h"
#include "UI/Skin/ScrollContainerControl.h"

namespace PLOQ {
// Needs the class Command as soon as it runs, but looks up `console` and `controlManager` only
// when the command is done.
static constexpr const char* ToggleScript = R"(
consoleToggle = Command:New(true)

function consoleToggle:Do()
    console:SetParent(controlManager:GetBackground())
    console:SetVisible(not console:GetVisible())
end
)";

LuaConsole::LuaConsole(ControlManager& controlManager, ContainerControl& container, LuaState& state)
    : BufferedAbleRenderControl(controlManager), input(new TextInputControl(controlManager)),
      output(new TextOutputControl(controlManager)), scroller(&container),
      prompt(state, [this](const String& text) { Print(text); }) {}

bool LuaConsole::Create() {
    Font::SystemTypeFontArgs arguments(Font::SystemType::System);
    arguments.size = 15;
    arguments.color = Color::Black();
    const RefPointer<Font> font = GetManager().GetRender().CreateObject<Font>(arguments);
    if (!font)
        return false;

    // The input comes before the scroller, whose lower edge is anchored to it.
    input->Create({.parent = this});
    input->SetFont(font.Get());
    input->SetHeightInLines(1);
    input->SetAxisFillAnchors(Axis::X);
    input->SetAxisAnchor(Axis::Y, AnchorEdge::End, AnchorEdge::End);
    // Two observer bases, two subscriptions: one hears entered text, the other hears that the line
    // is shown and gives it the keyboard focus.
    watcher.TextInputControlObserver::AddSubject(input.Get());
    watcher.ControlObserver::AddSubject(input.Get());
    // Leaves at least one line's height for the output: an input 20 high gives a minimum height of
    // 40. The input must have its font and height by now.
    SetMinSize({10, 2 * input->GetSize().y});

    output->Create({});
    output->SetFont(font.Get());
    scroller->Control::Create({.parent = this});
    scroller->SetContent(*output);
    scroller->SetAxisFillAnchors(Axis::X);
    // From the top of the console down to the top of the input, so the two don't overlap when the
    // window changes its size.
    scroller->SetAxisAnchors(Axis::Y, AnchorDescription::Between(AnchorEdge::Start, AnchorEdge::Start),
                             AnchorDescription::Between(AnchorEdge::End, AnchorEdge::Start, 0, input.Get()));
    return Control::Create({.parent = GetParent(), .rectangle = GetRect(), .isHitWithoutMask = true});
}

void LuaConsole::RunLine() {
    // The line that runs may remove the console itself.
    const HeldControl held(this);
    const String line = input->GetText();
    // Emptied before the line runs, so text that the line itself puts into the input is not wiped
    // out.
    input->SetText({});
    prompt.Run(line);
}

void LuaConsole::Print(const String& text) {
    output->AddLine(text);
    // The height is read after the line was added, so the view goes to the new end.
    scroller->ScrollTo(Axis::Y, output->GetSize().y);
}

RefPointer<LuaConsole> CreateLuaConsole(LuaState& state, ControlManager& manager) {
    const RefPointer<ScrollContainerControl> scroller(new ScrollContainerControl(manager));
    const RefPointer<LuaConsole> console(new LuaConsole(manager, *scroller, state));
    const RefPointer<QMZWindowControl> window(new QMZWindowControl(manager));
    // Stops at the first part that can't be created, before anything is registered with the
    // script.
    if (!scroller->CreateBars() || !console->Create() || !window->Create(QMZWindowControl::Buttons::Silent))
        return nullptr;
    window->Create({.parent = &manager.GetMainRoot(), .isHitWithoutMask = true, .isVisible = false});
    window->SetTitle("Lua console");
    window->SetContent(*console);
    window->SetContentMinimumSize(console->GetMinSize());
    window->SetRectangle(Rect(Vector2(40, 10), 400, 200));

    // The script knows the window, not the console inside it, so hiding `console` hides the frame
    // as well.
    RegisterLuaControl(state, "", "console", *window);
    state.DoString(ToggleScript, "=consoleToggle");
    return console;
}
}
