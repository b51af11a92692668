/*
 * Types lines into the Lua console as a keyboard would, with a key press and then a character for
 * Return, and checks where the output goes. A plain line runs as Lua, and /p shows the value of an
 * expression.
 */
#include "ScriptedUI/LuaConsole.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "UI/RenderControl.h"

using namespace PLOQ;
using LuaConsoleTest = ScriptedUITest;

TEST_F(LuaConsoleTest, RunsWhatIsTypedAndShowsTheLastOfItsOutput) {
    const RefPointer<LuaConsole> console = CreateLuaConsole(scripts.GetState(), manager);
    ASSERT_TRUE(console);
    EXPECT_FALSE(console->IsEffectivelyVisible());
    scripts.Run("consoleToggle:Do()");
    EXPECT_EQ(scripts.Find("console")->GetRect(), Rect(40, 10, 440, 210));
    for (const char* line : {"x = 6 * 7", "/p Control", "/p x"}) {
        Type(line);
        PressKey(Key::Return);
        Type("\r");
    }
    ASSERT_EQ(console->GetOutput().GetNumberOfControls(), 5u);
    // The cast to a reference throws if the last control is of another type.
    const RenderControl& last = dynamic_cast<RenderControl&>(*console->GetOutput().GetControls().Back());
    EXPECT_EQ(last.GetText(), "42");
    EXPECT_LT(last.GetRootPosition().y, console->GetInput().GetRootPosition().y);
    EXPECT_EQ(console->GetInput().GetText(), "");
}
