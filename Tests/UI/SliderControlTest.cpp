/*
 * Drives one slider with calls and simulated mouse input, and compares its value, the place and
 * picture of its knob and the changes it reports. The fixture makes the slider 100 wide and the
 * knob 10, so the knob can travel 90 and stands at 90 times the value's share of the range. An
 * observer collects the reported changes, which lets a test check their order and number as well.
 */
#include "UI/SliderControl.h"
#include "Settings/Preferences.h"
#include "Support/UI/ControlTest.h"

using namespace PLOQ;

class SliderControlTest : public ControlTest {
protected:
    struct Changes : SliderControlObserver {
        void OnSliderControlValueChanged(SliderControl&, float newValue, float oldValue) override {
            told.push_back({oldValue, newValue});
        }
        std::vector<std::pair<float, float>> told;
    };

    SliderControlTest() {
        slider->SetLook(
            {.track = {0, 0, 100, 7}, .knob = normal, .knobOver = over, .knobDown = down, .knobDisabled = disabled});
        // There is no texture, which would give it its size.
        slider->GetKnob().SetSize({10, 15});
        slider->SetGeometry({100, 100}, {100, 15});
        changes.AddSubject(slider.Get());
    }

    const Rect normal = {0, 0, 10, 15}, over = {10, 0, 20, 15}, down = {20, 0, 30, 15}, disabled = {30, 0, 40, 15};
    const RefPointer<SliderControl> slider = Make<SliderControl>({.isHitWithoutMask = true}, 0.f, 100.f, 10.f, 0.f);
    Changes changes;
};

TEST_F(SliderControlTest, KeepsToItsStepsAndItsRange) {
    // A value goes to the nearest step counted from the minimum, then into the range. From 1 to 21
    // in steps of 4, the wanted 10 lies 2.25 steps up and becomes 1 + 2 * 4 = 9, which puts the
    // knob at 8 / 20 * 90 = 36.
    const struct {
        const char* name;
        float minimum, maximum, step, wanted, value, knobX;
    } cases[] = {
        {"down to a step", 0, 100, 10, 44, 40, 36},
        {"halfway", 0, 100, 10, 45, 50, 45},
        {"the same value in another range", 0, 50, 10, 50, 50, 90},
        {"below", 0, 100, 10, -5, 0, 0},
        {"above", 0, 100, 10, 130, 100, 90},
        {"steps count from the minimum", 1, 21, 4, 10, 9, 36},
        {"a step beyond the maximum", 0, 10, 4, 10, 10, 90},
        {"no steps", 0, 1, 0, 0.3f, 0.3f, 27},
        {"no range", 0, 0, 1, 5, 0, 0},
    };
    for (const auto& c : cases) {
        slider->SetRange(c.minimum, c.maximum, c.step, c.wanted);
        EXPECT_EQ(slider->GetValue(), c.value) << c.name;
        EXPECT_EQ(slider->GetKnob().GetPosition().x, c.knobX) << c.name;
    }
}

TEST_F(SliderControlTest, FollowsTheMouse) {
    MoveMouse({105, 105});
    EXPECT_EQ(slider->GetKnob().GetImageRect(), over);
    Press();
    EXPECT_EQ(slider->GetKnob().GetImageRect(), down);
    // The knob's middle follows the mouse, and it starts at 105. So 131 means 26 / 90 * 100 =
    // 28.9, rounded to 30; 133 rounds to 30 again and must report nothing. All of this happens
    // below the slider, which works because it has captured the mouse.
    for (const float x : {131.f, 133.f, 900.f, 152.f, 20.f})
        MoveMouse({x, 300});
    ReleaseButton();
    EXPECT_EQ(slider->GetKnob().GetImageRect(), normal);
    EXPECT_EQ(changes.told, (std::vector<std::pair<float, float>>{{0, 30}, {30, 100}, {100, 50}, {50, 0}}));

    Click({170, 105});
    Press();
    MoveMouse(LostMousePosition);
    ReleaseButton();
    EXPECT_EQ(slider->GetValue(), 70) << "a lost mouse is not left of the track";

    MoveMouse({170, 105});
    Press();
    slider->SetEnable(false);
    EXPECT_EQ(slider->GetKnob().GetImageRect(), disabled);
    EXPECT_FALSE(slider->IsCapturingMouse());
}

TEST_F(SliderControlTest, KeepsItsValueInAPreference) {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    slider->SetValue(20);
    slider->SetPreferenceName("Missing");
    EXPECT_EQ(slider->GetValue(), 20);
    preferences->SetFloat("Volume", 60);
    // The stored 60 replaces the 20, and two steps of 10 down make it 40.
    slider->SetPreferenceName("Volume");
    slider->IncreaseSteps(-2);
    float stored = 0;
    EXPECT_TRUE(preferences->GetFloat("Volume", stored));
    EXPECT_EQ(stored, 40);
}
