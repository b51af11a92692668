/*
 * Turns mouse events on a control into moving or resizing it. Layout reads the handle, the border
 * widths, the title height and the rules, and HitZone derives from them the zone under a point. A
 * left press starts the drag with that zone, and moves apply the rules to it until the button is
 * up. The mouse handlers end by updating the cursor, which shows the zone of a running drag or
 * else the one under the mouse.
 */
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LayoutResources.h"
#include "ScriptedUI/LuaControlAugmentation.h"
#include "Scripting/LayoutElement.h"
#include "UI/ControlDrag.h"
#include "UI/ControlManager.h"
#include "UI/SelectionMask.h"

namespace PLOQ {
namespace {
// Lets the user move its control by dragging it, and resize it by its borders.
class LuaDragAugmentation : public LuaControlAugmentation<ControlAugmentationControlObserver> {
public:
    void Layout(const LayoutElement& element, LayoutContext& context) override;
    bool Attach(Control& newControl, const String& newName) override;

private:
    void OnMouseEntered(Control&, const Vector2&) override { UpdateCursor(); }
    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnMouseReleased(Control& sender, const Vector2& point, int button) override;

    DragZone HitZone(const Vector2& size, const Vector2& point) const;
    void UpdateCursor();

    RefPointer<SelectionMask> handle; // with it, only this part of the control moves it
    Rect borders;                     // the widths at the left, top, right and bottom
    float titleHeight = 0;
    ControlDrag::Rules rules;
    ControlDrag drag;
};
}

// Opposite corners share a cursor, as they are pulled along the same diagonal. DragZone::None ends
// in the default.
static CursorId GetCursorFor(DragZone zone) {
    switch (zone) {
    case DragZone::Title: return CursorId::Grabbed;
    case DragZone::Left: return CursorId::Left;
    case DragZone::Top: return CursorId::Up;
    case DragZone::Right: return CursorId::Right;
    case DragZone::Bottom: return CursorId::Down;
    case DragZone::TopLeft:
    case DragZone::BottomRight: return CursorId::DiagonalRightDownLeftUp;
    case DragZone::TopRight:
    case DragZone::BottomLeft: return CursorId::DiagonalRightUpLeftDown;
    default: return CursorId::Pointer;
    }
}

void LuaDragAugmentation::Layout(const LayoutElement& element, LayoutContext& context) {
    LuaLayout::Layout(element, context);
    if (const auto mask = ReadSelectionMask(element)) {
        handle = *mask;
        // A drag begun with the old handle does not go on with the new one.
        drag.End();
    }
    if (std::optional<AttributeReader> reader = element.GetReader("frame")) {
        // Cleared first, so that no width of an earlier layout remains.
        borders = {};
        reader->ReadEach({&borders.x0, &borders.y0, &borders.x1, &borders.y1});
    }
    // A title without a readable number sets 0, while a missing attribute keeps the height.
    if (element.HasAttribute("title"))
        titleHeight = element.ReadNumber("title").value_or(0);
    // A missing attribute leaves its rule as it was, so a later layout can change just one of
    // them.
    rules.allowsResizing = element.ReadBool("allowSizeChange").value_or(rules.allowsResizing);
    rules.allowsMoving = element.ReadBool("allowPositionChange").value_or(rules.allowsMoving);
    rules.keepsPointerInParent = element.ReadBool("constrainToParent").value_or(rules.keepsPointerInParent);
    // The zones may have changed under a mouse that rests and so sends no event.
    if (GetControl() && GetControl()->IsMouseInside())
        UpdateCursor();
}

bool LuaDragAugmentation::Attach(Control& newControl, const String& newName) {
    if (!LuaControlAugmentation::Attach(newControl, newName))
        return false;
    newControl.AddBehaviour(TakesMouseInput);
    // With no mask to test against, the whole control has to take the mouse.
    if (!handle && !newControl.GetSelectionMask())
        newControl.SetHitWithoutMask(true);
    if (newControl.IsMouseInside())
        UpdateCursor();
    return true;
}

void LuaDragAugmentation::OnMousePressed(Control& sender, const Vector2& point, int button) {
    if (button == LeftButton)
        drag.Begin(sender, point, HitZone(sender.GetSize(), point));
    UpdateCursor();
}

void LuaDragAugmentation::OnMouseMoved(Control& sender, const Vector2& point) {
    // Moving the control can run scripts that let go of this object, which is still needed for the
    // cursor.
    const RefPointer<LuaLayout> held(this);
    // A control that was hidden or disabled meanwhile has not heard of the release.
    if (!sender.IsButtonPressed(LeftButton))
        drag.End();
    drag.Apply(sender, point, rules);
    UpdateCursor();
}

void LuaDragAugmentation::OnMouseReleased(Control&, const Vector2&, int button) {
    if (button == LeftButton)
        drag.End();
    UpdateCursor();
}

DragZone LuaDragAugmentation::HitZone(const Vector2& size, const Vector2& point) const {
    if (!Rect(size).Contains(point))
        return DragZone::None;
    const DragZone moving = rules.allowsMoving ? DragZone::Title : DragZone::None;
    // A handle overrides borders and title: the control can then only be moved, not resized.
    if (handle)
        return handle->HitTest(point) ? moving : DragZone::None;
    if (borders.IsZero() && titleHeight == 0)
        return moving;
    const auto bit = [](bool isHit, DragZone border) { return isHit ? static_cast<unsigned>(border) : 0; };
    // Joining the bits of two borders gives the corner between them. With a size of 200 by 100 and
    // borders of 8, (3, 4) is left and top, and (195, 50) is right, since 195 >= 192.
    const unsigned hit =
        bit(point.x < borders.x0, DragZone::Left) | bit(point.x >= size.x - borders.x1, DragZone::Right) |
        bit(point.y < borders.y0, DragZone::Top) | bit(point.y >= size.y - borders.y1, DragZone::Bottom);
    if (rules.allowsResizing && hit != 0)
        return static_cast<DragZone>(hit);
    // The title counts from the control's top edge. With a top border of 8 and a title of 24, y =
    // 5 resizes and y = 15 moves, but with resizing off both move.
    return point.y < titleHeight ? moving : DragZone::None;
}

void LuaDragAugmentation::UpdateCursor() {
    Control* dragged = GetControl();
    if (!dragged)
        return;
    // Asked of the manager, because Layout and Attach have no event to take a point from.
    const Vector2 point = dragged->GetManager().GetMousePosition(*dragged);
    dragged->SetCursor(GetCursorFor(drag.IsUnderWay() ? drag.GetZone() : HitZone(dragged->GetSize(), point)));
}

void RegisterDragAugmentationClass(LuaState& state) {
    RegisterAugmentationClass<LuaDragAugmentation>(state, "DragAugmentation", "drag");
}
}
