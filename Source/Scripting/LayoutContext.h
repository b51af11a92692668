#pragma once
#include "Scripting/LayoutStore.h"
#include "Scripting/LuaLayout.h"

namespace PLOQ {
// One pass of layout: an element with all that it inherits and contains, applied to a table and its children.
// A class's Layout asks it for whatever concerns more than the element at hand.
class LayoutContext {
public:
    // Does nothing unless the table is bound to a LuaLayout.
    static void RunPass(const LayoutStore& store, const LayoutElement& element, const LuaObject& table);

    const LayoutStore& GetStore() const { return store; }
    // The table that is being laid out.
    const LuaObject& GetSelf() const { return current.table; }
    // The value at the path that the attribute holds, counted from GetSelf. Nothing without the attribute; nil when it
    // is empty or leads nowhere.
    std::optional<LuaObject> Lookup(const LayoutElement& element, const char* attribute) const;

    // Makes the field of GetSelf that the element is named after, unless it is there, and applies the element to it.
    // Nil when that gives no table.
    LuaObject CreateChild(const LayoutElement& element);
    // The same for each element in the child `container`, if there is one.
    void LayoutChildren(const LayoutElement& element, const char* container);
    // Makes a method of the code in the child `event`. False without such a child, and when it doesn't compile.
    bool DefineEventMethod(const LayoutElement& element, const char* event, const char* parameters = "");
    // Only in the pass that lays an object out for the first time.
    void RunOnLoad(const LayoutElement& element);

private:
    struct Subject {
        RefPointer<LuaLayout> object;
        LuaObject table;
        bool isFirstLayout = false;
    };
    struct Scope {
        AString name;
        LuaObject table;
    };
    struct PostLoad {
        LuaObject table;
        RefPointer<const LayoutElement> code;
    };

    LayoutContext(const LayoutStore& layouts, LuaState& scripts);
    void Run(const LayoutElement& element, const LuaObject& table);
    void Apply(const LayoutElement& element);
    LuaObject Instantiate(const LayoutElement& element);
    void RunLoadCode(const LayoutElement& code, const LuaObject& table);

    const LayoutStore& store;
    LuaState& state;
    const std::uint64_t number;
    LuaObject loadContext;
    Subject current;
    BasicArray<const LayoutElement*> beingApplied;
    BasicArray<Scope> scopes;
    BasicArray<PostLoad> postLoads;
};
}
