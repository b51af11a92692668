#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/Vector2.h"
#include "Platform/Key.h"

namespace PLOQ {
class Control;

enum class FocusReason { Other, MousePress };

// Hears of every event of any number of controls; Control.h tells when each happens. The sender comes first, and points
// are in its own units. An observer may do anything, even let go of the sender.
//
//     observer->AddSubject(control);
class ControlObserver : public ObserverN<Control, ControlObserver> {
public:
    virtual void OnControlAttached(Control&) {}
    virtual void OnControlDetached(Control&) {}
    virtual void OnParentChanged(Control&) {}
    virtual void OnOrderChanged(Control&) {}
    virtual void OnRectangleChanged(Control&, const Vector2& /*oldPosition*/, const Vector2& /*oldSize*/) {}
    virtual void OnScaleChanged(Control&, const Vector2& /*oldScale*/) {}

    virtual void OnShown(Control&) {}
    virtual void OnHidden(Control&) {}
    virtual void OnEnabled(Control&) {}
    virtual void OnDisabled(Control&) {}
    // False refuses.
    virtual bool OnActivate(Control&) { return true; }
    virtual void OnDeactivate(Control&) {}

    virtual void OnMouseEntered(Control&, const Vector2& /*point*/) {}
    virtual void OnMouseLeft(Control&, const Vector2& /*point*/) {}
    virtual void OnMouseMoved(Control&, const Vector2& /*point*/) {}
    virtual void OnMousePressed(Control&, const Vector2& /*point*/, int /*button*/) {}
    virtual void OnMouseReleased(Control&, const Vector2& /*point*/, int /*button*/) {}
    virtual void OnMouseClicked(Control&, const Vector2& /*point*/, int /*button*/) {}
    virtual void OnMouseDoubleClicked(Control&, const Vector2& /*point*/, int /*button*/) {}
    virtual void OnMouseWheel(Control&, int /*axis*/, float /*delta*/) {}
    virtual void OnCaptureGained(Control&) {}
    virtual void OnCaptureLost(Control&) {}

    virtual void OnKeyboardFocusGained(Control&, FocusReason, Control* /*previous*/, int /*modifiers*/) {}
    virtual void OnKeyboardFocusLost(Control&, Control* /*next*/) {}
    virtual void OnKeyPressed(Control&, Key, int /*modifiers*/, bool /*repeated*/) {}
    virtual void OnKeyReleased(Control&, Key, int /*modifiers*/) {}
    virtual void OnChar(Control&, char16_t /*character*/, int /*modifiers*/, bool /*repeated*/) {}

    // False refuses.
    virtual bool OnBeginBuffering(Control&) { return true; }
    virtual void OnEndBuffering(Control&) {}
};
}
