#pragma once
#include "ScriptedUI/LuaButtonControl.h"

namespace PLOQ {
// The script class "SliderControl": its control is the knob, and the knob's parent the track.
class LuaSliderControl : public LuaButtonControl {
public:
    // Values are `min` plus whole steps, or `max`. A step of 0 allows any.
    struct Range {
        double min = 0, max = 0, step = 1;
    };
    struct Knob {
        bool isVertical = true;
        // The value grows towards the top or the left.
        bool isReversed = false;
        // It takes the share over / under of the track.
        bool isProportional = false;
        double over = 0, under = 0;
    };

    const Range& GetRange() const { return range; }
    void SetRange(const Range& newRange);
    double GetValue() const { return value; }
    void SetValue(double wanted);
    // The value's place in the range, from 0 to 1.
    double GetFactor() const;
    void SetFactor(double factor) { SetValue(range.min + factor * (range.max - range.min)); }

    const Knob& GetKnob() const { return knob; }
    void SetKnob(const Knob& newKnob);

    bool RespondsToTrack() const { return respondsToTrack; }
    void SetRespondsToTrack(bool responds);
    // Null is none.
    void SetIncreaseButton(Control* button) { SetStepButton(increaseButton, button, range.max); }
    void SetDecreaseButton(Control* button) { SetStepButton(decreaseButton, button, range.min); }

    // Takes the value from there, and stores every change. Empty is none.
    const String& GetPreferenceName() const { return preferenceName; }
    void SetPreferenceName(const String& key);

    void Detach() override;

private:
    void LayoutEvents(const LayoutElement& element, LayoutContext& context) override;
    void OnParentChanged(Control& sender) override;
    void OnRectangleChanged(Control& sender, const Vector2& oldPosition, const Vector2& oldSize) override;
    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnMouseReleased(Control& sender, const Vector2& point, int button) override;
    void OnMouseClicked(Control& sender, const Vector2& point, int button) override;
    void OnCaptureLost(Control& sender) override;

    Axis GetAxis() const { return knob.isVertical ? Axis::Y : Axis::X; }
    Control* GetTrack() const { return GetControl() ? GetControl()->GetParent() : nullptr; }
    void SetStepButton(RefPointer<Control>& slot, Control* button, double limit);
    bool StoreValue(double wanted);
    void PlaceKnob();
    void DragTo(const Vector2& point);
    void OnTrackPressed(const Vector2& point);
    void Page(bool increases);

    Range range;
    double value = 0;
    Knob knob;
    RefPointer<Control> increaseButton, decreaseButton;
    String preferenceName;
    bool respondsToTrack = false, isPlacing = false;
    std::optional<Vector2> pressPoint; // on the knob, while it is dragged
};
}
