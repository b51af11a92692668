/*
 * Feeds lines to the prompt and compares all that it prints, starting with the echo of the line.
 * The prompt shares its Lua state with other scripts, whose errors must not appear in it.
 */
#include "Scripting/LuaPrompt.h"
#include "Scripting/AdapterBindableLuaObject.h"
#include "Support/Scripting/TestScripts.h"

using namespace PLOQ;

TEST(LuaPrompt, RunsLinesAndPrintsValuesAndErrors) {
    TestScripts scripts;
    const RefPointer<Object> thing(new Object);
    RegisterLuaObject(scripts.GetState(), "", "thing", *thing, "Object");
    std::string printed;
    LuaPrompt prompt(scripts.GetState(), [&](const String& text) { printed.append(text.ToUTF8().Data()).append("|"); });
    // The echo keeps the spaces that /p ignores around the name. A bare /p shows nil, and /pt
    // isn't taken for /p with the name t.
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"t = {'a', print, {}, 1e-9}", ">t = {'a', print, {}, 1e-9}|"},
        {"/p  t ", ">/p  t |[Table]\r\n  1 = \"a\"\r\n  2 = [C Function]\r\n  3 = [Table]\r\n  4 = 0|"},
        {"/p", ">/p|nil|"},
        {"/pt", ">/pt|"},
        {"/p thing", ">/p thing|[Table] - bound to [Object]\r\n  \"__object\" = [User data]|"},
        {"error('no', 0)", ">error('no', 0)|no|"},
    };
    for (const auto& [line, expected] : cases) {
        prompt.Run(line);
        EXPECT_EQ(std::exchange(printed, {}), expected);
    }
    EXPECT_TRUE(scripts.Refuses("error('as usual')", "as usual"));
    EXPECT_EQ(printed, "");
}
