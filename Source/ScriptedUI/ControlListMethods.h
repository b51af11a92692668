#pragma once
#include "ScriptedUI/LuaControl.h"
#include "Scripting/LayoutElement.h"
#include "Scripting/LuaClass.h"

// What arrays and matrices have in common, for scripts and in layouts. `List` is the class of the control.
namespace PLOQ {
// A list keeps its controls alive, and so must not hold itself or what it lies in.
inline bool CanList(const Control& list, const Control& item) {
    return &item != &list && !item.IsRoot() && !list.IsDescendantOf(item);
}

inline void RequireListable(const Control& list, const Control& item, const LuaArguments& arguments) {
    if (!CanList(list, item))
        arguments.Refuse(2, "a control can't lie inside itself");
}

template <class List, class Parse> void LayoutAutoSizeMode(List& list, const LayoutElement& element, Parse parse) {
    const std::optional<String> text = element.ReadText("autoSizeMode");
    if (!text)
        return;
    unsigned pos = 0;
    if (typename List::AutoSizeMode mode; parse(*text, pos, mode))
        list.SetAutoSizeMode(mode);
    else
        element.WarnOfValue("autoSizeMode");
}

template <class List> void LayoutList(List& list, const LayoutElement& element, LayoutContext& context) {
    LayoutContent(element, context, [&](Control& item) {
        if (CanList(list, item) && !list.GetControls().Contains(RefPointer<Control>(&item)))
            list.AddControl(item);
    });
}

template <class List> LuaClass& AddListMethods(LuaClass& listClass) {
    return listClass.Add("GetNumberOfControls", &List::GetNumberOfControls)
        .Add("AddControl",
             [](List& list, Control& item, LuaArguments& arguments) {
                 RequireListable(list, item, arguments);
                 list.AddControl(item);
             })
        .Add("RemoveControl", &List::RemoveControl)
        .Add("RemoveControls", &List::RemoveControls)
        .Add("GetSpacing", &List::GetSpacing)
        .Add("SetSpacing", [](List& list, std::optional<float> spacing) { list.SetSpacing(spacing.value_or(0)); });
}
}
