/*
 * Joins the script side of a control with an observer of its text: both observer callbacks end in
 * Tell, which calls the script method whose name it is given.
 */
#pragma once
#include "ScriptedUI/LuaControl.h"
#include "UI/TextInputControl.h"

namespace PLOQ {
// The script class "TextInputControl".
class LuaTextInputControl : public LuaControl, public TextInputControlObserver {
public:
    void Layout(const LayoutElement& element, LayoutContext& context) override;
    bool Attach(Control& newControl, const String& newName) override;
    void Detach() override;
    void OnFinalRelease() override;

private:
    void OnTextEntered(TextInputControl&) override { Tell("OnTextEntered"); }
    // The name must match the one Layout passes to DefineEventMethod, or a handler written in a
    // layout is not found.
    void OnTextChanged(TextInputControl&) override { Tell("OnTextChanged"); }
    void Tell(const char* event);
};
}
