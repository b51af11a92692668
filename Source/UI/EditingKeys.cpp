/*
 * Decides by modifier: Ctrl admits a fixed list, and without Ctrl or Alt all keys but a few edit.
 */
#include "UI/EditingKeys.h"
#include <algorithm>

namespace PLOQ {
bool IsEditingKey(Key key, int modifiers) {
    using enum Key;
    const auto isOneOf = [key](std::initializer_list<Key> keys) { return std::ranges::count(keys, key) > 0; };
    // Tested first, so Ctrl+Alt+C is no editing key either.
    if (modifiers & AltModifier)
        return false;
    if (modifiers & CtrlModifier)
        return isOneOf({A, C, D, E, U, V, X, Y, Z, Backspace, Delete, Insert, Left, Right, Up, Down, Home, End});
    return !(key >= F1 && key <= F10) && !isOneOf({F11, F12, Escape, Control, Shift, Alt});
}
}
