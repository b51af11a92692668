/*
 * Holds script values for native code as numbered references in the engine's registry. An access
 * checks state and type first, then pushes the value back by its number and works on it at the top
 * of the stack under a guard. Objects of one state share its link, which the state empties on
 * closing: from then on type checks answer nil, and destructors leave the registry alone. Writes
 * and table walks run in protected calls, because a metamethod or a changed table can raise an
 * error there.
 */
#include "Scripting/LuaObject.h"
#include "Scripting/LuaEngine.h"
#include "Scripting/LuaException.h"
#include "Scripting/LuaState.h"
#include <cmath>

namespace PLOQ {
// These are texts for exceptions only; what is tested is the bool handed to Require beside them.
static constexpr const char* ReadsTable = "(((&m_object)->tt) == 5)";
static constexpr const char* WritesTable = "m_state && IsTable()";

LuaObject::LuaObject(lua_State* lua, int index) : link(LuaState::CastState(lua).GetLink()) {
    // Nil takes no slot in the registry, but the link is set already, so this nil still knows its
    // state. The check also keeps out an empty stack place, whose type number of -1 has no
    // LuaType.
    if (lua_isnoneornil(lua, index))
        return;
    type = static_cast<LuaType>(lua_type(lua, index));
    lua_pushvalue(lua, index);
    reference = luaL_ref(lua, LUA_REGISTRYINDEX);
}

LuaObject::LuaObject(const LuaObject& other) : link(other.link) {
    if (other.IsNil())
        return;
    lua_State* lua = GetEngine();
    // The copy gets a slot of its own, so either of the two can be released first.
    other.Push(lua);
    reference = luaL_ref(lua, LUA_REGISTRYINDEX);
    type = other.type;
}

LuaObject::~LuaObject() {
    if (!IsNil())
        luaL_unref(GetEngine(), LUA_REGISTRYINDEX, reference);
}

void LuaObject::Swap(LuaObject& other) noexcept {
    std::swap(link, other.link);
    std::swap(reference, other.reference);
    std::swap(type, other.type);
}

lua_State* LuaObject::GetEngine() const {
    if (!GetState())
        throw LuaException("m_state");
    return GetState()->GetEngine();
}

// Callers work out `holds` beforehand, and it is false for a closed state. Asking for the engine
// first makes the exception name the missing state rather than the wrong type.
lua_State* LuaObject::Require(bool holds, const char* condition) const {
    lua_State* lua = GetEngine();
    if (!holds)
        throw LuaException(condition);
    return lua;
}

void LuaObject::Push(lua_State* lua) const {
    if (IsNil())
        return lua_pushnil(lua);
    // A registry number means something only in its own state; in another it would fetch an
    // unrelated value. Coroutines pass, since CastState finds the same LuaState for them.
    if (GetState() != &LuaState::CastState(lua))
        throw LuaException("m_state == value.m_state");
    lua_rawgeti(lua, LUA_REGISTRYINDEX, reference);
}

const char* LuaObject::GetTypeName() const {
    return IsNil() ? "nil" : lua_typename(GetEngine(), static_cast<int>(type));
}

bool LuaObject::IsCFunction() const {
    if (!IsFunction())
        return false;
    lua_State* lua = GetEngine();
    const StackGuard guard(lua);
    Push(lua);
    return lua_iscfunction(lua, -1);
}

bool LuaObject::GetBoolean() const {
    // Nil gives false here only if it came from a state. A default-made object throws, as Require
    // asks for the engine.
    Require(IsBoolean() || IsNil(), "m_state && IsBoolean() || IsNil()");
    return IsTrue();
}

double LuaObject::GetNumber() const {
    lua_State* lua = Require(IsNumber(), "m_state && IsNumber()");
    const StackGuard guard(lua);
    Push(lua);
    return lua_tonumber(lua, -1);
}

AString LuaObject::GetString() const {
    lua_State* lua = Require(IsString(), "m_state && IsString()");
    const StackGuard guard(lua);
    Push(lua);
    std::size_t length = 0;
    const char* bytes = lua_tolstring(lua, -1, &length);
    return {bytes, static_cast<unsigned>(length)};
}

void* LuaObject::GetUserData() const {
    lua_State* lua = Require(IsUserData(), "m_state && IsUserData()");
    const StackGuard guard(lua);
    Push(lua);
    return lua_touserdata(lua, -1);
}

bool LuaObject::IsTrue() const {
    // Zero and the empty string count as true, as they do in scripts.
    if (!IsBoolean())
        return !IsNil();
    lua_State* lua = GetEngine();
    const StackGuard guard(lua);
    Push(lua);
    return lua_toboolean(lua, -1);
}

String LuaObject::ToText() const {
    if (IsNil())
        return {};
    lua_State* lua = GetEngine();
    const StackGuard guard(lua);
    Push(lua);
    return TextAt(lua, -1);
}

LuaObject LuaObject::GetField(const AString& name) const {
    lua_State* lua = Require(IsTable(), ReadsTable);
    const StackGuard guard(lua);
    Push(lua);
    lua_pushlstring(lua, name.Data(), name.Length());
    PushField(lua, lua_gettop(lua) - 1, lua_gettop(lua));
    // The result takes its own reference before the guard ends, so it doesn't depend on the stack.
    return {lua, -1};
}

LuaObject LuaObject::RawGetField(const AString& name) const {
    lua_State* lua = Require(IsTable(), ReadsTable);
    const StackGuard guard(lua);
    Push(lua);
    lua_pushlstring(lua, name.Data(), name.Length());
    lua_rawget(lua, -2);
    return {lua, -1};
}

LuaObject LuaObject::GetByIndex(int index) const {
    lua_State* lua = Require(IsTable(), ReadsTable);
    const StackGuard guard(lua);
    Push(lua);
    lua_rawgeti(lua, -1, index);
    return {lua, -1};
}

LuaObject LuaObject::GetByObject(const LuaObject& key) const {
    lua_State* lua = Require(IsTable(), ReadsTable);
    const StackGuard guard(lua);
    Push(lua);
    key.Push(lua);
    lua_rawget(lua, -2);
    return {lua, -1};
}

// Pushes a number only when the parse uses up the whole step: "1" finds the entry t[1], while "1a"
// stays a text key.
static void PushPathStep(lua_State* lua, const String& step) {
    unsigned end = 0;
    double number = 0;
    if (step.ParseDouble(end, number) && end == step.Length())
        lua_pushnumber(lua, std::trunc(number));
    else
        PushValue(lua, step);
}

LuaObject LuaObject::Lookup(const String& path) const {
    lua_State* lua = GetEngine();
    const StackGuard guard(lua);
    const bool isGlobal = path[0] == '.';
    if (isGlobal)
        lua_pushvalue(lua, LUA_GLOBALSINDEX);
    else
        Push(lua);
    BasicArray<String> steps;
    path.Substring(isGlobal).Split('.', steps);
    // A path without steps gives nil, not the table it would start from.
    if (steps.IsEmpty())
        lua_pushnil(lua);
    for (const String& step : steps) {
        if (!lua_istable(lua, -1)) {
            lua_pushnil(lua);
            break;
        }
        PushPathStep(lua, step);
        lua_rawget(lua, -2);
        // The value takes the place of the table it came from, so one slot is enough for any
        // depth. With "parent.buttons.1" it holds the start, then parent, then buttons, then entry
        // 1.
        lua_replace(lua, -2);
    }
    return {lua, -1};
}

void LuaObject::SetField(const AString& name, const LuaObject& value) const {
    Require(IsTable(), WritesTable);
    SetValue(GetState()->MakeValue(name), value);
}

static int Store(lua_State* lua) {
    lua_settable(lua, 1);
    return 0;
}

// Store finds the table, key and value as its arguments 1 to 3. A nil key or a failing __newindex
// raises inside the protected call, and the caller gets no answer about it.
void LuaObject::SetValue(const LuaObject& key, const LuaObject& value) const {
    lua_State* lua = Require(IsTable(), WritesTable);
    const StackGuard guard(lua);
    lua_pushcfunction(lua, Store);
    Push(lua);
    key.Push(lua);
    value.Push(lua);
    ProtectedCall(lua, 3, 0);
}

LuaObject LuaObject::CreateTable(const AString& name) const {
    Require(IsTable(), WritesTable);
    LuaObject table = GetState()->NewTable();
    SetField(name, table);
    return table;
}

LuaObject LuaObject::GetMetaTable() const {
    lua_State* lua = GetEngine();
    const StackGuard guard(lua);
    Push(lua);
    // Without a metatable the engine pushes nothing, and -1 would still be the value itself.
    if (!lua_getmetatable(lua, -1))
        lua_pushnil(lua);
    return {lua, -1};
}

// The check is on the new metatable, where nil removes the present one. Only tables and full user
// data have one each; for other types Lua keeps one per type, so setting it on a number sets it
// for all numbers.
void LuaObject::SetMetaTable(const LuaObject& table) const {
    lua_State* lua = Require(table.IsTable() || table.IsNil(), WritesTable);
    const StackGuard guard(lua);
    Push(lua);
    table.Push(lua);
    lua_setmetatable(lua, -2);
}

bool operator==(const LuaObject& a, const LuaObject& b) {
    // Nils are equal whatever their states. Other values of two states never are, and must not
    // reach Push, which would throw.
    if (a.IsNil() || b.IsNil())
        return a.IsNil() && b.IsNil();
    if (a.GetState() != b.GetState())
        return false;
    lua_State* lua = a.GetEngine();
    const StackGuard guard(lua);
    a.Push(lua);
    b.Push(lua);
    return lua_rawequal(lua, -1, -2);
}

LuaTableIterator::LuaTableIterator(const LuaObject& walked) : table(walked) {
    if (!table.IsTable())
        throw LuaException("tableObj.IsTable()");
    Advance();
}

void LuaTableIterator::Next() {
    // A nil key means both "before the first pair" and "at the end". Without this check, a call at
    // the end would start the walk again.
    RequireValid();
    Advance();
}

const LuaObject& LuaTableIterator::GetKey() const {
    RequireValid();
    return key;
}

const LuaObject& LuaTableIterator::GetValue() const {
    RequireValid();
    return value;
}

static int NextPair(lua_State* lua) {
    return lua_next(lua, 1) ? 2 : 0;
}

void LuaTableIterator::Advance() {
    lua_State* lua = table.GetState()->GetEngine();
    const StackGuard guard(lua);
    // Protected, since it raises when a script has rebuilt the table meanwhile.
    lua_pushcfunction(lua, NextPair);
    table.Push(lua);
    key.Push(lua);
    // Cleared once the old key is on the stack, so a failed call ends the walk. At the end
    // NextPair returns nothing, the call fills up with two nils, and the key is nil as well.
    key = value = {};
    if (!ProtectedCall(lua, 2, 2))
        return;
    key = {lua, -2};
    value = {lua, -1};
}

void LuaTableIterator::RequireValid() const {
    if (!IsValid())
        throw LuaException("IsValid()");
}
}
