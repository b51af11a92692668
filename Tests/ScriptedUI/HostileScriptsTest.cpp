/*
 * Calls the scripted classes in ways no sensible script would and expects errors at worst, never a
 * crash. One test passes wrong, missing and destroyed arguments to nearly every method; the other
 * destroys the controls from within each event they raise in turn. Both walk the classes found by
 * GetClasses, so a newly registered class is covered without a change here.
 */
#include "ScriptedUI/LuaWebBrowserControl.h"
#include "Scripting/LuaClass.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "Support/TraceListener.h"
#include "UI/WebBrowserControl.h"

using namespace PLOQ;

namespace {
// These tell most under the address sanitizer.
struct HostileScriptsTest : ScriptedUITest {
    HostileScriptsTest() {
        // Without the engine, which would start a process for each of them.
        LuaClass(scripts.Get("WebBrowserControl"))
            .Add("Create", [this](const NewInstance& self, const LuaObject& parent) {
                (new LuaWebBrowserControl)->CreateControl(self, parent, new WebBrowserControl(manager));
            });
        // Uses rawget so that a table which merely inherits classMetatable does not pass for a
        // class. The names are sorted because pairs has no fixed order, and the index in a failure
        // message should mean the same class on each run.
        scripts.Run(R"(
            function GetClasses()
                local names = {}
                for name, value in pairs(_G) do
                    if type(value) == "table" and rawget(value, "classMetatable") then names[#names + 1] = name end
                end
                table.sort(names)
                return names
            end)");
    }
    // Refused calls are expected here, so the errors are taken before the base fixture is torn
    // down.
    ~HostileScriptsTest() override { scripts.TakeErrors(); }
    const TraceListener trace;
};
}

TEST_F(HostileScriptsTest, EveryMethodSurvivesMissingWrongAndFreedArguments) {
    // Never handed to the scripts by name; its parent is checked at the end to see that the calls
    // have left other controls alone.
    const RefPointer<Control> bystander = Make();
    // Each method gets a fresh self and other where the class allows it, since earlier calls may
    // have ruined them. The field n is needed because the list starts with nil, which makes its
    // length unreliable. A method not named New or Create is called 3 + 16 * 4 + 1 = 68 times, the
    // last time on a self already destroyed. The walk up the metatables also tries inherited
    // methods on the derived class.
    scripts.Run(R"(
        local function Make(name)
            if name == "Window" then return controlManager:GetWindow() end
            if name == "ControlManager" then return controlManager end
            return _G[name]:New(background) or Command:New()
        end
        local freed = Control:New(background); freed:Destroy()
        local odd = {n = 16, nil, false, true, 0, -1, 3e38, -3e38, 0/0, "", "text", {}, {__object = io.stdout},
                     freed, print, background, Command:New()}
        -- These wait for the user, or take the fixture apart.
        local spared = {ModalRun = true, SetModal = true, Destroy = true, Delete = true}
        calls, refusals = 0, 0
        local function Try(...)
            calls = calls + 1
            if not pcall(...) then refusals = refusals + 1 end
        end
        for _, name in ipairs(GetClasses()) do
            local class = _G[name]
            while class do
                for methodName, method in pairs(class) do
                    if type(method) == "function" and not spared[methodName] then
                        local self, other = Make(name), Control:New(background)
                        Try(method)
                        Try(method, self)
                        Try(method, self, self, self)
                        for i = 1, odd.n do
                            local x = odd[i]
                            -- New would leave its object in the argument.
                            if not methodName:find("^New") and methodName ~= "Create" then Try(method, x, x) end
                            Try(method, self, x, x, x, x, x)
                            Try(method, self, other, x)
                            Try(method, self, 1, x, 1)
                        end
                        if self ~= controlManager then self:Destroy() end
                        Try(method, self, other, other)
                    end
                end
                class = getmetatable(class) and getmetatable(class).__index
            end
            collectgarbage()
        end)");
    // Damage may show only when the controls are next used, so they are updated and drawn once
    // more.
    Update();
    ReadPicture();
    // Without these bounds the test would also pass if no class were found, or if wrong arguments
    // were quietly accepted.
    EXPECT_GT(scripts.Get("calls").GetNumber(), 20000);
    EXPECT_GT(scripts.Get("refusals").GetNumber(), 5000);
    EXPECT_EQ(bystander->GetParent(), &root);
}

TEST_F(HostileScriptsTest, AnyEventMayDestroyItsObject) {
    // One layout serves all classes, so it combines attributes that suit quite different controls.
    // OnLoad of the inner child counts as an event too, so the destruction can strike while the
    // tree is still being built.
    scripts.AddLayouts(R"(<Full size="60,60" position="5,5" hit="yes" command=".command" preference="Place" text="x"
            contentRect="1,1,1,1" owner="parent" frame="2,2,2,2" notifyMouseWheelForContentChildren="yes">
        <OnLoad>self:OnEvent()</OnLoad><OnPostLoad>self:OnEvent()</OnPostLoad>
        <Anchors><hAnchor point="left" dependent="parent"/></Anchors>
        <Button control="parent.toggle"/><Button control="parent.toggle2" show="parent.toggle"/>
        <Content><a class="ButtonControl" size="9,9"/></Content>
        <Children><b class="Control"><OnLoad>self:OnEvent()</OnLoad></b></Children></Full>)");
    // The handlers are set on Object, from which the classes inherit them. Begin keeps the
    // countdown negative while it prepares the parent, so those events cannot reach zero, and then
    // sets it to the number of the event that shall be fatal. The calls are protected because a
    // class may lack the method, or the control may already be gone.
    scripts.Run(R"(
        function Object:OnEvent()
            countdown = countdown - 1
            if countdown == 0 then track:Destroy(); collectgarbage() end
        end
        for event in ([[RectangleChanged Shown Hidden Enabled Disabled MousePressed MouseReleased MouseClicked Toggled
                Changed ValueChanged Minimized TextChanged ContentChanged ContentSizeChanged ContentPositionChanged
                SizeDifferenceChanged ContentMouseWheel]]):gmatch("%a+") do
            Object["On" .. event] = Object.OnEvent
        end
        classes = GetClasses()
        function Begin(name, fatalEvent)
            countdown = -1
            command = Command:New(true)
            track = Control:New(background); track:SetSize(200, 200)
            ToggleControl:New(track, "toggle"); ToggleControl:New(track, "toggle2")
            countdown = fatalEvent
            pcall(_G[name].New, _G[name], track, "x", "Full")
            for _, method in ipairs{"SetMinMaxStep", "SetValue", "Minimize", "Restore", "SetCurrent", "SetSize"} do
                pcall(function() track.x[method](track.x, 1, 50) end)
            end
        end)");
    unsigned destructions = 0;
    // Each class is tried with its first event fatal, then its second, and so on until a round
    // ends with the countdown above zero. With three events, rounds 1 to 3 destroy and round 4
    // ends at 1. The break skips the increment, so only rounds that destroyed something are
    // counted.
    for (int index = 1; scripts.Get("classes").GetByIndex(index).IsString(); ++index)
        for (int fatalEvent = 1;; ++fatalEvent, ++destructions) {
            scripts.Run("Begin(classes[" + std::to_string(index) + "], " + std::to_string(fatalEvent) + ")");
            // Mouse input follows even if the control is gone by now, and its events count down
            // like the others.
            Drag({8, 8}, {20, 20});
            Wheel(1);
            // Read before the next line overwrites the countdown.
            const bool hasSurvived = scripts.Get("countdown").GetNumber() > 0;
            // A negative countdown keeps the events of this clean-up from starting another
            // destruction.
            scripts.Run("countdown = -1; track:Destroy()");
            // A control left behind would receive the mouse in the next round and disturb its
            // count.
            EXPECT_TRUE(root.GetChildren().IsEmpty()) << index << " " << fatalEvent;
            if (hasSurvived)
                break;
        }
    EXPECT_GT(destructions, 100u);
}
