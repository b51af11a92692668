/*
 * Translates between Qt's key codes, the program's own Key numbers and the names that menus show.
 * Constant tables hold the pairs, and each lookup is a linear search in which the first match
 * wins. An event goes through MapKey: keypad table, named keys, the letter or digit written, and
 * last the place on the keyboard. ToQtKey and GetKeyLabel search the same tables from the Key
 * side, so an entry added to a table works in both directions.
 */
#include "Platform/KeyMap.h"
#include "Platform/KeyboardExtension.h"
#include "Settings/LocalizedString.h"
#include <cstring>

namespace PLOQ {
namespace {
struct KeyEntry {
    int native;
    Key key;
    const char* label;
};

// Keys that write letters and digits, in the order of their numbers.
struct KeyRow {
    // In capitals, because Qt's codes for letter keys are those of the capitals.
    const char* characters;
    // The Key of the first character. The others must follow it in Key without a gap, since Offset
    // counts on from here.
    Key first;
};
}

// Each string runs as the keyboard does, so 0 comes tenth: its Key is Digit1 plus 9.
static const KeyRow Rows[] = {
    {"1234567890", Key::Digit1},
    {"QWERTYUIOP", Key::Q},
    {"ASDFGHJKL", Key::A},
    {"ZXCVBNM", Key::Z},
};

// Where several keys of Qt are one of ours, the label is that of the first.
static const KeyEntry OtherKeys[] = {
    {Qt::Key_Escape, Key::Escape, "Esc"},
    {Qt::Key_Backspace, Key::Backspace, "Backspace"},
    {Qt::Key_Tab, Key::Tab, "Tab"},
    {Qt::Key_Backtab, Key::Tab, "Tab"},
    {Qt::Key_Return, Key::Return, "Enter"},
    {Qt::Key_Enter, Key::Return, "Enter"},
    {Qt::Key_Control, Key::Control, "Ctrl"},
    {Qt::Key_Shift, Key::Shift, "Shift"},
    {Qt::Key_Alt, Key::Alt, "Alt"},
    {Qt::Key_AltGr, Key::Alt, "Alt"},
    {Qt::Key_Space, Key::Space, "Space"},
    {Qt::Key_F1, Key::F1, "F1"},
    {Qt::Key_F2, Key::F2, "F2"},
    {Qt::Key_F3, Key::F3, "F3"},
    {Qt::Key_F4, Key::F4, "F4"},
    {Qt::Key_F5, Key::F5, "F5"},
    {Qt::Key_F6, Key::F6, "F6"},
    {Qt::Key_F7, Key::F7, "F7"},
    {Qt::Key_F8, Key::F8, "F8"},
    {Qt::Key_F9, Key::F9, "F9"},
    {Qt::Key_F10, Key::F10, "F10"},
    {Qt::Key_F11, Key::F11, "F11"},
    {Qt::Key_F12, Key::F12, "F12"},
    {Qt::Key_NumLock, Key::NumLock, "Num Lock"},
    {Qt::Key_ScrollLock, Key::ScrollLock, "Scroll Lock"},
    {Qt::Key_Hiragana_Katakana, Key::Kana, "Kana"},
    {Qt::Key_Kana_Lock, Key::Kana, "Kana"},
    {Qt::Key_Henkan, Key::Convert, "Convert"},
    {Qt::Key_Muhenkan, Key::NoConvert, "No Convert"},
    {Qt::Key_Kanji, Key::Kanji, "Kanji"},
    {Qt::Key_Home, Key::Home, "Home"},
    {Qt::Key_Up, Key::Up, "Up"},
    {Qt::Key_PageUp, Key::PageUp, "Page Up"},
    {Qt::Key_Left, Key::Left, "Left"},
    {Qt::Key_Right, Key::Right, "Right"},
    {Qt::Key_End, Key::End, "End"},
    {Qt::Key_Down, Key::Down, "Down"},
    {Qt::Key_PageDown, Key::PageDown, "Page Down"},
    {Qt::Key_Insert, Key::Insert, "Ins"},
    {Qt::Key_Delete, Key::Delete, "Del"},
    {Qt::Key_Super_L, Key::LeftWindows, "Left Windows"},
    {Qt::Key_Meta, Key::LeftWindows, "Left Windows"},
    {Qt::Key_Super_R, Key::RightWindows, "Right Windows"},
    {Qt::Key_Menu, Key::Menu, "Menu"},
};

// Keys whose label comes from the user's language.
static const struct {
    Key key;
    const char* text;
} LocalizedLabels[] = {
    {Key::Return, "MENUENTER"}, {Key::Space, "MENUSSPACEBAR"}, {Key::Home, "MENUHOME"},     {Key::PageUp, "MENUPAGEUP"},
    {Key::End, "MENUEND"},      {Key::PageDown, "MENUPAGEDN"}, {Key::Delete, "MENUDELETE"},
};

// Qt gives a digit the same code here as in the main row, so this table may be searched for an
// event only when KeypadModifier is set.
static const KeyEntry KeypadKeys[] = {
    {Qt::Key_Asterisk, Key::NumpadMultiply, "Num *"},
    {Qt::Key_Slash, Key::NumpadDivide, "Num /"},
    {Qt::Key_Plus, Key::NumpadPlus, "Num +"},
    {Qt::Key_Minus, Key::NumpadMinus, "Num -"},
    {Qt::Key_Period, Key::NumpadDecimal, "Num ."},
    {Qt::Key_Comma, Key::NumpadDecimal, "Num ."}, // as some countries print it
    {Qt::Key_0, Key::Numpad0, "Num 0"},
    {Qt::Key_1, Key::Numpad1, "Num 1"},
    {Qt::Key_2, Key::Numpad2, "Num 2"},
    {Qt::Key_3, Key::Numpad3, "Num 3"},
    {Qt::Key_4, Key::Numpad4, "Num 4"},
    {Qt::Key_5, Key::Numpad5, "Num 5"},
    {Qt::Key_6, Key::Numpad6, "Num 6"},
    {Qt::Key_7, Key::Numpad7, "Num 7"},
    {Qt::Key_8, Key::Numpad8, "Num 8"},
    {Qt::Key_9, Key::Numpad9, "Num 9"},
};

// Checks no bounds. FindByPlace also uses it for the place just after a row, as an exclusive
// limit.
static Key Offset(Key first, std::ptrdiff_t places) {
    return static_cast<Key>(static_cast<std::ptrdiff_t>(first) + places);
}

static Key FindLetterOrDigit(int character) {
    // Zero would match the end of the string in strchr, and larger codes would be cut to a char:
    // 0x150 would become 0x50, which is P.
    if (character > 0 && character < 128)
        for (const KeyRow& row : Rows)
            if (const char* place = std::strchr(row.characters, character))
                return Offset(row.first, place - row.characters);
    return Key::None;
}

// The row of digits writes other signs with Shift, and always in some countries; the letter keys of, say, a Russian
// keyboard write none of ours, and on a Greek one some write punctuation. Shortcuts still go by what is at their place:
// the scan code, which X counts from 8 on.
static Key FindByPlace(const QKeyEvent& event) {
    // This works only as long as Key numbers these rows as the scan codes do, less the 8.
    const Key key = static_cast<Key>(event.nativeScanCode() - 8);
    for (const KeyRow& row : Rows) {
        const bool isDigitRow = row.first == Key::Digit1;
        // Qt's code for a letter beyond Latin-1 is its Unicode number, and Key_Escape begins the
        // keys that write nothing. The Russian letter at the place of Q has 0x419, so it counts as
        // Q. The comma that a French keyboard has at the place of M is 0x2c and fails this test.
        const bool writesForeignLetter = event.key() > 0xff && event.key() < Qt::Key_Escape;
        if (key >= row.first && key < Offset(row.first, static_cast<std::ptrdiff_t>(std::strlen(row.characters))))
            return isDigitRow || writesForeignLetter ||
                           KeyboardExtension::WritesForeignAlphabet(event.nativeModifiers())
                       ? key
                       : Key::None;
    }
    return Key::None;
}

Key MapKey(const QKeyEvent& event) {
    const bool isOnKeypad = event.modifiers() & Qt::KeypadModifier;
    if (isOnKeypad)
        for (const KeyEntry& entry : KeypadKeys)
            if (entry.native == event.key())
                return entry.key;
    // Keypad events come here too: Enter, and the arrows while Num Lock is off, have their entries
    // in this table.
    for (const KeyEntry& entry : OtherKeys)
        if (entry.native == event.key())
            return entry.key;
    // Whatever else the keypad sends must not pass for a key of the main rows.
    if (isOnKeypad)
        return Key::None;
    // What the key writes goes before its place, so a French A is A although it lies where Q is
    // elsewhere.
    const Key key = FindLetterOrDigit(event.key());
    return key != Key::None ? key : FindByPlace(event);
}

int ToQtKey(Key key) {
    for (const KeyRow& row : Rows)
        for (const char* character = row.characters; *character; ++character)
            if (Offset(row.first, character - row.characters) == key)
                return *character;
    // The way back is not exact: Key::Alt gives Key_Alt, also when it came from Key_AltGr.
    for (const KeyEntry& entry : OtherKeys)
        if (entry.key == key)
            return entry.native;
    // The code comes without KeypadModifier, so Numpad5 and Digit5 both give Key_5.
    for (const KeyEntry& entry : KeypadKeys)
        if (entry.key == key)
            return entry.native;
    return 0;
}

int MapModifiers(Qt::KeyboardModifiers modifiers) {
    // The inner brackets are needed, as | binds more tightly than the conditional operator. Other
    // modifiers, such as Meta, are dropped.
    return (modifiers & Qt::ControlModifier ? CtrlModifier : 0) | (modifiers & Qt::ShiftModifier ? ShiftModifier : 0) |
           (modifiers & Qt::AltModifier ? AltModifier : 0);
}

String GetKeyLabel(Key key) {
    for (const KeyRow& row : Rows)
        for (const char* character = row.characters; *character; ++character)
            if (Offset(row.first, character - row.characters) == key)
                return String(character, 1);
    // Must come before OtherKeys, which has these keys too and would answer with its fixed label,
    // such as "Enter".
    for (const auto& entry : LocalizedLabels)
        if (entry.key == key)
            return LocalizedString(entry.text);
    for (const KeyEntry& entry : OtherKeys)
        if (entry.key == key)
            return entry.label;
    for (const KeyEntry& entry : KeypadKeys)
        if (entry.key == key)
            return entry.label;
    return {};
}
}
