/*
 * Binds two C++ classes to Lua and checks the binding from the script side. The fixture registers
 * Lamp, which scripts create themselves, and Bulb, which they can only receive from C++. The tests
 * run Lua source through TestScripts and compare values, notes and errors as text, while
 * Lamp::count shows which C++ objects are still alive.
 */
#include "Scripting/LuaClass.h"
#include "Scripting/AdapterBindableLuaObject.h"
#include "Support/Scripting/TestScripts.h"

using namespace PLOQ;

namespace {
struct Lamp : BindableLuaObject {
    // Shared by all tests of the process, so the exact counts below hold only when earlier Lua
    // states have freed their lamps.
    static inline int count = 0;
    Lamp() { ++count; }
    ~Lamp() override { --count; }
    void OnUnbound() override {
        // Throws in the middle of unbinding, which lets a test reach the error path of the
        // finaliser.
        if (isBrittle)
            throw std::runtime_error("shattered");
    }
    float GetPower() const { return power; }

    float power = 0;
    bool isBrittle = false;
};
struct Bulb : Object {};

struct LuaClassTest : testing::Test, TestScripts {
    using TestScripts::Run;
    LuaClassTest() {
        // The parameter types decide how arguments are read: a reference needs a bound object, a
        // pointer also takes nil, an optional takes a missing value, and a tuple returns several
        // results.
        RegisterClass(GetState(), "Lamp", "Object")
            .Add("Create", [](const NewInstance& self) { (new Lamp)->Bind(self); })
            .Add("GetPower", &Lamp::GetPower)
            .Add("SetPower", [](Lamp& lamp, std::optional<float> power) { lamp.power = power.value_or(60); })
            .Add("Flash", [](Lamp& lamp) { return std::tuple{lamp.CallLuaMethod("OnFlash", 2, "red"), lamp.power}; })
            .Add("Echo",
                 [](Lamp*, TrueByDefault on, int n, const String& text) { return std::tuple{on.value, n, text}; })
            .Add("Misuse", [](const LuaObject& value) { return value.GetNumber(); });
        RegisterClass(GetState(), "Bulb", "Object").ForbidNew().Add("IsThere", [](Bulb&) { return true; });
    }
};
}

TEST_F(LuaClassTest, ReadsArgumentsByTheTypesOfParameters) {
    Run("lamp = Lamp:New(); lamp:SetPower()");
    EXPECT_EQ(Evaluate("lamp:GetPower()"), "60");
    // The fraction is cut off towards zero, so -2.9 gives -2, and nil counts as true for
    // TrueByDefault.
    EXPECT_EQ(Evaluate("lamp:Echo(nil, -2.9, 'größe')"), "true -2 größe");
    // 1e99 is held at the largest int instead of overflowing, and the number 0.5 is accepted where
    // text is wanted.
    EXPECT_EQ(Evaluate("Lamp.Echo(nil, false, 1e99, 0.5)"), "false 2147483647 0.5");
    // The C++ method calls back into Lua from inside a coroutine. No OnFlash exists yet, so the
    // call yields false.
    EXPECT_EQ(Evaluate("coroutine.wrap(function() return lamp:Flash() end)()"), "false 60");

    const RefPointer<Bulb> bulb(new Bulb);
    RegisterLuaObject(GetState(), "spare.parts", "bulb", *bulb, "Bulb");
    const std::pair<const char*, const char*> cases[] = {
        {"Lamp.GetPower({})", "Lamp expected, got unbound Lua object"},
        {"Lamp.GetPower({__object = io.stdout})", "Lamp expected, got unbound Lua object"},
        {"Lamp.GetPower(spare.parts.bulb)", "Lamp expected, got Bulb"},
        {"lamp:SetPower('much')", "number expected"},
        {"lamp:SetPower(0/0)", "finite number expected"},
        {"lamp:Echo(1, 1)", "string expected"},
        {"lamp:Create()", "already have a C++ object bound"},
        {"Lamp.Create(5)", "should be a table"},
        {"\nLamp.Misuse('x')", ":2: m_state && IsNumber()"},
    };
    for (const auto& [code, error] : cases)
        EXPECT_TRUE(Refuses(code, error));
}

TEST_F(LuaClassTest, TheTableKeepsItsObjectUntilItIsDestroyedOrCollected) {
    // The twin copies the user data of a, so destroying a must also cut off the twin.
    Run("a, b, c = Lamp:New(), Lamp:New(), Lamp:New(); twin = {__object = a.__object}; collectgarbage()");
    EXPECT_EQ(Lamp::count, 3);
    // The second Destroy does nothing. With a destroyed and b collected, only c is left.
    Run("a:Destroy(); a:Destroy(); b = nil; collectgarbage()");
    EXPECT_EQ(Lamp::count, 1);
    EXPECT_TRUE(Refuses("a:GetPower()", "unbound Lua object"));
    EXPECT_TRUE(Refuses("Lamp.GetPower(twin)", "unbound Lua object"));

    // OnFlash destroys the lamp while Flash is still running. The braces of the tuple evaluate
    // from left to right, so power is read after that, and the object has to live until the call
    // returns.
    Run("c:SetPower(5); function Lamp:OnFlash(...) Note(...); self:Destroy() end");
    EXPECT_EQ(Evaluate("c:Flash()"), "true 5");
    EXPECT_EQ(TakeNotes(), "2 red");
    EXPECT_EQ(Lamp::count, 0);
}

TEST_F(LuaClassTest, WhatFailsInTheFinaliserIsReportedAndHarmsNoScript) {
    Run("lamp = Lamp:New()");
    ObjectOf<Lamp>(Get("lamp"))->isBrittle = true;
    Run("lamp = nil; collectgarbage()");
    EXPECT_EQ(TakeErrors(), "shattered\n");
    EXPECT_EQ(Lamp::count, 0);
}

TEST_F(LuaClassTest, AnExposedObjectHasOneTableAlsoWhenTheOldOneIsFinalisedLate) {
    const RefPointer<Bulb> bulb(new Bulb);
    LuaClass(GetState().GetGlobals()).Add("GetBulb", [&](LuaState& state) {
        return ExposeObject(state, bulb.Get(), "Bulb");
    });
    // New is forbidden for Bulb and returns no value at all, so only two results appear.
    EXPECT_EQ(Evaluate("GetBulb() == GetBulb(), GetBulb():IsThere(), Bulb:New()"), "true true");
    // Finalisers run from the youngest on, so this one comes when the old table is gone and its adapter still bound.
    Run("local old = GetBulb(); getmetatable(newproxy(true)).__gc = function() new = GetBulb() end");
    Run("collectgarbage()");
    // The late finaliser of the old table must not unbind the table that has replaced it.
    EXPECT_EQ(Evaluate("new == GetBulb()"), "true");
    Run("new:Destroy()");
    // Destroying the table ends the link, although the RefPointer still keeps the bulb alive.
    EXPECT_TRUE(TableOfPointer(GetState(), bulb.Get()).IsNil());
}

TEST_F(LuaClassTest, MethodsAreFoundThroughClassesAndChains) {
    Run("lamp = Lamp:New(); function Object:Name() return 'object' end");
    EXPECT_EQ(LuaCall(Get("lamp"), "Name").Evaluate().ToText(), "object");
    // Name is inherited from Object, so a search of the lamp's own fields doesn't find it.
    EXPECT_FALSE(LuaCall(Get("lamp"), "Name", MethodSearch::OwnOnly).Run());
    Run("first = Object:New(); first.next = lamp; lamp:SetPower(3)");
    // The second argument names the field that links to the next table: first has no GetPower, so
    // first.next is asked.
    EXPECT_EQ(Evaluate("first:CallMethod('GetPower', 'next')"), "3");
    EXPECT_EQ(Evaluate("first:CallMethod('Missing', 'next')"), "");
}
