#include "Platform/NativeKeyboard.h"
#include "Platform/Dialogs.h"
#include "Platform/EventGuard.h"
#include "Platform/HumanInput.h"
#include "Platform/KeyMap.h"
#include "Platform/QtText.h"
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QWindow>
#include <cstring>
#include <memory>
#include <utility>
#include <xcb/xcb.h>

namespace PLOQ {
static const struct {
    Key key;
    ModifierBit bit;
} ModifierKeys[] = {
    {Key::Control, CtrlModifier},
    {Key::Shift, ShiftModifier},
    {Key::Alt, AltModifier},
};

// Of the modifiers, in the releases that we send ourselves. No keyboard is ever in it.
static constexpr std::uint16_t MadeUpState = XCB_MOD_MASK_ANY;

NativeKeyboard& NativeKeyboard::Get() {
    static NativeKeyboard* keyboard = new NativeKeyboard;
    return *keyboard;
}

NativeKeyboard::NativeKeyboard() {
    qApp->installEventFilter(this);
    qApp->installNativeEventFilter(this);
    // What is released while another program has the keyboard is never heard of.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state != Qt::ApplicationActive)
            down.Clear();
    });
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, &NativeKeyboard::MakeUpForLostReleases);
}

// From now on the server tells which keys are down whenever the window gets the keyboard. Qt must go on hearing what it
// has asked for itself.
static void AskForHeldKeys(const QWindow& window) {
    const auto* x11 = window.handle() ? qGuiApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    if (!x11)
        return;
    xcb_connection_t* connection = x11->connection();
    const auto id = static_cast<xcb_window_t>(window.winId());
    const std::unique_ptr<xcb_get_window_attributes_reply_t, decltype(&std::free)> reply(
        xcb_get_window_attributes_reply(connection, xcb_get_window_attributes(connection, id), nullptr), &std::free);
    if (!reply)
        return;
    const std::uint32_t events = reply->your_event_mask | XCB_EVENT_MASK_KEYMAP_STATE;
    xcb_change_window_attributes(connection, id, XCB_CW_EVENT_MASK, &events);
}

// Sees the events of all windows, also those of text fields, which no Window hears of.
bool NativeKeyboard::eventFilter(QObject* receiver, QEvent* event) {
    // A key comes to a window first, and then once more to each widget that it is offered to.
    if (!receiver->isWindowType())
        return false;
    bool isDone = false;
    GuardEvent([&] {
        if (event->type() == QEvent::KeyPress)
            isDone = NotePress(*static_cast<QKeyEvent*>(event));
        else if (event->type() == QEvent::KeyRelease)
            isDone = NoteRelease(*static_cast<QKeyEvent*>(event));
        else if (event->type() == QEvent::Show)
            AskForHeldKeys(static_cast<QWindow&>(*receiver));
        else if (event->type() == QEvent::Hide)
            QMetaObject::invokeMethod(this, &NativeKeyboard::FindLostFocus, Qt::QueuedConnection);
    });
    return isDone;
}

// Not when the window only lies under the mouse while nobody has the keyboard. Nor when another program gives back what
// it has borrowed, as for a shortcut: the press that it lets pass is still to come, though that key is down already.
static bool BringsKeyboard(const xcb_generic_event_t& event) {
    if (event.response_type != XCB_FOCUS_IN)
        return false;
    const auto& focus = reinterpret_cast<const xcb_focus_in_event_t&>(event);
    return focus.mode == XCB_NOTIFY_MODE_NORMAL && focus.detail != XCB_NOTIFY_DETAIL_POINTER;
}

// The server tells which keys are down right behind the news that a window has the keyboard. It also does when the
// mouse comes to a window.
bool NativeKeyboard::nativeEventFilter(const QByteArray& type, void* message, qintptr*) {
    if (type != "xcb_generic_event_t")
        return false;
    const auto& event = *static_cast<const xcb_generic_event_t*>(message);
    if (std::exchange(hasJustGotKeyboard, BringsKeyboard(event)) && event.response_type == XCB_KEYMAP_NOTIFY)
        GuardEvent([&] { NoteHeldKeys(reinterpret_cast<const xcb_keymap_notify_event_t&>(event)); });
    return false;
}

// Enter that closes another program's window, and is held a little long, goes on repeating in ours. There it must not
// answer a question that waits. What is pressed for good comes behind this event.
void NativeKeyboard::NoteHeldKeys(const xcb_keymap_notify_event_t& event) {
    for (unsigned place = 8; place < 256; ++place) // the event leaves out the first eight, which no key has
        if (event.keys[place / 8 - 1] >> place % 8 & 1 && heldPlaces.insert(static_cast<std::uint8_t>(place)).second)
            isForDialog = false;
}

// To the window of ours that the event names, behind all that is on its way to us already.
template <class Event> static void Send(xcb_connection_t* connection, const Event& event) {
    char message[32] = {}; // the server takes so much of each
    std::memcpy(message, &event, sizeof event);
    xcb_send_event(connection, false, event.event, XCB_EVENT_MASK_NO_EVENT, message);
    xcb_flush(connection);
}

// Qt may believe that a new window has the keyboard before the server gives it away. If that window closes at once, as
// a box does that is answered quickly, the keyboard has never left the window before. Then no event tells of it, and
// Qt would give the keys to nobody until the user goes to another program and back. So the window gets that event now.
void NativeKeyboard::FindLostFocus() {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (const QWindow* believed = QGuiApplication::focusWindow(); !x11 || (believed && believed->isVisible()))
        return;
    xcb_connection_t* connection = x11->connection();
    const std::unique_ptr<xcb_get_input_focus_reply_t, decltype(&std::free)> reply(
        xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr), &std::free);
    for (const QWindow* window : QGuiApplication::topLevelWindows()) {
        if (!reply || !window->handle() || window->winId() != reply->focus)
            continue;
        xcb_focus_in_event_t message{};
        message.response_type = XCB_FOCUS_IN;
        message.detail = XCB_NOTIFY_DETAIL_NONLINEAR;
        message.event = reply->focus;
        Send(connection, message);
    }
}

// A key that is held while a dialog closes goes on repeating in the window below, and is still the same press. But when
// it is let go of while no window of ours has the keyboard, nobody hears of it. So the next one that gets the keyboard
// is sent that release. It must not be taken for granted here: after a file that was slow to read, repetitions of a key
// that is up by now may still be waiting.
void NativeKeyboard::MakeUpForLostReleases(const QWindow* focused) {
    const auto* x11 = focused ? qGuiApp->nativeInterface<QNativeInterface::QX11Application>() : nullptr;
    if (!x11 || heldPlaces.IsEmpty())
        return;
    xcb_connection_t* connection = x11->connection();
    const std::unique_ptr<xcb_query_keymap_reply_t, decltype(&std::free)> reply(
        xcb_query_keymap_reply(connection, xcb_query_keymap(connection), nullptr), &std::free);
    xcb_key_release_event_t release{};
    release.response_type = XCB_KEY_RELEASE;
    release.event = static_cast<xcb_window_t>(focused->winId());
    release.state = MadeUpState;
    for (const xcb_keycode_t place : heldPlaces) {
        release.detail = place;
        if (reply && !(reply->keys[place / 8] >> place % 8 & 1))
            Send(connection, release);
    }
}

bool NativeKeyboard::NotePress(const QKeyEvent& event) {
    const Key key = MapKey(event);
    down.insert(key);
    isRepeating = !heldPlaces.insert(static_cast<std::uint8_t>(event.nativeScanCode())).second;
    if (!isRepeating)
        isForDialog = Dialogs::IsOpen();
    return isRepeating && Dialogs::IsOpen() && (!isForDialog || key == Key::Return || key == Key::Escape);
}

bool NativeKeyboard::NoteRelease(const QKeyEvent& event) {
    down.erase(MapKey(event));
    heldPlaces.erase(static_cast<std::uint8_t>(event.nativeScanCode()));
    return event.nativeModifiers() == MadeUpState;
}

int NativeKeyboard::GetModifiers() {
    return MapModifiers(QGuiApplication::queryKeyboardModifiers());
}

void NativeKeyboard::HandleKey(const QKeyEvent& event, HumanInput& window) {
    const bool isPress = event.type() == QEvent::KeyPress;
    const Key key = MapKey(event);
    const int modifiers = MapModifiers(event.modifiers());
    for (const auto& [modifierKey, bit] : ModifierKeys)
        if (key == modifierKey)
            toldModifiers = isPress ? toldModifiers | bit : toldModifiers & ~bit;
    if (!isPress) {
        if (key != Key::None)
            window.KeyUp(key, modifiers);
        return;
    }
    if (key != Key::None)
        window.KeyDown(key, modifiers, isRepeating);
    if (key != Key::Delete) // Qt has a character for it, which nobody types
        for (char16_t unit : FromQt(event.text()))
            window.Char(unit, modifiers, isRepeating);
}

void NativeKeyboard::HandleText(const QInputMethodEvent& event, HumanInput& window) {
    for (char16_t unit : FromQt(event.commitString()))
        window.Char(unit, GetModifiers(), false);
}

void NativeKeyboard::CatchUp(HumanInput& window, int modifiers) {
    for (const auto& [key, bit] : ModifierKeys) {
        if (modifiers & ~toldModifiers & bit) {
            down.insert(key);
            window.KeyDown(key, modifiers, false);
        } else if (toldModifiers & ~modifiers & bit) {
            down.erase(key);
            window.KeyUp(key, modifiers);
        }
    }
    toldModifiers = modifiers;
}
}
