/*
 * Connects ArrayLayoutControl to layouts and scripts. Layout applies the attributes of an element
 * and then its list of items, while the registered methods let scripts change the same settings
 * later. A setting whose attribute is absent is left alone.
 */
#include "ScriptedUI/LuaArrayLayoutControl.h"
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/ControlListMethods.h"
#include "Scripting/LayoutElement.h"
#include "UI/ArrayLayoutControl.h"

namespace PLOQ {
using Array = ArrayLayoutControl;

void LuaArrayLayoutControl::Layout(const LayoutElement& element, LayoutContext& context) {
    const RefPointer<Array> array = GetControlAs<Array>();
    // Without an array to work on, nothing is read, not even the general attributes.
    if (!array)
        return;
    LayoutAutoSizeMode(*array, element, ParseArrayAutoSizeMode);
    LuaControl::Layout(element, context);
    if (const auto isSideBySide = element.ReadBool("columnMode"))
        array->SetColumnMode(*isSideBySide);
    if (const auto reverses = element.ReadBool("reverseMode"))
        array->SetReverseMode(*reverses);
    if (const auto spacing = element.ReadNumber("spacing"))
        array->SetSpacing(*spacing);
    // Comes after the array's own settings, so the items are added to an array that already has
    // its direction and spacing.
    LayoutList(*array, element, context);
}

static void SetAutoSizeMode(Array& array, std::optional<unsigned> mode, LuaArguments& arguments) {
    // An empty optional compares as less than any value, so a missing mode passes this test and
    // becomes Single below. The argument is number 2 because the array itself is the first.
    if (mode > static_cast<unsigned>(Array::AutoSizeMode::Both))
        arguments.Refuse(2, "invalid auto size mode");
    array.SetAutoSizeMode(mode ? static_cast<Array::AutoSizeMode>(*mode) : Array::AutoSizeMode::Single);
}

// The Create function keeps a reference to the manager, which must therefore outlive the script's
// use of the class.
void RegisterArrayControlClass(LuaState& state, ControlManager& manager) {
    LuaClass arrayClass = RegisterClass(state, "ArrayControl", "Control");
    AddListMethods<Array>(arrayClass)
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent) {
                 (new LuaArrayLayoutControl)->CreateControl(self, parent, new Array(manager));
             })
        .Add("InsertControl",
             [](Array& array, Control& item, unsigned index, LuaArguments& arguments) {
                 // Checked before the insertion, so that the array is not touched first by an item
                 // that it can't take.
                 RequireListable(array, item, arguments);
                 array.InsertControl(item, index);
             })
        .Add("GetColumnMode", &Array::GetColumnMode)
        .Add("SetColumnMode", [](Array& array, TrueByDefault isSideBySide) { array.SetColumnMode(isSideBySide); })
        .Add("GetReverseMode", &Array::GetReverseMode)
        .Add("SetReverseMode", [](Array& array, TrueByDefault reverses) { array.SetReverseMode(reverses); })
        .Add("GetAutoSizeMode", &Array::GetAutoSizeMode)
        .Add("SetAutoSizeMode", SetAutoSizeMode);
}
}
