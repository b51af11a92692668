/*
 * Moves a slider by value, mouse, step buttons and preference, and checks value, place and notes.
 * All these ways end in one value, from which the knob gets its place, and OnValueChanged tells of
 * changes.
 */
#include "Support/ScriptedUI/ScriptedUITest.h"

using namespace PLOQ;

namespace {
// A knob of 20 in a track of 120, from 0 to 100: the value is the knob's place.
struct LuaSliderControlTest : ScriptedUITest {
    LuaSliderControlTest() {
        scripts.Build("track", R"(<track class="Control" size="120,20"><Children>
            <knob class="SliderControl" size="20,20"><OnValueChanged>Note(value)</OnValueChanged></knob>
            </Children></track>)");
        scripts.Run("knob = track.knob; knob:SetVertical(false); knob:SetMinMaxStep(0, 100, 1)");
    }
    // Reads the value through Lua, so it is compared as text.
    std::string GetValue() { return scripts.Evaluate("knob:GetValue()"); }
};
}

// Steps count from the minimum, and a half goes up: 3 in steps of 2 is 1.5 steps and gives 4. From
// 1, 9.9 is 4.45 steps and gives 1 + 8 = 9, while 10 rounds to 11 and is cut to the maximum. A
// step of 0 does not snap.
TEST_F(LuaSliderControlTest, SnapsAndClampsItsValue) {
    const struct {
        const char *range, *wanted, *value;
    } cases[] = {
        {"0, 10, 2", "3", "4"},   {"0, 10, 2", "2.9", "2"},  {"0, 10, 2", "-1", "0"},   {"1, 10, 2", "9.9", "9"},
        {"1, 10, 2", "10", "10"}, {"0, 1, 0", "0.3", "0.3"}, {"5, 5, 0", "1e300", "5"},
    };
    for (const auto& c : cases) {
        scripts.Run(std::string("knob:SetMinMaxStep(") + c.range + "); knob:SetValue(" + c.wanted + ")");
        EXPECT_EQ(GetValue(), c.value) << c.range << ": " << c.wanted;
    }
    // The range from 5 to 5 is empty, and its factor must be 0 rather than the outcome of a
    // division by zero.
    EXPECT_EQ(scripts.Evaluate("knob:GetFactor(), knob:GetPosition()"), "0 0 0");
}

TEST_F(LuaSliderControlTest, IsDraggedAndPagedWithTheMouse) {
    Drag({10, 10}, {60, 90}, RightButton);
    EXPECT_EQ(GetValue(), "0");
    Drag({10, 10}, {60, 90});
    EXPECT_EQ(scripts.Evaluate("knob:GetValue(), knob:GetPosition()"), "50 50 0");
    scripts.Run("knob:SetRespondToParentMousePressed()");
    // A press on the track left of the knob pages by 10, down to 40. Reversed, the same press goes
    // up.
    Click({5, 10});
    EXPECT_EQ(GetValue(), "40");
    scripts.Run("knob:SetReverse()");
    Click({5, 10});
    EXPECT_EQ(GetValue(), "50");

    // Drops the notes of the drags and clicks so far.
    scripts.TakeNotes();
    scripts.Run("function knob:OnParentPressed(...) Note(...) end");
    Click({90, 10});
    // 90 of 120 is 0.75 of the track, or 0.25 when reversed. The function replaces the paging, so
    // the value stays at 50.
    EXPECT_EQ(scripts.TakeNotes(), "false 0.25");
    // The knob now fills the track and has no way to go, so a drag must leave the value alone.
    scripts.Run("knob:SetSize(120)");
    Drag({10, 10}, {60, 10});
    EXPECT_EQ(GetValue(), "50");
}

TEST_F(LuaSliderControlTest, StepButtonsPageAndAreDisabledAtTheEnds) {
    // A page of 10 from 95 would give 105; the value stops at 100 and the button is disabled
    // there.
    scripts.Run("up = Control:New(background); up:SetRect(200, 0, 20, 20); knob:SetValue(95); knob:SetIncButton(up)");
    const RefPointer<Control> up = scripts.Find("up");
    Click(*up, RightButton);
    EXPECT_EQ(GetValue(), "100");
    EXPECT_FALSE(up->IsEnabled());
    // The empty OnButton replaces the paging, so the click below changes nothing.
    scripts.Run("knob:IncreaseSteps(-3); function knob:OnButton() end");
    EXPECT_TRUE(up->IsEnabled());
    Click(*up);
    EXPECT_EQ(GetValue(), "97");
}

TEST_F(LuaSliderControlTest, APageIsOneStepAtLeast) {
    scripts.Run("button = Control:New(background); button:SetRect(200, 0, 20, 20)");
    scripts.Run("knob:SetMinMaxStep(0, 4, 1); knob:SetIncButton(button)");
    Click(*scripts.Find("button"));
    EXPECT_EQ(GetValue(), "1");
    // Unlinks the button before it is used for the other direction, or one click would serve both.
    scripts.Run("knob:SetIncButton(); knob:SetDecButton(button)");
    Click(*scripts.Find("button"));
    EXPECT_EQ(GetValue(), "0");
}

// The knob is hidden until it has a proportion. One part in four of a track of 200 makes it 50
// long, and factor 1 puts it at the end, from 150 to 200.
TEST_F(LuaSliderControlTest, AProportionalKnobFollowsItsTrack) {
    scripts.Run("knob:SetProportional()");
    EXPECT_EQ(scripts.Evaluate("knob:GetVisible()"), "false");
    scripts.Run("knob:SetProportionalOverUnder(1, 4); knob:SetFactor(1); track:SetSize(200)");
    EXPECT_EQ(scripts.Find("knob")->GetRect(), Rect(150, 0, 200, 20));
    EXPECT_EQ(scripts.Evaluate("knob:GetVisible()"), "true");
}

// Naming the preference reads it at once, and each change of the value is written back. Text that
// is no finite number gives 0. The constructor has left no notes, as the value stayed at 0.
TEST_F(LuaSliderControlTest, KeepsItsValueInAPreference) {
    scripts.Run("base.SetPreference('Zoom', 30); knob:SetPreferenceName('Zoom'); knob:Increase(5)");
    EXPECT_EQ(scripts.Evaluate("base.GetPreference('Zoom')"), "35");
    scripts.Run("base.SetPreference('Zoom', 'nan'); knob:SetPreferenceName('Zoom')");
    EXPECT_EQ(scripts.TakeNotes(), "30; 35; 0");
}
