#pragma once
#include "Foundation/Updater.h"
#include "Scripting/LuaLayout.h"
#include "UI/Control.h"
#include "UI/ControlAugmentation.h"

namespace PLOQ {
class BufferedAbleRenderControl;
class RenderControl;
struct LayoutImage;

// A control as scripts and layouts see it, of the class "Control": it reads the control's layout and sends its events
// to the table. It is the control's augmentation "lua". While it is bound it keeps the control alive; afterwards it has
// none, which may be so after any call into a script.
class LuaControl : public LuaLayout, public ControlAugmentationControlObserver, public UpdateObserver {
public:
    // Nil when the control is null or has no table.
    static LuaObject GetLuaObjectForControl(Control* control);
    // A new table of the class "Control"; nil when the control has a wrapper already. See also ExposeControl.
    static LuaObject CreateLuaObjectForControl(LuaState& state, Control& control);

    // False when the control has a wrapper already.
    bool AttachToControl(Control& target, const LuaObject& table);
    // For a class's Create: attaches to a new control, and puts that into the control of `parent`, if there is one.
    bool CreateControl(const LuaObject& self, const LuaObject& parent, const RefPointer<Control>& target,
                       ControlSettings settings = {});

    void Layout(const LayoutElement& element, LayoutContext& context) override;
    // Null is that of the control's manager.
    void ConnectUpdateObserver(Updater* updater);
    void DisconnectUpdateObserver() { UpdateObserver::Detach(); }

    Object* GetWrapped() const override { return GetControl(); }
    void Detach() override;
    void OnFinalRelease() override;

protected:
    // Null without a control, and for one of another class.
    template <class T> RefPointer<T> GetControlAs() const { return dynamic_cast<T*>(GetControl()); }
    bool IsOwn(const Control& sender) const { return &sender == GetControl(); }
    // From now on it hears these, which may be null, and its own control.
    void ObserveOnly(std::initializer_list<Control*> others);

    // The steps of Layout that derived classes extend.
    virtual void LayoutDrawing(RenderControl& target, const LayoutElement& element, LayoutContext& context);
    virtual void ApplyImage(RenderControl& target, const LayoutImage& image);
    virtual void ShiftImage(RenderControl& target, const Vector2& offset);
    virtual void LayoutEvents(const LayoutElement& element, LayoutContext& context);

    void OnRectangleChanged(Control& sender, const Vector2& oldPosition, const Vector2& oldSize) override;
    void OnShown(Control& sender) override { ForwardNews(sender, "OnShown"); }
    void OnHidden(Control& sender) override { ForwardNews(sender, "OnHidden"); }
    void OnEnabled(Control& sender) override { ForwardNews(sender, "OnEnabled"); }
    void OnDisabled(Control& sender) override { ForwardNews(sender, "OnDisabled"); }
    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseReleased(Control& sender, const Vector2& point, int button) override;
    void OnMouseClicked(Control& sender, const Vector2& point, int button) override;
    void OnChar(Control& sender, char16_t character, int modifiers, bool repeated) override;
    void Update() override { CallLuaMethod("OnUpdate"); }
    void OnUnbound() override;

private:
    void ForwardNews(Control& sender, const char* event);
    template <class... Arguments> void Forward(Control& sender, const char* event, const Arguments&... arguments) {
        if (IsOwn(sender))
            CallLuaMethod(event, arguments...);
    }

    RefPointer<Control> kept;
};

// A control that draws nothing until its layout says so.
RefPointer<RenderControl> NewTransparentControl(ControlManager& manager);

// The control at the path that the attribute holds. Nothing without the attribute; null when it leads to none.
std::optional<RefPointer<Control>> ReadControlAttribute(const LayoutElement& element, const char* attribute,
                                                        const LayoutContext& context);
// What "cursor" names, where "#" is `present`.
std::optional<CursorId> ReadCursorAttribute(const LayoutElement& element, CursorId present);
// Lays out the elements in the child "Content", one after the other, and hands on each that is a control.
void LayoutContent(const LayoutElement& element, LayoutContext& context, const std::function<void(Control&)>& take);
// The same for the first one alone. Null when there is none.
RefPointer<Control> LayoutSingleContent(const LayoutElement& element, LayoutContext& context);
}
