/*
 * Gives scripts tooltips with one text or with a short and an extended one. A shared base class
 * holds the native tooltip, binds it to a script table and reads the layout; the two subclasses
 * differ in how they set texts. Scripts create the tooltip through the template at the end, while
 * attaching, removing and refreshing are registered once on the common class.
 */
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LayoutResources.h"
#include "ScriptedUI/LuaControl.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"
#include "Settings/LocalizedString.h"
#include "UI/Skin/Tooltips.h"

namespace PLOQ {
namespace {
// Unlike other augmentations, a tooltip stays with its control when its table goes.
class LuaTooltipAugmentation : public LuaLayout {
public:
    explicit LuaTooltipAugmentation(TooltipAugmentation* steered) : tooltip(steered) {}

    void Create(const LuaObject& self, Control* control) {
        // The object is fresh from new and has no owner yet, so this reference keeps it alive
        // until Bind and the attaching are done.
        const RefPointer<LuaLayout> held(this);
        Bind(self);
        // Without a control the tooltip is bound but unattached, and SetTooltip can attach it
        // later.
        if (control)
            tooltip->Attach(*control);
    }
    virtual void SetText(const String& text) = 0;
    virtual void SetLocText(const String& key) { SetText(LocalizedString(key)); }

    void Layout(const LayoutElement& element, LayoutContext& context) override {
        LuaLayout::Layout(element, context);
        if (const auto clipper = ReadControlAttribute(element, "clipper", context))
            tooltip->SetBoundsControl(clipper->Get());
        if (const auto text = ReadShownText(element))
            SetText(*text);
        // Read after the plain text, so the localized one wins when an element gives both.
        if (const auto key = element.ReadText("locText"))
            SetLocText(*key);
    }
    Object* GetWrapped() const override { return tooltip.Get(); }

protected:
    // Set once and never exchanged. The subclasses rely on that: their static casts hold because
    // each passes its own tooltip type to the constructor.
    const RefPointer<TooltipAugmentation> tooltip;
};

class LuaStandardTextTooltipAugmentation : public LuaTooltipAugmentation {
public:
    LuaStandardTextTooltipAugmentation() : LuaTooltipAugmentation(new StandardTextTooltipAugmentation) {}
    void SetText(const String& text) override { static_cast<StandardTextTooltipAugmentation&>(*tooltip).SetText(text); }
};

class LuaExtendedTextTooltipAugmentation : public LuaTooltipAugmentation {
public:
    LuaExtendedTextTooltipAugmentation() : LuaTooltipAugmentation(new ExtendedTextTooltipAugmentation) {}
    // With one plain text given, it serves as both the short and the extended text.
    void SetText(const String& text) override { GetTooltip().SetTexts(text, text); }
    void SetLocText(const String& key) override {
        const LocalizedString text(key);
        LocalizedString extended;
        // For the key "save" the extended text is looked up as "saveExtended". When that is not
        // found, the short text stands in for it.
        GetTooltip().SetTexts(text, extended.Lookup(key + "Extended") ? extended : text);
    }

private:
    ExtendedTextTooltipAugmentation& GetTooltip() const {
        return static_cast<ExtendedTextTooltipAugmentation&>(*tooltip);
    }
};
}

// The wrapper type decides which tooltip Create makes. SetText and SetLocText are named through
// the base and reach the subclass as virtual calls.
template <class Wrapper> static void RegisterTextTooltipClass(LuaState& state, const char* className) {
    RegisterClass(state, className, "TooltipAugmentation")
        .Add("Create", [](const NewInstance& self, Control* control) { (new Wrapper)->Create(self, control); })
        .Add("SetText", &LuaTooltipAugmentation::SetText)
        .Add("SetLocText", &LuaTooltipAugmentation::SetLocText);
}

void RegisterTooltipAugmentationClasses(LuaState& state) {
    RegisterClass(state, "TooltipAugmentation", "ControlAugmentation")
        .Add("SetTooltip", [](TooltipAugmentation& tooltip, Control& control) { tooltip.Attach(control); })
        .Add("RemoveTooltip", &TooltipAugmentation::Detach)
        .Add("TooltipChanged", &TooltipAugmentation::Refresh);
    // These follow the class registered above because they name it as their base.
    RegisterTextTooltipClass<LuaStandardTextTooltipAugmentation>(state, "StandardTextTooltipAugmentation");
    RegisterTextTooltipClass<LuaExtendedTextTooltipAugmentation>(state, "ExtendedTextTooltipAugmentation");
}
}
