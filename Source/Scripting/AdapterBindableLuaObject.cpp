/*
 * Gives tables to native objects that know nothing of scripts. ExposeObject looks the object up by
 * its address and binds an adapter to a new instance table only when that finds none;
 * RegisterLuaObject does the same and hands the table to PublishObject. The address entry that an
 * adapter makes when bound is taken back through UnmapAdapted.
 */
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
    // Removing the entry while another adapter owns it would hide the newer table, and the next
    // ExposeObject would make a second one.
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
    PublishObject(object, table, tablePath, key);
    return table;
}

namespace {
struct Keeper : BindableLuaObject {
    explicit Keeper(Object& object) : kept(&object) {}
    const RefPointer<Object> kept;
};
}

void PublishObject(Object& object, const LuaObject& table, const AString& tablePath, const AString& key) {
    LuaState* state = table.GetState();
    if (!state)
        return;
    const LuaObject hidden = state->NewTable();
    (new Keeper(object))->Bind(hidden);
    // The hidden table is itself the key, so publishing an object twice adds two entries that
    // don't disturb each other.
    state->GetRegistry().SetValue(hidden, state->MakeValue(true));
    state->GetOrCreateTable(tablePath).SetField(key, table);
}
}
