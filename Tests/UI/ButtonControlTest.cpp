/*
 * Drives buttons and toggles with the mouse and compares what they show, report or play. The look
 * is read from a label that the button uses as its text target, toggling from a string of plus and
 * minus signs that an observer gathers, and the sound from a counter in place of a real one.
 * Within a test the steps build on each other, so their order matters.
 */
#include "Support/IsNear.h"
#include "Support/UI/ControlTest.h"
#include "UI/ButtonSoundAugmentation.h"
#include "UI/ToggleControl.h"

namespace PLOQ {
using Buttons = ControlTest;

TEST_F(Buttons, TheLookFollowsTheMouse) {
    const auto button = Make<ButtonControl>({.rectangle = {0, 0, 50, 20}});
    const auto label = Make<RenderControl>({.parent = button.Get()});
    button->SetTextTarget(label.Get());
    const char* const names[] = {"up", "over", "down", "disabled"};
    // The names stand in the order of the state indices, and there must be one for each state.
    for (unsigned i = 0; i < ButtonControl::StateCount; ++i)
        button->SetStateDescription(i, {.font = program.GetFont(FontUse::Label), .text = names[i]});

    const struct {
        const char* name;
        std::function<void()> step;
        const char* look;
    } steps[] = {
        {"enter", [&] { MoveMouse(*button); }, "over"},
        {"right press", [&] { Press(RightButton); }, "over"},
        {"right release", [&] { ReleaseButton(RightButton); }, "over"},
        {"press", [&] { Press(); }, "down"},
        {"drag out", [&] { MoveMouse({99, 99}); }, "up"},
        {"drag in", [&] { MoveMouse(*button); }, "down"},
        {"release", [&] { ReleaseButton(); }, "over"},
        {"release outside", [&] { Drag({5, 5}, {99, 99}); }, "up"},
        {"disable", [&] { button->SetEnable(false); }, "disabled"},
        {"click", [&] { Click(*button); }, "disabled"},
        {"enable", [&] { button->SetEnable(true); }, "over"},
        {"hide", [&] { button->SetVisible(false); }, "up"},
    };
    for (const auto& s : steps) {
        // The press holds on to the button: outside it looks up, and back inside it is down again
        // without a new press. After "click" the mouse rests on the button, which is why enabling
        // it shows "over" at once.
        s.step();
        EXPECT_EQ(label->GetText(), s.look) << s.name;
    }
    // The texts went to the label, and the button's own stayed empty.
    EXPECT_EQ(button->GetText(), "");
}

TEST_F(Buttons, AToggleSwitchesAndARadioButtonStaysOn) {
    struct : ToggleControlObserver {
        void OnToggledOn(ToggleControl&) override { heard += "+"; }
        void OnToggledOff(ToggleControl&) override { heard += "-"; }
        std::string heard;
    } listener;
    const auto toggle = Make<ToggleControl>({.rectangle = {0, 0, 50, 20}});
    listener.AddSubject(toggle.Get());
    Click(*toggle, RightButton);
    Click(*toggle);
    // The mouse still rests on it: index 1, "over", behind the four looks of the untoggled state.
    EXPECT_EQ(toggle->GetShownIndex(), 5u);
    Click(*toggle);
    // From here a click switches on but not off, so the next two clicks add a single plus.
    toggle->SetClickUntoggles(false);
    Click(*toggle);
    Click(*toggle);
    EXPECT_EQ(listener.heard, "+-+");
    toggle->SetToggled(false);
    EXPECT_EQ(listener.heard, "+-+-");
}

TEST_F(Buttons, TheClickSoundFollowsThePreference) {
    struct Counter : ButtonSoundAugmentation {
        Counter() : ButtonSoundAugmentation(nullptr) {}
        void Play() override { ++count; }
        int count = 0;
    };
    const auto button = Make<ButtonControl>({.rectangle = {0, 0, 50, 20}});
    const RefPointer<Counter> sound(new Counter);
    sound->Attach(*button, "sound");
    Click(*button, RightButton);
    Preferences::Instance()->SetBool("PLAYSOUND", false);
    Click(*button);
    // The one sound is that of the right click; the left click came after the preference was
    // switched off.
    EXPECT_EQ(sound->count, 1);
}
}
