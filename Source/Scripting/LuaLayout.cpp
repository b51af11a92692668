#include "Scripting/LuaLayout.h"
#include "Foundation/TraceHook.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"

namespace PLOQ {
static constexpr const char* LayoutClassScript = R"(
local Unbind = Object.Destroy

function Layout:New(parent, name, layout)
    local instance = setmetatable({}, self.classMetatable)
    if parent and name then
        parent[name] = instance
        instance.parent = parent
        parent.destroy = rawget(parent, "destroy") or {}
        parent.destroy[name] = instance
    end
    instance:Create(parent)
    if layout then
        instance:Layout(layout)
    end
    return instance
end

function Layout:NewFromLayout(parent, name, layout)
    local className = self:FindLayoutClass(layout)
    local class = className and _G[className]
    if not class then
        error("there is no class for the layout '" .. tostring(layout) .. "'", 2)
    end
    return class:New(parent, name, layout)
end

function Layout:Destroy()
    Unbind(self)
    for _, child in pairs(self.destroy or {}) do
        child:Destroy()
    end
end

function Layout:Delete()
    self:Destroy()
    local parent = self.parent
    for name, child in pairs(parent and parent.destroy or {}) do
        if child == self then
            parent[name] = nil
            parent.destroy[name] = nil
            self.parent = nil
            return
        end
    end
end
)";

void LuaLayout::Layout(const LayoutElement& element, LayoutContext& context) {
    context.RunOnLoad(element);
}

static RefPointer<LayoutElement> FindNamed(const LayoutStore& store, const LuaObject& name) {
    const RefPointer<LayoutElement> element = store.Find(name.ToText());
    if (!element && !name.ToText().IsEmpty())
        TraceLine("<Layout> there is no layout \"" + name.ToText() + "\"");
    return element;
}

void RegisterLayoutClass(LuaState& state, const LayoutStore& store) {
    RegisterClass(state, "Layout", "Object")
        .Add("Layout",
             [&store](LuaLayout& self, const LuaObject& name) {
                 if (const RefPointer<LayoutElement> element = FindNamed(store, name))
                     LayoutContext::RunPass(store, *element, self.GetTable());
             })
        .Add("FindLayoutClass", [&store](const LuaObject& /*self*/, const LuaObject& name) {
            const RefPointer<LayoutElement> element = FindNamed(store, name);
            const String className = element ? store.FindClass(*element) : String();
            return className.IsEmpty() ? std::nullopt : std::optional(className);
        });
    state.DoString(LayoutClassScript, "=Layout");
}
}
