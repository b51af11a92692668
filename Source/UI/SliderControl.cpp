#include "UI/SliderControl.h"
#include "Settings/Preferences.h"
#include "UI/BitmapSelectionMask.h"
#include "UI/ControlManager.h"

namespace PLOQ {
static float RoundToStep(float number, float step) {
    return step == 0 ? number : std::round(number / step) * step;
}

SliderControl::SliderControl(ControlManager& controlManager, float lowest, float highest, float stepWidth,
                             float firstValue)
    : RenderControl(controlManager), track(new RenderControl(controlManager)), knob(new RenderControl(controlManager)),
      minimum(lowest), maximum(highest), step(stepWidth), value(firstValue) {
    for (RenderControl* part : {track.Get(), knob.Get()}) {
        part->Create({.parent = this});
        part->SetTransparent(true);
    }
    AddBehaviour(TakesMouseInput);
    SetTransparent(true);
}

SliderControl::~SliderControl() = default;

static void GiveMask(Control& part, BitmapMask* bitmap, const SliderControl::Look::Mask& shape) {
    const RefPointer<BitmapSelectionMask> mask(new BitmapSelectionMask);
    if (!bitmap || shape.part.IsZero() || !mask->SetMask(*bitmap, shape.part))
        return;
    mask->SetSampleFromPoint(shape.point, BitmapSelectionMask::Hit::WhereEqual);
    part.SetSelectionMask(mask.Get());
}

void SliderControl::SetLook(const Look& look) {
    const HeldControl held(this);
    knobNormal = look.knob;
    knobOver = look.knobOver;
    knobDown = look.knobDown;
    knobDisabled = look.knobDisabled;
    track->SetGeometry({0, look.trackOffsetY}, look.track.Size());
    knob->SetImage(look.texture, knobNormal);
    GiveMask(*track, look.maskBitmap, look.trackMask);
    GiveMask(*knob, look.maskBitmap, look.knobMask);
    PositionKnob();
    GrowToChildren();
    UpdateKnobLook(LostMousePosition);
}

void SliderControl::SetRange(float lowest, float highest, float stepWidth, float newValue) {
    minimum = lowest;
    maximum = highest;
    step = stepWidth;
    ChangeValue(newValue);
}

void SliderControl::SetValue(float wanted) {
    if (Abs(wanted - value) > Epsilon)
        ChangeValue(wanted);
}

void SliderControl::ChangeValue(float wanted) {
    const HeldControl held(this);
    const float old = value;
    const float stepped = wanted > maximum ? maximum : minimum + RoundToStep(wanted - minimum, step);
    const float next = Max(Min(stepped, maximum), minimum);
    const bool isOther = Abs(next - old) > Epsilon;
    if (isOther) {
        value = next;
        if (!preferenceName.IsEmpty())
            Preferences::Instance()->SetFloat(preferenceName, next);
    }
    PositionKnob();
    if (isOther)
        ValueChanged(next, old);
}

void SliderControl::ValueChanged(float newValue, float oldValue) {
    Notifier<SliderControlObserver>::Notify(&SliderControlObserver::OnSliderControlValueChanged, std::ref(*this),
                                            newValue, oldValue);
}

void SliderControl::SetPreferenceName(const String& name) {
    preferenceName = name;
    if (float stored = 0; !name.IsEmpty() && Preferences::Instance()->GetFloat(name, stored))
        SetValue(stored);
}

void SliderControl::PositionKnob() {
    const float share = maximum > minimum ? (value - minimum) / (maximum - minimum) : 0;
    const float travel = Max(track->GetSize().x - knob->GetSize().x, 0.0f);
    knob->SetPosition({track->GetPosition().x + share * travel, 0});
}

void SliderControl::FollowPointer(const Vector2& point) {
    const Rect slide = track->GetRect();
    if (slide.Width() > 0 && !GetManager().IsMouseLost())
        SetValue(RoundToStep(minimum + (point.x - slide.x0) / slide.Width() * (maximum - minimum), step));
}

void SliderControl::UpdateKnobLook(const Vector2& point) {
    const bool isOver = knob->GetRect().Contains(point);
    if (!IsEffectivelyEnabled())
        knob->SetImageRect(knobDisabled.IsZero() ? knobNormal : knobDisabled);
    else if (knobOver.IsZero() || (!isOver && !IsDragging()))
        knob->SetImageRect(knobNormal);
    else if (isOver)
        knob->SetImageRect(IsDragging() && !knobDown.IsZero() ? knobDown : knobOver);
}

void SliderControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    PositionKnob();
    RenderControl::RectangleChanged(oldPosition, oldSize);
}

void SliderControl::Enabled() {
    UpdateKnobLook(GetManager().GetMousePosition(*this));
    RenderControl::Enabled();
}

void SliderControl::Disabled() {
    // It would never hear of the release.
    ReleaseMouse();
    UpdateKnobLook(LostMousePosition);
    RenderControl::Disabled();
}

void SliderControl::MouseEntered(const Vector2& point) {
    UpdateKnobLook(point);
    RenderControl::MouseEntered(point);
}

void SliderControl::MouseLeft(const Vector2& point) {
    UpdateKnobLook(LostMousePosition);
    RenderControl::MouseLeft(point);
}

void SliderControl::MouseMoved(const Vector2& point) {
    if (IsDragging() && point.x > track->GetPosition().x)
        FollowPointer(point);
    UpdateKnobLook(point);
    RenderControl::MouseMoved(point);
}

void SliderControl::MousePressed(const Vector2& point, int button) {
    if (button == LeftButton) {
        CaptureMouse();
        UpdateKnobLook(point);
    }
    RenderControl::MousePressed(point, button);
}

void SliderControl::MouseReleased(const Vector2& point, int button) {
    FollowPointer(point);
    ReleaseMouse();
    UpdateKnobLook(point);
    RenderControl::MouseReleased(point, button);
}

void SliderControl::OnFinalRelease() {
    Notifier<SliderControlObserver>::OnFinalRelease();
    RenderControl::OnFinalRelease();
}
}
