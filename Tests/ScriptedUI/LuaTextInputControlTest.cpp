/*
 * Checks two controls that get special content from layouts: a text input with fonts, number mode
 * and events, and a browser with an address and filters. The first is built by a layout; the
 * second is made in C++ and registered, so that a script can lay it out.
 */
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "UI/WebBrowserControl.h"

using namespace PLOQ;
using LuaTextInputControlTest = ScriptedUITest;

TEST_F(LuaTextInputControlTest, TellsOfItsTextAndTakesFontsByName) {
    scripts.Build("f", R"(<Small typeFontName="systemFont" height="10"/><Large typeFontName="systemFont" height="30"/>
        <f class="TextInputControl" size="100,1" font="Small" text="12" resizeHeightToFitLines="1">
            <OnTextChanged>Note('changed', sender:GetText())</OnTextChanged>
            <OnTextEntered>Note('entered', sender == self)</OnTextEntered></f>
        <Numbers text="34" mode="int"/>)");
    const float smallHeight = scripts.Find("f")->GetSize().y;
    // A font is named by the layout that describes it. SetText takes a number too, and is heard
    // twice: once with the text emptied and once with the new text.
    scripts.Run("f:SetFont('Large'); f:ResizeHeightToFitLines(1); f:Layout('Numbers'); f:SetText(5); f:SetFocus()");
    // The fonts are 10 and 30 high; a factor of 2 leaves room for what does not grow with them.
    EXPECT_GT(scripts.Find("f")->GetSize().y, 2 * smallHeight);
    PressKey(Key::Return);
    Type("\r");
    EXPECT_EQ(scripts.TakeNotes(), "changed 34; changed ; changed 5; entered true");
    // f is a layout as well, but has no typeFontName.
    EXPECT_TRUE(scripts.Refuses("f:SetFont('f')", "f does not specify a valid font description"));
}

TEST_F(LuaTextInputControlTest, ABrowserGetsItsAddressAndFiltersFromItsLayout) {
    const RefPointer<WebBrowserControl> browser = Make<WebBrowserControl>();
    RegisterLuaControl("", "page", *browser);
    scripts.AddLayouts(R"(<Page url="http://bricks.example/"><URLFilters>
        <URLFilter filter="http://bricks.example/"/><URLFilter filter=""/><Other filter="http://other"/>
        </URLFilters></Page>)");
    scripts.Run("page:Layout('Page')");
    EXPECT_EQ(scripts.Evaluate("page:GetCurrentURL()"), "http://bricks.example/");
    // A filter allows addresses that begin with it, whatever their case. The element Other is no
    // filter, or its text would let the second address through.
    EXPECT_TRUE(browser->IsURLAllowed("HTTP://BRICKS.example/a"));
    EXPECT_FALSE(browser->IsURLAllowed("http://other.example/"));
}
