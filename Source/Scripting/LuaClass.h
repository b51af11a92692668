#pragma once
#include "Scripting/LuaFunction.h"

namespace PLOQ {
// Fills a table of scripts with native functions. RegisterClass makes a script class:
//
//     RegisterClass(state, "Lamp", "Object")
//         .Add("Create", [](const NewInstance& self) { (new LuaLamp)->Bind(self); })
//         .Add("IsOn", &Lamp::IsOn)
//         .Add("Switch", [](Lamp& lamp, TrueByDefault on) { lamp.Switch(on); })
//         .Add("Dim", [](Lamp& lamp, std::optional<float> share) { lamp.Dim(share.value_or(0.5f)); });
//
// Parameters take the script's arguments in order, self first. What doesn't suit is an error of the script, and the
// function is not called.
//
//     T&                            a table whose object is a T or wraps one; it stays alive during the call
//     T*                            the same, or nil
//     bool, TrueByDefault           any value
//     int, unsigned, float, double  a finite number
//     String, AString               a string or a number
//     std::optional<...>            any of these values, or nil
//     LuaObject                     any value as it is
//     NewInstance                   a table without an object
//     LuaState&, LuaArguments&      take no argument
//
// Results are what LuaValues.h can push: a std::tuple or Vector2 is several, an empty std::optional is nil.
class LuaClass {
public:
    explicit LuaClass(const LuaObject& filled) : table(filled) {}

    template <class Function> LuaClass& Add(const char* name, Function function) {
        table.SetField(name, MakeFunction(*table.GetState(), std::move(function)));
        return *this;
    }
    // Methods that do nothing and answer nothing.
    LuaClass& AddIdle(std::initializer_list<const char*> names);
    // For classes whose instances only native code makes: see ExposeObject.
    LuaClass& ForbidNew() { return AddIdle({"New", "Create"}); }

    const LuaObject& GetTable() const { return table; }

private:
    LuaObject table;
};

// Makes the global table `name`, which inherits from the class `baseName`; that must be there. Null is no base.
LuaClass RegisterClass(LuaState& state, const char* name, const char* baseName);
// Throws a LuaException when there is no such class.
void SetClass(const LuaObject& table, const char* className);
// An empty table of that class. Neither New nor Create is called. A missing class is an error of the scripts.
LuaObject NewInstanceTable(LuaState& state, const char* className);
}
