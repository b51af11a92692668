#pragma once
#include "Support/Program/TestProgram.h"
#include "UI/RenderControlManager.h"

class QImage;

namespace PLOQ {
// A fresh control manager, with tooltips, on the window of the TestProgram, and a user's hands and eyes for it. All
// input takes its way through the window, and has arrived when the call returns. Places are in root units.
//
// Only one at a time. Tests derive from ControlTest; measurements make one themselves.
class ControlDriver {
public:
    ControlDriver();
    // For a manager on that window which somebody else has made, and closes.
    explicit ControlDriver(RenderControlManager& borrowed);
    ControlDriver(const ControlDriver&) = delete;
    ControlDriver& operator=(const ControlDriver&) = delete;
    ~ControlDriver();

    // A visible, enabled control under the main root, or under `settings.parent`.
    template <class T = Control, class... Arguments>
    RefPointer<T> Make(ControlSettings settings = {}, Arguments&&... arguments) {
        const RefPointer<T> control(new T(manager, std::forward<Arguments>(arguments)...));
        if (!settings.parent && !settings.after)
            settings.parent = &root;
        control->Control::Create(settings);
        return control;
    }
    static Vector2 GetCenter(const Control& control);

    void MoveMouse(const Vector2& place);
    void MoveMouse(const Control& control) { MoveMouse(GetCenter(control)); }
    // Both where the mouse is.
    void Press(int button = LeftButton);
    void ReleaseButton(int button = LeftButton);
    void Click(const Vector2& place, int button = LeftButton);
    void Click(const Control& control, int button = LeftButton) { Click(GetCenter(control), button); }
    void DoubleClick(const Vector2& place, int button = LeftButton);
    // With some moves on the way.
    void Drag(const Vector2& from, const Vector2& to, int button = LeftButton);
    // Positive is away from the user.
    void Wheel(float notches);

    // `modifiers` are those that hold afterwards: KeyDown(Key::Shift, ShiftModifier), then KeyUp(Key::Shift).
    void KeyDown(Key key, int modifiers = 0);
    void KeyUp(Key key, int modifiers = 0);
    void PressKey(Key key, int modifiers = 0);
    // Characters only, without their keys.
    void Type(const String& text);

    // One update of the main loop without the desktop's events: so nothing is painted, and the real mouse stays out.
    void Update();
    // Stops the clock, if it still runs, sets it on, and updates. It runs again with the next driver.
    void PassTime(unsigned milliseconds);
    // Waits until the window's inside has that size. It is 1024 x 768 again for the next driver.
    void ResizeWindow(const Vector2& clientSize);

    // Draws, and reads the whole window or a part of it. Include <QImage> for these.
    QImage ReadPicture();
    QImage ReadPicture(const Rect& part);

    TestProgram& program;
    Window& window;
    RenderControlManager& manager;
    // The main root.
    Control& root;

private:
    void FitBackBuffer();

    Vector2 mouse;
    bool ownsManager = false;
};
}
