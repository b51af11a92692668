#pragma once
#include "Platform/Window.h"
#include "UI/Control.h"
#include "UI/ControlManagerObserver.h"
#include "UI/KeyboardFocus.h"
#include "UI/MouseRouter.h"

namespace PLOQ {
class ControlManagerAugmentation;
class Cursor;
class Render;

// Owns the roots of one window's controls and decides who gets each event: the hot control the mouse, the focus control
// the keys; a modal control confines both to what lies below it. RenderControlManager is the one to make.
//
// The hot control is the one under the pointer that takes mouse input, unless another has captured the mouse or has a
// button held on it. Every control keeps its manager alive. Main thread only.
class ControlManager : public WindowObserver, public UpdateObserver, public Notifier<ControlManagerObserver> {
public:
    ~ControlManager() override;

    // Once, before the first control, when somebody holds the manager.
    [[nodiscard]] virtual bool Initialize();
    // Lets go of window, cursor, observers and augmentations, whose controls would keep the manager alive for ever.
    virtual void Close();

    Window& GetWindow() const { return *window; }
    virtual Render& GetRender() const = 0;
    // Is updated with the window, before the hot control is looked for; not in a modal loop.
    Updater& GetUpdater() const { return *updater; }

    // All three are as large as the window. The other two are children of the background root.
    Control& GetBackgroundRoot() const { return *backgroundRoot; }
    // The only one whose controls meet the mouse.
    Control& GetMainRoot() const { return *mainRoot; }
    // Above everything: tooltips and the cursor.
    Control& GetOverlayRoot() const { return *overlayRoot; }

    // In root units.
    const Vector2& GetMousePosition() const { return mouse.GetPosition(); }
    Vector2 GetMousePosition(const Control& control) const { return control.ToLocalPoint(GetMousePosition()); }
    // The window has lost the mouse in the middle of a drag: the position is no place to drag anything to.
    bool IsMouseLost() const { return GetMousePosition() == LostMousePosition; }
    bool IsButtonDown(int button) const { return (mouse.GetButtonsDown() >> button & 1) != 0; }
    // Whether the last press was the second of a double click. The first may have been on another control, which
    // has made way.
    bool IsSecondPress() const { return mouse.GetLastPress() == MouseRouter::Press::Double; }
    // What is hit there, whether it takes mouse input or not.
    Control* ControlAt(const Vector2& rootPoint) const { return mainRoot->FindControlAt(rootPoint); }
    Control* GetHotControl() const { return mouse.GetHotControl(); }
    // Looks for the hot control with the next update or button. Controls ask for it themselves when they change.
    void RequestHitTest() { mouse.RequestHitTest(); }
    Control* GetCapturingControl() const { return mouse.IsCaptured() ? GetHotControl() : nullptr; }
    bool CaptureMouse(Control& control) { return mouse.Capture(control); }
    void ReleaseCapture() { mouse.ReleaseCapture(); }

    // Of the last key or character, in ModifierBits.
    int GetModifiers() const { return modifiers; }
    Control* GetFocusControl() const { return focus.Get(); }
    // The same, or else the one that waits for it while a menu or another window has the keyboard.
    Control* GetFocusOrParkedControl() const { return focus.Get() ? focus.Get() : focus.GetParked(); }
    // From a KeyPressed, KeyReleased or Char: this was for the focus control alone, as a letter is for a text field,
    // and no observer of the manager hears of it.
    void KeepInput() { isInputKept = true; }
    // Null takes the focus from everyone. False unless the control takes the focus, is enabled and visible and may
    // have input. From within a change of the focus it is false too, and happens when that one is over.
    bool SetKeyboardFocus(Control* control) { return focus.Set(control); }
    // To the first control from there upwards that takes it; without one the focus stays.
    bool SetKeyboardFocusAtOrAbove(Control& control, FocusReason reason = FocusReason::Other) {
        return focus.SetAtOrAbove(control, reason);
    }

    Control* GetModalControl() const { return modalControl; }
    // Takes the place of the one that was modal. Menus are greyed, and the window can't be closed.
    void SetModalControl(Control& control);
    // False when it isn't the modal one. Leaving the tree ends it too.
    bool EndModalControl(Control& control);
    // Whether input may reach it. True for null.
    bool IsInsideModal(const Control* control) const;

    // From a list or a pop-up that has just opened. While it is in sight, Escape hides it, and nobody hears of the key.
    void SetPopUp(Control& opened) { popUp = &opened; }

    // Null without one. See Cursor::Attach.
    Cursor* GetCursorObject() const { return cursor; }
    bool SetCursorObject(Cursor& newCursor);
    void RemoveCursorObject(Cursor& oldCursor);
    // Until the hot control, or its shape, changes.
    void ApplyCursor(CursorId shape);

    // Null when the name is free. To add one, see ControlManagerAugmentation::Attach.
    ControlManagerAugmentation* GetAugmentation(const String& name) const;

    bool IsDrawing() const { return isDrawing; }
    // Also what buffers hold.
    void RedrawAll();

    // What the window tells.
    void Update() override;
    void MouseMoved(const Vector2& position) override;
    void MouseButtonDown(const Vector2& position, int button) override;
    void MouseButtonUp(const Vector2& position, int button) override;
    void MouseDoubleClick(const Vector2& position, int button) override;
    void MouseWheel(int axis, float delta) override;
    void KeyDown(Key key, int newModifiers, bool repeated) override;
    void KeyUp(Key key, int newModifiers) override;
    void Char(char16_t character, int newModifiers, bool repeated) override;
    void WindowResized(const Vector2& windowSize, const Vector2& clientSize) override;
    void WindowEnabled(bool isEnabled) override;
    void WindowKeyboardFocus(bool isActive, int newModifiers, NativeHandle other) override;
    bool QueryClose() override { return !modalControl; }
    bool WindowCreated() override;
    void DisplayChanged() override { RedrawAll(); }
    void PowerStateChanged(bool hasResumed) override;
    void MouseOverChildWindow(bool isOver) override;
    void WindowEnterMenuLoop() override;
    void WindowExitMenuLoop() override;

    void OnFinalRelease() override;

protected:
    explicit ControlManager(Window& managedWindow);

private:
    friend class Control;
    friend class ControlDrawPass;
    friend class ControlManagerAugmentation;
    friend class KeyboardFocus;
    friend class MouseRouter;

    bool IsTakingInput() const { return isWindowEnabled && !isInMenuLoop; }
    bool HidePopUp();
    void LayoutRoots(const Vector2& size);
    void Forget(Control& control);

    RefPointer<Window> window;
    RefPointer<Updater> updater;
    RefPointer<Control> backgroundRoot, mainRoot, overlayRoot;
    MouseRouter mouse{*this};
    KeyboardFocus focus{*this};
    Control* modalControl = nullptr;
    WeakControl popUp;
    Cursor* cursor = nullptr;
    int modifiers = 0;
    BasicSet<Key> toldKeys; // that went down, as the observers know
    bool isInputKept = false;
    bool isCursorShown = true, isWindowEnabled = true, isInMenuLoop = false, isDrawing = false;
    BasicMap<String, RefPointer<ControlManagerAugmentation>> augmentations;
};
}
