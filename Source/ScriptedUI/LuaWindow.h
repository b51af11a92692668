#pragma once
#include "Platform/Window.h"
#include "Scripting/AdapterBindableLuaObject.h"
#include "Scripting/LuaLayout.h"

namespace PLOQ {
// A window of the desktop as scripts see it, of the class "Window". Its layout gives it the menu bar.
class LuaWindow : public AdapterBindableLuaObjectBase<Window, LuaLayout> {
public:
    // Its table, which is made when it has none. Nil for null.
    static LuaObject GetLuaObjectForWindow(LuaState& state, Window* window);

    using AdapterBindableLuaObjectBase::AdapterBindableLuaObjectBase;

    void Layout(const LayoutElement& element, LayoutContext& context) override;
};

void RegisterWindowClass(LuaState& state);
}
