#pragma once
#include "Foundation/Rect.h"
#include "Platform/Dialogs.h"
#include "Platform/HumanInput.h"

namespace PLOQ {
// Everything that can happen to a window. Outer positions and sizes count the frame and the menu bar, in screen pixels.
class WindowInput : public HumanInput {
public:
    virtual void WindowMoved(const Vector2& /*position*/) {}
    virtual void WindowResized(const Vector2& /*windowSize*/, const Vector2& /*clientSize*/) {}
    virtual void WindowEnabled(bool /*enabled*/) {}
    // When the focus goes to or comes from a window inside this one, `other` is that window; else 0.
    virtual void WindowKeyboardFocus(bool /*active*/, int /*modifiers*/, NativeHandle /*other*/) {}
    virtual void WindowShown(bool /*shown*/) {}
    // The user wants to close the window; false keeps it open.
    virtual bool QueryClose() { return true; }
    // The native window is going. Its OpenGL context is still there, for the last time.
    virtual void WindowDestroyed() {}
    // The native window has just been made; false takes it away again.
    virtual bool WindowCreated() { return true; }
    virtual void WindowPaint(const Rect& /*outdated*/) {}
    // The screen's resolution or colour depth is another one.
    virtual void DisplayChanged() {}
    // False: the computer goes to sleep. True: it woke up.
    virtual void PowerStateChanged(bool /*resumed*/) {}
    // While the system's cursor is hidden: whether the mouse is over something that draws its own, a text field or
    // another program's window.
    virtual void MouseOverChildWindow(bool /*over*/) {}
    virtual void WindowEnterMenuLoop() {}
    virtual void WindowExitMenuLoop() {}
};
}
