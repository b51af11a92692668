/*
 * Brings the program's objects and its scripts together. RegisterScriptClasses comes first, as it
 * makes the classes that the other functions name. After that, controls and commands can be given
 * tables and published under a path, and menus can be built from layouts. A control that already
 * has a table keeps it; for another one ChooseWrapper picks the wrapper and the class.
 */
#include "ScriptedUI/ScriptClasses.h"
#include "Foundation/TraceHook.h"
#include "Program/QMZApplication.h"
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LayoutMenu.h"
#include "ScriptedUI/LuaArrayLayoutControl.h"
#include "ScriptedUI/LuaCommand.h"
#include "ScriptedUI/LuaMatrixLayoutControl.h"
#include "ScriptedUI/LuaTextInputControl.h"
#include "ScriptedUI/LuaToggleControl.h"
#include "ScriptedUI/LuaWebBrowserControl.h"
#include "ScriptedUI/LuaWindow.h"
#include "Scripting/BaseFunctions.h"
#include "Scripting/LuaClass.h"
#include "Scripting/LuaScriptManager.h"
#include "UI/ArrayLayoutControl.h"
#include "UI/ControlManager.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/WebBrowserControl.h"

namespace PLOQ {
void RegisterScriptClasses(LuaScriptManager& scripts, ControlManager& manager) {
    LuaState& state = scripts.GetLuaState();
    RegisterBaseFunctions(state, Application::GetProductVersion());
    RegisterLayoutClass(state, scripts.GetLayoutStore());
    RegisterCommandClasses(state);
    // The order goes from base classes to those that name them: "Layout" stands before "Window",
    // and "Control" before the kinds of control below.
    RegisterWindowClass(state);

    RegisterControlClass(state, manager);
    RegisterButtonControlClass(state, manager);
    RegisterToggleControlClass(state, manager);
    RegisterRadioGroupClass(state);
    RegisterSliderControlClass(state, manager);
    RegisterTextInputControlClass(state, manager, scripts.GetLayoutStore());
    RegisterArrayControlClass(state, manager);
    RegisterMatrixControlClass(state, manager);
    RegisterContainerControlClass(state, manager);
    RegisterWindowControlClass(state, manager);
    RegisterWebBrowserControlClass(state, manager);

    RegisterControlAugmentationClasses(state, QMZApplication::Get().GetClickSound());
    // Names "ControlAugmentation" as its base, so it has to stay behind the line above.
    RegisterTooltipAugmentationClasses(state);
    RegisterSaveRectAugmentationClass(state);
    RegisterDragAugmentationClass(state);
    RegisterPopupAugmentationClass(state);

    RegisterPreferencesObserverClass(state);
    RegisterControlManagerObserverClass(state, manager);
    RegisterControlManagerClass(state);
    // Needs the class from the line above, which is why the manager itself is published last.
    RegisterLuaObject(state, "", "controlManager", manager, "ControlManager");
}

// A dynamic_cast also succeeds for derived types, so the special kinds are tried before the
// general ones. If buttons were asked first, a toggle that is also a button would get the plain
// button wrapper and its scripts would miss OnToggled. Anything unmatched is wrapped as a plain
// "Control".
static std::pair<RefPointer<LuaControl>, const char*> ChooseWrapper(Control& control) {
    if (dynamic_cast<MatrixLayoutControl*>(&control))
        return {new LuaMatrixLayoutControl, "MatrixControl"};
    if (dynamic_cast<ArrayLayoutControl*>(&control))
        return {new LuaArrayLayoutControl, "ArrayControl"};
    if (dynamic_cast<ToggleControl*>(&control))
        return {new LuaToggleControl, "ToggleControl"};
    if (dynamic_cast<ButtonControl*>(&control))
        return {new LuaButtonControl, "ButtonControl"};
    if (dynamic_cast<TextInputControl*>(&control))
        return {new LuaTextInputControl, "TextInputControl"};
    if (dynamic_cast<WebBrowserControl*>(&control))
        return {new LuaWebBrowserControl, "WebBrowserControl"};
    return {new LuaControl, "Control"};
}

LuaObject ExposeControl(LuaState& state, Control* control, const char* className) {
    LuaObject table = LuaControl::GetLuaObjectForControl(control);
    // Makes a wrapper just for a control without a table, so repeated calls answer the same table
    // and don't stack wrappers on one control.
    if (control && table.IsNil()) {
        const auto [wrapper, usualClass] = ChooseWrapper(*control);
        table = NewInstanceTable(state, usualClass);
        // The wrapper is held by the local pair during this call. If it can't attach, the new
        // table is dropped and an empty object is answered.
        if (!wrapper->AttachToControl(*control, table))
            return {};
    }
    // Applies to a table found above as well as to a new one, so a later call with a class name
    // changes the class of a control already exposed.
    if (className && table.IsTable())
        SetClass(table, className);
    return table;
}

LuaObject RegisterLuaControl(LuaState& state, const AString& tablePath, const AString& key, Control& control,
                             const char* className) {
    const LuaObject table = ExposeControl(state, &control, className);
    PublishObject(control, table, tablePath, key);
    return table;
}

LuaObject RegisterLuaControl(const AString& tablePath, const AString& key, Control& control) {
    // The reference keeps the script manager alive until the control is registered.
    const RefPointer<LuaScriptManager> scripts = LuaScriptManager::GetInstance();
    return scripts ? RegisterLuaControl(scripts->GetLuaState(), tablePath, key, control) : LuaObject();
}

LuaObject RegisterLuaCommand(LuaState& state, const AString& tablePath, const AString& key, Command& command) {
    return RegisterLuaObject(state, tablePath, key, command, "CommandAdapter");
}

RefPointer<Menu> BuildMenuFromLayout(LuaScriptManager& scripts, const String& layoutName,
                                     const LuaObject& environment) {
    const RefPointer<LayoutElement> layout = scripts.GetLayoutStore().Find(layoutName);
    if (!layout) {
        TraceLine("<Layout> there is no menu \"" + layoutName + "\"");
        return nullptr;
    }
    // Points into the layout, which the reference above keeps alive while the menu is built.
    const LayoutElement* menu = layout->FindChild("Menu");
    // Anything but a table, such as the default argument, makes the command paths count from the
    // globals.
    return BuildMenuFromLayout(menu ? *menu : *layout, scripts.GetLayoutStore(),
                               environment.IsTable() ? environment : scripts.GetLuaState().GetGlobals());
}
}
