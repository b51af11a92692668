/*
 * Covers the C++ handles to Lua values, the operators and calls built on them, and the state that
 * runs scripts. Two kinds of failure are kept apart: wrong use from C++ throws a LuaException,
 * while an error raised by Lua code is reported and gives nil or false. The tests therefore check
 * both the result and the collected errors or traces.
 */
#include "Scripting/LuaObject.h"
#include "Scripting/LuaCall.h"
#include "Scripting/LuaClass.h"
#include "Scripting/LuaException.h"
#include "Scripting/LuaOperators.h"
#include "Scripting/ScriptState.h"
#include "Support/Scripting/TestScripts.h"
#include "Support/TraceListener.h"

using namespace PLOQ;

TEST(LuaObject, KeepsItsValueFromTheCollectorAndOutlivesItsState) {
    // Declared outside the block so that it outlives the Lua state.
    LuaObject copy;
    {
        TestScripts scripts;
        // The weak table doesn't keep its entry alive, so weak[1] shows whether anything else
        // still does.
        scripts.Run("weak = setmetatable({}, {__mode = 'v'}); kept = {7}; weak[1] = kept");
        copy = LuaObject(scripts.Get("kept"));
        scripts.Run("kept = nil; collectgarbage()");
        EXPECT_EQ(copy.GetByIndex(1).GetNumber(), 7);
        // Gives up the last reference, after which the next collection may take the table.
        copy = {};
        scripts.Run("collectgarbage()");
        EXPECT_EQ(scripts.Evaluate("weak[1]"), "nil");
        // Holds a value while the state is closed. Afterwards the handle reads as nil and can't be
        // called, and access to a field throws.
        copy = scripts.Get("weak");
    }
    EXPECT_TRUE(copy.IsNil());
    EXPECT_FALSE(LuaCall(copy, "Method").Run());
    EXPECT_THROW(copy.GetField("x"), LuaException);
}

TEST(LuaObject, FollowsPathsThroughOwnFieldsOnly) {
    TestScripts scripts;
    scripts.Run("a = {{b = 'found'}, n = 5}; heir = setmetatable({}, {__index = a})");
    const LuaObject heir = scripts.Get("heir");
    // A leading dot starts at the globals, and the step 1 is used as a number index. Without the
    // dot the path starts at heir itself.
    EXPECT_EQ(heir.Lookup(".a.1.b").ToText(), "found");
    // GetField does ask __index, unlike Lookup, which finds no n in heir.
    EXPECT_EQ(heir.GetField("n").GetNumber(), 5);
    for (const char* nowhere : {"n", "", ".", ".a.2.b", ".a.n.deeper", "a.1"})
        EXPECT_TRUE(heir.Lookup(nowhere).IsNil()) << nowhere;
}

TEST(LuaObject, ThrowsOnTheWrongTypeAndReportsErrorsOfMetamethods) {
    TestScripts scripts;
    scripts.Run("n = 5; t = setmetatable({}, {__index = function() error('reading') end, "
                "__newindex = function() error('writing') end})");
    const LuaObject number = scripts.Get("n"), table = scripts.Get("t");
    EXPECT_THROW(number.GetString(), LuaException);
    EXPECT_THROW(number.GetField("x"), LuaException);
    EXPECT_THROW(number.CreateTable("x"), LuaException);
    EXPECT_THROW(LuaCall{number}, LuaException);
    EXPECT_THROW(LuaTableIterator{number}, LuaException);
    // A value belongs to its state and can't be stored in a table of another one.
    LuaState other;
    EXPECT_THROW(table.SetField("x", other.NewTable()), LuaException);

    // The error of the metamethod doesn't reach C++ as an exception: the read gives nil and the
    // message goes to the reporter.
    EXPECT_TRUE(table.GetField("x").IsNil());
    EXPECT_NE(scripts.TakeErrors().find("reading"), std::string::npos);
    table.SetField("x", number);
    EXPECT_NE(scripts.TakeErrors().find("writing"), std::string::npos);
}

TEST(LuaOperators, AskMetamethodsAndReportWhatFails) {
    TestScripts scripts;
    scripts.Run(R"(
        local bySize = {__eq = function(a, b) return a[1] == b[1] end, __lt = function(a, b) return a[1] < b[1] end}
        small, alike, big = setmetatable({1}, bySize), setmetatable({1}, bySize), setmetatable({2}, bySize)
        n, text = 2, "2")");
    const LuaObject small = scripts.Get("small"), big = scripts.Get("big");
    const LuaObject number = scripts.Get("n"), text = scripts.Get("text");
    EXPECT_TRUE(Equal(small, scripts.Get("alike")) && Equal({}, {}));
    // As in Lua, the number 2 and the text "2" are not equal, although Concat joins them to "22".
    EXPECT_FALSE(Equal(small, big) || Equal(number, text) || Equal({}, text));
    EXPECT_TRUE(LessThan(small, big));
    EXPECT_FALSE(LessThan(big, small));
    EXPECT_EQ(StrLen(Concat(number, text)), 2u);
    EXPECT_THROW(StrLen(number), LuaException);

    // Lua raises an error when a number is compared with a string. It is reported, and the answer
    // is false.
    EXPECT_FALSE(LessThan(number, text));
    EXPECT_NE(scripts.TakeErrors().find("attempt to compare"), std::string::npos);
    EXPECT_TRUE(Concat({}, text).IsNil());
    EXPECT_NE(scripts.TakeErrors().find("attempt to concatenate"), std::string::npos);
}

TEST(ScriptState, TellsErrorsToAReporterThatMayBeMissingOrFailItself) {
    const std::unique_ptr<LuaState> state = NewScriptState();
    const TraceListener trace;
    EXPECT_FALSE(state->DoString("\nerror('broken')", "Lamp.lua"));
    EXPECT_EQ(trace.Count("<Lua error> source: '', line: 0, caused: [string \"Lamp.lua\"]:2: broken"), 1u);
    // An error value needn't be a string; this one is a table and must still be reported.
    EXPECT_FALSE(state->DoString("error({})"));
    EXPECT_FALSE(state->DoString("x = = 1"));
    EXPECT_EQ(trace.Count("<Lua error>"), 3u);

    // Each event goes through C++ and back into Lua until the stack is full. The innermost call
    // reports the error and returns normally, so the outer ones go on and DoString succeeds with a
    // single report.
    LuaClass(state->GetGlobals()).Add("SendEvent", [](const LuaObject& event) { LuaCall(event).Run(); });
    EXPECT_TRUE(state->DoString("function OnEvent() SendEvent(OnEvent) end OnEvent()"));
    EXPECT_EQ(trace.Count("stack overflow"), 1u);

    // When the script's own reporter fails, the first error still has to reach the trace.
    EXPECT_FALSE(state->DoString("function _ERRORREPORTER(m, source) return m .. source end error('first', 0)"));
    EXPECT_EQ(trace.Count("caused: first"), 1u);
    // Without a reporter nothing is traced. The five are the three at the start, the overflow and
    // "first".
    EXPECT_FALSE(state->DoString("_ERRORREPORTER = nil error('unheard')"));
    EXPECT_EQ(trace.Count("<Lua error>"), 5u);
}

TEST(ScriptState, LogsToTheTerminalAndNeverLoadsModulesFromTheCurrentFolder) {
    TestScripts scripts;
    testing::internal::CaptureStderr();
    scripts.Run("LOG() LOG('a', 1, nil) _ALERT('b')");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "\na\t1\tnil\nb\n");
    // The semicolon put in front lets the pattern check the first entry too. It would match any
    // entry that doesn't start with a slash.
    EXPECT_EQ(scripts.Evaluate("(';' .. package.path .. ';' .. package.cpath):find(';[^/]')"), "nil");
    EXPECT_EQ(scripts.Evaluate("package.path:match('/modules/%?.lua$')"), "/modules/?.lua");
}
