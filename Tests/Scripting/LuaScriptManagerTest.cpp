/*
 * Loads XML and Lua files from the test's folder through the script manager. A request first
 * gathers its file with all includes, merges the layouts and checks the chunks, and only then runs
 * them in order. Without Timing::Now it moves on with the updates of SystemUpdater, which Finish
 * repeats until the manager is idle. Notes, callbacks and traces show what has run and what was
 * reported.
 */
#include "Foundation/SystemUpdater.h"
#include "Scripting/LuaClass.h"
#include "Support/Scripting/TestScripts.h"
#include "Support/TraceListener.h"
#include <thread>

using namespace PLOQ;

namespace {
struct LuaScriptManagerTest : testing::Test, TestScripts {
    using TestScripts::Run;
    void Write(const String& name, const AString& text) { GetFolder().Write(name, text); }
    // Yields after each update so that other threads get their turn.
    void Finish() {
        for (; manager.IsLoading(); std::this_thread::yield())
            SystemUpdater::Instance()->Update();
    }
    LuaScriptManager& manager = GetManager();
    const TraceListener trace;
};
}

TEST_F(LuaScriptManagerTest, MergesAllLayoutsAndThenRunsEachFileOnceInOrder) {
    // Reads the merged layouts at the moment a script asks, which shows whether merging came
    // before running.
    LuaClass(GetState().GetGlobals()).Add("Version", [this](const String& name) {
        return manager.GetLayoutStore().Find(name)->ReadText("version");
    });
    // The Door here stands after the include and replaces version 1 from Doors.XML, so even the
    // first script sees 2. Tools.lua is included twice in different letter case and Doors.XML
    // includes Main.xml again, yet each file runs once. An Include without a file is skipped.
    Write("Scripts/Main.xml", R"(<Any>
        <Script>Note('first', Version('Door'), ScriptManager.IsLoaded('Scripts/Main.xml'))</Script>
        <Include file="Parts/Doors.XML"/> <Include/> <Include file="tools.lua"/> <Include file="Empty.lua"/>
        <Script>Note('last')</Script>
        <Door version="2"/></Any>)");
    Write("Scripts/Parts/Doors.XML", R"(<Any><Include file="../Tools.lua"/><Include file="../Main.xml"/>
        <Script>Note('doors')</Script><Door version="1"/></Any>)");
    Write("Scripts/Tools.lua", "Note('tools')");
    Write("Scripts/Empty.lua", "");

    Run("ScriptManager.Load('Scripts/Main.xml', function(ok) Note('loaded', ok) end)");
    EXPECT_EQ(TakeNotes(), "");
    Finish();
    EXPECT_EQ(TakeNotes(), "first 2 false; tools; doors; last; loaded true");

    // A file that is already loaded isn't run again: the callback is told true at once, without an
    // update.
    Run("ScriptManager.Load('Scripts/Tools.lua', Note)");
    EXPECT_EQ(TakeNotes(), "true");
    EXPECT_TRUE(manager.Load("Scripts/Main.xml", nullptr, LuaScriptManager::Timing::Now)->HasSucceeded());
    EXPECT_EQ(TakeNotes(), "");
}

TEST_F(LuaScriptManagerTest, OneBadFileKeepsAllOutAndIsNamedWithLineAndReason) {
    const struct {
        const char *name, *text, *problem;
    } cases[] = {
        {"Missing.lua", nullptr, "Main.xml:2: Missing.lua is missing"},
        {"No/Folder.lua", nullptr, "Main.xml:2: the folder of No/Folder.lua is missing"},
        {"Notes.txt", "x = 1", "Main.xml:2: Notes.txt is neither"},
        {"Open.xml", "<a>\n\n<b></a>", "Open.xml:3: mismatched tag"},
        {"Syntax.lua", "\nx = = 1", "[string \"Syntax.lua\"]:2: unexpected symbol"},
        {"Inline.xml", "<a><Script/>\n<Script>\n\nend</Script></a>", "[string \"Inline.xml # 1\"]:4:"},
    };
    for (const auto& c : cases) {
        Write("Main.xml", AString("<a><Door/><Script>Note('ran')</Script>\n<Include file='") + c.name + "'/></a>");
        if (c.text)
            Write(c.name, c.text);
        // Stays empty if the callback never comes, which a plain bool couldn't tell from a
        // failure.
        std::optional<bool> told;
        const auto request = manager.Load("Main.xml", [&](bool succeeded) { told = succeeded; });
        Finish();
        EXPECT_EQ(told, false) << c.name;
        EXPECT_EQ(request->GetProblem().Find(c.problem), 0) << request->GetProblem().ToUTF8().Data();
        EXPECT_EQ(trace.Count(c.problem), 1u) << c.name;
    }
    // The script in Main.xml was sound in each case but must not have run, as one bad include
    // holds back the whole request.
    EXPECT_EQ(TakeNotes(), "");
    EXPECT_FALSE(manager.GetLayoutStore().Find("Door"));
    EXPECT_FALSE(manager.IsLoaded("Main.xml"));
    // When the folder of the requested file itself is missing, there is no request to return.
    EXPECT_FALSE(manager.Load("No/Folder.lua"));
}

TEST_F(LuaScriptManagerTest, AChunkThatFailsFailsTheRequestButStopsNoOther) {
    Write("Main.xml", "<a><Script>\nerror('oh')</Script><Script>Note('next')</Script></a>");
    // With Timing::Now the request is finished when Load returns, so no call of Finish is needed.
    const auto request = manager.Load("Main.xml", nullptr, LuaScriptManager::Timing::Now);
    EXPECT_FALSE(request->HasSucceeded());
    EXPECT_EQ(request->GetProblem(), "[string \"Main.xml # 0\"]:2: oh");
    EXPECT_NE(TakeErrors(), "");
    EXPECT_EQ(TakeNotes(), "next");
}

TEST_F(LuaScriptManagerTest, ScriptsMayUpdateLoadAndAbortWhileTheyAreLoaded) {
    // Updates the system from inside a running chunk, which must not start the waiting Later.lua
    // or the next chunk of Main.xml.
    LuaClass(GetState().GetGlobals()).Add("OpenBox", [] { SystemUpdater::Instance()->Update(); });
    Write("Inner.lua", "Note('inner')");
    Write("Later.lua", "Note('later')");
    Write("Main.xml", R"(<a>
        <Script>Note('outer') ScriptManager.Load('Later.lua') ScriptManager.Load('Inner.lua', Note, true) OpenBox()</Script>
        <Script>ScriptManager.AbortLoading()</Script>
        <Script>Note('never')</Script></a>)");
    Run("ScriptManager.Load('Main.xml', Note)");
    Finish();
    // The true comes from the callback of Inner.lua, which was loaded at once. The abort drops
    // Later.lua, the last chunk and the callback of Main.xml.
    EXPECT_EQ(TakeNotes(), "outer; inner; true");
    EXPECT_FALSE(manager.Load("Other.lua", nullptr, LuaScriptManager::Timing::Now));
    EXPECT_FALSE(manager.IsLoading());
}
