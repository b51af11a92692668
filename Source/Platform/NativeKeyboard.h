#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Foundation/Containers.h"
#include "Platform/Key.h"
#include <QAbstractNativeEventFilter>
#include <QObject>

class QKeyEvent;
class QInputMethodEvent;
class QWindow;
struct xcb_keymap_notify_event_t;

namespace PLOQ {
class HumanInput;

// The keyboard, which all windows of the program share. It knows which keys are down, and turns key events into the
// calls of the window that they belong to.
class NativeKeyboard : public QObject, private QAbstractNativeEventFilter {
public:
    static NativeKeyboard& Get();

    bool IsDown(Key key) const { return down.Contains(key); }
    static int GetModifiers();

    void HandleKey(const QKeyEvent& event, HumanInput& window);
    // Text that an input method has put together.
    static void HandleText(const QInputMethodEvent& event, HumanInput& window);
    // These are held now: tells the window of the Ctrl, Shift and Alt keys that went down or up without its hearing,
    // while another program or a menu had the keyboard.
    void CatchUp(HumanInput& window, int modifiers);

private:
    NativeKeyboard();
    bool eventFilter(QObject* receiver, QEvent* event) override;
    // True for a held key that Qt's dialogs would take for one more answer, to a question that nobody has read, or that
    // would write over the name that they propose.
    bool NotePress(const QKeyEvent& event);
    // True when it only makes up for a lost one, and concerns nobody else.
    bool NoteRelease(const QKeyEvent& event);
    // Hears from the server, in its own words, what Qt doesn't pass on.
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override;
    void NoteHeldKeys(const xcb_keymap_notify_event_t& event);
    void FindLostFocus();
    void MakeUpForLostReleases(const QWindow* focused);

    BasicSet<Key> down;
    BasicSet<std::uint8_t> heldPlaces; // scan codes: keys that only write repeat too, and the two Shift keys are two
    bool isRepeating = false;          // the last press was of a key that was held
    bool isForDialog = false;          // the last key that went down did so in a dialog; only that one repeats
    bool hasJustGotKeyboard = false;   // with the server's last event
    int toldModifiers = 0;
};
}
