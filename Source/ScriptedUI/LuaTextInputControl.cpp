/*
 * Lets layouts and scripts set up a text input field and hear of its changes. Layout reads an
 * element's attributes into the field, Attach starts observing it, and the field's events go
 * through Tell to the script method of the same name. The class registered at the end gives
 * scripts Create and methods that act on the native field. The manager and the layout store are
 * captured there by reference, so both must outlive the script calls.
 */
#include "ScriptedUI/LuaTextInputControl.h"
#include "Render/Font.h"
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LayoutResources.h"
#include "ScriptedUI/NewsForScripts.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"

namespace PLOQ {
void LuaTextInputControl::Layout(const LayoutElement& element, LayoutContext& context) {
    const RefPointer<TextInputControl> field = GetControlAs<TextInputControl>();
    if (!field)
        return;
    LuaControl::Layout(element, context);
    // An absent result and a null font both come out as null here, and the field then keeps the
    // font it has.
    if (const auto font = ReadFontAttribute(element, context.GetStore(), field->GetManager()).value_or(nullptr))
        field->SetFont(font.Get());
    if (const auto text = element.ReadText("text"))
        field->SetText(*text);
    if (const auto lines = element.ReadInteger("resizeHeightToFitLines"))
        field->SetHeightInLines(*lines);
    // The answer is cast straight to Kind, so this list has to stay in the order of that enum.
    if (const auto mode = element.ReadKeyword("mode", {"FreeText", "Int", "UInt", "Real"}))
        field->SetMode(static_cast<TextInputControl::Kind>(*mode));
    if (const auto color = element.ReadRect("disabledColor"))
        field->SetDisabledColor({color->x0, color->y0, color->x1, color->y1});
    // Defined last, so the text set above is not reported to a handler that this element is only
    // now defining.
    for (const char* event : {"OnTextEntered", "OnTextChanged"})
        context.DefineEventMethod(element, event, "sender");
}

bool LuaTextInputControl::Attach(Control& newControl, const String& newName) {
    TextInputControl* field = dynamic_cast<TextInputControl*>(&newControl);
    // The kind is checked before the base attaches, so a control of another kind is refused with
    // nothing to undo.
    if (!field || !LuaControl::Attach(newControl, newName))
        return false;
    TextInputControlObserver::AddSubject(field);
    return true;
}

void LuaTextInputControl::Detach() {
    TextInputControlObserver::RemoveAllSubjects();
    LuaControl::Detach();
}

void LuaTextInputControl::OnFinalRelease() {
    TextInputControlObserver::OnFinalRelease();
    LuaControl::OnFinalRelease();
}

void LuaTextInputControl::Tell(const char* event) {
    // Work that the handler hands to DoWhenProgramIsFree is put off while this stands.
    const NewsForScripts news;
    if (LuaCall call(*this, event); call.IsCallable())
        call.Run(GetTable());
}

void RegisterTextInputControlClass(LuaState& state, ControlManager& manager, const LayoutStore& store) {
    RegisterClass(state, "TextInputControl", "Control")
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent) {
                 (new LuaTextInputControl)->CreateControl(self, parent, new TextInputControl(manager));
             })
        .Add("SetText", &TextInputControl::SetText)
        .Add("GetText", &TextInputControl::GetText)
        .Add("SelectAll", &TextInputControl::SelectAll)
        .Add("ResizeHeightToFitLines", [](TextInputControl& field, int lines) { field.SetHeightInLines(lines); })
        .Add("SetFont", [&store](TextInputControl& field, const String& name, LuaArguments& arguments) {
            const RefPointer<Font> font = ReadFontDescription(name, store, field.GetManager()).value_or(nullptr);
            if (!font)
                arguments.Refuse(2, name.ToUTF8() + " does not specify a valid font description");
            field.SetFont(font.Get());
        });
}
}
