#pragma once
#include "UI/Skin/DropDownControl.h"
#include "UI/Skin/QMZSliderControl.h"
#include "UI/ToggleControl.h"

namespace PLOQ {
// One row of the preferences dialog. It writes its preference as soon as the user changes it.
class PreferenceControl : public RenderControl {
public:
    enum class Restart { NotNeeded, Needed };

    PreferenceControl(ControlManager& controlManager, const String& preference, Restart when);

    // Shows the preference as it is now, and remembers that.
    void Snapshot();
    bool IsChanged() const { return GetValue() != remembered; }
    bool NeedsRestart() const { return restart == Restart::Needed; }
    // To the snapshot.
    void Revert();
    // To what holds without a choice of the user's.
    void ResetToDefault();

    void SetRowEnabled(bool isEnabled);
    // For the rows that depend on this one.
    virtual bool IsOn() const { return IsEnabled(); }

protected:
    // What is shown, as the preference has it.
    virtual String GetValue() const = 0;
    virtual void ShowPreference() = 0;
    void Apply();

    const String key;

private:
    const Restart restart;
    String remembered;
};

// All three are false when a picture is missing. They end up under `newParent`, as large as their parts.
class PreferenceControlBool : public PreferenceControl, private ToggleControlObserver {
public:
    using PreferenceControl::PreferenceControl;
    [[nodiscard]] bool Create(Control& newParent, const String& text);
    bool IsOn() const override { return IsEnabled() && toggle->GetToggled(); }
    void OnFinalRelease() override;

private:
    String GetValue() const override { return toggle->GetToggled() ? "yes" : "no"; }
    void ShowPreference() override;
    void OnToggledOn(ToggleControl&) override { Apply(); }
    void OnToggledOff(ToggleControl&) override { Apply(); }

    RefPointer<ToggleControl> toggle;
};

class PreferenceControlDropDown : public PreferenceControl, private DropDownControlObserver {
public:
    struct Entry {
        String value, name;
    };

    using PreferenceControl::PreferenceControl;
    // Also false without entries. A value that is none of theirs counts as the first. `listParent` has room for the
    // open list.
    [[nodiscard]] bool Create(Control& newParent, Control& listParent, const String& text,
                              const BasicArray<Entry>& offered);
    void OnFinalRelease() override;

private:
    String GetValue() const override { return entries[dropDown->GetSelectedIndex()].value; }
    void ShowPreference() override;
    void OnItemSelected(Control&, int index) override;

    BasicArray<Entry> entries;
    RefPointer<RenderControl> label;
    RefPointer<DropDownControl> dropDown;
};

class PreferenceControlSlider : public PreferenceControl, private SliderControlObserver {
public:
    using PreferenceControl::PreferenceControl;
    // From 0.
    [[nodiscard]] bool Create(Control& newParent, const String& text, unsigned maximum, unsigned step);
    void OnFinalRelease() override;

private:
    String GetValue() const override;
    void ShowPreference() override;
    void OnSliderControlValueChanged(SliderControl&, float, float) override { Apply(); }

    RefPointer<RenderControl> label;
    RefPointer<QMZSliderControl> slider;
};
}
