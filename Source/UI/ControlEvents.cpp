/*
 * Tells a control's observers what has happened to it, mostly by handing the arguments on
 * unchanged. Observers get the control itself through std::ref, not a copy. Activation and the
 * start of buffering are questions that an observer can refuse, and these go through Ask. Changes
 * of rectangle and scale also start layout work once the observers have been told, which is how a
 * change spreads to the controls anchored to this one.
 */
#include "UI/Control.h"

namespace PLOQ {
// False as soon as one of the observers answers so; the rest is not asked.
bool Control::Ask(bool (ControlObserver::*question)(Control&)) {
    // Starts as true, so a control without observers agrees. Notify still goes through its list
    // after a refusal, but the && keeps the question from being put again.
    bool answer = true;
    Notify([&](ControlObserver& observer) { answer = answer && (observer.*question)(*this); });
    return answer;
}

void Control::Attached() {
    Notify(&ControlObserver::OnControlAttached, std::ref(*this));
}

void Control::Detached() {
    Notify(&ControlObserver::OnControlDetached, std::ref(*this));
}

void Control::ParentChanged() {
    Notify(&ControlObserver::OnParentChanged, std::ref(*this));
}

void Control::OrderChanged() {
    Notify(&ControlObserver::OnOrderChanged, std::ref(*this));
}

void Control::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    // Observers come first, so the dependents are laid out by whatever rectangle the observers
    // leave behind. The manager calls this for its roots too, whose LayOut does nothing, so that
    // controls anchored to a root follow the window's size.
    Notify(&ControlObserver::OnRectangleChanged, std::ref(*this), oldPosition, oldSize);
    RelayoutDependents();
}

void Control::ScaleChanged(const Vector2& oldScale) {
    Notify(&ControlObserver::OnScaleChanged, std::ref(*this), oldScale);
    // Position and size may be the same as before, and WhenChanged would then stop early. Always
    // makes LayOut go on to the dependents, which have to follow the new scale.
    LayOut(position, size, Relayout::Always);
}

void Control::Shown() {
    Notify(&ControlObserver::OnShown, std::ref(*this));
}

void Control::Hidden() {
    Notify(&ControlObserver::OnHidden, std::ref(*this));
}

void Control::Enabled() {
    Notify(&ControlObserver::OnEnabled, std::ref(*this));
}

void Control::Disabled() {
    Notify(&ControlObserver::OnDisabled, std::ref(*this));
}

bool Control::Activate() {
    // False when an observer refuses; the caller has to look at the result, unlike with
    // Deactivate, which nobody can refuse.
    return Ask(&ControlObserver::OnActivate);
}

void Control::Deactivate() {
    Notify(&ControlObserver::OnDeactivate, std::ref(*this));
}

void Control::MouseEntered(const Vector2& point) {
    Notify(&ControlObserver::OnMouseEntered, std::ref(*this), point);
}

void Control::MouseLeft(const Vector2& point) {
    Notify(&ControlObserver::OnMouseLeft, std::ref(*this), point);
}

void Control::MouseMoved(const Vector2& point) {
    Notify(&ControlObserver::OnMouseMoved, std::ref(*this), point);
}

void Control::MousePressed(const Vector2& point, int button) {
    Notify(&ControlObserver::OnMousePressed, std::ref(*this), point, button);
}

void Control::MouseReleased(const Vector2& point, int button) {
    Notify(&ControlObserver::OnMouseReleased, std::ref(*this), point, button);
}

void Control::MouseClicked(const Vector2& point, int button) {
    Notify(&ControlObserver::OnMouseClicked, std::ref(*this), point, button);
}

void Control::MouseDoubleClicked(const Vector2& point, int button) {
    Notify(&ControlObserver::OnMouseDoubleClicked, std::ref(*this), point, button);
}

void Control::MouseWheel(int axis, float delta) {
    Notify(&ControlObserver::OnMouseWheel, std::ref(*this), axis, delta);
}

void Control::CaptureGained() {
    Notify(&ControlObserver::OnCaptureGained, std::ref(*this));
}

void Control::CaptureLost() {
    Notify(&ControlObserver::OnCaptureLost, std::ref(*this));
}

void Control::KeyboardFocusGained(FocusReason reason, Control* previous, int modifiers) {
    Notify(&ControlObserver::OnKeyboardFocusGained, std::ref(*this), reason, previous, modifiers);
}

void Control::KeyboardFocusLost(Control* next) {
    Notify(&ControlObserver::OnKeyboardFocusLost, std::ref(*this), next);
}

void Control::KeyPressed(Key key, int modifiers, bool repeated) {
    Notify(&ControlObserver::OnKeyPressed, std::ref(*this), key, modifiers, repeated);
}

void Control::KeyReleased(Key key, int modifiers) {
    Notify(&ControlObserver::OnKeyReleased, std::ref(*this), key, modifiers);
}

void Control::Char(char16_t character, int modifiers, bool repeated) {
    Notify(&ControlObserver::OnChar, std::ref(*this), character, modifiers, repeated);
}

bool Control::BeginBuffering() {
    // As with Activate, a single refusal is enough for false.
    return Ask(&ControlObserver::OnBeginBuffering);
}

void Control::EndBuffering() {
    Notify(&ControlObserver::OnEndBuffering, std::ref(*this));
}
}
