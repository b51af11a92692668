#pragma once
#include "Platform/WindowObserver.h"

namespace PLOQ {
// Whether the key writes, moves about in a text or edits it, as Delete and Ctrl+A do. The others are Escape, the
// function keys, Ctrl, Shift and Alt themselves, and the remaining combinations with Ctrl or Alt.
bool IsEditingKey(Key key, int modifiers);

// Keeps those keys from the menus. A control that needs them lets it observe the window while it has the focus.
class EditingKeyKeeper : public WindowObserver {
    bool AllowMenuShortcut(Key key, int modifiers) override { return !IsEditingKey(key, modifiers); }
};
}
