/*
 * Turns an image about its pivot to follow the mouse. A left press captures the mouse, and moves
 * then set the angle from the direction in which the pointer lies from the control's centre, until
 * the release. A change of state picks another look, that is texture, offset and cursor, while a
 * change of angle redraws the dial and tells the observers. CreateDial has to come first, since
 * drawing and the test against the image rely on its size and pivot.
 */
#include "UI/DialControl.h"
#include "Foundation/Matrix3D.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include "UI/SelectionMask.h"

namespace PLOQ {
// Clockwise on the screen, where y grows downwards.
static Vector2 Turn(const Vector2& point, float angle) {
    const float cosine = std::cos(angle), sine = std::sin(angle);
    return {point.x * cosine - point.y * sine, point.x * sine + point.y * cosine};
}

// These cursors last only until SetStateDescription replaces the whole look of that state, cursor
// included.
DialControl::DialControl(ControlManager& controlManager) : Control(controlManager) {
    looks[static_cast<unsigned>(ButtonState::Over)].cursor = CursorId::Clickable;
    looks[static_cast<unsigned>(ButtonState::Down)].cursor = CursorId::Clicked;
}

bool DialControl::CreateDial(const Vector2& sizeOfImage, const Vector2& pivotInImage) {
    imageSize = sizeOfImage;
    pivot = pivotInImage;
    const Vector2 rest = imageSize - pivot;
    // The corner farthest from the pivot sets the radius. For a 30 by 80 image with its pivot at
    // (15.5, 72), rest is (14.5, 8), so the radius is hypot(15.5, 72), about 73.6, and the square
    // is about 147.3 wide.
    const float diameter = 2 * std::hypot(Max(Abs(pivot.x), Abs(rest.x)), Max(Abs(pivot.y), Abs(rest.y)));
    return SetMinSize({diameter, diameter}) && Create({.behaviour = TakesMouseInput});
}

void DialControl::SetStateDescription(ButtonState of, const StateDescription& look) {
    looks[static_cast<unsigned>(of)] = look;
    if (of == state)
        ApplyLook();
}

void DialControl::SetState(ButtonState newState) {
    if (std::exchange(state, newState) != newState)
        ApplyLook();
}

void DialControl::ApplyLook() {
    Invalidate();
    SetCursor(GetStateDescription(state).cursor);
}

void DialControl::SetAngle(float newAngle) {
    // Stored before anyone is told, so an observer that sets the same angle again ends at the next
    // check instead of starting another round.
    const float old = std::exchange(angle, newAngle);
    if (old == newAngle)
        return;
    // An observer may let go of the dial while it is being told.
    const HeldControl held(this);
    Invalidate();
    Notifier<DialControlObserver>::Notify(&DialControlObserver::OnDialAngleChanged, std::ref(*this), newAngle, old);
}

// Where the pivot lies in the control.
Vector2 DialControl::GetAxle() const {
    // Rounded down to whole units: a width of 147.3 gives 73.
    return {std::floor(GetSize().x / 2), std::floor(GetSize().y / 2)};
}

bool DialControl::IsInsideImage(const Vector2& point) const {
    // Undoes the rotation about the axle and then counts from the pivot, which gives the point in
    // the upright image.
    return Rect(imageSize).Contains(Turn(point - GetAxle(), -angle) + pivot);
}

void DialControl::TurnTowards(const Vector2& point) {
    if (GetManager().IsMouseLost())
        return;
    // With x first and y negated, 0 points up and the angle grows clockwise. A point straight to
    // the right gives pi/2; one straight to the left gives -pi/2, which the next line turns into 3
    // pi/2.
    const float turned = std::atan2(point.x - GetSize().x / 2, GetSize().y / 2 - point.y);
    SetAngle(turned < 0 ? turned + 2 * Pi : turned);
}

bool DialControl::HitTest(const Vector2& point) {
    const SelectionMask* mask = GetSelectionMask();
    if (!mask)
        return IsHitWithoutMask() || IsInsideImage(point);
    const Vector2 spare = GetSize() - mask->GetSize();
    return mask->HitTest(point + Vector2(spare.x / 2, spare.y / 2));
}

void DialControl::Hidden() {
    // A disabled dial keeps its Disabled look while it is hidden.
    if (IsEffectivelyEnabled())
        SetState(ButtonState::Up);
    Control::Hidden();
}

void DialControl::Enabled() {
    SetState(IsMouseInside() ? ButtonState::Over : ButtonState::Up);
    Control::Enabled();
}

void DialControl::Disabled() {
    SetState(ButtonState::Disabled);
    // It would never hear of the release.
    ReleaseMouse();
    Control::Disabled();
}

void DialControl::MouseLeft(const Vector2& point) {
    // During a drag the pointer may leave the control without changing the look.
    if (IsEffectivelyEnabled() && !IsCapturingMouse())
        SetState(ButtonState::Up);
    Control::MouseLeft(point);
}

void DialControl::MouseMoved(const Vector2& point) {
    if (IsEffectivelyEnabled()) {
        SetState(IsCapturingMouse() || IsInsideImage(point) ? ButtonState::Over : ButtonState::Up);
        if (IsCapturingMouse())
            TurnTowards(point);
    }
    Control::MouseMoved(point);
}

void DialControl::MousePressed(const Vector2& point, int button) {
    if (button == LeftButton) {
        SetState(ButtonState::Down);
        CaptureMouse();
        // The needle jumps to the pointer at once, without waiting for the first move.
        TurnTowards(point);
    }
    Control::MousePressed(point, button);
}

void DialControl::MouseReleased(const Vector2& point, int button) {
    if (button == LeftButton) {
        SetState(IsMouseInside() ? ButtonState::Over : ButtonState::Up);
        ReleaseMouse();
    }
    Control::MouseReleased(point, button);
}

void DialControl::Draw(ControlDrawContext& context) {
    const StateDescription& look = GetStateDescription(state);
    if (!look.texture)
        return;
    // Where the image's top left corner falls once its pivot sits on the axle. With the pivot at
    // (15.5, 72) and a quarter turn, Turn gives (-72, 15.5), so the corner lies 72 to the right of
    // the axle and 15.5 above it.
    const Vector2 corner = GetAxle() - Turn(pivot, angle);
    Matrix3D placement;
    placement.SetRotationAbout({0, 0, 1}, {corner.x, corner.y, 0}, {0, 0, 0}, angle);
    context.SetViewport(ViewportMode::TwoD);
    context.MultiplyModelView(placement);
    context.DrawImagePart(Rect(imageSize), *look.texture, Rect(look.offset, imageSize));
}

void DialControl::OnFinalRelease() {
    Notifier<DialControlObserver>::OnFinalRelease();
    Control::OnFinalRelease();
}
}
