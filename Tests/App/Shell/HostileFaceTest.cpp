/*
 * Lets scripts misuse what the editor publishes to them and checks that the program stands it. The
 * main test runs a Lua script that calls random methods with odd arguments, also from within
 * events, while LetTheUserAct clicks, drags and presses keys in between. The other tests each play
 * one awkward case, such as a dialog asked for during a dialog. Start makes a fresh face on a
 * reset program and End takes it down, driver first. Run executes Lua in the state of the face,
 * and Get reads the results back.
 */
#include "App/Panels/RecentModelsControl.h"
#include "App/Shell/DocumentFile.h"
#include "App/Shell/PaletteLoading.h"
#include "App/Shell/UserInterface.h"
#include "Platform/Dialogs.h"
#include "Platform/OpenGLWindow.h"
#include "Scripting/BindableLuaObject.h"
#include "Scripting/LuaClass.h"
#include "Scripting/LuaScriptManager.h"
#include "Storage/StandardDirectories.h"
#include "Support/BuildFolder.h"
#include "Support/TemporaryFolder.h"
#include "Support/TraceListener.h"
#include "Support/UI/ControlDriver.h"
#include <gtest/gtest.h>
#include <random>

using namespace PLOQ;

namespace {
// Scripts that mean harm, on all that the program publishes and its layouts make. These tell most under the address
// sanitizer.
struct HostileFaceTest : testing::Test {
    // Loads the bricks once for the whole suite. The tests use them although Start() resets the
    // program each time.
    static void SetUpTestSuite() {
        TestProgram& program = TestProgram::Get();
        const RefPointer<Directory> palettes = OpenNativeDirectory(GetBuildFolder() + "/Palettes");
        LoadPalettes(program.GetBrickPalette(), program.GetDatabase(), palettes.Get(), nullptr, nullptr);
    }
    // The body of the test is over, and with it the variables that its answerer refers to. The
    // answerer therefore has to go before End(), which may still set off events.
    ~HostileFaceTest() override {
        Dialogs::SetAnswerer({});
        End();
    }

    // The old face has to be gone before the program is reset beneath it. A failure throws, since
    // an ASSERT would leave only this function and the test would go on without a face.
    void Start() {
        End();
        program.Reset();
        face.emplace(program.GetWindow(), program.GetRender());
        if (String problem; !face->Create(program.GetDatabase(), problem))
            throw std::runtime_error(problem.ToUTF8().Data());
        driver.emplace(static_cast<RenderControlManager&>(face->GetControls()));
    }
    // The driver refers to the controls of the face, so the order matters. Calling it again
    // without a face does nothing.
    void End() {
        driver.reset();
        face.reset();
    }
    void OpenCar() { ASSERT_TRUE(face->GetDocument().Open(OpenNativePath(car))); }
    LuaState& GetState() const { return face->GetScripts().GetLuaState(); }
    LuaObject Get(const String& path) const { return GetState().GetGlobals().Lookup(path); }
    // A Lua error, a failed assert() in the script included, fails the test with Lua's own
    // message. It leaves only this function, so the lines after the call still run.
    void Run(const char* code) const {
        ASSERT_TRUE(GetState().DoString(code)) << GetState().GetLastError().ToUTF8().Data();
    }
    void LetTheUserAct(std::mt19937& random);

    const String car = GetBuildFolder() + "/Models/Car.qbf";
    TestProgram& program = TestProgram::Get();
    // Is no part of the face, so a test can still count what was traced during End().
    const TraceListener trace;
    std::optional<UserInterface> face;
    std::optional<ControlDriver> driver;
};

// Attack() calls one method of one object with odd arguments, and so may any event that this sets off. It meets only
// objects of the program: never io, os or the like.
constexpr const char* Attacker = R"(
    local function Pick(list) return list[Random(#list)] end
    local function GetSortedKeys(of)
        local keys = {}
        for key in pairs(of) do
            if type(key) == "string" then keys[#keys + 1] = key end
        end
        table.sort(keys)
        return keys
    end
    -- These two reach out of the test.
    local seen = {[QMZ.commands.quit] = true, [QMZ.commands.showPictures] = true}
    local function Collect(value, objects, isDeep)
        if type(value) ~= "table" or seen[value] then return objects end
        seen[value] = true
        if rawget(value, "__object") then
            objects[#objects + 1] = value
            if not isDeep then return objects end
        end
        for _, key in ipairs(GetSortedKeys(value)) do Collect(value[key], objects, isDeep) end
        return objects
    end
    local commands, tools = Collect(QMZ.commands, {}), Collect(QMZ.tools, {})
    local panels = Collect(QMZ.controls, {QMZ.brickPaletteControl, console})
    local rest = Collect(QMZ.screen, {controlManager}, true)
    local sceneManager, guide, view = QMZ.sceneManager, QMZ.guide, QMZ.controls.sceneControl
    local kinds = {commands, tools, panels, panels, rest, {sceneManager, guide, view}}

    local freed = Control:New(); freed:Destroy()
    local odd = {false, true, 0, 1, -1, 2, 0.3, 40, 700, 3e38, -3e38, 1e-30, 0/0, "", "text", "Fill", {}, freed, print}
    local function PickArgument()
        local choice = Random(10)
        if choice <= 6 then return Pick(odd) end
        if choice <= 8 then return Pick(Pick(kinds)) end
        if choice == 9 then return Control:New() end
    end
    local function PickMethod(object)
        local methods, class = {}, object
        while class do
            for _, name in ipairs(GetSortedKeys(class)) do
                local isEnd = name == "Destroy" or name == "Delete"
                if type(class[name]) == "function" and not name:find("^On") and (not isEnd or Random(4) == 1) then
                    methods[#methods + 1] = class[name]
                end
            end
            class = getmetatable(class) and getmetatable(class).__index
        end
        return Pick(methods)
    end

    calls, refusals, callsInEvents = 0, 0, 0
    local function Try(...)
        calls = calls + 1
        if not pcall(...) then refusals = refusals + 1 end
    end
    local function TryAnything(object)
        Try(PickMethod(object), object, PickArgument(), PickArgument(), PickArgument(), PickArgument())
    end
    -- By chance alone, these would seldom get the arguments that they work with.
    local editing = {}
    for _, path in ipairs{"new", "showEditMode", "showGuideMode", "editMode.undo", "editMode.cut", "editMode.paste",
            "editMode.import", "editMode.selectAll", "editMode.groupBricks", "exportLDraw", "guideMode.nextStep"} do
        editing[#editing + 1] = loadstring("return QMZ.commands." .. path)()
    end
    local mild = {
        function() Try(CommandAdapter.Do, Pick(editing)) end,
        function() Try(CommandAdapter.Do, Pick(isMild and editing or commands)) end,
        function()
            local command = Pick(commands)
            Try(CommandAdapter.SetEnable, command)
            Try(CommandAdapter.Do, command)
        end,
        function()
            Try(SceneManager[Random(3) == 1 and "SetDefaultTool" or "SetCurrentTool"], sceneManager, Pick(tools))
        end,
        function() Try(Guide.SeekToStep, guide, Random(9)) end,
    }
    function Attack()
        local choice = Random(20)
        if isMild or choice <= 4 then Pick(mild)()
        elseif choice == 5 then Try(MatrixControl.AddControl, Pick(panels), Control:New())
        elseif choice == 6 then TryAnything(controlManager:GetKeyboardFocus() or view)
        else TryAnything(Pick(Pick(kinds))) end
        if Random(200) == 1 then collectgarbage() end
    end

    local eventsLeft = 0
    local function OnEvent(self)
        eventsLeft = eventsLeft - 1
        if eventsLeft ~= 0 then return end
        callsInEvents = callsInEvents + 1
        if not isMild and Random(8) == 1 then Try(self.Destroy, self) else Pick(mild)() end
        Attack()
    end
    function ArmAnEvent() eventsLeft = Random(Random(isMild and 10 or 30)) end
    for event in ([[RectangleChanged Shown Hidden Enabled Disabled MousePressed MouseReleased MouseClicked Toggled
            Changed TextChanged ToolChanged PreferenceChanged ManagerKeyPressed]]):gmatch("%a+") do
        Object["On" .. event] = OnEvent
    end
    for _, name in ipairs{"ShowMode", "ShowGuideStep"} do
        local Show = QMZ[name]
        QMZ[name] = function(...) OnEvent(QMZ) Show(...) end
    end
    observers = {SceneManagerObserver:New(), PreferencesObserver:New(), ControlManagerObserver:New()}
    observers[2]:Connect(); observers[3]:Connect()
    function _ERRORREPORTER() end
)";

// Plays one random input. Two cases in eight let time pass instead, and only those go on to the
// painting below, so about one call in 24 paints.
void HostileFaceTest::LetTheUserAct(std::mt19937& random) {
    // Picks a point in an area around the middle, (512, 384). An area of 200 by 150 gives x from
    // 412 to 611 and y from 309 to 458. The two numbers are drawn in separate steps, because the
    // order of arguments in a call is not fixed and a seed has to give the same places everywhere.
    const auto pickPlace = [&](unsigned width, unsigned height) {
        const float x = static_cast<float>(random() % width), y = static_cast<float>(random() % height);
        return Vector2(512 + x - width / 2, 384 + y - height / 2);
    };
    const Key keys[] = {Key::Escape, Key::Left, Key::Delete};
    switch (random() % 8) {
    case 0: return driver->Click(pickPlace(1024, 768));
    // Shifted by 400, this area spans x from 12 to 211.
    case 1: return driver->Click(pickPlace(200, 400) - Vector2(400, 0)); // the palette
    case 2:
    case 3: return driver->Click(pickPlace(200, 150));
    case 4: return driver->Drag(pickPlace(200, 150), {400, 450});
    case 5: return driver->PressKey(keys[random() % std::size(keys)]);
    default: driver->PassTime(300);
    }
    // Seldom, since it takes longer than a hundred calls.
    if (random() % 6 == 0)
        driver->manager.Paint();
}
}

// For a long run, each time with other calls: --gtest_shuffle --gtest_repeat=100. --gtest_random_seed repeats one.
TEST_F(HostileFaceTest, SurvivesAnyCallAtAnyMoment) {
    // A plain run uses the seed 0 and so draws the same numbers each time. Shuffled runs take the
    // seed that the framework prints, which makes a failure repeatable.
    std::mt19937 random(GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0);
    const TemporaryFolder folder;
    // Answers at once, so no dialog waits for a user. Opening gives the car, and saving goes to
    // the temporary folder. Printing gets button 1, the rest get button 0.
    Dialogs::SetAnswerer([&](const DialogRequest& request) -> DialogReply {
        if (request.kind == DialogRequest::Kind::OpenFile)
            return {.nativePath = car};
        return {.button = request.kind == DialogRequest::Kind::Print,
                .nativePath = (folder.GetPath() / "Saved.qbf").c_str()};
    });

    double calls = 0, refusals = 0, callsInEvents = 0;
    // Not much is left of a face after some hundred wild calls. With mild ones the user gets further.
    const struct {
        bool hasModel, isMild;
        int calls;
        unsigned callsPerInput;
    } rounds[] = {{false, false, 600, 6}, {true, false, 600, 6}, {true, false, 600, 6}, {true, true, 200, 1}};
    // Each round has its own face and Lua state, so the damage of one does not reach the next and
    // the counters of the script start again from 0.
    for (const auto& round : rounds) {
        Start();
        if (round.hasModel)
            OpenCar();
        // Both globals have to be there before the first Attack(), which asks isMild for the kind
        // of calls to make and Random for each choice.
        GetState().GetGlobals().SetField("isMild", GetState().MakeValue(round.isMild));
        // Counts from 1 as Lua lists do: for a list of three it gives 1, 2 or 3. It draws from the
        // same generator as the user's input, so one seed settles the whole run. The generator is
        // a local of this test, hence End() in each round.
        LuaClass(GetState().GetGlobals()).Add("Random", [&](unsigned count) {
            return static_cast<unsigned>(random() % count) + 1;
        });
        // The script gathers commands, tools, panels and controls once and keeps them in its
        // lists, so later calls also meet objects that were destroyed meanwhile. Methods are found
        // along the chain of classes. Names that begin with "On" are left out, and Destroy and
        // Delete are let in only one time in four, or little would be left to call. The handlers
        // are set on Object, from where other classes inherit them.
        Run(Attacker);
        // The script counts its calls itself, those made in events included, so one step can add
        // several and a round may end before 600 steps.
        for (int step = 0; Get("calls").GetNumber() < round.calls; ++step) {
            // An error in the script before it reaches a call is swallowed by pcall and adds
            // nothing to the count. This limit, 1200 steps for 600 calls, keeps the loop from
            // running forever.
            ASSERT_LT(step, 2 * round.calls) << "the attacker itself fails";
            program.answer = static_cast<int>(random() % 3);
            // ArmAnEvent picks how many events to let pass. Armed with 3, the third one brings the
            // counter to 0 and makes calls of its own. Later ones take it below 0 and do nothing
            // until it is armed again. The counter stays armed after Attack(), so the user's input
            // below can also set it off.
            Run("ArmAnEvent() pcall(Attack)");
            // With 6, about one step in six is followed by an input. With 1 the remainder is
            // always 0, so each mild step is.
            if (random() % round.callsPerInput == 0)
                LetTheUserAct(random);
        }
        // Read before End(), which takes the Lua state and its counters away.
        calls += Get("calls").GetNumber();
        refusals += Get("refusals").GetNumber();
        callsInEvents += Get("callsInEvents").GetNumber();
        // The end has its events too.
        Run("ArmAnEvent()");
        End();
    }
    // These limits watch the test itself. For 2000 calls, between 100 and 1500 have to be refused.
    // With fewer, the odd arguments would hardly be odd, and with more, hardly a call would get
    // past the checks of its arguments.
    EXPECT_GT(refusals, calls / 20);
    EXPECT_LT(refusals, calls * 3 / 4);
    EXPECT_GT(callsInEvents, 10);
}

TEST_F(HostileFaceTest, TheRecentModelsLeaveOtherControlsInTheirList) {
    Start();
    // The control is also kept in a global, so that the end of the test can compare it with what
    // the list holds.
    Run("recent = QMZ.controls.editMode.recentModelsControl; more = Control:New(); recent:AddControl(more)");
    OpenCar();
    const RefPointer<RecentModelsControl> recent = ObjectOf<RecentModelsControl>(Get("recent"));
    // The entry is filled in while the program ticks, so the list is looked at only after the
    // reading has ended.
    ASSERT_TRUE(program.TickUntil([&] { return !recent->IsReading(); }));
    driver->manager.Paint();
    driver->Update();
    ASSERT_EQ(recent->GetNumberOfControls(), 2u);
    EXPECT_EQ(recent->GetEntry(0).GetPath().GetText(), "Car.qbf");
    // The model goes in front, and the foreign control keeps its place in the list instead of
    // being taken for an entry.
    EXPECT_EQ(recent->GetControls()[1], ObjectOf<Control>(Get("more")));
}

TEST_F(HostileFaceTest, TheGlobalsCanBeDumpedAndReadBack) {
    Start();
    // The dump is itself Lua code. It runs with the empty table as its environment, so its
    // assignments land there and not in the real globals. Infinity is a case of its own, as Lua
    // has no literal for it and would print it as a word.
    Run(R"(
        local file, read = io.tmpfile(), {}
        LuaDumpGlobals(file)
        file:seek("set")
        local text = file:read("*a")
        file:close()
        setfenv(assert(loadstring(text)), read)()
        assert(read.math.huge == math.huge and read.QMZ.commands.editMode.undo and text:find("ModeBuild")))");
}

TEST_F(HostileFaceTest, NoCommandOfTheGuideNeedsOneJustBecauseItIsEnabled) {
    Start();
    // No model has been opened, so there are no steps to go to. SetEnable() lifts the guard that a
    // disabled command has, and there is no pcall, so a single Lua error fails the test.
    Run("for _, command in pairs(QMZ.commands.guideMode) do command:SetEnable() command:Do() end");
}

TEST_F(HostileFaceTest, WhatIsPublishedOutlivesItsTable) {
    Start();
    OpenCar();
    Run("tree = QMZ.controls.editMode.groupTreeViewControl");
    // Does not keep the control alive. If it still finds it at the end, somebody else holds it.
    WeakControl tree;
    tree = ObjectOf<Control>(Get("tree")).Get();
    // Grouping changes the rectangle of the tree, whose handler then destroys the panel around it
    // and the tree itself, in the midst of its own event.
    Run(R"(
        function tree:OnRectangleChanged() QMZ.screen.editMode.body.side:Destroy() self:Destroy() end
        QMZ.commands.editMode.selectAll:Do()
        QMZ.commands.editMode.groupBricks:Do())");
    // The script's table has let go of the control, yet the C++ object is still there for the code
    // that is working on it.
    EXPECT_FALSE(ObjectOf<Control>(Get("tree")));
    EXPECT_TRUE(tree.Get());
}

TEST_F(HostileFaceTest, WhatAScriptAsksForInTheMiddleOfAChangeIsDoneAfterwards) {
    Start();
    OpenCar();
    // The handler removes itself first, so it runs once, and its absence proves that it ran.
    // Straight after the step the guide mode is still on, although the handler has asked for the
    // edit mode.
    Run(R"(
        QMZ.commands.showGuideMode:Do()
        function Object:OnEnabled()
            Object.OnEnabled = nil
            QMZ.commands.showEditMode:Do()
            QMZ.sceneManager:SetCurrentTool(QMZ.tools.hingeTool)
        end
        QMZ.commands.guideMode.nextStep:Do()
        assert(not Object.OnEnabled and QMZ.commands.showGuideMode:GetToggled()))");
    // What was put off is done here, the mode first and then the tool, in the order in which the
    // handler asked.
    driver->Update();
    Run("assert(QMZ.commands.showEditMode:GetToggled() and QMZ.sceneManager:GetCurrentTool() == QMZ.tools.hingeTool)");
}

TEST_F(HostileFaceTest, NoDialogOpensOnAnother) {
    Start();
    int dialogs = 0;
    Dialogs::SetAnswerer([&](const DialogRequest&) {
        // Only the first dialog asks for another one. Even an update while it is open must not
        // bring up the second.
        if (++dialogs == 1) {
            Run("QMZ.commands.saveAs:Do()");
            driver->Update();
            EXPECT_EQ(dialogs, 1);
        }
        return DialogReply{.button = 1};
    });
    Run("QMZ.commands.saveAs:Do()");
    // Closing the first dialog does not open the second either. It waits for the next update.
    EXPECT_EQ(dialogs, 1);
    driver->Update();
    EXPECT_EQ(dialogs, 2);
}

TEST_F(HostileFaceTest, AMissingClassIsAnErrorOfTheScripts) {
    Start();
    // Takes away the class and the table of tools, and the collection frees what nothing else
    // held. Changing the mode then has to end in a traced error and not in a crash.
    Run("Tool = nil; QMZ.tools = {}; collectgarbage()");
    ObjectOf<Command>(Get("QMZ.commands.showViewMode"))->Do();
    EXPECT_GT(trace.Count("caused: there is no class 'Tool'"), 0u);
}

TEST_F(HostileFaceTest, NeitherScriptsNorToolsOutliveTheModes) {
    Start();
    OpenCar();
    // Meddle can be set off in two ways while the face ends: by a change of tool, and by the
    // finalizer of the proxy, which the global keeps until the Lua state closes. The trace is its
    // last step, so the word appears only if both commands before it could still be carried out.
    Run(R"(
        local edit = QMZ.commands.editMode
        edit.selectAll:Do() edit.copy:Do() QMZ.commands.showViewMode:Do() edit.paste:Do()
        local function Meddle() QMZ.commands.new:Do() QMZ.commands.showEditMode:Do() ReleaseTrace("meddled") end
        observer = SceneManagerObserver:New()
        observer.OnToolChanged = Meddle
        last = newproxy(true)
        getmetatable(last).__gc = Meddle)");
    End();
    EXPECT_EQ(trace.Count("meddled"), 0u);
}
