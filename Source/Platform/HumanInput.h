#pragma once
#include "Foundation/Object.h"
#include "Foundation/Vector2.h"
#include "Platform/Key.h"

namespace PLOQ {
// Mouse and keyboard. Positions are pixels of the window's client area, from its top left corner, y downwards.
// Keys without an entry in Key, such as the punctuation, are heard of only through Char.
class HumanInput : public virtual Object {
public:
    virtual void MouseMoved(const Vector2& /*position*/) {}
    virtual void MouseButtonDown(const Vector2& /*position*/, int /*button*/) {}
    // A button that was held when the window lost the mouse goes up at LostMousePosition.
    virtual void MouseButtonUp(const Vector2& /*position*/, int /*button*/) {}
    // The second press of a quick pair, in place of MouseButtonDown; its release follows as usual.
    virtual void MouseDoubleClick(const Vector2& /*position*/, int /*button*/) {}
    // One notch is 1; positive is away from the user. The only axis is 0.
    virtual void MouseWheel(int /*axis*/, float /*delta*/) {}
    // `repeated`: the key was already down, the keyboard repeats it.
    virtual void KeyDown(Key, int /*modifiers*/, bool /*repeated*/) {}
    // Key::None only tells the modifiers, after the window gained the focus or its menu closed.
    virtual void KeyUp(Key, int /*modifiers*/) {}
    // One UTF-16 unit of typed text, control characters such as 13 for Return among them.
    virtual void Char(char16_t /*character*/, int /*modifiers*/, bool /*repeated*/) {}
};

inline const Vector2 LostMousePosition(-3.4028235e38f, -3.4028235e38f);
}
