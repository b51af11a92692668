/*
 * Checks how a control follows its layouts and its Lua table: place, look, events, reports of
 * mistakes and lifetime. Most tests build a control from XML, change it by a further layout or a
 * script, and compare the C++ control. A further layout changes what it names and keeps the rest,
 * so the steps in a test depend on their order. Problems in a layout go to the trace, where
 * TraceListener counts them.
 */
#include "ScriptedUI/LuaControl.h"
#include "Render/Font.h"
#include "Scripting/LuaFunction.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "Support/TraceListener.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/RenderControl.h"

using namespace PLOQ;
using LuaControlTest = ScriptedUITest;

TEST_F(LuaControlTest, AnchorsPlaceAndStretchAndLaterLayoutsChangeOnlyWhatTheyName) {
    scripts.Build("panel", R"(
        <panel class="Control" position="10 20" size="200,100" scope="top"><Children>
            <a class="Control" size="30,10">
                <Anchors><hAnchor point="right" offset="5"/><vAnchor point="center"/></Anchors>
            </a>
            <b class="Control" size="30,10"><Anchors>
                <hAnchorA point="left 0.25"/><hAnchorB point="right,left" dependent="top.a" offset="#,0,-2"/>
                <vAnchor point="bottom"/>
            </Anchors></b>
        </Children></panel>
        <Shifted><Anchors><hAnchorA offset="-10"/></Anchors></Shifted>
        <Free position="1,2"><Anchors><hAnchor/></Anchors></Free>
        <Out parent=""/>)");
    const RefPointer<Control> a = scripts.Find("panel.a"), b = scripts.Find("panel.b");
    // The first offset is taken from the anchor point, so the right edge of a is 200 - 5 = 195.
    // The third is added, so b ends at 165 - 2 = 163, two short of the left edge of a.
    EXPECT_EQ(a->GetRect(), Rect(165, 45, 195, 55));
    EXPECT_EQ(b->GetRect(), Rect(50, 90, 163, 100));
    scripts.Run("panel.b:Layout('Shifted'); panel:SetSize(400)");
    // At a width of 400, a quarter is 100, and the offset of -10 gives 110. The left edge of a is
    // now 365, so b ends at 363 although Shifted does not name that anchor.
    EXPECT_EQ(b->GetRect(), Rect(110, 90, 363, 100));
    scripts.Run("panel.b:Layout('Free'); panel.b:SetRect(1, 2, 7); panel.a:Layout('Out')");
    // The bare hAnchor frees b sideways, so x and width follow SetRect. The bottom anchor remains
    // and overrules the y of 2.
    EXPECT_EQ(b->GetRect(), Rect(1, 90, 8, 100));
    EXPECT_EQ(a->GetParent(), nullptr);
}

TEST_F(LuaControlTest, ShowsImageColourAndTextAndTracesWhatIsMissing) {
    const TraceListener trace;
    scripts.Build("sign", R"(<Big typeFontName="labelFont" height="30" rgb="300,x,51"/>
        <WrongCase typeFontName="SystemFont"/> <Faceless/>
        <sign class="Control" image="Graphics/General/Grid.png" subPosSize="2,4,10,20" cursor="BUSY,yes"
              blendColor="#,0,#,0.5" font="Big" text="Brick"/>
        <Fitted image="" resizeToFitText="#" font="Faceless" cursor="#"/>
        <Broken image="No.png" font="WrongCase" size="5" cursor="odd" blendColor="0,1" selectionMask="No.bmp"/>)");
    const RefPointer<RenderControl> sign = scripts.Find<RenderControl>("sign");
    ASSERT_TRUE(sign->GetImage() && sign->GetFont());
    // The numbers are a position and a size: 2 + 10 = 12 and 4 + 20 = 24. The control names no
    // size of its own and takes that of the part.
    EXPECT_EQ(sign->GetImageRect(), Rect(2, 4, 12, 24));
    EXPECT_EQ(sign->GetSize(), Vector2(10, 20));
    // 300 is cut to the full 255, x counts as 0, and 51 of 255 is 0.2.
    EXPECT_EQ(sign->GetFont()->GetColor(), Color(1, 0, 0.2f, 1));
    scripts.Run("sign:SetImage('Graphics/General/Grid.png', 3)");
    // A single number moves the left edge of the part and keeps its top and its size; without
    // numbers the whole image is shown.
    EXPECT_EQ(sign->GetImageRect(), Rect(3, 4, 13, 24));
    scripts.Run("sign:SetImage('Graphics/General/Grid.png')");
    EXPECT_EQ(sign->GetImageRect(), Rect(sign->GetImage()->GetSize()));
    EXPECT_EQ(trace.Count("<Layout>"), 0u);

    scripts.Run("sign:Layout('Fitted')");
    const Vector2 fitted = sign->GetSize();
    // The exact size depends on the font, so the check gives bounds: one line of a font 30 high,
    // wider than it is high.
    EXPECT_TRUE(fitted.y >= 30 && fitted.y < 50 && fitted.x > fitted.y) << fitted.x << " " << fitted.y;

    // A missing image or font takes the old one away, while unusable numbers and cursors leave the
    // old values standing. Names of type fonts heed case: "SystemFont" is not "systemFont".
    scripts.Run("sign:Layout('Broken')");
    EXPECT_FALSE(sign->GetImage() || sign->GetFont());
    EXPECT_EQ(sign->GetSize(), fitted);
    EXPECT_EQ(sign->GetBlendColor(), Color(1, 0, 1, 0.5f));
    EXPECT_EQ(sign->GetCursor(), CursorId::Busy);
    for (const char* told : {"image \"No.png\"", "font \"WrongCase\"", "size=\"5\"", "\"odd\"", "\"0,1\"", "No.bmp"})
        EXPECT_EQ(trace.Count(told), 1u) << told;
}

// Elements that are known or may serve as layouts later, such as ForLater, must bring no message.
// Laying out a second time must not repeat one.
TEST_F(LuaControlTest, TellsOnceOfEachMisspeltNameAndOfNothingElse) {
    const TraceListener trace;
    scripts.Build("a", R"(<Slim typeFontName="labelFont" hieght="9"/>
        <a class="ToggleControl" layout="Inner" scope="top" font="Slim" postion="1,2">
            <Inner size="5,5"/><ForLater size="7,7"/><OnLoad/><OnPostLoad/><OnToggled/>
            <OnMouseClick/>
            <Anchors><hAnchor point="left" ofset="1"/><vAnchor/></Anchors>
            <ToggledUp txet="on"/>
            <Children><group class="RadioGroup"><Button control="top" shows="top"/></group></Children>
            <Childern/>
        </a>)");
    scripts.Run("a:Layout('a')");
    const char* const mistakes[] = {":1: Slim: the attribute \"hieght\"",
                                    ":2: a: the attribute \"postion\"",
                                    ":4: OnMouseClick",
                                    "\"ofset\"",
                                    "\"txet\"",
                                    "\"shows\"",
                                    ":8: Childern"};
    for (const char* told : mistakes)
        EXPECT_EQ(trace.Count(told), 1u) << told;
    // Equal counts prove that nothing beyond the listed mistakes was told.
    EXPECT_EQ(trace.Count("<Layout>"), std::size(mistakes)) << trace.GetText().ToUTF8().Data();
}

TEST_F(LuaControlTest, SendsItsEventsToTheTable) {
    scripts.Build("pad", R"(<pad class="Control" position="10,10" size="50,50" hit="yes">
        <OnRectangleChanged>Note('moved')</OnRectangleChanged> <OnHidden>Note('hidden')</OnHidden>
        <OnDisabled>Note('disabled')</OnDisabled> <OnMousePressed>Note('pressed', x, y, button)</OnMousePressed>
        <OnChar>Note(char, modifiers, repeated)</OnChar>
        <OnUpdate>Note('update') self:DisconnectUpdateObserver()</OnUpdate></pad>)");
    scripts.Find("pad")->AddBehaviour(TakesMouseInput | TakesKeyboardFocus);
    // The handler disconnects itself in the first update, so the second brings no note. Placing
    // the pad in its layout has brought no "moved" either.
    Update();
    Update();
    EXPECT_EQ(scripts.TakeNotes(), "update");
    // A handler may also be set on the table after the build. The focus needs the behaviour added
    // above.
    scripts.Run("function pad:OnMouseClicked(...) Note('clicked', ...) end pad:SetFocus()");
    Click({13, 14}, RightButton);
    Type(u"ä");
    // The mouse position is relative to the pad: 13 - 10 = 3 and 14 - 10 = 4.
    EXPECT_EQ(scripts.TakeNotes(), "pressed 3 4 1; clicked 3 4 1; ä 0 false");
    EXPECT_EQ(scripts.Evaluate("controlManager:GetKeyboardFocus() == pad"), "true");
    scripts.Run("pad:SetPosition(nil, 5); pad:SetEnable(false); pad:SetVisible(false)");
    EXPECT_EQ(scripts.TakeNotes(), "moved; disabled; hidden");
}

// The child stays where it is on the screen while the parent closes round it: 100 - 10 = 90 and
// 100 + 20 = 120. Margins of 1, 2, 3, 4 widen it by 2 + 4 = 6 and heighten it by 1 + 3 = 4. A side
// given false stays put, and true fits without a margin: the right edge comes to -10 + 30 + 5 =
// 25.
TEST_F(LuaControlTest, FitsToItsChildrenWithMarginsFromTheTopAnticlockwise) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "90 120 30 40 0 0"},
        {"1, 2, 3, 4", "88 119 36 44 2 1"},
        {"false, false, true, 5", "100 100 25 60 -10 20"},
    };
    for (const auto& [margins, expected] : cases) {
        scripts.Run("p = Control:New(background, 'p'); p:SetRect(100, 100, 7, 7); "
                    "Control:New(p, 'c'):SetRect(-10, 20, 30, 40)");
        scripts.Run(std::string("p:FitToChildren(") + margins + ")");
        EXPECT_EQ(scripts.Evaluate("Show(p:GetPosition()), Show(p:GetSize()), p.c:GetPosition()"), expected);
    }
}

TEST_F(LuaControlTest, ATableKeepsItsControlAndAControlOfTheProgramGetsANewOne) {
    // The table of the parent holds a named child. The second control has no name and no variable,
    // so the collection takes its table and the control with it.
    scripts.Run("Control:New(controlManager:GetBackground(), 'kept'); Control:New(background); background = nil; "
                "collectgarbage()");
    EXPECT_EQ(root.GetChildren().Size(), 1u);

    const RefPointer<MatrixLayoutControl> matrix = Make<MatrixLayoutControl>();
    RegisterLuaControl("QMZ.controls.editMode", "grid", *matrix);
    scripts.Run("QMZ.controls.editMode.grid:SetMatrixSize(nil, 40)");
    EXPECT_EQ(matrix->GetMatrixSize(), Vector2(0, 40));

    // The finaliser of the proxy comes when the table is gone and its wrapper still attached.
    LuaState& state = scripts.GetState();
    state.GetGlobals().SetField("Expose", MakeFunction(state, [&] { return ExposeControl(state, matrix.Get()); }));
    // Finalisers run in the reverse order of creation, so the proxy, made last, comes before the
    // wrapper. Its finaliser exposes the control anew at that moment.
    scripts.Run("QMZ = nil; getmetatable(newproxy(true)).__gc = function() grid = Expose() end");
    state.CollectGarbage();
    // The old wrapper has been finalised by now and must not have cut off the new table, which is
    // found again and still reaches the control.
    EXPECT_EQ(scripts.Evaluate("grid == Expose(), grid:GetMatrixSize()"), "true 0 40");
}
