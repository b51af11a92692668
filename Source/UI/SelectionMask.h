#pragma once
#include "Foundation/Object.h"
#include "Foundation/Vector2.h"

namespace PLOQ {
// The shape in which a control meets the mouse, within its rectangle.
class SelectionMask : public virtual Object {
public:
    virtual Vector2 GetSize() const = 0;
    // In the control's own units.
    virtual bool HitTest(const Vector2& point) const = 0;
};

// Hits everywhere, however transparent the control is.
class NonTransparentSelectionMask : public SelectionMask {
public:
    Vector2 GetSize() const override { return {}; }
    bool HitTest(const Vector2&) const override { return true; }
};
}
