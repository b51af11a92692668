/*
 * Shows native windows to scripts and lets them run one modally. A window gets its table when it
 * is first asked for, and later requests find the same one. Layouts can give it a menu bar, and
 * ModalRun takes an optional script function that is called on modal updates.
 */
#include "ScriptedUI/LuaWindow.h"
#include "Platform/Application.h"
#include "ScriptedUI/LayoutMenu.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"

namespace PLOQ {
namespace {
class LuaModalUpdateReciever : public ModalUpdateReciever {
public:
    explicit LuaModalUpdateReciever(const LuaObject& updated) : function(updated) {}
    void ModalUpdate() override {
        if (function.IsFunction())
            LuaCall(function).Run();
    }

private:
    LuaObject function;
};
}

LuaObject LuaWindow::GetLuaObjectForWindow(LuaState& state, Window* window) {
    LuaObject table = TableOfPointer(state, window);
    // A null window ends here too, so no wrapper is made for it.
    if (!window || table.IsTable())
        return table;
    table = NewInstanceTable(state, "Window");
    (new LuaWindow(window))->Bind(table);
    return table;
}

void LuaWindow::Layout(const LayoutElement& element, LayoutContext& context) {
    // Command paths in the menu are resolved from this window's own table, which is passed as the
    // environment.
    if (const LayoutElement* menu = element.FindChild("Menu"))
        GetAdapted()->SetMenuBar(BuildMenuFromLayout(*menu, context.GetStore(), context.GetSelf()));
    LuaLayout::Layout(element, context);
}

static void ModalRun(Window& window, const LuaObject& update) {
    // Lives on the stack for the length of RunModal and is handed over only when the script gave a
    // function; otherwise RunModal gets null.
    LuaModalUpdateReciever receiver(update);
    Application::Get()->RunModal(&window, update.IsFunction() ? &receiver : nullptr);
}

void RegisterWindowClass(LuaState& state) {
    RegisterClass(state, "Window", "Layout")
        .ForbidNew()
        .Add("ModalRun", ModalRun)
        .Add("ModalStop", [](Window&) { Application::Get()->EndModal(); })
        .Add("SetModal", [](Window& window, TrueByDefault modal) { window.SetModal(modal); })
        .Add("IsModal", &Window::IsModal);
}
}
