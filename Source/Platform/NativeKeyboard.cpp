#include "Platform/NativeKeyboard.h"
#include "Platform/EventGuard.h"
#include "Platform/HumanInput.h"
#include "Platform/KeyMap.h"
#include "Platform/QtText.h"
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QWindow>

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
    });
    return false;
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
