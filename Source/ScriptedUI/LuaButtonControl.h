#pragma once
#include "Foundation/Command.h"
#include "ScriptedUI/LuaControl.h"

namespace PLOQ {
// The script class "ButtonControl": its layout describes the looks of the button's states, and may link it to a
// command. The button then runs that command, and is enabled with it.
class LuaButtonControl : public LuaControl, public CommandObserver {
public:
    void Layout(const LayoutElement& element, LayoutContext& context) override;
    using LuaControl::Detach;
    void OnFinalRelease() override;

protected:
    // Null without a link.
    RefPointer<Command> GetCommand() const { return CommandObserver::GetSubject(); }
    // Reads the children `prefix` + "Up", "Over", "Down" and "Disabled" into the looks from `firstIndex` on.
    void LayoutStates(const LayoutElement& element, const LayoutContext& context, const String& prefix,
                      unsigned firstIndex);

    void LayoutDrawing(RenderControl& target, const LayoutElement& element, LayoutContext& context) override;
    void ApplyImage(RenderControl& target, const LayoutImage& image) override;
    void ShiftImage(RenderControl& target, const Vector2& offset) override;
    void OnMouseClicked(Control& sender, const Vector2& point, int button) override;
    void OnAttached(Command* command) override { OnEnableChanged(command->GetEnable()); }
    void OnEnableChanged(bool isEnabled) override;
};
}
