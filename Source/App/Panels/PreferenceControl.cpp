/*
 * Ties the rows of a settings page to stored preferences, one key for each row. ShowPreference
 * brings the stored value into the widget, GetValue reads the widget as text, and Apply writes
 * that text back. Snapshot and Revert frame an editing session: the first remembers the value on
 * show, the second stores it again. The three kinds of row differ in their widget and in how they
 * treat a value that is absent.
 */
#include "App/Panels/PreferenceControl.h"
#include "Foundation/ValueText.h"
#include "Program/QMZApplication.h"
#include "Settings/Preferences.h"
#include "UI/Skin/SkinWidgets.h"

namespace PLOQ {
PreferenceControl::PreferenceControl(ControlManager& controlManager, const String& preference, Restart when)
    : RenderControl(controlManager), key(preference), restart(when) {
    SetTransparent(true);
}

void PreferenceControl::Snapshot() {
    ShowPreference();
    // Taken from the widget after it was filled, not from the store, so later comparisons are
    // between values in the same form.
    remembered = GetValue();
}

void PreferenceControl::Revert() {
    // An unchanged row writes nothing, so a key without an entry stays without one.
    if (!IsChanged())
        return;
    Preferences::Instance()->SetString(key, remembered);
    ShowPreference();
}

void PreferenceControl::ResetToDefault() {
    Preferences::Instance()->Remove(key);
    ShowPreference();
}

// A control's alpha reaches its children only through a buffer, which not every graphics card has.
static void SetAlphaOfParts(const Control& whole, float alpha) {
    for (Control* part : whole.GetChildren()) {
        if (auto* drawn = dynamic_cast<RenderControl*>(part))
            drawn->SetAlpha(alpha);
        // Goes on below parts that aren't drawn themselves, as their children may be.
        SetAlphaOfParts(*part, alpha);
    }
}

void PreferenceControl::SetRowEnabled(bool isEnabled) {
    // In this order: a button that changes its look gets its full colour back.
    SetEnable(isEnabled);
    SetAlphaOfParts(*this, isEnabled ? 1 : 0.25f);
}

void PreferenceControl::Apply() {
    Preferences::Instance()->SetString(key, GetValue());
}

static RefPointer<RenderControl> CreateRowLabel(Control& row, const String& text) {
    const RefPointer<RenderControl> label = CreateTextLabel(row, QMZApplication::Get().GetFont(FontUse::Label), text);
    if (label)
        label->SetAxisAnchor(Axis::Y, AnchorEdge::Center, AnchorEdge::Center);
    return label;
}

bool PreferenceControlBool::Create(Control& newParent, const String& text) {
    Control::Create({.parent = &newParent});
    toggle = CreateCheckBox(*this, {}, text, 45);
    if (!toggle)
        return false;
    SetSize(toggle->GetSize());
    ShowPreference();
    // Observed only after the stored value is shown, so that filling the box isn't taken for a
    // click.
    AddSubject(toggle.Get());
    return true;
}

void PreferenceControlBool::ShowPreference() {
    toggle->SetToggled(Preferences::Instance()->GetBoolOr(key, false));
}

void PreferenceControlBool::OnFinalRelease() {
    ToggleControlObserver::OnFinalRelease();
    PreferenceControl::OnFinalRelease();
}

bool PreferenceControlDropDown::Create(Control& newParent, Control& listParent, const String& text,
                                       const BasicArray<Entry>& offered) {
    Control::Create({.parent = &newParent});
    entries = offered;
    label = CreateRowLabel(*this, text);
    dropDown = new DropDownControl(GetManager(), DropDownControl::Telling::Always);
    // An empty list is refused because ShowPreference would otherwise start at index -1.
    if (entries.IsEmpty() || !label || !dropDown->Create(this, nullptr, {165, 0}))
        return false;
    label->ResizeToFitText(135);
    for (const Entry& entry : entries) {
        const RefPointer<Control> item = CreateStretchableTextButton(dropDown->GetList(), entry.name);
        if (!item)
            return false;
        dropDown->AddItem(*item);
    }
    dropDown->SetListParent(listParent);
    // The list begins at 165 and the label is held to 135, so the row ends at the list's right
    // edge.
    SetSize({dropDown->GetRect().x1, Max(dropDown->GetSize().y, label->GetSize().y)});
    // Observed before the value is shown, unlike in the other rows: OnItemSelected puts the
    // entry's name on the closed list, and the first selection needs that too.
    SetSubject(dropDown.Get());
    ShowPreference();
    return true;
}

void PreferenceControlDropDown::ShowPreference() {
    String value;
    Preferences::Instance()->GetString(key, value);
    // Searches from the back and stops at 0 without comparing, so the first entry stands for any
    // value that matches none. Of three entries, an unknown value goes from 2 to 1 to 0.
    int index = static_cast<int>(entries.Size()) - 1;
    while (index > 0 && !entries[index].value.EqualsNoCase(value))
        --index;
    dropDown->Select(index);
}

void PreferenceControlDropDown::OnItemSelected(Control&, int index) {
    dropDown->SetText(entries[index].name);
    Apply();
}

void PreferenceControlDropDown::OnFinalRelease() {
    DropDownControlObserver::OnFinalRelease();
    PreferenceControl::OnFinalRelease();
}

bool PreferenceControlSlider::Create(Control& newParent, const String& text, unsigned maximum, unsigned step) {
    Control::Create({.parent = &newParent});
    label = CreateRowLabel(*this, text);
    slider = new QMZSliderControl(GetManager(), 0, maximum, step, 0);
    // A middle place needs a middle pixel.
    const auto track = maximum / step % 2 == 0 ? QMZSliderControl::Track::Odd : QMZSliderControl::Track::Even;
    if (!label || !slider->Create(track, {}, this))
        return false;
    SetSize({label->GetSize().x + slider->GetSize().x, Max(label->GetSize().y, slider->GetSize().y)});
    slider->SetAnchor(AnchorPoint::Right, AnchorPoint::Right);
    ShowPreference();
    AddSubject(slider.Get());
    return true;
}

String PreferenceControlSlider::GetValue() const {
    return ToText(slider->GetValue());
}

void PreferenceControlSlider::ShowPreference() {
    // Stands when there is no number to read.
    float value = 0;
    Preferences::Instance()->GetFloat(key, value);
    slider->SetValue(value);
}

void PreferenceControlSlider::OnFinalRelease() {
    // The slider is let go before the row's own controls are released.
    SliderControlObserver::OnFinalRelease();
    PreferenceControl::OnFinalRelease();
}
}
