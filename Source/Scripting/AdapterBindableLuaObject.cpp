#include "Scripting/AdapterBindableLuaObject.h"
#include "Scripting/LuaClass.h"

namespace PLOQ {
void UnmapAdapted(const BindableLuaObject& adapter) {
    LuaState* state = adapter.GetLuaState();
    if (!state)
        return;
    // The collector calls late: by now the object may have a new table, with another adapter.
    const RefPointer<BindableLuaObject> owner =
        ObjectOf<BindableLuaObject>(TableOfPointer(*state, adapter.GetWrapped()));
    if (!owner || owner == &adapter)
        MapPointer(*state, adapter.GetWrapped(), {});
}

LuaObject ExposeObject(LuaState& state, Object* object, const char* className) {
    LuaObject table = TableOfPointer(state, object);
    if (!object || table.IsTable())
        return table;
    table = NewInstanceTable(state, className);
    (new AdapterBindableLuaObject<Object>(object))->Bind(table);
    return table;
}

LuaObject RegisterLuaObject(LuaState& state, const AString& tablePath, const AString& key, Object& object,
                            const char* className) {
    const LuaObject table = ExposeObject(state, &object, className);
    state.GetOrCreateTable(tablePath).SetField(key, table);
    return table;
}
}
