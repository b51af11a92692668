#include "Platform/NativeKeyboard.h"
#include "Platform/EventGuard.h"
#include "Platform/HumanInput.h"
#include "Platform/KeyMap.h"
#include "Platform/QtText.h"
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QWindow>
#include <memory>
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

NativeKeyboard& NativeKeyboard::Get() {
    static NativeKeyboard* keyboard = new NativeKeyboard;
    return *keyboard;
}

NativeKeyboard::NativeKeyboard() {
    qApp->installEventFilter(this);
    // What is released while another program has the keyboard is never heard of.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state != Qt::ApplicationActive)
            down.Clear();
    });
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, [this] { heldPlaces.Clear(); });
}

// Sees the events of all windows, also those of text fields, which no Window hears of.
bool NativeKeyboard::eventFilter(QObject* receiver, QEvent* event) {
    // A key comes to a window first, and then once more to each widget that it is offered to.
    if (!receiver->isWindowType())
        return false;
    GuardEvent([&] {
        if (event->type() == QEvent::KeyPress)
            NotePress(*static_cast<QKeyEvent*>(event));
        else if (event->type() == QEvent::KeyRelease)
            NoteRelease(*static_cast<QKeyEvent*>(event));
        else if (event->type() == QEvent::Hide)
            QMetaObject::invokeMethod(this, &NativeKeyboard::FindLostFocus, Qt::QueuedConnection);
    });
    return false;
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
        // With the rest of the 32 bytes that the server sends of each event.
        union {
            char bytes[32] = {};
            xcb_focus_in_event_t event;
        } message;
        message.event.response_type = XCB_FOCUS_IN;
        message.event.detail = XCB_NOTIFY_DETAIL_NONLINEAR;
        message.event.event = reply->focus;
        xcb_send_event(connection, false, reply->focus, XCB_EVENT_MASK_NO_EVENT, message.bytes);
        xcb_flush(connection);
    }
}

void NativeKeyboard::NotePress(const QKeyEvent& event) {
    down.insert(MapKey(event));
    isRepeating = !heldPlaces.insert(event.nativeScanCode()).second;
}

void NativeKeyboard::NoteRelease(const QKeyEvent& event) {
    down.erase(MapKey(event));
    heldPlaces.erase(event.nativeScanCode());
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
