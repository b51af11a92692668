// What scripts can do with every control.
#include "Foundation/TraceHook.h"
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LayoutResources.h"
#include "ScriptedUI/LuaControl.h"
#include "Scripting/LuaClass.h"
#include "Settings/LocalizedString.h"
#include "UI/ControlManager.h"
#include "UI/RenderControl.h"

namespace PLOQ {
using Number = std::optional<float>;

// Coordinates without a value keep the present one, so a script can change x alone.
static Vector2 Change(const Vector2& present, Number x, Number y) {
    return {x.value_or(present.x), y.value_or(present.y)};
}

// Position and size are completed separately: a rectangle at 10, 20 of 30 by 40, given only y as
// 5, becomes 10, 5 with the size unchanged.
static Rect Change(const Rect& present, Number x, Number y, Number width, Number height) {
    return {Change(present.Position(), x, y), Change(present.Size(), width, height)};
}

static void SetImage(RenderControl& control, std::optional<String> name, Number x, Number y, Number width,
                     Number height, LuaArguments& arguments) {
    // A missing or empty name removes the image, and the numbers after it are ignored.
    if (name.value_or("").IsEmpty())
        return control.SetImage(nullptr);
    const RefPointer<Texture> texture = LoadLayoutTexture(*name, control.GetManager());
    if (!texture)
        TraceLine("<Layout> can't load the image \"" + *name + "\"");
    // Read before SetImage, so that numbers left out come from the rectangle of the image shown
    // until now.
    const Rect source = Change(control.GetImageRect(), x, y, width, height);
    // The control is argument 1 and the name 2, so a count of 3 means that at least one number was
    // given. Without any, no rectangle is passed on. A texture that failed to load goes on as
    // null.
    control.SetImage(texture.Get(), arguments.GetCount() >= 3 ? std::optional(source) : std::nullopt);
}

// Takes the margins in the order top, left, bottom, right. Nil or true marks a side for fitting
// with no margin, false leaves the side unmarked, and a number is used as the margin.
static void FitToChildren(Control& control, LuaArguments& arguments) {
    unsigned sides = 0;
    const auto readMargin = [&](int index, ControlSides side) {
        const LuaObject margin = arguments.GetValue(index);
        if (margin.IsNil() || margin.IsTrue())
            sides |= side;
        // Nil and booleans must not reach GetFloat; they mean a margin of 0.
        return margin.IsNil() || margin.IsBoolean() ? 0 : arguments.GetFloat(index);
    };
    const float top = readMargin(2, TopSide), left = readMargin(3, LeftSide);
    const float bottom = readMargin(4, BottomSide), right = readMargin(5, RightSide);
    // Margins push the bounds outwards: children from 10, 10 to 50, 40 with a top margin of 5 give
    // 10, 5 to 50, 40. Without bounds the control stays as it is.
    if (const std::optional<Rect> bounds = control.GetChildrenBounds())
        control.FitToBounds({bounds->x0 - left, bounds->y0 - top, bounds->x1 + right, bounds->y1 + bottom}, sides);
}

static void SetFocus(Control& control, TrueByDefault takesFocus) {
    // A control that isn't attached is left alone, so the call does nothing then.
    if (control.IsAttached())
        control.SetKeyboardFocus(takesFocus);
}

static void SetModal(Control& control, TrueByDefault isModal) {
    if (isModal)
        control.GetManager().SetModalControl(control);
    else
        control.GetManager().EndModalControl(control);
}

// Create keeps a reference to the manager, which therefore has to outlive the class.
void RegisterControlClass(LuaState& state, ControlManager& manager) {
    // Functions that take a Control serve every control, while those for image and text take a
    // RenderControl. The two for updates are methods of the wrapper itself. Create makes its
    // wrapper without holding it, as CreateControl does that, and a refused attachment isn't
    // reported to the script.
    RegisterClass(state, "Control", "Layout")
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent) {
                 (new LuaControl)->CreateControl(self, parent, NewTransparentControl(manager));
             })
        .Add("SetParent", [](Control& self, Control* parent, Control* sibling) { self.SetParent(parent, sibling); })
        .Add("SetVisible", [](Control& self, TrueByDefault isVisible) { self.SetVisible(isVisible); })
        .Add("GetVisible", &Control::IsEffectivelyVisible)
        .Add("SetEnable", [](Control& self, TrueByDefault isEnabled) { self.SetEnable(isEnabled); })
        .Add("SetRect", [](Control& self, Number x, Number y, Number width,
                           Number height) { self.SetRectangle(Change(self.GetRect(), x, y, width, height)); })
        .Add("SetPosition",
             [](Control& self, Number x, Number y) { self.SetPosition(Change(self.GetPosition(), x, y)); })
        .Add("GetPosition", &Control::GetPosition)
        .Add("SetSize", [](Control& self, Number x, Number y) { self.SetSize(Change(self.GetSize(), x, y)); })
        .Add("GetSize", &Control::GetSize)
        .Add("SetScale", [](Control& self, Number x, Number y) { self.SetScale(Change(self.GetScale(), x, y)); })
        .Add("GetScale", &Control::GetScale)
        .Add("FitToChildren", FitToChildren)
        .Add("SetFocus", SetFocus)
        .Add("Modal", SetModal)
        .Add("ConnectUpdateObserver", &LuaControl::ConnectUpdateObserver)
        .Add("DisconnectUpdateObserver", &LuaControl::DisconnectUpdateObserver)
        .Add("SetImage", SetImage)
        .Add("SetText", [](RenderControl& self, std::optional<String> text) { self.SetText(text.value_or("")); })
        .Add("SetLocText", [](RenderControl& self, const String& key) { self.SetText(LocalizedString(key)); })
        .Add("ResizeToFitText",
             [](RenderControl& self, std::optional<int> width) { self.ResizeToFitText(width.value_or(0)); })
        .Add("ResizeHeightToFitText", [](RenderControl& self) { self.ResizeHeightToFitText(); });
}
}
