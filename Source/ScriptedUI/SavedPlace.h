#pragma once
#include "Foundation/String.h"
#include "Foundation/Vector2.h"

namespace PLOQ {
class Control;
class LayoutElement;

// Under which preference a control's place is kept, and how much of it counts at the next start.
struct SavedPlace {
    // Reads "saveSize", "savePosition" and "preference", and answers whether the last one was there.
    bool Read(const LayoutElement& element);
    // Moves and sizes the control, as far as that is wanted.
    void Apply(Control& control, const Vector2& position, const Vector2& size) const;

    String key; // empty: it is not kept
    bool restoresSize = true, restoresPosition = true;
};
}
