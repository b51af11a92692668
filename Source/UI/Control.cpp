/*
 * Keeps a control's place in the tree and the states that depend on it. SetParent changes the
 * links, then EnterTree or LeaveTree carries attachment, activity, enabling and visibility down to
 * the children. Each state has a wish, isSet, and an outcome, isEffective; setters change the
 * wish, FollowParent works out the outcome, and a changed outcome raises the event. Hit testing
 * walks down the same tree, while dirty marks climb it. Since events may release controls, steps
 * that raise them work under a HeldControl.
 */
#include "UI/Control.h"
#include "UI/ControlAugmentation.h"
#include "UI/ControlManager.h"
#include "UI/SelectionMask.h"

// The tree and the states. An event may change either in the middle of a walk, so no step relies on what an earlier one
// found: each compares a control with its parent as they are now, and does nothing when they agree.
namespace PLOQ {
Control::Control(ControlManager& controlManager) : manager(controlManager) {
    manager.AddRef();
}

// A root takes no reference to its manager, and the destructor accordingly releases none.
Control::Control(ControlManager& controlManager, Control* above, RootTag) : manager(controlManager) {
    isRoot = isAttached = true;
    visible = enabled = active = {true, true};
    if (above)
        Link(*above, nullptr);
}

Control::~Control() {
    // Does nothing after a final release; it matters for a control that nobody ever held. The
    // manager is released afterwards because this still uses it.
    Dissolve();
    if (!isRoot)
        manager.Release();
}

int Control::AddRef() {
    // HeldControl reads this. Before anyone holds the control, a temporary reference would also be
    // the last one, and its end would dissolve the control.
    isShared = true;
    return Object::AddRef();
}

void Control::OnFinalRelease() {
    Dissolve();
}

void Control::Dissolve() {
    // Set before anything else, so that SetParent refuses new children from here on and a second
    // call returns at once.
    if (std::exchange(isReleased, true))
        return;
    while (!augmentations.IsEmpty()) {
        // The pair is copied: its reference keeps the augmentation alive through Detach, and
        // erasing by name still works if Detach has changed the map.
        const auto [name, augmentation] = *augmentations.begin();
        augmentation->Detach();
        augmentations.erase(name);
    }
    DetachAll();
    // Looks at the list afresh each round, because the events of a leaving child may change it.
    while (!children.IsEmpty()) {
        Control& child = *children.Back();
        // One that is going itself waits further up the stack.
        if (child.isRoot || child.isReleased)
            child.TakeOut();
        else
            child.SetParent(nullptr);
    }
    TakeOut();
    anchors.Dissolve();
    manager.Forget(*this);
}

// What SetParent(nullptr) does, also for roots and for controls that are going.
void Control::TakeOut() {
    // A root without a parent still counts as attached and goes on.
    if (!parent && !isAttached)
        return;
    Unlink();
    anchors.ResolveAfterMove();
    LeaveTree();
    ParentChanged();
}

bool Control::Create(const ControlSettings& settings) {
    const HeldControl held(this), heldParent(settings.parent), heldSibling(settings.after);
    if (!AddBehaviour(settings.behaviour | (settings.takesFocus ? TakesKeyboardFocus : 0u)))
        return false;
    SetVisible(settings.isVisible);
    SetEnable(settings.isEnabled);
    if (!SetActive(settings.isActive) || !SetRectangle(settings.rectangle))
        return false;
    SetHitWithoutMask(settings.isHitWithoutMask);
    // The parent follows the other settings, so the events of entering the tree find them in
    // place. A refused parent leaves the focus untouched.
    return SetParent(settings.parent, settings.after) && SetKeyboardFocus(settings.takesFocus);
}

BasicArray<HeldControl> Control::HoldChildren() const {
    // A snapshot: children added during a walk are not in it, and those removed are still visited,
    // which is harmless as each compares itself with its present parent.
    BasicArray<HeldControl> held;
    held.Append(children.begin(), children.end());
    return held;
}

bool Control::IsDescendantOf(const Control& ancestor) const {
    for (const Control* above = parent; above; above = above->parent)
        if (above == &ancestor)
            return true;
    return false;
}

void Control::Link(Control& newParent, const Control* after) {
    BasicArray<Control*>& siblings = newParent.children;
    Control** place = siblings.end();
    if (after == &newParent)
        place = siblings.begin();
    else if (after)
        place = std::find(siblings.begin(), siblings.end(), after) + 1;
    siblings.Insert(place, 1, this);
    parent = &newParent;
}

void Control::Unlink() {
    if (!parent)
        return;
    // Must come before the link is cut, as the parent has to redraw the place that is left.
    if (IsVisibleInParent())
        InvalidateParent();
    BasicArray<Control*>& siblings = parent->children;
    // The topmost child is tried first, which spares Dissolve a search for each child it removes
    // from the back.
    siblings.Erase(siblings.Back() == this ? &siblings.Back() : siblings.Find(this));
    parent = nullptr;
}

bool Control::SetParent(Control* newParent, Control* after) {
    if (isRoot || isReleased)
        return false;
    if (!newParent && after)
        newParent = after->parent;
    if (newParent == parent)
        return !parent || MoveAfter(after);
    if (newParent && (newParent == this || newParent->isReleased || newParent->IsDescendantOf(*this)))
        return false;
    if (newParent && after && after != newParent && after->parent != newParent)
        return false;

    const HeldControl held(this);
    Unlink();
    if (newParent)
        Link(*newParent, after);
    anchors.ResolveAfterMove();
    // Asks for the parent anew, since events may have moved the control. Between two attached
    // parents neither Detached nor Attached is raised, as UpdateAttachment finds no change.
    if (!parent || !parent->isAttached) {
        LeaveTree();
    } else if (!EnterTree()) {
        // The former parent is not restored. LeaveTree takes back what EnterTree had already made
        // effective.
        Unlink();
        anchors.ResolveAfterMove();
        LeaveTree();
        return false;
    }
    if (IsVisibleInParent())
        InvalidateParent();
    ParentChanged();
    // Position and size may be the same numbers as before, but the parent is another, hence
    // Always.
    LayOut(position, size, Relayout::Always);
    return true;
}

bool Control::MoveAfter(Control* after) {
    if (isRoot || !parent || (after && after != parent && after->parent != parent))
        return false;
    BasicArray<Control*>& siblings = parent->children;
    if (!after)
        after = siblings.Back();
    Control** place = siblings.Find(this);
    // Already in place: among A, B, C this holds for B after A, and for A after the parent, which
    // stands for the lowest place.
    if (after == this || after == (place == siblings.begin() ? parent : place[-1]))
        return true;

    const HeldControl held(this);
    Control& sameParent = *parent;
    Unlink();
    Link(sameParent, after);
    RequestHitTest();
    OrderChanged();
    return true;
}

bool Control::EnterTree() {
    // LeaveTree goes the opposite way, so a control is hidden before it is deactivated and
    // detached.
    UpdateAttachment();
    if (!UpdateEffectiveActive())
        return false;
    UpdateEffectiveEnable();
    UpdateEffectiveVisibility();
    return true;
}

void Control::LeaveTree() {
    if (isAttached)
        manager.EndModalControl(*this);
    UpdateEffectiveVisibility();
    UpdateEffectiveEnable();
    UpdateEffectiveActive();
    // Has to precede UpdateAttachment, because it does nothing for a control that is no longer
    // attached.
    RequestHitTest();
    UpdateAttachment();
}

void Control::UpdateAttachment() {
    const bool shallBeAttached = parent && parent->isAttached;
    if (std::exchange(isAttached, shallBeAttached) == shallBeAttached)
        return;
    if (isAttached) {
        isDirty = isDirty || isBuffered;
        Attached();
    } else {
        manager.EndModalControl(*this);
        SetKeyboardFocus(false);
        // Losing the focus raises events that may have attached the control again; Detached would
        // then be untrue.
        if (!isAttached)
            Detached();
    }
    for (const HeldControl& child : HoldChildren())
        child->UpdateAttachment();
}

// Whether the effective state has changed.
bool Control::FollowParent(State Control::* state) {
    // Without a parent only a living root allows anything. A root that is being dissolved thus
    // loses its states the same way as other controls.
    const bool isAllowed = parent ? (parent->*state).isEffective : isRoot && !isReleased;
    const bool isEffective = isAllowed && (this->*state).isSet;
    return std::exchange((this->*state).isEffective, isEffective) != isEffective;
}

void Control::UpdateEffectiveVisibility() {
    // If the outcome here is unchanged, the children have nothing new to follow, so the walk ends.
    if (!FollowParent(&Control::visible))
        return;
    if (visible.isEffective) {
        Shown();
    } else {
        manager.mouse.TakeAwayFrom(*this);
        DropKeyboardFocus();
        if (!visible.isEffective)
            Hidden();
    }
    for (const HeldControl& child : HoldChildren())
        child->UpdateEffectiveVisibility();
}

void Control::UpdateEffectiveEnable() {
    if (!FollowParent(&Control::enabled))
        return;
    if (enabled.isEffective) {
        Enabled();
    } else {
        // The held buttons may be all that kept it hot.
        if (std::exchange(pressedButtons, 0))
            RequestHitTest();
        DropKeyboardFocus();
        if (!enabled.isEffective)
            Disabled();
    }
    for (const HeldControl& child : HoldChildren())
        child->UpdateEffectiveEnable();
}

bool Control::UpdateEffectiveActive() {
    if (!FollowParent(&Control::active))
        return true;
    if (!active.isEffective) {
        Deactivate();
    } else if (!Activate()) {
        // The wish stays set, so the next update asks Activate again.
        active.isEffective = false;
        return false;
    }
    // The first refusal ends the walk without asking later siblings. SetParent then takes the
    // control out; SetActive only reports it.
    for (const HeldControl& child : HoldChildren())
        if (!child->UpdateEffectiveActive())
            return false;
    return true;
}

void Control::SetVisible(bool isVisible) {
    if (std::exchange(visible.isSet, isVisible) == isVisible)
        return;
    const HeldControl held(this);
    // InvalidateParent would do nothing when hiding, as isSet is already false by now.
    if (IsVisibleInParent())
        parent->Invalidate(); // out of sight too: it may have a buffer
    UpdateEffectiveVisibility();
    RequestHitTest();
}

void Control::SetEnable(bool isEnabled) {
    const HeldControl held(this);
    enabled.isSet = isEnabled;
    UpdateEffectiveEnable();
}

bool Control::SetActive(bool isActive) {
    const HeldControl held(this);
    active.isSet = isActive;
    return UpdateEffectiveActive();
}

bool Control::SetBehaviourFlags(unsigned flags) {
    // Exactly the bits that differ: going from 5 to 3 gives 6, so the buffer is lost, the focus
    // bit is new and the mouse bit needs no work.
    const unsigned changed = std::exchange(behaviour, flags) ^ flags;
    if (!changed)
        return true;
    const HeldControl held(this);
    if (changed & TakesMouseInput) {
        if (!HasBehaviour(TakesMouseInput))
            manager.mouse.TakeAwayFrom(*this);
        RequestHitTest();
    }
    if ((changed & TakesKeyboardFocus) && !HasBehaviour(TakesKeyboardFocus))
        DropKeyboardFocus();
    return !(changed & KeepsBuffer) || UpdateBuffering();
}

bool Control::UpdateBuffering() {
    Invalidate();
    const bool isWanted = HasBehaviour(KeepsBuffer);
    if (isWanted && BeginBuffering()) {
        // Read again, since BeginBuffering may have run code that took the flag away.
        isBuffered = HasBehaviour(KeepsBuffer);
        return true;
    }
    // Reached when the flag was removed and also after a refusal, so EndBuffering must cope with a
    // BeginBuffering that failed.
    behaviour &= ~KeepsBuffer;
    isBuffered = false;
    EndBuffering();
    return !isWanted;
}

bool Control::SetBuffered(bool drawsThroughBuffer) {
    if (isBuffered == drawsThroughBuffer)
        return true;
    // Without the flag there is no buffer yet; adding it leads through UpdateBuffering, which sets
    // isBuffered.
    if (drawsThroughBuffer && !HasBehaviour(KeepsBuffer))
        return AddBehaviour(KeepsBuffer);
    isBuffered = drawsThroughBuffer;
    Invalidate();
    return true;
}

void Control::Invalidate() {
    // A dirty control below a clean parent goes on: it may have been marked while out of sight,
    // when the parent was not told.
    if (isDirty && (!parent || parent->isDirty))
        return;
    // Also out of sight: a buffer must not come back with an old picture.
    isDirty = true;
    if (IsVisibleInParent())
        InvalidateParent();
}

void Control::InvalidateUnlessDrawing() {
    if (!manager.IsDrawing())
        Invalidate();
}

void Control::InvalidateParent() {
    if (parent && visible.isSet)
        parent->Invalidate();
}

void Control::RequestHitTest() {
    if (isAttached)
        manager.RequestHitTest();
}

void Control::SetSelectionMask(SelectionMask* mask) {
    if (selectionMask == mask)
        return;
    selectionMask = mask;
    RequestHitTest();
}

void Control::SetHitWithoutMask(bool isHit) {
    if (std::exchange(isHitWithoutMask, isHit) != isHit)
        RequestHitTest();
}

bool Control::HitTest(const Vector2& point) {
    return selectionMask ? selectionMask->HitTest(point) : isHitWithoutMask;
}

// Among thousands of siblings nearly all are missed; that is found out without a division or a call.
static bool Covers(const Control& control, const Vector2& parentPoint) {
    return Rect(control.GetExtent()).Contains(parentPoint - control.GetPosition());
}

Control* Control::FindControlAt(const Vector2& parentPoint) {
    // Children are searched only inside this rectangle, so a part that sticks out of its parent is
    // not hit there.
    if (!Covers(*this, parentPoint))
        return nullptr;
    const HeldControl held(this);
    // From the parent's units to own ones: with position 10 and scale 2, 50 becomes 20.
    const Vector2 point((parentPoint.x - position.x) / scale.x, (parentPoint.y - position.y) / scale.y);
    for (unsigned i = children.Size(); i-- > 0;) {
        Control& child = *children[i];
        if (!Covers(child, point) || !child.visible.isEffective)
            continue;
        if (Control* found = child.FindControlAt(point))
            return found;
        // The search below may have removed children. If the list shrank to 3 while i was 5, the
        // next child looked at is number 2.
        i = std::min(i, children.Size());
    }
    return HitTest(point) ? this : nullptr;
}

bool Control::CaptureMouse() {
    return manager.CaptureMouse(*this);
}

void Control::ReleaseMouse() {
    if (IsCapturingMouse())
        manager.ReleaseCapture();
}

bool Control::IsCapturingMouse() const {
    return manager.GetCapturingControl() == this;
}

void Control::SetCursor(CursorId newCursor) {
    cursor = newCursor;
    if (manager.GetHotControl() == this)
        manager.ApplyCursor(cursor);
}

bool Control::HasKeyboardFocus() const {
    return manager.GetFocusControl() == this;
}

bool Control::SetKeyboardFocus(bool takesFocus) {
    // Giving up the focus does nothing unless this control has it, so it never takes it from
    // another.
    return HasKeyboardFocus() == takesFocus || manager.SetKeyboardFocus(takesFocus ? this : nullptr);
}

void Control::DropKeyboardFocus() {
    if (!HasKeyboardFocus())
        return;
    // The focus moves up the tree here, whereas SetKeyboardFocus(false) leaves it with nobody.
    if (parent)
        manager.SetKeyboardFocusAtOrAbove(*parent);
    else
        manager.SetKeyboardFocus(nullptr);
}

ControlAugmentation* Control::GetAugmentation(const String& name) const {
    const auto found = augmentations.find(name);
    return found == augmentations.end() ? nullptr : found->second.Get();
}
}
