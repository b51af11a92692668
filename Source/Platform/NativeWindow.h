#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Platform/NativeMouse.h"
#include "Platform/Window.h"
#include <QWidget>
#include <optional>

namespace PLOQ {
class NativeMenuBar;

// The desktop's side of a Window: the frame with its menu bar, and below that the surface, the client area, which is a
// native window of its own so that OpenGL can draw on it at any time. It turns what the desktop tells into the calls of
// its Window. The frame alone takes the keyboard. Text fields are widgets of the frame that lie above the surface, and
// the keys that they ignore come here.
class NativeWindow final : public QWidget {
public:
    explicit NativeWindow(Window& told);
    // Takes the window from the screen. It ends when none of its events is being handled any more.
    static void Retire(std::unique_ptr<NativeWindow> native);

    // Its pixel format can be chosen until it is first shown.
    QWindow& GetSurface() const { return *surface; }
    NativeMouse& GetMouse() { return mouse; }
    Vector2 GetClientSize() const;

    // In pixels.
    static Vector2 GetScreenSize();
    // In bits a pixel.
    static int GetScreenDepth();

    void Apply(const WindowDescription& description);
    void SetTitle(const String& title);
    void BringToFront();
    void Restore();
    void Maximize();
    bool IsMaximized() const;
    void ShowCursor(const WindowCursor* cursor, bool isVisible);
    void SetMenuBar(const Menu* model, bool isEnabled);
    void SetMenusEnabled(bool enabled);
    bool IsInMenuLoop() const;

    // From the menu bar: a pop-up takes the mouse, the user begins or ends choosing, and has chosen.
    void ReleaseMouse();
    void TellMenuLoop(bool isOpen);
    void Run(ObjectRefPointer<Command> command);

private:
    class Surface;

    QWindow* MakeSurface(const WindowDescription& description);
    void ChooseFrame(const WindowDescription& description);
    QMargins GetFrame() const;
    // Gives the window the place and size that it should have together with its frame.
    void Fit(const WindowDescription& description);
    void FitOnceFramed();
    // Calls `work` with the window, as long as there is one to tell.
    template <class Work> void Handle(const Work& work);
    bool event(QEvent* event) override;
    // Tab would take the keyboard from a text field behind its control's back.
    bool focusNextPrevChild(bool) override { return false; }
    bool HandleEvent(QEvent& event, Window& told);
    void AskToClose();
    void TakeKeyboardForClick(Window& told);
    bool HandleSurfaceEvent(QEvent& event, Window& told);
    void HandleFocus(const QWindow* focused, Window& told);
    bool HasInside(const QWindow* other) const;
    void MakeMenuBar(const Menu* model);
    void DropWhatHasGone();
    void LayOut();
    void TellGeometry(Window& told);

    Window* window = nullptr; // also after it has gone
    QWindow* surface;
    NativeMenuBar* menuBar = nullptr;
    // Menu bars that were replaced, perhaps by a command of their own that still runs.
    BasicArray<NativeMenuBar*> oldMenuBars;
    int runningHandlers = 0;
    NativeMouse mouse;
    bool isFocused = false;
    NativeHandle focusedField = 0; // the window inside this one that has the keyboard
    bool isAskingToClose = false;
    // To be fitted again when the frame's width is known, and the window is not maximised.
    std::optional<WindowDescription> waitingForFrame;
    bool hasBeenMaximized = false; // while it waited
    QMargins frameBeforeFullScreen;
    Vector2 toldPosition = LostMousePosition, toldSize, toldClientSize;
};
}
