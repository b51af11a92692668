#pragma once
#include "Settings/Preferences.h"
#include "UI/ControlManager.h"
#include "UI/ControlManagerAugmentation.h"
#include "UI/TooltipAugmentation.h"
#include "UI/Trigger.h"

namespace PLOQ {
// Shows the tooltip of the control under the mouse after its delay, has it follow the mouse, and takes it away when the
// mouse leaves. The preference "SHOWTOOLTIPS" switches all of them off.
class TooltipManager : public ControlManagerAugmentation, public ControlManagerObserver, public PreferencesObserver {
public:
    // Gives the control manager one, unless it has one.
    static TooltipManager& Install(ControlManager& controlManager);
    // Null when it has none.
    static TooltipManager* Find(const ControlManager& controlManager);

    // Null while none is on the screen.
    Control* GetShownTooltip() const { return shown.control.Get(); }
    // This one is next, wherever the mouse is.
    void SetCurrent(TooltipAugmentation& augmentation);
    // Takes the tooltip away, or keeps it from coming, until the mouse enters a control again.
    void Cancel();

    using ControlManagerAugmentation::Detach;
    void OnFinalRelease() override;

private:
    friend class TooltipAugmentation;

    TooltipManager();
    void Attached(ControlManager& controlManager) override;
    void Detached(ControlManager&) override;
    void OnManagerMouseEnteredControl(Control& control, const Vector2&) override;
    void OnManagerMouseLeftControl(Control&, const Vector2&) override { Cancel(); }
    void OnManagerMouseMoved(const Vector2&) override { Position(); }
    void OnPreferenceChanged(const String& key) override;

    void Evaluate();
    void ShowNow();
    void Hide(TooltipAugmentation& augmentation);
    void Position();

    RefPointer<TooltipAugmentation> current;
    Tooltip shown;
    Trigger trigger{[this] { ShowNow(); }};
};
}
