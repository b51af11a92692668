/*
 * Links buttons, toggles and radio groups to looks, commands and pages by layout, then clicks them
 * or changes them from Lua. State passes both ways between a button and its command: a click runs
 * the command, and a change of the command shows on the button. The handlers write notes, and
 * TakeNotes hands these over in order and starts afresh, so each check covers what came since the
 * last one.
 */
#include "Foundation/Command.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "UI/ToggleControl.h"

using namespace PLOQ;
using LuaButtonControlTest = ScriptedUITest;

// A state element starts from the attributes of the button and replaces what it names. In Over,
// "#,1" keeps the red and sets the green, which makes yellow. ToggledOver names an image but no
// part of it, so it shows the whole image and still the text "All".
TEST_F(LuaButtonControlTest, AttributesReachAllLooksAndStateElementsTheirOwn) {
    scripts.Build("b", R"(<Plain typeFontName="systemFont"/>
        <b class="ToggleControl" position="10,10" image="Graphics/General/Grid.png" subRect="0,0,20,10"
           blendColor="1,0,0,1" font="Plain" text="All" cursor="busy">
            <Over text="Over" blendColor="#,1" subPosSize="0,10,20,10"/>
            <ToggledOver image="Graphics/General/Grid.png"/>
        </b>)");
    const RefPointer<ToggleControl> button = scripts.Find<ToggleControl>("b");
    ASSERT_TRUE(button->GetImage());
    EXPECT_EQ(button->GetText(), "All");
    EXPECT_EQ(button->GetImageRect(), Rect(0, 0, 20, 10));
    EXPECT_EQ(button->GetBlendColor(), Color::Red());
    MoveMouse(*button);
    EXPECT_EQ(button->GetText(), "Over");
    EXPECT_EQ(button->GetImageRect(), Rect(0, 10, 20, 20));
    EXPECT_EQ(button->GetBlendColor(), Color::Yellow());
    // The click toggles the button and leaves the mouse on it, which makes ToggledOver the current
    // look.
    Click(*button);
    EXPECT_EQ(button->GetText(), "All");
    EXPECT_EQ(button->GetImageRect(), Rect(button->GetImage()->GetSize()));
    EXPECT_EQ(button->GetCursor(), CursorId::Busy);

    scripts.AddLayouts(R"(<Next imageOffset="20,0"/>)");
    // The offset is added to the part each look has: with the toggle off, Over goes from
    // 0,10,20,20 to 20,10,40,20.
    scripts.Run("b:Layout('Next'); b:Toggle(false)");
    EXPECT_EQ(button->GetImageRect(), Rect(20, 10, 40, 20));
}

TEST_F(LuaButtonControlTest, FollowsAndRunsItsCommand) {
    scripts.Run("save = Command:New(); function save:Do(toggled) Note('do', toggled) end");
    scripts.Build("b", R"(<b class="ButtonControl" size="20,20" command=".save">
        <OnMouseClicked>Note('clicked', button)</OnMouseClicked></b> <Unlinked command=""/> <Odd command=".base"/>)");
    const RefPointer<Control> button = scripts.Find("b");
    EXPECT_FALSE(button->IsEnabled());
    // The button is disabled along with its new command until this call, and the clicks below need
    // it enabled.
    scripts.Find<Command>("save")->UpdateEnable();
    // base is no command, so the button keeps its link to save, as the note "do" proves.
    scripts.Run("b:Layout('Odd')");
    Click(*button, RightButton);
    Click(*button);
    EXPECT_EQ(scripts.TakeNotes(), "clicked 1; clicked 0; do 0");

    // The button no longer hears the command after the layout Unlinked, so it stays disabled until
    // the layout b links it again.
    scripts.Run("save:SetEnable(false); b:Layout('Unlinked'); save:SetEnable()");
    EXPECT_FALSE(button->IsEnabled());
    scripts.Run("b:Layout('b')");
    EXPECT_TRUE(button->IsEnabled());
    scripts.Run("save:Destroy()");
    EXPECT_FALSE(button->IsEnabled());
}

TEST_F(LuaButtonControlTest, AToggleAndACommandOfTheProgramFollowEachOther) {
    const RefPointer<Command> grid(new Command(true, Toggleable::Yes));
    grid->SetToggled(true);
    RegisterLuaCommand(scripts.GetState(), "QMZ.commands", "grid", *grid);
    scripts.Build("t", R"(<t class="ToggleControl" size="20,20" command=".QMZ.commands.grid">
        <OnToggled>Note(toggled)</OnToggled><OnMouseClicked>Note('clicked')</OnMouseClicked></t>)");
    // Linking already brings the toggle to the state of the command, and OnToggled tells of it.
    EXPECT_EQ(scripts.TakeNotes(), "true");
    Click(*scripts.Find("t"));
    EXPECT_EQ(scripts.TakeNotes(), "false; clicked");
    EXPECT_FALSE(grid->GetToggled());
    // Toggle(1) finds the toggle on and brings no note; without an argument Toggle turns the state
    // round.
    scripts.Run("QMZ.commands.grid:Toggle(); t:Toggle(1); t:Toggle()");
    EXPECT_EQ(scripts.TakeNotes(), "true; false");
    EXPECT_TRUE(scripts.Refuses("Command.Toggle(QMZ.commands.grid)", "LuaCommand expected"));
}

// The second Button names a page, which is no toggle, and gets no index: a is 0 and b is 1.
// Choosing what is current already brings no note. An index equal to the count turns all buttons
// off and hides both pages.
TEST_F(LuaButtonControlTest, ARadioGroupKeepsOneOnAndShowsItsPage) {
    scripts.Build("p", R"(<Tab class="ToggleControl" size="20,20"/><p class="Control" size="99,99"><Children>
        <a layout="Tab"/> <b layout="Tab" position="20,0"/> <pageA class="Control"/> <pageB class="Control"/>
        <group class="RadioGroup"><OnChanged>Note(index)</OnChanged>
            <Button control="parent.a" show="parent.pageA"/> <Button control="parent.pageA"/>
            <Button control="parent.b" show="parent.pageB"/>
        </group></Children></p>)");
    const char* state = "p.a:GetToggled(), p.b:GetToggled(), p.pageA:GetVisible(), p.pageB:GetVisible()";
    EXPECT_EQ(scripts.Evaluate(state), "true false true false");
    Click(*scripts.Find("p.a"));
    Click(*scripts.Find("p.b"));
    EXPECT_EQ(scripts.Evaluate(state), "false true false true");
    scripts.Run("p.group:SetCurrent(1); p.group:SetCurrent(p.group:GetCount())");
    EXPECT_EQ(scripts.Evaluate(state), "false false false false");
    EXPECT_EQ(scripts.TakeNotes(), "0; 1; 2");
}
