#pragma once
#include "Foundation/String.h"
#include <memory>

struct lua_State;

namespace PLOQ {
class LuaState;

// Numbered as the engine does.
enum class LuaType { Nil, Boolean, LightUserData, Number, String, Table, Function, UserData, Thread };

// A value of a script, kept from the collector for as long as this object or a copy of it lives. It may outlive its
// state, and is nil from then on.
//
// Nothing in here raises a script error. What doesn't suit the value's type throws a LuaException; errors of
// metamethods are reported as those of any script. To call a function, see LuaCall.h.
class LuaObject {
public:
    // Nil, and of no state.
    LuaObject() = default;
    // The value at that place of the engine's stack.
    LuaObject(lua_State* lua, int index);
    LuaObject(const LuaObject& other);
    LuaObject(LuaObject&& other) noexcept { Swap(other); }
    LuaObject& operator=(LuaObject other) noexcept {
        Swap(other);
        return *this;
    }
    ~LuaObject();

    // Null when it has none, or that one is closed.
    LuaState* GetState() const { return link ? *link : nullptr; }

    LuaType GetType() const { return GetState() ? type : LuaType::Nil; }
    const char* GetTypeName() const;
    bool IsNil() const { return GetType() == LuaType::Nil; }
    bool IsBoolean() const { return GetType() == LuaType::Boolean; }
    bool IsNumber() const { return GetType() == LuaType::Number; }
    bool IsString() const { return GetType() == LuaType::String; }
    bool IsTable() const { return GetType() == LuaType::Table; }
    bool IsFunction() const { return GetType() == LuaType::Function; }
    bool IsCFunction() const;
    bool IsUserData() const { return GetType() == LuaType::UserData || GetType() == LuaType::LightUserData; }

    // Of a boolean or nil.
    bool GetBoolean() const;
    double GetNumber() const;
    AString GetString() const;
    void* GetUserData() const;
    // These two take any value. All but nil and false is true; all but strings and numbers is an empty text.
    bool IsTrue() const;
    String ToText() const;

    // Of a table. Only GetField finds inherited members.
    LuaObject GetField(const AString& name) const;
    LuaObject RawGetField(const AString& name) const;
    LuaObject GetByIndex(int index) const;
    LuaObject GetByObject(const LuaObject& key) const;
    // Follows own fields: "parent.buttons.1". A leading dot starts at the globals. Nil where the way ends.
    LuaObject Lookup(const String& path) const;

    // Of a table; __newindex applies. LuaState::MakeValue makes values of numbers and texts.
    void SetField(const AString& name, const LuaObject& value) const;
    void SetValue(const LuaObject& key, const LuaObject& value) const;
    // Stores a new table under the name.
    LuaObject CreateTable(const AString& name) const;

    // Nil when there is none.
    LuaObject GetMetaTable() const;
    void SetMetaTable(const LuaObject& table) const;

    // Onto the stack of the state or one of its coroutines.
    void Push(lua_State* lua) const;

    // The very same value; __eq is not asked.
    friend bool operator==(const LuaObject& a, const LuaObject& b);

private:
    void Swap(LuaObject& other) noexcept;
    lua_State* GetEngine() const;
    lua_State* Require(bool holds, const char* condition) const;

    std::shared_ptr<LuaState*> link;
    int reference = -1; // in the registry; this one stands for nil
    LuaType type = LuaType::Nil;
};

// Walks the own pairs of a table, in the engine's order. The table gets no new keys meanwhile.
//
//     for (LuaTableIterator pair(table); pair.IsValid(); pair.Next())
class LuaTableIterator {
public:
    explicit LuaTableIterator(const LuaObject& walked);

    bool IsValid() const { return !key.IsNil(); }
    void Next();
    const LuaObject& GetKey() const;
    const LuaObject& GetValue() const;

private:
    void Advance();
    void RequireValid() const;

    LuaObject table, key, value;
};
}
