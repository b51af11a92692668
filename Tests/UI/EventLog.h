/*
 * Turns the events of watched controls into one line of text that a test can compare. Watch gives
 * a control its name and subscribes to it, the handlers below pass sender and event to Write, and
 * Take hands out the text and empties it. Since Write calls onEvent from within the event, a test
 * can change or release controls there. The log holds plain addresses and keeps no control alive.
 */
#pragma once
#include "UI/Control.h"
#include <functional>
#include <map>
#include <string>

namespace PLOQ {
// Writes down what named controls are told, as "a.Pressed a.Released", and lets a test act in the middle of an event.
class EventLog : public ControlObserver {
public:
    // Watching a control again gives it the new name, and so does a new control at the address of
    // an old one.
    void Watch(Control& control, const std::string& name) {
        names[&control] = name;
        AddSubject(&control);
    }
    // What has happened since the last time.
    std::string Take() { return std::exchange(text, {}); }

    // Gets each entry, such as "a.Pressed", when it is written.
    std::function<void(const std::string&)> onEvent;

private:
    // The entry is a string of its own and is stored before onEvent runs. Events set off by the
    // callback therefore follow their cause in the text, and the sender, which may be gone by
    // then, is not touched again.
    void Write(Control& sender, const char* event) {
        const std::string entry = names[&sender] + "." + event;
        text += (text.empty() ? "" : " ") + entry;
        if (onEvent)
            onEvent(entry);
    }
    void OnControlAttached(Control& c) override { Write(c, "Attached"); }
    void OnControlDetached(Control& c) override { Write(c, "Detached"); }
    void OnParentChanged(Control& c) override { Write(c, "Parent"); }
    void OnOrderChanged(Control& c) override { Write(c, "Order"); }
    void OnRectangleChanged(Control& c, const Vector2&, const Vector2&) override { Write(c, "Rectangle"); }
    void OnScaleChanged(Control& c, const Vector2&) override { Write(c, "Scale"); }
    void OnShown(Control& c) override { Write(c, "Shown"); }
    void OnHidden(Control& c) override { Write(c, "Hidden"); }
    void OnEnabled(Control& c) override { Write(c, "Enabled"); }
    void OnDisabled(Control& c) override { Write(c, "Disabled"); }
    // The answer decides whether the control may become active, so a log that only listens has to
    // say true.
    bool OnActivate(Control& c) override { return Write(c, "Activate"), true; }
    void OnDeactivate(Control& c) override { Write(c, "Deactivate"); }
    void OnMouseEntered(Control& c, const Vector2&) override { Write(c, "Entered"); }
    void OnMouseLeft(Control& c, const Vector2&) override { Write(c, "Left"); }
    void OnMousePressed(Control& c, const Vector2&, int) override { Write(c, "Pressed"); }
    void OnMouseReleased(Control& c, const Vector2&, int) override { Write(c, "Released"); }
    void OnMouseClicked(Control& c, const Vector2&, int) override { Write(c, "Clicked"); }
    void OnMouseDoubleClicked(Control& c, const Vector2&, int) override { Write(c, "DoubleClicked"); }
    void OnMouseWheel(Control& c, int, float) override { Write(c, "Wheel"); }
    void OnCaptureGained(Control& c) override { Write(c, "CaptureGained"); }
    void OnCaptureLost(Control& c) override { Write(c, "CaptureLost"); }
    void OnKeyboardFocusGained(Control& c, FocusReason, Control*, int) override { Write(c, "FocusGained"); }
    void OnKeyboardFocusLost(Control& c, Control*) override { Write(c, "FocusLost"); }
    void OnKeyPressed(Control& c, Key, int, bool) override { Write(c, "KeyPressed"); }
    void OnKeyReleased(Control& c, Key, int) override { Write(c, "KeyReleased"); }
    void OnChar(Control& c, char16_t, int, bool) override { Write(c, "Char"); }

    // The key is used for looking up and is not followed, so an entry may outlast its control.
    std::map<const Control*, std::string> names;
    std::string text;
};
}
