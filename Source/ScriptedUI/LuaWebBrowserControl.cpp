/*
 * Lets layouts and scripts steer an embedded web browser. A layout can give the first address and
 * a list of URL filters; scripts can also load, refresh and move through the history, through
 * methods that act on the native control.
 */
#include "ScriptedUI/LuaWebBrowserControl.h"
#include "ScriptedUI/ClassRegistration.h"
#include "Scripting/LayoutElement.h"
#include "Scripting/LuaClass.h"
#include "UI/WebBrowserControl.h"

namespace PLOQ {
void LuaWebBrowserControl::Layout(const LayoutElement& element, LayoutContext& context) {
    const RefPointer<WebBrowserControl> browser = GetControlAs<WebBrowserControl>();
    if (!browser)
        return;
    LuaControl::Layout(element, context);
    if (const auto url = element.ReadText("url"))
        browser->LoadURL(*url);
    if (const LayoutElement* filters = element.FindChild("URLFilters"))
        for (const RefPointer<LayoutElement>& child : filters->children)
            if (const String filter = child->ReadText("filter").value_or("");
                child->name == "URLFilter" && !filter.IsEmpty())
                browser->AddURLFilter(filter);
}

void RegisterWebBrowserControlClass(LuaState& state, ControlManager& manager) {
    RegisterClass(state, "WebBrowserControl", "Control")
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent) {
                 // The browser window has to exist before the control is wrapped. If it can't be
                 // created, no wrapper is made, the reference here lets the control go, and the
                 // script's object stays without a control.
                 if (const RefPointer<WebBrowserControl> browser(new WebBrowserControl(manager));
                     browser->CreateBrowserWindow())
                     (new LuaWebBrowserControl)->CreateControl(self, parent, browser);
             })
        .Add("LoadURL", &WebBrowserControl::LoadURL)
        .Add("GetCurrentURL", &WebBrowserControl::GetCurrentURL)
        .Add("SetCurrentURL", &WebBrowserControl::SetCurrentURL)
        .Add("AddURLFilter", &WebBrowserControl::AddURLFilter)
        .Add("Refresh", &WebBrowserControl::Refresh)
        .Add("GoBack", [](WebBrowserControl& browser) { browser.GoBack(); })
        .Add("GoForward", [](WebBrowserControl& browser) { browser.GoForward(); });
}
}
