/*
 * Lets the user choose a number by dragging a knob along its parent, pressing that track or
 * clicking two step buttons. All ways of setting the value end in StoreValue, which fits it to the
 * range, places the knob, stores the preference and calls OnValueChanged, in this order. PlaceKnob
 * turns the value into size, position and visibility, and DragTo turns a position back into a
 * value. Scripts can run at many of these steps, so methods hold a reference to this object while
 * they still need it.
 */
#include "ScriptedUI/LuaSliderControl.h"
#include "ScriptedUI/ClassRegistration.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"
#include "Settings/Preferences.h"
#include "UI/ButtonControl.h"
#include "UI/ControlManager.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
// Steps are computed in floating point, so a value may miss its limit by a trace.
static constexpr double Tiny = 1e-8;
static constexpr double PagesInRange = 10;

static void LetTakeMouse(Control& control) {
    control.AddBehaviour(TakesMouseInput);
    control.SetHitWithoutMask(true);
}

void LuaSliderControl::SetRange(const Range& newRange) {
    range = newRange;
    // StoreValue places the knob only if the value changes, but a new range moves it even with the
    // same value.
    if (!StoreValue(value))
        PlaceKnob();
}

void LuaSliderControl::SetValue(double wanted) {
    StoreValue(wanted);
}

// Answers whether it has changed.
bool LuaSliderControl::StoreValue(double wanted) {
    // Steps count from the minimum, and a step of 0 would divide by zero. With 0 to 10 in steps of
    // 3, 7.6 becomes 9, and 11 becomes 12, which is then cut to the maximum of 10.
    if (range.step != 0)
        wanted = range.min + std::round((wanted - range.min) / range.step) * range.step;
    // NaN fails both comparisons and is refused below. Unlike std::clamp, this is also defined for
    // a minimum above the maximum.
    wanted = wanted < range.min ? range.min : wanted > range.max ? range.max : wanted;
    if (wanted == value || !std::isfinite(wanted))
        return false;

    const RefPointer<LuaControl> held(this);
    // Set before anything that can run scripts, so a nested call with the same value stops above.
    value = wanted;
    PlaceKnob();
    if (!preferenceName.IsEmpty()) {
        String text;
        text.AppendDouble(value);
        Preferences::Instance()->SetString(String(preferenceName), text);
    }
    CallLuaMethod("OnValueChanged", value);
    return true;
}

double LuaSliderControl::GetFactor() const {
    const double factor = (value - range.min) / (range.max - range.min);
    // An empty range divides by zero, and its factor counts as 0.
    return std::isfinite(factor) ? factor : 0;
}

void LuaSliderControl::SetKnob(const Knob& newKnob) {
    knob = newKnob;
    PlaceKnob();
}

void LuaSliderControl::SetRespondsToTrack(bool responds) {
    respondsToTrack = responds;
    // There may be no track yet. OnParentChanged calls this again with the same flag once there is
    // one.
    if (responds && GetTrack())
        LetTakeMouse(*GetTrack());
}

void LuaSliderControl::SetStepButton(RefPointer<Control>& slot, Control* button, double limit) {
    // The slot changes first, as the list of observed controls is read from it. The old button
    // stays alive until it is no longer observed.
    const RefPointer<Control> old = std::exchange(slot, button);
    ObserveOnly({GetTrack(), increaseButton.Get(), decreaseButton.Get()});
    if (!button)
        return;
    LetTakeMouse(*button);
    // A button is of no use at its own limit: with the value at the maximum, the increase button
    // is disabled.
    button->SetEnable(std::abs(value - limit) >= Tiny);
}

void LuaSliderControl::SetPreferenceName(const String& key) {
    preferenceName = key;
    String text;
    // With nothing stored, the value stays as it is and is written at its next change.
    if (key.IsEmpty() || !Preferences::Instance()->GetString(key, text) || text.IsEmpty())
        return;
    unsigned pos = 0;
    double stored = 0;
    // Text that is no number counts as 0. The value is still fitted to the range, and if that
    // changes it, the fitted number goes back into the preference.
    SetValue(text.ParseDouble(pos, stored) ? stored : 0);
}

void LuaSliderControl::PlaceKnob() {
    // Without a control there is no track either, so the check of the track covers both.
    const RefPointer<Control> own = GetControl(), track = GetTrack();
    if (!track)
        return;
    const RefPointer<LuaControl> held(this);
    // Resizing and moving the knob reports to OnRectangleChanged, which would otherwise start this
    // method again.
    const ScopedValue placing(isPlacing, true);
    const Axis axis = GetAxis();
    // A range below half a step leaves nothing to choose: from 0 to 0 with a step of 1, 0.5 <= 0
    // fails and the knob hides. A proportional knob also needs something to divide by.
    const bool isShown =
        range.step / 2 <= std::abs(range.min - range.max) && (!knob.isProportional || std::abs(knob.under) >= Tiny);
    if (isShown) {
        const float trackLength = Along(track->GetSize(), axis);
        if (Vector2 size = own->GetSize(); knob.isProportional) {
            // With 20 over 80 and a track of 200, the knob is 50 long, unless its minimum or
            // maximum size says otherwise.
            const double length = std::floor(knob.over / knob.under * trackLength);
            Along(size, axis) = static_cast<float>(
                std::fmin(std::fmax(length, Along(own->GetMinSize(), axis)), Along(own->GetMaxSize(), axis)));
            own->SetSize(size);
        }
        Vector2 position = own->GetPosition();
        const double share = knob.isReversed ? 1 - GetFactor() : GetFactor();
        // Uses the size set above, so the resizing has to come first. A knob of 50 on a track of
        // 200 has 150 to move in, and a factor of 0.2 puts it at 30, or at 120 if reversed.
        Along(position, axis) = static_cast<float>((trackLength - Along(own->GetSize(), axis)) * share);
        own->SetPosition(position);
    }
    own->SetVisible(isShown);
    // The local reference keeps the button alive if enabling it runs a script that replaces it.
    if (const RefPointer<Control> button = increaseButton)
        button->SetEnable(isShown && std::abs(value - range.max) >= Tiny);
    if (const RefPointer<Control> button = decreaseButton)
        button->SetEnable(isShown && std::abs(value - range.min) >= Tiny);
}

void LuaSliderControl::DragTo(const Vector2& point) {
    if (!pressPoint || !GetTrack() || GetControl()->GetManager().IsMouseLost())
        return;
    const double freeSpace = Along(GetTrack()->GetSize() - GetControl()->GetSize(), GetAxis());
    // A knob as long as its track cannot move, and the division below would fail.
    if (freeSpace == 0)
        return;
    // Keeps the pressed spot of the knob under the mouse. A knob at 30, pressed at 5 and now with
    // the mouse at 20, should start at 45, which is 0.3 of a free space of 150. Shares beyond 0
    // and 1 are cut when the value is stored.
    const double share = Along(GetControl()->GetPosition() - *pressPoint + point, GetAxis()) / freeSpace;
    SetFactor(knob.isReversed ? 1 - share : share);
}

void LuaSliderControl::OnTrackPressed(const Vector2& point) {
    const Axis axis = GetAxis();
    const float place = Along(point, axis), start = Along(GetControl()->GetPosition(), axis);
    // A press within the knob's extent along the axis, even beside it, changes nothing.
    if (place >= start && place <= start + Along(GetControl()->GetSize(), axis))
        return;
    // Before the knob means less, or more if reversed. Behind it is the other way round.
    const bool increases = (place < start) == knob.isReversed;
    const float share = std::fmin(1.0f, place / Along(GetTrack()->GetSize(), axis));
    // The script gets the pressed place as a factor: 150 on a track of 200 is 0.75, or 0.25 if
    // reversed. If the call answers true, the value does not move by a page.
    if (!CallLuaMethod("OnParentPressed", increases, knob.isReversed ? 1 - share : share))
        Page(increases);
}

void LuaSliderControl::Page(bool increases) {
    // Less than a step could lead back to the same value.
    const double page = std::fmax((range.max - range.min) / PagesInRange, range.step);
    SetValue(increases ? value + page : value - page);
}

void LuaSliderControl::LayoutEvents(const LayoutElement& element, LayoutContext& context) {
    LuaButtonControl::LayoutEvents(element, context);
    context.DefineEventMethod(element, "OnValueChanged", "value");
    context.DefineEventMethod(element, "OnParentPressed", "inc, pressedFactor");
    context.DefineEventMethod(element, "OnButton", "inc");
}

void LuaSliderControl::OnParentChanged(Control& sender) {
    if (!IsOwn(sender))
        return;
    // The parent is the track, so the observed controls and the mouse settings must follow it.
    ObserveOnly({GetTrack(), increaseButton.Get(), decreaseButton.Get()});
    SetRespondsToTrack(respondsToTrack);
    PlaceKnob();
}

void LuaSliderControl::OnRectangleChanged(Control& sender, const Vector2& oldPosition, const Vector2& oldSize) {
    // The base class may run scripts that let go of this object.
    const RefPointer<LuaControl> held(this);
    LuaButtonControl::OnRectangleChanged(sender, oldPosition, oldSize);
    if (!isPlacing && (IsOwn(sender) || &sender == GetTrack()))
        PlaceKnob();
}

void LuaSliderControl::OnMousePressed(Control& sender, const Vector2& point, int button) {
    const RefPointer<LuaControl> held(this);
    LuaButtonControl::OnMousePressed(sender, point, button);
    if (button != LeftButton)
        return;
    if (IsOwn(sender)) {
        // With the capture, the knob hears of moves and of the release even when the mouse has
        // left it.
        sender.CaptureMouse();
        pressPoint = point;
    } else if (respondsToTrack && &sender == GetTrack())
        OnTrackPressed(point);
}

void LuaSliderControl::OnMouseMoved(Control& sender, const Vector2& point) {
    if (IsOwn(sender))
        DragTo(point);
}

void LuaSliderControl::OnMouseReleased(Control& sender, const Vector2& point, int button) {
    const RefPointer<LuaControl> held(this);
    LuaButtonControl::OnMouseReleased(sender, point, button);
    if (button != LeftButton || !IsOwn(sender) || !pressPoint)
        return;
    // Takes the place of the release as the last one, which needs the press point. That is cleared
    // before the mouse is released, so that OnCaptureLost finds no drag.
    DragTo(point);
    pressPoint.reset();
    sender.ReleaseMouse();
}

void LuaSliderControl::OnMouseClicked(Control& sender, const Vector2& point, int button) {
    const RefPointer<LuaControl> held(this);
    LuaButtonControl::OnMouseClicked(sender, point, button);
    const bool increases = increaseButton == &sender;
    // An empty slot matches no sender. A true answer from OnButton replaces the page.
    if ((increases || decreaseButton == &sender) && !CallLuaMethod("OnButton", increases))
        Page(increases);
}

void LuaSliderControl::OnCaptureLost(Control& sender) {
    if (IsOwn(sender))
        pressPoint.reset();
}

void LuaSliderControl::Detach() {
    const RefPointer<LuaControl> held(this);
    // Taken before the base class detaches, because the control is still needed to release the
    // mouse.
    const HeldControl own(GetControl());
    LuaButtonControl::Detach();
    // Releases the mouse only if a drag was under way, so that no other capture is ended.
    if (std::exchange(pressPoint, std::nullopt) && own)
        own->ReleaseMouse();
    increaseButton = nullptr;
    decreaseButton = nullptr;
}

// The member pointer lets one function serve several switches. The setter changes a copy and
// passes it to SetKnob, which also places the knob.
static void AddKnobSwitch(LuaClass& slider, const char* setter, const char* getter,
                          bool LuaSliderControl::Knob::* setting) {
    slider.Add(getter, [setting](LuaSliderControl& self) { return self.GetKnob().*setting; })
        .Add(setter, [setting](LuaSliderControl& self, TrueByDefault isOn) {
            LuaSliderControl::Knob knob = self.GetKnob();
            knob.*setting = isOn;
            self.SetKnob(knob);
        });
}

void RegisterSliderControlClass(LuaState& state, ControlManager& manager) {
    using Slider = LuaSliderControl;
    using Number = std::optional<double>;
    LuaClass slider = RegisterClass(state, "SliderControl", "Control");
    AddKnobSwitch(slider, "SetVertical", "GetVertical", &Slider::Knob::isVertical);
    AddKnobSwitch(slider, "SetReverse", "GetReverse", &Slider::Knob::isReversed);
    AddKnobSwitch(slider, "SetProportional", "GetProportional", &Slider::Knob::isProportional);
    slider
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent) {
                 (new Slider)->CreateControl(self, parent, new ButtonControl(manager), {.isHitWithoutMask = true});
             })
        .Add("SetMinMaxStep",
             [](Slider& self, Number min, Number max, Number step) {
                 // Arguments left out keep their value: from 0 to 100 in steps of 5, a call with
                 // only a maximum of 50 gives 0 to 50 in steps of 5.
                 const Slider::Range old = self.GetRange();
                 self.SetRange({min.value_or(old.min), max.value_or(old.max), step.value_or(old.step)});
             })
        .Add("GetMinMaxStep",
             [](Slider& self) { return std::tuple(self.GetRange().min, self.GetRange().max, self.GetRange().step); })
        .Add("SetValue", [](Slider& self, Number value) { self.SetValue(value.value_or(self.GetValue())); })
        .Add("GetValue", &Slider::GetValue)
        .Add("SetFactor", [](Slider& self, Number factor) { self.SetFactor(factor.value_or(self.GetFactor())); })
        .Add("GetFactor", &Slider::GetFactor)
        .Add("Increase", [](Slider& self, double by) { self.SetValue(self.GetValue() + by); })
        .Add("IncreaseSteps", [](Slider& self, double n) { self.SetValue(self.GetValue() + n * self.GetRange().step); })
        .Add("SetProportionalOverUnder",
             [](Slider& self, Number over, Number under) {
                 Slider::Knob knob = self.GetKnob();
                 knob.over = over.value_or(knob.over);
                 knob.under = under.value_or(knob.under);
                 self.SetKnob(knob);
             })
        .Add("GetProportionalOverUnder",
             [](Slider& self) { return std::tuple(self.GetKnob().over, self.GetKnob().under); })
        .Add("SetRespondToParentMousePressed", [](Slider& self, TrueByDefault does) { self.SetRespondsToTrack(does); })
        .Add("GetRespondToParentMousePressed", &Slider::RespondsToTrack)
        .Add("SetIncButton", &Slider::SetIncreaseButton)
        .Add("SetDecButton", &Slider::SetDecreaseButton)
        .Add("SetPreferenceName",
             [](Slider& self, std::optional<String> key) { self.SetPreferenceName(key.value_or("")); })
        .Add("GetPreferenceName", &Slider::GetPreferenceName);
}
}
