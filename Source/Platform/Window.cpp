/*
 * Keeps a window's settings apart from the NativeWindow that shows them: description, cursor and
 * menu live in fields, so they can be set while `native` is null and outlast it. SetDescription
 * completes the settings, then makes or changes the native window. Mouse buttons, wheel and keys
 * are queued; Update and ModalUpdate end a pending disabling, empty the queue and sample the
 * mouse, in that order. Other events go to the observers at once. Destroy takes the native window
 * away and clears the queue, after which SetDescription can start again.
 */
#include "Platform/Window.h"
#include "Platform/Application.h"
#include "Platform/Desktop.h"
#include "Platform/NativeKeyboard.h"
#include "Platform/NativeWindow.h"
#include "Platform/Platform.h"
#include <QApplication>
#include <QWindow>

namespace PLOQ {
Window::Window() = default;

Window::~Window() {
    if (native)
        NativeWindow::Retire(std::move(native));
}

void Window::OnFinalRelease() {
    // Done here and not left to the destructor, from which a derived class's OnDestroyed would no
    // longer be reached. The destructor merely retires a native window that is still there,
    // telling nobody.
    Destroy();
    Notifier<WindowObserver>::OnFinalRelease();
    Updater::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
}

bool Window::NormalizeDescription(WindowDescription& wanted) const {
    if (wanted.size.x < 0 || wanted.size.y < 0 || wanted.minimumSize.x < 0 || wanted.minimumSize.y < 0)
        return false;
    // Both refusals come before the first change to `wanted`. The connection has to stand before
    // the screen is asked for its size and depth.
    if (!Desktop::Connect())
        return false;
    if (wanted.fullScreen) {
        // The screen keeps its resolution: the window fills it, without a frame.
        wanted.position = {};
        wanted.size = NativeWindow::GetScreenSize();
        wanted.framed = false;
    }
    wanted.size = {std::max(wanted.size.x, wanted.minimumSize.x), std::max(wanted.size.y, wanted.minimumSize.y)};
    wanted.resizable = wanted.resizable && wanted.framed;
    wanted.colourDepth = NativeWindow::GetScreenDepth();
    return true;
}

bool Window::SetDescription(const WindowDescription& wanted) {
    const WindowDescription old = description;
    WindowDescription next = wanted;
    if (!NormalizeDescription(next))
        return false;
    // Saved on the way in alone; a second full screen description would otherwise save the
    // screen's own size. Say a window of 1024 x 768 fills a screen of 1920 x 1080: leaving with
    // the size still 1920 x 1080 brings back 1024 x 768 and the old place, while a new size such
    // as 800 x 600 is taken as asked, with its position.
    if (next.fullScreen && !old.fullScreen) {
        positionBeforeFullScreen = old.position;
        sizeBeforeFullScreen = old.size;
    } else if (!next.fullScreen && old.fullScreen && next.size == old.size) {
        // Nobody asks for a new place, only for the end of the full screen.
        next.position = positionBeforeFullScreen;
        next.size = sizeBeforeFullScreen;
    }
    // Stored before the native window is touched, since OnMoved and OnResized write into the
    // description too, and a later assignment would undo their news. When creation fails, the new
    // description stays.
    description = next;
    if (!native) {
        if (!CreateNative(next))
            return false;
        ShowOrHide();
    } else {
        native->Apply(next);
        if (next.hidden != old.hidden)
            ShowOrHide();
    }
    SetSubject(MainUpdater::Instance().Get());
    return true;
}

bool Window::CreateNative(const WindowDescription& wanted) {
    native = std::make_unique<NativeWindow>(*this);
    native->Apply(wanted);
    native->ShowCursor(cursor.Get(), cursorVisible);
    if (menu)
        native->SetMenuBar(menu.Get(), !IsModal());
    // An observer may agree and yet take the window away.
    if (OnCreated() && native)
        return true;
    Destroy();
    return false;
}

void Window::Destroy() {
    if (!native || isEnding)
        return;
    // An observer that calls Destroy from WindowDestroyed is turned back by the check above; the
    // native window still exists while the observers are told. modalCount, menu, cursor and
    // description aren't reset and carry over to the next native window.
    isEnding = true;
    OnDestroyed();
    isEnding = false;
    NativeWindow::Retire(std::move(native));
    UpdateObserver::Detach();
    inputQueue.Clear();
    wasMouseInside = isDisabled = false;
}

bool Window::SetTitle(const String& title) {
    description.title = title;
    if (!native)
        return false;
    native->SetTitle(title);
    return true;
}

static String GetApplicationName() {
    return Application::Get() ? Application::Get()->GetName() : String();
}

bool Window::SetDocumentPath(const Path& path) {
    if (!native)
        return false;
    documentName = path.GetText();
    return SetTitle(documentName.IsEmpty() ? GetApplicationName() : documentName + " - " + GetApplicationName());
}

void Window::SetModifiedMark(bool modified) {
    if (!native)
        return;
    const String mark(modified ? "*" : "");
    // Built anew from documentName, so marks don't pile up: "a.txt* - Bricks", or "*Bricks"
    // without a document. A title given to SetTitle directly is replaced.
    SetTitle(documentName.IsEmpty() ? mark + GetApplicationName() : documentName + mark + " - " + GetApplicationName());
}

void Window::SetHidden(bool hidden) {
    if (hidden == description.hidden)
        return;
    description.hidden = hidden;
    ShowOrHide();
}

void Window::ShowOrHide() {
    if (native)
        native->setVisible(!description.hidden);
    if (!description.hidden)
        BringToFront();
}

void Window::BringToFront() {
    if (native)
        native->BringToFront();
}

void Window::Maximize() {
    if (native)
        native->Maximize();
}

bool Window::IsMaximized() const {
    return native && native->IsMaximized();
}

void Window::TakeKeyboardFocus() {
    if (native)
        native->activateWindow();
}

Vector2 Window::GetClientSize() const {
    return native ? native->GetClientSize() : Vector2();
}

NativeHandle Window::GetNativeHandle() const {
    return native ? native->GetSurface().winId() : 0;
}

void Window::Invalidate() {
    if (native)
        native->GetSurface().requestUpdate();
}

void Window::SetCursorVisible(bool visible) {
    cursorVisible = visible;
    if (native)
        native->ShowCursor(cursor.Get(), cursorVisible);
}

void Window::SetCursor(const RefPointer<WindowCursor>& shape) {
    cursor = shape;
    if (native)
        native->ShowCursor(cursor.Get(), cursorVisible);
}

void Window::SetMenuBar(const RefPointer<Menu>& model) {
    menu = model;
    if (native)
        native->SetMenuBar(menu.Get(), !IsModal());
}

void Window::SetModal(bool modal) {
    const bool wasModal = IsModal();
    if (modal)
        ++modalCount;
    else if (wasModal)
        --modalCount;
    // Just the step between 0 and 1 goes further. After two calls with true, the first false
    // leaves the count at 1 and the window modal; a false at 0 changes nothing.
    if (!native || IsModal() == wasModal)
        return;
    native->SetMenusEnabled(!IsModal());
    native->Restore();
    // A window that is disabled hears of nothing, so it is enabled again at once; but its observers know that whatever
    // they were in the middle of is over.
    if (modal && !std::exchange(isDisabled, true))
        OnEnabled(false);
    else if (!modal)
        EndDisabling();
    Invalidate();
}

void Window::EndDisabling() {
    // Cleared before the observers are told, so that a nested call can't tell them twice. This
    // answers the OnEnabled(false) of SetModal, at the next update or when the modal state ends,
    // whichever comes first.
    if (!std::exchange(isDisabled, false))
        return;
    OnEnabled(true);
    TakeKeyboardFocus();
}

bool Window::IsKeyDown(Key key) {
    return key != Key::None && Desktop::IsConnected() && NativeKeyboard::Get().IsDown(key);
}

bool Window::IsInputWaiting() const {
    return std::ranges::any_of(inputQueue, [](const Message& message) {
        const bool isModifier = message.key == Key::Control || message.key == Key::Shift || message.key == Key::Alt;
        return message.type != Message::Type::Key || (message.down && !isModifier);
    });
}

void Window::Update() {
    // An observer may drop the last other reference to the window; this one keeps it alive until
    // the function ends. Disabling ends first, as SampleMouse does nothing while isDisabled is
    // set.
    const RefPointer<Window> kept(this);
    EndDisabling();
    DeliverInput();
    SampleMouse();
    Updater::Update();
}

void Window::ModalUpdate() {
    const RefPointer<Window> kept(this);
    EndDisabling();
    DeliverInput();
    SampleMouse();
    // Updater::Update isn't called here, so the window's own update observers get no turn from a
    // modal update.
    if (modalDelegate)
        modalDelegate->ModalUpdate();
}

void Window::DeliverInput() {
    // What an observer posts meanwhile is delivered too.
    while (!inputQueue.IsEmpty()) {
        // Copied and removed before delivery, because an observer may call Destroy or cause
        // ForgetInput, and both change the queue.
        const Message message = inputQueue.front();
        inputQueue.pop_front();
        Deliver(message);
    }
}

void Window::Deliver(const Message& message) {
    switch (message.type) {
    case Message::Type::MouseButton:
        // A double click takes the place of the second MouseButtonDown; its release is an ordinary
        // MouseButtonUp.
        Tell(!message.down         ? &WindowObserver::MouseButtonUp
             : message.doubleClick ? &WindowObserver::MouseDoubleClick
                                   : &WindowObserver::MouseButtonDown,
             message.position, message.button);
        break;
    case Message::Type::MouseWheel: Tell(&WindowObserver::MouseWheel, message.axis, message.delta); break;
    case Message::Type::Key:
        if (!message.down) {
            Tell(&WindowObserver::KeyUp, message.key, message.modifiers);
            break;
        }
        // Observers hear of the key even when it has run a command. Repeats of a held key run the
        // command again.
        RunMenuShortcut(message.key, message.modifiers);
        Tell(&WindowObserver::KeyDown, message.key, message.modifiers, message.repeated);
        break;
    case Message::Type::Char:
        Tell(&WindowObserver::Char, message.character, message.modifiers, message.repeated);
        break;
    }
}

// The first item with this shortcut whose command can run now; null if there is none.
static ObjectRefPointer<Command> FindShortcut(const Menu& menu, Key key, int modifiers) {
    for (const RefPointer<MenuItem>& item : menu.items) {
        if (item->key == key && item->modifiers == modifiers) {
            // keyCommand hides command: if it is there but disabled, command isn't tried. The
            // search then goes on through the submenu and the items after it.
            const ObjectRefPointer<Command>& command = item->keyCommand ? item->keyCommand : item->command;
            if (command && command->GetEnable())
                return command;
        }
        if (item->subMenu)
            if (ObjectRefPointer<Command> command = FindShortcut(*item->subMenu, key, modifiers))
                return command;
    }
    return nullptr;
}

void Window::RunMenuShortcut(Key key, int modifiers) {
    if (!menu || IsModal() || key == Key::None)
        return;
    // The menu has overtaken this key, and nobody has the focus now: it may have been meant for a text field.
    if (native && native->IsInMenuLoop())
        return;
    if (!Ask(&WindowObserver::AllowMenuShortcut, key, modifiers))
        return;
    // Held here, since the command may bring another menu.
    if (const ObjectRefPointer<Command> command = FindShortcut(*menu, key, modifiers))
        command->Do();
}

void Window::SampleMouse() {
    if (!native || native->isMinimized() || isDisabled)
        return;
    // Whoever draws the cursor needs to know at any time what it is over.
    NativeMouse& mouse = native->GetMouse();
    NativeMouse::Sample sample;
    // With a visible cursor, a mouse that can't have moved is skipped; with a hidden one, a sample
    // is tried at each update, for the report at the end.
    if ((cursorVisible && !mouse.MayHaveMoved()) || !mouse.TakeSample(sample))
        return;
    // A held button counts as inside, so a drag goes on beyond the edge. wasMouseInside lets one
    // step outside through: after (10, 5) inside, (-3, 5) outside is told, and a further (-9, 5)
    // isn't.
    const bool isInside = sample.isOverSurface || mouse.IsHeld();
    // A mouse that lies still tells nothing new; so what was injected through MouseMoved stays.
    if ((isInside || wasMouseInside) && !(sample.position == lastSample)) {
        lastSample = sample.position;
        OnMouseMove(sample.position);
    }
    wasMouseInside = isInside;
    if (!cursorVisible)
        OnMouseOverChildWindow(!sample.isOverSurface);
}

void Window::OnMouseMove(const Vector2& position) {
    // lastMousePosition is what the observers were told, lastSample what the desktop last gave.
    // They part when MouseMoved injects a place: with the mouse resting at (20, 20), an injected
    // (5, 5) stays until the mouse moves.
    if (position == lastMousePosition)
        return;
    lastMousePosition = position;
    Tell(&WindowObserver::MouseMoved, position);
}

void Window::PostMouseButton(const Vector2& position, int button, bool down, bool doubleClick) {
    inputQueue.push_back({.type = Message::Type::MouseButton,
                          .position = position,
                          .button = button,
                          .down = down,
                          .doubleClick = doubleClick});
}

void Window::PostMouseWheel(int axis, float delta) {
    inputQueue.push_back({.type = Message::Type::MouseWheel, .axis = axis, .delta = delta});
}

void Window::PostKey(Key key, int modifiers, bool down, bool repeated) {
    inputQueue.push_back(
        {.type = Message::Type::Key, .down = down, .key = key, .modifiers = modifiers, .repeated = repeated});
}

void Window::PostChar(char16_t character, int modifiers, bool repeated) {
    inputQueue.push_back(
        {.type = Message::Type::Char, .modifiers = modifiers, .repeated = repeated, .character = character});
}

void Window::OnMoved(const Vector2& position) {
    // Keeps the description true to what the desktop did; SetDescription takes the place to
    // restore after full screen from it.
    description.position = position;
    Tell(&WindowObserver::WindowMoved, position);
}

void Window::OnResized(const Vector2& windowSize, const Vector2& clientSize) {
    description.size = windowSize;
    Tell(&WindowObserver::WindowResized, windowSize, clientSize);
}

void Window::OnEnabled(bool enabled) {
    Tell(&WindowObserver::WindowEnabled, enabled);
}

// Only the end of what the observers have seen begin stays, or they would go on dragging.
void Window::ForgetInput() {
    unsigned forgottenPresses = 0;
    // The queue is emptied first and refilled in the loop. Take up, down, up of button 0: the
    // first up has no queued press before it and stays; the down sets bit 0 and the second up
    // clears it, so both go. Button numbers must lie between 0 and 31 for the shift.
    for (const Message& message : std::exchange(inputQueue, {})) {
        if (message.type != Message::Type::MouseButton)
            continue;
        const unsigned button = 1u << message.button;
        if (message.down)
            forgottenPresses |= button;
        else if (!(forgottenPresses & button))
            inputQueue.push_back(message);
        else
            forgottenPresses &= ~button;
    }
}

void Window::OnKeyboardFocus(bool active, int modifiers, NativeHandle other) {
    // A click may take it to or from a window inside this one, and the end of that click must still arrive.
    if (!other)
        ForgetInput();
    Tell(&WindowObserver::WindowKeyboardFocus, active, modifiers, other);
    // Tells the observers which modifiers are held now, without naming a key. It must come after
    // ForgetInput, which would drop it.
    if (active)
        PostKey(Key::None, modifiers, false, false);
}

void Window::OnShown(bool shown) {
    Tell(&WindowObserver::WindowShown, shown);
}

bool Window::OnCloseQuery() {
    return Ask(&WindowObserver::QueryClose);
}

void Window::OnDestroyed() {
    Tell(&WindowObserver::WindowDestroyed);
}

bool Window::OnCreated() {
    native->GetSurface().show();
    return Ask(&WindowObserver::WindowCreated);
}

void Window::OnPaint(const Rect& outdated) {
    // A paint that falls into a suspension is dropped here, not kept for later.
    if (!Application::AreUpdatesSuspended())
        Tell(&WindowObserver::WindowPaint, outdated);
}

void Window::OnDisplayChanged() {
    Tell(&WindowObserver::DisplayChanged);
}

void Window::OnPowerStateChanged(bool resumed) {
    Tell(&WindowObserver::PowerStateChanged, resumed);
}

void Window::OnMouseOverChildWindow(bool over) {
    Tell(&WindowObserver::MouseOverChildWindow, over);
}

void Window::WindowEnterMenuLoop() {
    Tell(&WindowObserver::WindowEnterMenuLoop);
}

void Window::WindowExitMenuLoop() {
    Tell(&WindowObserver::WindowExitMenuLoop);
    // Ctrl, Shift or Alt may have changed while the menu had the keyboard.
    PostKey(Key::None, NativeKeyboard::GetModifiers(), false, false);
    Invalidate();
}

void Window::OpenFileOnRequest(const String& nativePath) {
    if (!native)
        return;
    constexpr unsigned longestPath = 1023;
    // A path of 1024 characters or more isn't opened; an empty Path takes its place and goes the
    // way of a missing file.
    const Path path = nativePath.Length() <= longestPath ? OpenNativePath(nativePath) : Path();
    if (!path.FileExists() || isDisabled || IsModal() || Dialogs::IsOpen() || !Application::Get()) {
        QApplication::alert(native.get());
        return;
    }
    Application::Get()->OpenDocument(path);
    BringToFront();
}
}
