#pragma once
#include "Foundation/Updater.h"
#include "Platform/Menu.h"
#include "Platform/WindowCursor.h"
#include "Platform/WindowDescription.h"
#include "Platform/WindowObserver.h"
#include "Storage/Path.h"
#include <memory>

namespace PLOQ {
class NativeWindow;

// A window of the desktop, with a menu bar and a client area that others draw in.
//
//     RefPointer<Window> window(new Window);
//     WindowDescription description;
//     description.title = "Bricks";
//     description.size = {1024, 768};
//     if (!window->SetDescription(description)) ...   // the native window is made here
//     observer->Observe(window.Get());
//
// What the user does is told to the WindowObservers. Mouse buttons, wheel, keys and characters wait in a queue until
// the next update of the main loop and are delivered there, in their order; the place of the mouse is sampled at each
// update. As an Updater the window then updates its own observers; as an UpdateObserver it hangs on the main updater.
// Calling the functions of WindowInput on the window does what the same event of the desktop would do.
//
// Main thread only. Hold windows in a RefPointer.
class Window : public WindowInput,
               public Notifier<WindowObserver>,
               public Updater,
               public UpdateObserver,
               public ModalUpdateReciever,
               public DialogOwner {
public:
    Window();
    ~Window() override;

    const WindowDescription& GetDescription() const { return description; }
    // Makes the native window, or changes it. False when the description makes no sense or the system refuses, as it
    // does without a display.
    [[nodiscard]] virtual bool SetDescription(const WindowDescription& wanted);
    // Takes the native window away; the next SetDescription makes a new one.
    void Destroy();
    bool Exists() const { return native != nullptr; }

    virtual bool SetTitle(const String& title);
    // The title becomes the document's name and the program's.
    virtual bool SetDocumentPath(const Path& path);
    virtual const String& GetDocumentName() const { return documentName; }
    // Shows in the title whether the document has changes that are not saved.
    virtual void SetModifiedMark(bool modified);

    virtual bool IsHidden() const { return description.hidden; }
    virtual void SetHidden(bool hidden);
    void BringToFront();
    // The user can give it back the size that it was described with.
    void Maximize();
    bool IsMaximized() const;
    // Gives the keyboard back to this window, for example when a box has had it.
    void TakeKeyboardFocus();

    // The frame and the menu bar together.
    virtual Vector2 GetFrameSize() const { return description.size - GetClientSize(); }
    virtual Vector2 GetClientSize() const;
    // The client area; 0 while there is no native window.
    NativeHandle GetNativeHandle() const override;
    // Asks for a WindowPaint soon.
    void Invalidate();

    // While false, no cursor shows over the client area: somebody draws one.
    virtual void SetCursorVisible(bool visible);
    // Null is the arrow.
    void SetCursor(const RefPointer<WindowCursor>& shape);

    // Replaces the menu bar. The menus are shown as they are now; what changes later are the marks of their commands.
    void SetMenuBar(const RefPointer<Menu>& model);

    // While modal, the menus are greyed and the window can't be closed. Calls nest.
    void SetModal(bool modal);
    bool IsModal() const { return modalCount > 0; }
    // Is updated after the window in a modal loop. Not held; null for nobody.
    void SetModalDelegate(ModalUpdateReciever* receiver) { modalDelegate = receiver; }

    // Whether the key is down at this moment, in whichever window of the program.
    static bool IsKeyDown(Key key);
    // Whether the queue holds what may yet move the focus or edit a text: not a key going up, nor Ctrl, Shift or Alt.
    bool IsInputWaiting() const;

    void Update() override;
    void ModalUpdate() override;

    // What the user does, or somebody in the user's place.
    void MouseMoved(const Vector2& position) override { OnMouseMove(position); }
    void MouseButtonDown(const Vector2& position, int button) override {
        PostMouseButton(position, button, true, false);
    }
    void MouseButtonUp(const Vector2& position, int button) override {
        PostMouseButton(position, button, false, false);
    }
    void MouseDoubleClick(const Vector2& position, int button) override {
        PostMouseButton(position, button, true, true);
    }
    void MouseWheel(int axis, float delta) override { PostMouseWheel(axis, delta); }
    void KeyDown(Key key, int modifiers, bool repeated) override { PostKey(key, modifiers, true, repeated); }
    void KeyUp(Key key, int modifiers) override { PostKey(key, modifiers, false, false); }
    void Char(char16_t character, int modifiers, bool repeated) override { PostChar(character, modifiers, repeated); }
    void WindowMoved(const Vector2& position) override { OnMoved(position); }
    void WindowResized(const Vector2& windowSize, const Vector2& clientSize) override {
        OnResized(windowSize, clientSize);
    }
    void WindowEnabled(bool enabled) override { OnEnabled(enabled); }
    void WindowKeyboardFocus(bool active, int modifiers, NativeHandle other) override {
        OnKeyboardFocus(active, modifiers, other);
    }
    void WindowShown(bool shown) override { OnShown(shown); }
    bool QueryClose() override { return OnCloseQuery(); }
    void WindowDestroyed() override { Destroy(); }
    bool WindowCreated() override { return native && OnCreated(); }
    void WindowPaint(const Rect& outdated) override { OnPaint(outdated); }
    void DisplayChanged() override { OnDisplayChanged(); }
    void PowerStateChanged(bool resumed) override { OnPowerStateChanged(resumed); }
    void MouseOverChildWindow(bool over) override { OnMouseOverChildWindow(over); }
    void WindowEnterMenuLoop() override;
    void WindowExitMenuLoop() override;

    // A second start of the program was asked to open this file. Refused requests make the window ask for attention.
    void OpenFileOnRequest(const String& nativePath);

    void OnFinalRelease() override;

    // Both of its subjects' observers join here.
    using Notifier<WindowObserver>::AddObserver;
    using Notifier<WindowObserver>::RemoveObserver;
    using Notifier<UpdateObserver>::AddObserver;
    using Notifier<UpdateObserver>::RemoveObserver;

protected:
    // What derived windows extend. Each tells the observers, in their order.
    virtual void OnMouseMove(const Vector2& position);
    virtual void PostMouseButton(const Vector2& position, int button, bool down, bool doubleClick);
    virtual void PostMouseWheel(int axis, float delta);
    virtual void PostKey(Key key, int modifiers, bool down, bool repeated);
    virtual void PostChar(char16_t character, int modifiers, bool repeated);
    virtual void OnMoved(const Vector2& position);
    virtual void OnResized(const Vector2& windowSize, const Vector2& clientSize);
    virtual void OnEnabled(bool enabled);
    virtual void OnKeyboardFocus(bool active, int modifiers, NativeHandle other);
    virtual void OnShown(bool shown);
    virtual bool OnCloseQuery();
    virtual void OnDestroyed();
    virtual bool OnCreated();
    virtual void OnPaint(const Rect& outdated);
    virtual void OnDisplayChanged();
    virtual void OnPowerStateChanged(bool resumed);
    virtual void OnMouseOverChildWindow(bool over);

    // Completes a description, or refuses it.
    virtual bool NormalizeDescription(WindowDescription& wanted) const;

    NativeWindow* GetNativeWindow() const { return native.get(); }

private:
    struct Message {
        enum class Type { MouseButton, MouseWheel, Key, Char };

        Type type;
        Vector2 position = {};
        int button = 0;
        bool down = false;
        bool doubleClick = false;
        int axis = 0;
        float delta = 0;
        Key key = Key::None;
        int modifiers = 0;
        bool repeated = false;
        char16_t character = 0;
    };

    template <class Callback, class... Arguments> void Tell(Callback callback, const Arguments&... arguments) {
        Notifier<WindowObserver>::Notify(callback, arguments...);
    }
    // False as soon as one of the observers answers so; the rest is not asked.
    template <class Question, class... Arguments> bool Ask(Question question, const Arguments&... arguments) {
        bool answer = true;
        Tell([&](WindowObserver& observer) { answer = answer && (observer.*question)(arguments...); });
        return answer;
    }
    bool CreateNative(const WindowDescription& wanted);
    void ShowOrHide();
    void ForgetInput();
    void DeliverInput();
    void Deliver(const Message& message);
    void RunMenuShortcut(Key key, int modifiers);
    void EndDisabling();
    void SampleMouse();

    WindowDescription description;
    Vector2 positionBeforeFullScreen, sizeBeforeFullScreen;
    Vector2 lastMousePosition = {-30000, -30000}; // none yet
    Vector2 lastSample = {-30000, -30000};
    bool cursorVisible = true;
    unsigned modalCount = 0;
    bool isDisabled = false;
    bool isEnding = false;
    bool wasMouseInside = false;
    RefPointer<Menu> menu;
    String documentName;
    ModalUpdateReciever* modalDelegate = nullptr;
    RefPointer<WindowCursor> cursor;
    BasicDeque<Message> inputQueue;
    std::unique_ptr<NativeWindow> native;
};
}
