/*
 * Turns what the window reports into calls on the controls and then on the manager's own
 * observers. Mouse positions and buttons go through the router, while keys go straight to the
 * focus control, which can keep them from the observers. Handlers may run foreign code that drops
 * the last reference, which is why so many methods hold the manager with a Kept first. Modal
 * state, menus and a disabled window limit which controls get input, so a change of these also
 * brings the hot control or the focus up to date.
 */
#include "UI/ControlManager.h"
#include "Foundation/ObjectCast.h"
#include "UI/ControlManagerAugmentation.h"
#include "UI/Cursor.h"

namespace PLOQ {
using Kept = const RefPointer<ControlManager>;

ControlManager::ControlManager(Window& managedWindow) : window(&managedWindow), updater(new Updater) {
    // The background root comes first because it is the parent of the other two.
    backgroundRoot = new Control(*this, nullptr, Control::RootTag());
    mainRoot = new Control(*this, backgroundRoot.Get(), Control::RootTag());
    overlayRoot = new Control(*this, backgroundRoot.Get(), Control::RootTag());
}

// Defined here, where ControlManagerAugmentation is a complete type; the header only declares it.
ControlManager::~ControlManager() = default;

// Apart from the constructor because LayoutRoots takes a reference to the manager and gives it
// back, which needs another holder to outlast it.
bool ControlManager::Initialize() {
    Observe(window.Get());
    UpdateObserver::SetSubject(window.Get());
    LayoutRoots(window->GetClientSize());
    return true;
}

void ControlManager::Close() {
    Kept kept(this);
    // The window is let go first, so that its events don't arrive in a manager that is half
    // closed. The manager's own observers go last and can still hear that the modal control has
    // ended.
    StopObserving();
    UpdateObserver::Detach();
    if (modalControl)
        EndModalControl(*modalControl);
    SetKeyboardFocus(nullptr);
    // Interrupts the mouse and stops further input. If the window is disabled already, nothing
    // happens.
    WindowEnabled(false);
    // Ends only because Detach takes the augmentation out of the map.
    while (!augmentations.IsEmpty())
        augmentations.begin()->second->Detach();
    if (cursor)
        cursor->Detach();
    DetachAll();
}

// Closes again even after an explicit Close, so Close has to bear a second run. The roots then go
// from the top down to the background root, the parent of the others.
void ControlManager::OnFinalRelease() {
    Close();
    // Whoever still holds a root holds an empty shell from now on.
    for (Control* root : {overlayRoot.Get(), mainRoot.Get(), backgroundRoot.Get()})
        root->Dissolve();
}

void ControlManager::Forget(Control& control) {
    // Has to come before mouse.Forget: ending the modal state looks for a new hot control and
    // might find this very one.
    EndModalControl(control);
    mouse.Forget(control);
    focus.Forget(control);
}

void ControlManager::LayoutRoots(const Vector2& size) {
    const Vector2 oldSize = backgroundRoot->GetSize();
    // Creation and resizing of the window may report the same size twice; the second time costs
    // nothing.
    if (size == oldSize)
        return;
    Kept kept(this);
    Control* const roots[] = {backgroundRoot.Get(), mainRoot.Get(), overlayRoot.Get()};
    for (Control* root : roots) {
        // Set directly, because LayOut refuses roots. All three get their size before the first
        // event, so no observer finds roots of different sizes.
        root->size = size;
        root->isDirty = true;
    }
    for (Control* root : roots)
        root->RectangleChanged({}, oldSize);
    RequestHitTest();
    Notify(&ControlManagerObserver::OnManagerResized);
}

// Goes through the whole tree, hidden controls included, as their buffers would otherwise show old
// contents later.
static void InvalidateBuffers(Control& control) {
    if (control.IsBuffered())
        control.Invalidate();
    for (Control* child : control.GetChildren())
        InvalidateBuffers(*child);
}

void ControlManager::RedrawAll() {
    backgroundRoot->Invalidate();
    // Invalidating the root isn't enough: the draw pass shows a buffered control that isn't dirty
    // from its old buffer.
    InvalidateBuffers(*backgroundRoot);
}

void ControlManager::SetModalControl(Control& control) {
    if (control.IsReleased())
        return;
    const HeldControl held(&control);
    // When one modal control replaces another, the window is modal already and isn't told again.
    // Ending the former one later does nothing, as it no longer matches.
    const bool wasModal = std::exchange(modalControl, &control) != nullptr;
    // First, so that it is paired with the end, whatever the events below do.
    if (!wasModal)
        window->SetModal(true);
    // Whoever has the mouse or the focus outside the new modal control loses it here.
    if (!IsInsideModal(GetHotControl()))
        mouse.Interrupt();
    if (!IsInsideModal(GetFocusControl()))
        SetKeyboardFocus(nullptr);
    // The events above may have ended this modal state or begun another; then there is nothing
    // true to report.
    if (modalControl == &control)
        Notify(&ControlManagerObserver::OnManagerModalControl, true, std::ref(control));
}

bool ControlManager::EndModalControl(Control& control) {
    if (modalControl != &control)
        return false;
    const HeldControl held(&control);
    // Cleared before the window and the observers are told, so that a nested call for the same
    // control returns false instead of ending it twice.
    modalControl = nullptr;
    window->SetModal(false);
    Notify(&ControlManagerObserver::OnManagerModalControl, false, std::ref(control));
    // Comes after the observers, so that a modal control they may have set already counts in the
    // search.
    mouse.UpdateHotControl();
    return true;
}

bool ControlManager::IsInsideModal(const Control* control) const {
    // The modal control itself counts as inside, and so does everything when none is modal.
    return !modalControl || !control || control == modalControl || control->IsDescendantOf(*modalControl);
}

bool ControlManager::SetCursorObject(Cursor& newCursor) {
    if (cursor == &newCursor)
        return true;
    // A cursor that is a control must first find its place in the overlay. If that fails, the old
    // cursor stays in use.
    if (Control* control = ObjectCast<Control>(&newCursor); control && !control->SetParent(overlayRoot.Get()))
        return false;
    // The old cursor is detached while it is still the current one, because RemoveCursorObject
    // ignores any other.
    if (cursor)
        cursor->Detach();
    cursor = &newCursor;
    // The new cursor has missed earlier events, so it is given the position, visibility and shape
    // that hold now.
    newCursor.MoveTo(GetMousePosition());
    newCursor.Show(isCursorShown);
    ApplyCursor(GetHotControl() ? GetHotControl()->GetCursor() : CursorId::Pointer);
    return true;
}

void ControlManager::RemoveCursorObject(Cursor& oldCursor) {
    if (cursor != &oldCursor)
        return;
    // Cleared first, so that events from leaving the overlay no longer find this cursor.
    cursor = nullptr;
    if (Control* control = ObjectCast<Control>(&oldCursor))
        control->SetParent(nullptr);
}

void ControlManager::ApplyCursor(CursorId shape) {
    if (cursor)
        cursor->SetShape(shape);
}

ControlManagerAugmentation* ControlManager::GetAugmentation(const String& name) const {
    const auto found = augmentations.find(name);
    return found == augmentations.end() ? nullptr : found->second.Get();
}

void ControlManager::Update() {
    Kept kept(this);
    updater->Update();
    // After the updater, so that the search sees controls where this update has put them.
    mouse.RunRequestedHitTest();
}

void ControlManager::MouseMoved(const Vector2& position) {
    Kept kept(this);
    mouse.Move(position);
}

void ControlManager::MouseButtonDown(const Vector2& position, int button) {
    Kept kept(this);
    mouse.PressButton(position, button, MouseRouter::Press::Single);
    Notify(&ControlManagerObserver::OnManagerMousePressed, position, button);
}

void ControlManager::MouseButtonUp(const Vector2& position, int button) {
    Kept kept(this);
    mouse.ReleaseButton(position, button);
    Notify(&ControlManagerObserver::OnManagerMouseReleased, position, button);
}

void ControlManager::MouseDoubleClick(const Vector2& position, int button) {
    Kept kept(this);
    mouse.PressButton(position, button, MouseRouter::Press::Double);
}

void ControlManager::MouseWheel(int axis, float delta) {
    Kept kept(this);
    if (const HeldControl target = GetHotControl())
        target->MouseWheel(axis, delta);
    // Unlike keys, the wheel is reported even if a control has made use of it.
    Notify(&ControlManagerObserver::OnManagerMouseWheel, axis, delta);
}

bool ControlManager::HidePopUp() {
    const HeldControl opened(popUp.Get());
    // A pop-up that is gone, hidden or outside the modal control doesn't use up the key.
    if (!opened || !opened->IsEffectivelyVisible() || !IsInsideModal(opened.Get()))
        return false;
    opened->SetVisible(false);
    return true;
}

void ControlManager::KeyDown(Key key, int newModifiers, bool repeated) {
    Kept kept(this);
    // Stored before anyone is called, so that GetModifiers is right inside the handlers.
    modifiers = newModifiers;
    // Held a little long, it would go on to what lies below.
    if (key == Key::Escape && (repeated ? !toldKeys.contains(key) : HidePopUp()))
        return;
    if (const HeldControl target = GetFocusControl())
        target->KeyPressed(key, newModifiers, repeated);
    // The exchange also clears the flag, so KeepInput counts for this one key only.
    if (std::exchange(isInputKept, false))
        return;
    // Only keys that the observers hear of are entered. An Escape that hid a pop-up is missing
    // here, and so its repeats are swallowed above.
    toldKeys.insert(key);
    Notify(&ControlManagerObserver::OnManagerKeyPressed, key, newModifiers, repeated);
}

void ControlManager::KeyUp(Key key, int newModifiers) {
    Kept kept(this);
    modifiers = newModifiers;
    if (const HeldControl target = GetFocusControl())
        target->KeyReleased(key, newModifiers);
    // A field may have got the focus since the key went down. None only tells the modifiers.
    const bool concernsAll = toldKeys.erase(key) > 0 || key == Key::None;
    // The exchange stands first so that the flag is cleared in every case. If the observers were
    // told of the press, they are told of the release too, even when the focus control keeps it;
    // otherwise the key would seem held to them.
    if (!std::exchange(isInputKept, false) || concernsAll)
        Notify(&ControlManagerObserver::OnManagerKeyReleased, key, newModifiers);
}

void ControlManager::Char(char16_t character, int newModifiers, bool repeated) {
    Kept kept(this);
    modifiers = newModifiers;
    if (const HeldControl target = GetFocusControl())
        target->Char(character, newModifiers, repeated);
    if (!std::exchange(isInputKept, false))
        Notify(&ControlManagerObserver::OnManagerChar, character, newModifiers, repeated);
}

void ControlManager::WindowResized(const Vector2&, const Vector2& clientSize) {
    LayoutRoots(clientSize);
}

bool ControlManager::WindowCreated() {
    // The client size may have changed since Initialize; if not, LayoutRoots returns at once.
    LayoutRoots(window->GetClientSize());
    return true;
}

void ControlManager::WindowEnabled(bool isEnabled) {
    Kept kept(this);
    // Only a real change interrupts the mouse, so repeated reports are harmless to a drag.
    if (std::exchange(isWindowEnabled, isEnabled) != isEnabled)
        mouse.Interrupt();
}

void ControlManager::WindowKeyboardFocus(bool isActive, int newModifiers, NativeHandle other) {
    modifiers = newModifiers;
    // A window inside this one has the keyboard on behalf of a control, which keeps the focus all the while.
    if (isActive ? GetFocusControl() != nullptr : other != 0)
        return;
    Kept kept(this);
    if (!isActive) {
        toldKeys.Clear(); // nobody will tell when they go up
        focus.Park();
    } else if (!isInMenuLoop) {
        // During a menu the focus stays parked, and WindowExitMenuLoop restores it.
        focus.Restore();
    }
    Notify(&ControlManagerObserver::OnManagerWindowKeyboardFocusChanged, isActive, newModifiers);
}

void ControlManager::PowerStateChanged(bool hasResumed) {
    if (hasResumed)
        RedrawAll();
}

void ControlManager::MouseOverChildWindow(bool isOver) {
    // The old value equals isOver just when the state changes: shown (true) and now over a child
    // window (true) means hide. The flag is kept without a cursor too, for SetCursorObject to use
    // later.
    if (std::exchange(isCursorShown, !isOver) == isOver && cursor)
        cursor->Show(isCursorShown);
}

void ControlManager::WindowEnterMenuLoop() {
    Kept kept(this);
    // Set first, so that IsTakingInput already says no while the focus is parked and the hot
    // control is looked for.
    isInMenuLoop = true;
    focus.Park();
    // A control that has captured the mouse keeps it through the menu.
    if (!mouse.IsCaptured())
        mouse.UpdateHotControl();
    Notify(&ControlManagerObserver::OnManagerWindowEnterMenuLoop);
}

void ControlManager::WindowExitMenuLoop() {
    Kept kept(this);
    // Cleared before the focus returns, as input has to be allowed again by then.
    isInMenuLoop = false;
    focus.Restore();
    mouse.UpdateHotControl();
    Notify(&ControlManagerObserver::OnManagerWindowExitMenuLoop);
}
}
