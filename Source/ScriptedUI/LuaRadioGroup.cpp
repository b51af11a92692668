/*
 * Keeps a group of toggles in step with one index. A click arrives in OnToggledOn, a script's
 * choice in SetCurrent, and both lead to Apply, which sets every toggle and its shown control, and
 * then to the script's OnChanged. Layout adds entries and applies the current index to them.
 */
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LuaControl.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"
#include "UI/ScopedValue.h"
#include "UI/ToggleControl.h"

namespace PLOQ {
namespace {
// Toggles of which only the current one is on. Each may have a control that shows with it.
class LuaRadioGroup : public LuaLayout, public ToggleControlObserver {
public:
    unsigned GetCount() const { return entries.Size(); }
    unsigned GetCurrent() const { return current; }
    // With an index behind the last, none is on.
    void SetCurrent(unsigned index) {
        // The index is stored before scripts run, so a nested call with the same one ends here.
        // With three entries, 2 turns on the last, and 5 turns all off.
        if (std::exchange(current, index) == index)
            return;
        const RefPointer<LuaRadioGroup> held(this);
        Apply();
        CallLuaMethod("OnChanged", index);
    }

    void Layout(const LayoutElement& element, LayoutContext& context) override {
        LuaLayout::Layout(element, context);
        // Defined before the entries are added, since the first of them already calls it.
        context.DefineEventMethod(element, "OnChanged", "index");
        const unsigned oldCount = entries.Size();
        for (const RefPointer<LayoutElement>& child : element.children)
            if (child->name == "Button")
                AddEntry(*child, context);
        if (entries.Size() > oldCount)
            Apply();
    }

private:
    struct Entry {
        RefPointer<ToggleControl> toggle;
        RefPointer<Control> shown;
    };

    void AddEntry(const LayoutElement& element, const LayoutContext& context) {
        const Entry entry{ObjectOf<ToggleControl>(context.Lookup(element, "control").value_or(LuaObject())),
                          ReadControlAttribute(element, "show", context).value_or(nullptr)};
        // Both attributes have been looked up by now, so they do not count as unread.
        element.WarnOfUnread();
        if (!entry.toggle)
            return element.Warn("control leads to no toggle");
        entries.PushBack(entry);
        AddSubject(entry.toggle.Get());
        // Clicking the current toggle must not turn it off, or the group would have none on.
        entry.toggle->SetClickUntoggles(false);
        if (entries.Size() > 1)
            return;
        if (entry.shown)
            entry.shown->SetVisible(true);
        // The group begins at index 0, for which SetCurrent would return early, so the first entry
        // reports it here.
        CallLuaMethod("OnChanged", 0);
    }

    // Each step runs scripts, which may change the list.
    void Apply() {
        // Keeps OnToggledOn from taking these changes for clicks.
        const ScopedValue applying(isApplying, true);
        for (unsigned index = 0; index < entries.Size(); ++index) {
            // A copy, so that toggle and control stay alive if a script changes the list. The
            // count and `current` are read anew in each round for the same reason.
            const Entry entry = entries[index];
            entry.toggle->SetToggled(index == current);
            if (entry.shown)
                entry.shown->SetVisible(index == current);
        }
    }

    void OnToggledOn(ToggleControl& toggle) override {
        const Entry* entry = std::ranges::find_if(entries, [&](const Entry& each) { return each.toggle == &toggle; });
        if (!isApplying && entry != entries.end())
            SetCurrent(static_cast<unsigned>(entry - entries.begin()));
    }

    void OnUnbound() override {
        RemoveAllSubjects();
        // Taken out of the member first, so that releasing the controls does not happen inside the
        // list.
        const BasicArray<Entry> dropped = std::move(entries);
    }

    BasicArray<Entry> entries;
    unsigned current = 0;
    bool isApplying = false;
};
}

void RegisterRadioGroupClass(LuaState& state) {
    RegisterClass(state, "RadioGroup", "Layout")
        .Add("Create", [](const NewInstance& self) { (new LuaRadioGroup)->Bind(self); })
        .Add("SetCurrent", &LuaRadioGroup::SetCurrent)
        .Add("GetCurrent", &LuaRadioGroup::GetCurrent)
        .Add("GetCount", &LuaRadioGroup::GetCount);
}
}
