#pragma once
#include "UI/ButtonControl.h"
#include "UI/SliderControl.h"

namespace PLOQ {
// A slider in the program's look, between a minus and a plus button that move it by one step.
class QMZSliderControl : public SliderControl {
public:
    // The atlas has two tracks, of 60 and of 61 pixels.
    enum class Track { Even, Odd };

    using SliderControl::SliderControl;

    // With a `preference` it takes its value from there, and stores every change. False without the atlas.
    [[nodiscard]] bool Create(Track kind, const String& preference, Control* newParent, Control* after = nullptr);
    // Null before Create.
    ButtonControl* GetMinusButton() const { return minus.Get(); }
    ButtonControl* GetPlusButton() const { return plus.Get(); }

    void Enabled() override;
    void Disabled() override;

protected:
    void ValueChanged(float newValue, float oldValue) override;

private:
    class ButtonWatcher : public ControlObserver {
    public:
        explicit ButtonWatcher(QMZSliderControl& owner) : slider(owner) {}
        void OnMouseClicked(Control& sender, const Vector2&, int button) override;

    private:
        QMZSliderControl& slider;
    };

    RefPointer<ButtonControl> CreateButton(float atlasX);
    void UpdateParts();

    RefPointer<Texture> atlas;
    RefPointer<ButtonControl> minus, plus;
    Rect enabledTrack, disabledTrack;
    ButtonWatcher buttonWatcher{*this};
};
}
