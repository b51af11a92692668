#pragma once
#include "Scripting/BindableLuaObject.h"

namespace PLOQ {
void UnmapAdapted(const BindableLuaObject& adapter);

// Stands for an object that knows nothing of scripts, and keeps it alive. The table is found by that object's address
// too. `Base` is BindableLuaObject or LuaLayout. Where the adapter has nothing to add, ExposeObject will do.
template <class T, class Base> class AdapterBindableLuaObjectBase : public Base {
public:
    explicit AdapterBindableLuaObjectBase(T* object) : adapted(object) {}

    T* GetAdapted() const { return adapted.Get(); }
    Object* GetWrapped() const override { return adapted.Get(); }
    const std::type_info& GetShownType() const override { return adapted ? typeid(*adapted) : typeid(*this); }

protected:
    void OnBound(const LuaObject& table) override {
        if (adapted)
            MapPointer(*table.GetState(), adapted.Get(), table);
    }
    void OnUnbound() override { UnmapAdapted(*this); }

private:
    RefPointer<T> adapted;
};

template <class T> using AdapterBindableLuaObject = AdapterBindableLuaObjectBase<T, BindableLuaObject>;

// The object's table, which is made of that class when it has none. Nil for null.
// The table holds the object counted, so somebody else must do so too.
LuaObject ExposeObject(LuaState& state, Object* object, const char* className);
// The same, and published: see below.
LuaObject RegisterLuaObject(LuaState& state, const AString& tablePath, const AString& key, Object& object,
                            const char* className);
// Stores the object's table under `key` in the table at a path such as "QMZ.tools"; missing tables are made. The object
// then lives as long as the state, whatever scripts do to its table: it may be in the middle of its work just then.
void PublishObject(Object& object, const LuaObject& table, const AString& tablePath, const AString& key);
}
