#include "Scripting/LuaClass.h"

namespace PLOQ {
LuaClass& LuaClass::AddIdle(std::initializer_list<const char*> names) {
    for (const char* name : names)
        Add(name, [] {});
    return *this;
}

LuaClass RegisterClass(LuaState& state, const char* name, const char* baseName) {
    const LuaObject table = state.GetGlobals().CreateTable(name);
    table.CreateTable("classMetatable").SetField("__index", table);
    if (baseName)
        SetClass(table, baseName);
    return LuaClass(table);
}

void SetClass(const LuaObject& table, const char* className) {
    table.SetMetaTable(table.GetState()->GetGlobal(className).GetField("classMetatable"));
}

LuaObject NewInstanceTable(LuaState& state, const char* className) {
    const LuaObject table = state.NewTable();
    const LuaObject classTable = state.GetGlobal(className);
    const LuaObject metaTable = classTable.IsTable() ? classTable.GetField("classMetatable") : LuaObject();
    if (metaTable.IsTable())
        table.SetMetaTable(metaTable);
    else
        state.ReportError(String("there is no class '") + className + "'");
    return table;
}
}
