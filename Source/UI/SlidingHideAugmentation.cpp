#include "UI/SlidingHideAugmentation.h"
#include "Foundation/Clock.h"

namespace PLOQ {
bool SlidingHideAugmentation::Attach(Control& newControl, const String& newName) {
    if (!ControlAugmentation::Attach(newControl, newName))
        return false;
    Place(newControl, 0);
    return true;
}

void SlidingHideAugmentation::Detach() {
    if (!GetControl())
        return;
    const RefPointer<SlidingHideAugmentation> kept(this);
    Stop();
    ControlAugmentation::Detach();
}

void SlidingHideAugmentation::Start(std::uint64_t durationMs) {
    if (IsSliding() || !GetControl())
        return;
    const RefPointer<SlidingHideAugmentation> kept(this);
    const HeldControl control(GetControl());
    isHiding = control->IsEffectivelyVisible();
    startMs = GetMilliseconds();
    lengthMs = durationMs;
    SetSubject(MainUpdater::Instance().Get());
    control->SetVisible(true);
    Notify(&SlidingHideAugmentationObserver::OnSlideStarted, std::ref(*control));
}

void SlidingHideAugmentation::Stop() {
    if (!IsSliding())
        return;
    const RefPointer<SlidingHideAugmentation> kept(this);
    const HeldControl control(GetControl());
    UpdateObserver::Detach();
    if (isHiding)
        control->SetVisible(false);
    Place(*control, isHiding ? 1 : 0);
    Notify(&SlidingHideAugmentationObserver::OnSlideFinished, std::ref(*control));
}

void SlidingHideAugmentation::Update() {
    const std::uint64_t elapsedMs = GetMilliseconds() - startMs;
    if (elapsedMs >= lengthMs)
        return Stop();
    const float done = static_cast<float>(elapsedMs) / static_cast<float>(lengthMs);
    Place(*GetControl(), isHiding ? done : 1 - done);
}

void SlidingHideAugmentation::Place(Control& control, float progress) const {
    const Axis axis = side == Side::Left || side == Side::Right ? Axis::X : Axis::Y;
    const AnchorEdge edge = side == Side::Left || side == Side::Top ? AnchorEdge::Start : AnchorEdge::End;
    const float distance = progress * Along(control.GetSize(), axis);
    control.SetAxisAnchor(axis, edge, edge, edge == AnchorEdge::Start ? distance : -distance);
}

void SlidingHideAugmentation::OnFinalRelease() {
    Notifier<SlidingHideAugmentationObserver>::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
}
}
