#pragma once

namespace PLOQ {
// What the mouse pointer shall look like. Controls and tools only name a shape; the manager's Cursor shows it. Scripts
// know these numbers.
enum class CursorId : unsigned {
    None = 0, // no pointer at all
    Pointer,
    Clickable,
    Clicked,
    Grabable,
    Grabbed,
    Release,
    Drop,
    Pickable,
    Picked,
    Up = 10, // these six: the border that can be dragged
    Down,
    Left,
    Right,
    DiagonalRightUpLeftDown,
    DiagonalRightDownLeftUp,
    GoodJob,
    Busy,

    OpenHand = 100,
    ClosedHand,
    SelectMultiple,
    SelectConnected,
    SelectSameColor,
    SelectSameShape,
    SelectSameColorAndShape,
    Hinge,
    Clone,
    Paint,
    DeletePointer,
    ColorPicker,
    Decoration,
    HingeAlign,
    HingeAlign2,
    Hide
};
}
