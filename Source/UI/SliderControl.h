#pragma once
#include "UI/RenderControl.h"

namespace PLOQ {
class BitmapMask;
class SliderControl;

//     observer->AddSubject(slider);
class SliderControlObserver : public ObserverN<SliderControl, SliderControlObserver> {
public:
    virtual void OnSliderControlValueChanged(SliderControl&, float /*newValue*/, float /*oldValue*/) {}
};

// A knob that is dragged along a level track to choose a value.
//
//     RefPointer<SliderControl> slider(new SliderControl(manager, 0, 100, 10, 50));
//     slider->Create({.parent = panel, .isHitWithoutMask = true});
//     slider->SetLook({.texture = sheet, .track = {0, 0, 60, 7}, .knob = {0, 10, 11, 25}});
//     slider->SetPreferenceName("Volume");
class SliderControl : public RenderControl, public Notifier<SliderControlObserver> {
public:
    struct Look {
        // Hits where that part of the bitmap is as it is at the point. A part that is all 0 is no mask.
        struct Mask {
            Rect part = {};
            Vector2 point = {};
        };

        Texture* texture = nullptr;
        // Only its size counts: the track has no image until somebody gives it one.
        Rect track = {};
        // Parts of the texture. All 0: the knob has no such look.
        Rect knob = {}, knobOver = {}, knobDown = {}, knobDisabled = {};
        float trackOffsetY = 0;
        BitmapMask* maskBitmap = nullptr;
        Mask trackMask = {}, knobMask = {};
    };

    // A step of 0 allows every value. The first value is taken as it is.
    SliderControl(ControlManager& controlManager, float lowest, float highest, float stepWidth, float firstValue);
    ~SliderControl() override;

    // The slider grows around track and knob.
    void SetLook(const Look& look);
    RenderControl& GetTrack() const { return *track; }
    RenderControl& GetKnob() const { return *knob; }

    float GetMinimum() const { return minimum; }
    float GetMaximum() const { return maximum; }
    void SetRange(float lowest, float highest, float stepWidth, float newValue);
    float GetValue() const { return value; }
    // Goes to the nearest step, counted from the minimum, and never beyond the range.
    void SetValue(float wanted);
    void IncreaseSteps(int count) { SetValue(value + static_cast<float>(count) * step); }
    // Takes that preference's value, if it has one, and stores every change there. Empty for none.
    const String& GetPreferenceName() const { return preferenceName; }
    void SetPreferenceName(const String& name);

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    void Enabled() override;
    void Disabled() override;
    void MouseEntered(const Vector2& point) override;
    void MouseLeft(const Vector2& point) override;
    void MouseMoved(const Vector2& point) override;
    void MousePressed(const Vector2& point, int button) override;
    void MouseReleased(const Vector2& point, int button) override;
    void OnFinalRelease() override;

    // The observers of both its subjects join here.
    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<SliderControlObserver>::AddObserver;
    using Notifier<SliderControlObserver>::RemoveObserver;

protected:
    // Tells the observers.
    virtual void ValueChanged(float newValue, float oldValue);

private:
    bool IsDragging() const { return IsCapturingMouse(); }
    void ChangeValue(float wanted);
    void FollowPointer(const Vector2& point);
    void PositionKnob();
    void UpdateKnobLook(const Vector2& point);

    RefPointer<RenderControl> track, knob;
    Rect knobNormal, knobOver, knobDown, knobDisabled;
    float minimum, maximum, step, value;
    String preferenceName;
};
}
