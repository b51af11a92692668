/*
 * Shows a control as a pop-up and decides when to hide it. It observes the control and its owner
 * all along, but the manager only from the control's OnShown to its OnHidden. While shown, each
 * mouse move, change of the hot control or modal change may therefore hide it, and hiding ends the
 * manager's reports.
 */
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LuaControl.h"
#include "ScriptedUI/LuaControlAugmentation.h"
#include "UI/ControlManager.h"

namespace PLOQ {
namespace {
// Hides its control when the mouse leaves it, when its owner hides, and when a control becomes modal or ends to be.
class LuaPopupAugmentation : public LuaControlAugmentation<ControlAugmentationControlObserver>,
                             public ControlManagerObserver {
public:
    // Shows the pop-up on top, moved so that `frame`, a control in it, lies on `anchor`.
    void PopupChildAlign(Control& frame, Control& anchor) {
        const HeldControl popup(GetControl());
        if (!popup)
            return;
        if (popup->GetParent())
            popup->MoveAfter(nullptr);
        popup->SetVisible(true);
        // The distance from frame to anchor moves the whole pop-up. With the frame at (100, 50)
        // and the anchor at (130, 90), a pop-up at (80, 40) goes to (110, 80).
        popup->SetPosition(popup->GetPosition() + frame.ToLocalPoint(anchor.GetRootPosition()));
        // Comes after the alignment and wins over it, so near the parent's edge the frame may miss
        // the anchor.
        popup->ConstrainToParent();
    }

    void Layout(const LayoutElement& element, LayoutContext& context) override {
        LuaLayout::Layout(element, context);
        if (const auto newOwner = ReadControlAttribute(element, "owner", context))
            SetOwner(newOwner->Get());
    }
    bool Attach(Control& newControl, const String& newName) override {
        const bool isAttached = LuaControlAugmentation::Attach(newControl, newName);
        // A pop-up starts hidden, even if its control was visible before.
        Hide();
        return isAttached;
    }
    void Detach() override {
        // The manager goes first, because its events use the control without a check for null.
        ControlManagerObserver::Detach();
        LuaControlAugmentation::Detach();
    }
    void OnFinalRelease() override {
        ControlManagerObserver::OnFinalRelease();
        ControlObserver::OnFinalRelease();
    }

private:
    void SetOwner(Control* owner) {
        // This drops the pop-up's own control as well, so the loop adds it again beside the new
        // owner.
        RemoveAllSubjects();
        for (Control* observed : {GetControl(), owner})
            if (observed)
                AddSubject(observed);
        // An owner that is already out of sight will not report being hidden.
        if (owner && !owner->IsEffectivelyVisible())
            Hide();
    }
    void Hide() const {
        if (const HeldControl popup(GetControl()); popup)
            popup->SetVisible(false);
    }
    bool Contains(const Control* other) const {
        return other && (other == GetControl() || other->IsDescendantOf(*GetControl()));
    }
    bool Covers(const Vector2& rootPoint) const {
        return Rect(GetControl()->GetSize()).Contains(GetControl()->ToLocalPoint(rootPoint));
    }

    void OnShown(Control& sender) override {
        if (&sender == GetControl())
            SetSubject(&sender.GetManager());
    }
    void OnHidden(Control& sender) override {
        if (&sender == GetControl())
            SetSubject(nullptr);
        else
            Hide();
    }
    void OnManagerMouseMoved(const Vector2& position) override {
        const Control* hot = GetSubject()->GetHotControl();
        // A press or capture that began inside keeps the pop-up open while the mouse is dragged
        // beyond its edge. Contains is false for null, so `hot` is used only when there is one.
        const bool isHeldInside = Contains(hot) && (hot->IsCapturingMouse() || hot->GetPressedButtons() != 0);
        if (!Covers(position) && !isHeldInside)
            Hide();
    }
    void OnManagerHotControlChanged(Control*, Control* newHot) override {
        // A child that reaches beyond the pop-up's rectangle still counts as inside.
        if (!Covers(GetSubject()->GetMousePosition()) && !Contains(newHot))
            Hide();
    }
    void OnManagerModalControl(bool, Control&) override { Hide(); }
};
}

void RegisterPopupAugmentationClass(LuaState& state) {
    RegisterAugmentationClass<LuaPopupAugmentation>(state, "PopupAugmentation", "popup")
        .Add("PopupChildAlign", &LuaPopupAugmentation::PopupChildAlign);
}
}
