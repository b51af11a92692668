/*
 * Translates between key names and scan codes by walking one table from the front. Both searches
 * stop at the first hit, so the order of the entries matters where several names share a code. The
 * table is constant, and the names handed out are its own literals, so callers may keep the
 * pointers.
 */
#include "UI/KeyNameTable.h"

namespace PLOQ {
// By keyboard scan code. The first name of a code is the one that is told.
// clang-format off
static constexpr struct {
    const char* name;
    // Becomes a Key by a plain cast and back, so these numbers have to agree with the values of
    // that enum.
    std::uint16_t code;
} Names[] = {
    {"Undefined", 0}, {"Escape", 1}, {"1", 2}, {"2", 3}, {"3", 4}, {"4", 5}, {"5", 6}, {"6", 7}, {"7", 8}, {"8", 9},
    {"9", 10}, {"0", 11}, {"Minus", 12}, {"-", 12}, {"Equal", 13}, {"=", 13}, {"Backspace", 14}, {"Tab", 15},
    {"Q", 16}, {"W", 17}, {"E", 18}, {"R", 19}, {"T", 20}, {"Y", 21}, {"U", 22}, {"I", 23}, {"O", 24}, {"P", 25},
    {"LeftBracket", 26}, {"[", 26}, {"RightBracket", 27}, {"]", 27}, {"Return", 28}, {"Command", 29}, {"A", 30},
    {"S", 31}, {"D", 32}, {"F", 33}, {"G", 34}, {"H", 35}, {"J", 36}, {"K", 37}, {"L", 38}, {"Semicolon", 39},
    {";", 39}, {"Apostrophe", 40}, {"'", 40}, {"Grave", 41}, {"`", 41}, {"Shift", 42}, {"Backslash", 43}, {"\\", 43},
    {"Z", 44}, {"X", 45}, {"C", 46}, {"V", 47}, {"B", 48}, {"N", 49}, {"M", 50}, {"Comma", 51}, {",", 51},
    {"Period", 52}, {".", 52}, {"Slash", 53}, {"/", 53}, {"NumpadMultiply", 55}, {"Alt", 56}, {"Space", 57},
    {"CapsLock", 58}, {"F1", 59}, {"F2", 60}, {"F3", 61}, {"F4", 62}, {"F5", 63}, {"F6", 64}, {"F7", 65}, {"F8", 66},
    {"F9", 67}, {"F10", 68}, {"NumLock", 69}, {"ScrollLock", 70}, {"Numpad7", 71}, {"Numpad8", 72}, {"Numpad9", 73},
    {"NumpadMinus", 74}, {"Numpad4", 75}, {"Numpad5", 76}, {"Numpad6", 77}, {"NumpadPlus", 78}, {"Numpad1", 79},
    {"Numpad2", 80}, {"Numpad3", 81}, {"Numpad0", 82}, {"NumpadPeriod", 83}, {"F11", 87}, {"F12", 88}, {"F13", 100},
    {"F14", 101}, {"F15", 102}, {"NumpadEqual", 141}, {"At", 145}, {"@", 145}, {"Colon", 146}, {":", 146},
    {"Underline", 147}, {"_", 147}, {"NumpadEnter", 156}, {"NumpadComma", 179}, {"NumpadDivide", 181}, {"Home", 199},
    {"UpArrow", 200}, {"PageUp", 201}, {"LeftArrow", 203}, {"RightArrow", 205}, {"End", 207}, {"DownArrow", 208},
    {"PageDown", 209}, {"Insert", 210}, {"Delete", 211}
};
// clang-format on

Key KeyNameTable::GetCode(const String& name) {
    // "Minus", "minus" and "-" all give 12.
    for (const auto& entry : Names)
        if (name.EqualsNoCase(entry.name))
            return Key(entry.code);
    return Key::None;
}

const char* KeyNameTable::GetName(Key key) {
    // Code 12 is listed as "Minus" and then as "-", so "Minus" is returned. A further name for a
    // code has to go behind the one that shall be told.
    for (const auto& entry : Names)
        if (Key(entry.code) == key)
            return entry.name;
    // The codes have gaps, such as 84 to 86, so callers have to expect null.
    return nullptr;
}
}
