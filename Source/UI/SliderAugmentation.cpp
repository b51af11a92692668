/*
 * Keeps a thumb's place in its track and a value for each axis in step, in both directions. A
 * value set by code moves the thumb; a press or a drag goes through MoveThumbTo, which turns the
 * place into values. Both ways end in UpdateAndTell, which places the thumb first and then tells
 * the observers what has changed.
 */
#include "UI/SliderAugmentation.h"
#include "UI/ControlManager.h"

namespace PLOQ {
void SliderAugmentation::Range::Set(double wanted) {
    // NaN is dropped, as clamp would let it through. Without a maximum the value is kept as it is,
    // and SetRange limits it later: 30 set first becomes 20 under a maximum of 20.
    if (!std::isnan(wanted))
        value = IsEnabled() ? std::clamp(wanted, 0.0, maximum) : wanted;
}

bool SliderAugmentation::Attach(Control& newControl, const String& newName) {
    if (!SpyOnThisAndParentAugmentation::Attach(newControl, newName))
        return false;
    // Enabling the thumb runs handlers that may let go of it or of this object.
    const RefPointer<SliderAugmentation> kept(this);
    const HeldControl thumb(&newControl);
    thumb->AddBehaviour(TakesMouseInput);
    thumb->SetEnable(true);
    Update();
    return true;
}

void SliderAugmentation::SetRange(Axis axis, double maximum) {
    const double oldX = GetValue(Axis::X), oldY = GetValue(Axis::Y);
    Range& range = GetRange(axis);
    // Negative numbers and NaN end up as 0, which switches the axis off and sets its value to 0.
    range.maximum = maximum > 0 ? maximum : 0;
    range.value = std::clamp(range.value, 0.0, range.maximum);
    UpdateAndTell(oldX, oldY);
}

void SliderAugmentation::SetValue(Axis axis, double value) {
    const double oldX = GetValue(Axis::X), oldY = GetValue(Axis::Y);
    GetRange(axis).Set(value);
    UpdateAndTell(oldX, oldY);
}

void SliderAugmentation::SetThumbSizeLimits(const Vector2& smallest, const Vector2& largest) {
    smallestThumb = smallest;
    largestThumb = largest;
    Update();
}

void SliderAugmentation::Update() {
    Control *thumb = GetControl(), *track = GetWatchedParent();
    if (!thumb || !track)
        return;
    Vector2 position = thumb->GetPosition(), size = thumb->GetSize();
    for (const Axis axis : {Axis::X, Axis::Y}) {
        // The smallest size is applied last, so it wins where the limits contradict each other.
        Along(size, axis) = Max(Min(Along(size, axis), Along(largestThumb, axis)), Along(smallestThumb, axis));
        // A thumb of 20 in a track of 100 can travel 80; the value 25 of 50 puts it at 40. A thumb
        // larger than its track stays at 0.
        const double travel = Max(Along(track->GetSize() - size, axis), 0.0f);
        if (const Range& range = GetRange(axis); range.IsEnabled())
            Along(position, axis) = static_cast<float>(std::trunc(travel * range.value / range.maximum));
    }
    thumb->SetGeometry(position, size);
}

// A handler may drop the last reference, hence the hold. With no holder at all, taking and
// releasing one here would destroy the object.
void SliderAugmentation::UpdateAndTell(double oldX, double oldY) {
    // While it has no control, perhaps nobody holds it yet.
    const RefPointer<SliderAugmentation> kept(GetControl() ? this : nullptr);
    Update();
    for (const auto& [axis, old] : {std::pair(Axis::X, oldX), std::pair(Axis::Y, oldY)})
        if (GetValue(axis) != old)
            Notify(&SliderAugmentationObserver::OnSliderValueChanged, std::ref(*this), GetValue(axis), axis);
}

void SliderAugmentation::MoveThumbTo(const Vector2& corner) {
    if (!GetWatchedParent())
        return;
    const double oldX = GetValue(Axis::X), oldY = GetValue(Axis::Y);
    for (const Axis axis : {Axis::X, Axis::Y}) {
        const double travel = Along(GetWatchedParent()->GetSize() - GetControl()->GetSize(), axis);
        // The reverse of Update: corner 40 of a travel of 80 gives 25 of 50. Set stops a drag at
        // the ends, and without any travel the value stays, as there is nothing to divide by.
        if (Range& range = GetRange(axis); range.IsEnabled() && travel > 0)
            range.Set(range.maximum * Along(corner, axis) / travel);
    }
    UpdateAndTell(oldX, oldY);
}

void SliderAugmentation::OnMousePressed(Control& sender, const Vector2& point, int) {
    if (&sender == GetWatchedParent())
        MoveThumbTo(point);
    else if (&sender == GetControl() && sender.IsButtonPressed(LeftButton))
        grabPoint = point;
}

void SliderAugmentation::OnMouseMoved(Control& sender, const Vector2& point) {
    // The point is relative to the thumb, which moves along. Grabbed at 5 while it lies at 40, a
    // move to 12 brings its corner to 40 + 12 - 5 = 47.
    if (&sender == GetControl() && sender.IsButtonPressed(LeftButton) && !sender.GetManager().IsMouseLost())
        MoveThumbTo(sender.GetPosition() + point - grabPoint);
}

void SliderAugmentation::OnRectangleChanged(Control& sender, const Vector2&, const Vector2&) {
    // The thumb's own changes are passed over, since Update makes them itself.
    if (&sender == GetWatchedParent())
        Update();
}

void SliderAugmentation::OnFinalRelease() {
    Notifier<SliderAugmentationObserver>::OnFinalRelease();
    SpyOnThisAndParentAugmentation::OnFinalRelease();
}
}
