#pragma once
#include "Foundation/Vector2.h"

namespace PLOQ {
class Control;

// What a press takes hold of: `Title` moves the control, the others resize it. A corner has the bits of its two
// borders.
enum class DragZone : unsigned {
    None = 0,
    Title = 1,
    Left = 4,
    Top = 8,
    Right = 16,
    Bottom = 32,
    TopLeft = Top | Left,
    TopRight = Top | Right,
    BottomLeft = Bottom | Left,
    BottomRight = Bottom | Right
};

// One drag of a control by the mouse, from Begin at the press to End. Points are in the control's own units.
class ControlDrag {
public:
    struct Rules {
        // On top of the control's own size limits.
        Vector2 minimumSize = {};
        bool allowsMoving = true, allowsResizing = true;
        // The pointer counts as inside the parent, so that some of the control always stays within reach.
        bool keepsPointerInParent = true;
    };

    void Begin(const Control& control, const Vector2& point, DragZone grabbed);
    // A dragged border follows the pointer as far as the size may go, and the opposite one stays. Does nothing outside
    // a drag, and while the mouse is lost.
    void Apply(Control& control, const Vector2& point, const Rules& rules) const;
    void End() { zone = DragZone::None; }

    bool IsUnderWay() const { return zone != DragZone::None; }
    DragZone GetZone() const { return zone; }

private:
    void MoveBorders(Control& control, const Vector2& pointer, const Vector2& minimumSize) const;

    DragZone zone = DragZone::None;
    Vector2 fromStart, toEnd; // from the top left corner to where it was pressed, and on to the bottom right
};
}
