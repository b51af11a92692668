/*
 * Takes one tooltip at a time from the mouse entering a control to its end. SetCurrent makes an
 * augmentation the current one, and Evaluate then starts the trigger or goes straight to ShowNow,
 * which has the tooltip made, placed and made visible. Cancel ends both the waiting and the
 * showing. An augmentation can be current with nothing shown, but its callbacks may call back into
 * the manager, so the state is looked at again after them.
 */
#include "UI/TooltipManager.h"
#include "Foundation/ObjectCast.h"

namespace PLOQ {
static constexpr const char* ManagerName = "TooltipManager";
static constexpr const char* Preference = "SHOWTOOLTIPS";
// From the mouse to a tooltip below it, which must clear the pointer, and to one above.
static constexpr float DistanceBelow = 20, DistanceAbove = 6;

static bool AreTooltipsWanted() {
    return Preferences::Instance()->GetBoolOr(Preference, true);
}

TooltipManager::TooltipManager() : ControlManagerAugmentation(ManagerName) {
    PreferencesObserver::SetSubject(Preferences::Instance().Get());
}

TooltipManager& TooltipManager::Install(ControlManager& controlManager) {
    if (!Find(controlManager))
        RefPointer<TooltipManager>(new TooltipManager)->Attach(controlManager);
    return *Find(controlManager);
}

TooltipManager* TooltipManager::Find(const ControlManager& controlManager) {
    return ObjectCast<TooltipManager>(controlManager.GetAugmentation(ManagerName));
}

void TooltipManager::Attached(ControlManager& controlManager) {
    ControlManagerObserver::SetSubject(&controlManager);
}

void TooltipManager::Detached(ControlManager&) {
    Cancel();
    ControlManagerObserver::Detach();
}

void TooltipManager::OnFinalRelease() {
    ControlManagerObserver::OnFinalRelease();
    PreferencesObserver::OnFinalRelease();
}

void TooltipManager::OnManagerMouseEnteredControl(Control& control, const Vector2&) {
    // An observer before this one may have sent the mouse away again.
    if (!control.IsMouseInside())
        return;
    if (auto* augmentation = ObjectCast<TooltipAugmentation>(control.GetAugmentation(TooltipAugmentation::Name)))
        SetCurrent(*augmentation);
}

void TooltipManager::OnPreferenceChanged(const String& key) {
    if (key.EqualsNoCase(Preference) && !AreTooltipsWanted())
        Cancel();
}

void TooltipManager::SetCurrent(TooltipAugmentation& augmentation) {
    // Held, since cancelling the one before may let go of this one.
    const RefPointer<TooltipAugmentation> next(&augmentation);
    // DestroyTooltip, called by Cancel, may make yet another one current; so this repeats until
    // none is left or it is the wanted one.
    while (current && current != next)
        Cancel();
    // The same callbacks may have detached this from its control manager.
    if (!GetManager())
        return;
    current = next;
    current->manager = this;
    Evaluate();
}

void TooltipManager::Cancel() {
    trigger.Stop();
    // Both links are cut before Hide, so a nested Cancel finds nothing left to end.
    if (const RefPointer<TooltipAugmentation> ended = std::exchange(current, nullptr)) {
        ended->manager = nullptr;
        Hide(*ended);
    }
}

// Needs a current augmentation. SetCurrent has just set one, and Refresh comes here only while its
// manager pointer is set.
void TooltipManager::Evaluate() {
    const RefPointer<TooltipAugmentation> augmentation = current;
    if (shown.control) {
        if (augmentation->UpdateTooltip(shown))
            Position();
        else if (current == augmentation)
            Hide(*augmentation);
    } else if (const unsigned delayMs = augmentation->GetDelayMs()) {
        trigger.Start(delayMs);
    } else {
        ShowNow();
    }
}

void TooltipManager::ShowNow() {
    // Refresh may lead here with a delay that is now 0 while an earlier one still runs.
    trigger.Stop();
    const RefPointer<TooltipAugmentation> augmentation = current;
    Tooltip made;
    if (!augmentation || !AreTooltipsWanted() || !augmentation->CreateTooltip(made) || !made.control)
        return;
    // Making it may have run scripts, and these may have done anything.
    if (current != augmentation || shown.control)
        return augmentation->DestroyTooltip(made);
    shown = made;
    made.control->SetParent(&GetManager()->GetOverlayRoot());
    Position();
    // Comes last, so that it first appears in its right place.
    made.control->SetVisible(true);
}

void TooltipManager::Hide(TooltipAugmentation& augmentation) {
    // Emptied before DestroyTooltip, so that a nested call sees nothing on the screen and can't
    // destroy it twice.
    Tooltip hidden = std::exchange(shown, {});
    const RefPointer<Control> control = hidden.control;
    if (!control)
        return;
    augmentation.DestroyTooltip(hidden);
    // DestroyTooltip may have led to the same control being shown again, which must then keep its
    // parent.
    if (shown.control != control)
        control->SetParent(nullptr);
}

void TooltipManager::Position() {
    if (!shown.control)
        return;
    const Control* limit = current->GetBoundsControl();
    const Rect bounds =
        limit ? Rect(limit->GetRootPosition(), limit->GetSize()) : GetManager()->GetMainRoot().GetRect();
    const Vector2 mouse = GetManager()->GetMousePosition(), size = shown.control->GetSize();

    const Control* uncovered = current->GetUncoveredControl();
    const Rect keptFree = uncovered ? Rect(uncovered->GetRootPosition(), uncovered->GetSize())
                                    : Rect(mouse.x, mouse.y - DistanceAbove, mouse.x, mouse.y + DistanceBelow);

    // With the mouse at (100, 50) and no uncovered control, y from 44 to 70 is kept free. The
    // tooltip begins at 70; if it is 30 high and the bounds end at 90, it goes above instead, from
    // 14 to 44. Near the right edge it moves left until it fits.
    Vector2 place(Min(mouse.x, bounds.x1 - size.x), keptFree.y1);
    if (place.y + size.y > bounds.y1)
        place.y = keptFree.y0 - size.y;
    if (place.x < bounds.x0)
        place.x = 0;
    if (place.y < bounds.y0 || size.y > bounds.Height())
        place.y = 0;
    shown.control->SetPosition(place);
}
}
