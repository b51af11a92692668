#pragma once
#include "Foundation/Rect.h"
#include "Foundation/String.h"
#include "Platform/Key.h"

namespace PLOQ {
class FontPlatform;
class Window;

struct TextFieldSettings {
    bool isMultiline = false;
    // The next three count for several lines only. One line scrolls along with the caret.
    bool wrapsLines = false;
    bool hasHorizontalScrollBar = false, hasVerticalScrollBar = false;
    // What the user may type, in UTF-16 units; 0 is no limit. Of a longer paste, the beginning arrives.
    unsigned maxLength = 1024;
};

// The desktop's own text field above the client area, with caret, selection, clipboard, undo and input methods. It
// covers whatever is drawn there, so TextInputControl shows it only while it has the focus. Its text begins at its top
// left corner, without a margin.
//
// It takes keys straight from the desktop, but never ahead of input that waits in the window's queue. Those that would
// overtake it join the queue instead, and so do Enter in a field of one line and all that are no editing keys.
class NativeTextField {
public:
    class Owner {
    public:
        // An edit that leads to a text which is not accepted is taken back.
        virtual bool AcceptsText(const String& text) const = 0;
        // A double click selects a number whole. In other texts, a point ends a word.
        virtual bool IsNumber() const { return false; }
        // Comes out of the event loop, and may destroy the field.
        virtual void OnFieldEdited() = 0;

    protected:
        ~Owner() = default;
    };

    // Owner and window must outlive it.
    NativeTextField(Owner& owner, Window& window, const TextFieldSettings& settings);
    ~NativeTextField();

    String GetText() const;
    // Is taken as it is, and the owner is not told.
    void SetText(const String& text);
    void SelectAll();
    void SetFont(const FontPlatform& font);

    // Both in pixels of the client area. Of `place`, only what lies in `visiblePart` is seen.
    void SetPlace(const Rect& place, const Rect& visiblePart);
    // While it is shown it has the keyboard whenever the window does.
    void Show();
    void Hide();

    // What reaches the window though it is meant for the field: the click that shows it, and what has waited in
    // the queue. Points count from the field's corner.
    void PressMouse(const Vector2& point, int button);
    // The second press of two that follow each other closely, after PressMouse.
    void DoubleClickMouse(const Vector2& point);
    // With the left button.
    void DragMouse(const Vector2& point);
    // The right button opens the field's menu.
    void ReleaseMouse(const Vector2& point, int button);
    void PressKey(Key key, int modifiers);
    void Type(char16_t character);

private:
    class Editor;
    class LineEditor;
    class TextEditor;

    Editor* editor; // ends by itself, out of the event loop
};
}
