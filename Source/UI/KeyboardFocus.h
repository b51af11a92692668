#pragma once
#include "UI/ControlObserver.h"

namespace PLOQ {
class ControlManager;

// Which control gets the keys, and the handing over from one to the next. For ControlManager only.
class KeyboardFocus {
public:
    explicit KeyboardFocus(ControlManager& owner) : manager(owner) {}

    Control* Get() const { return focus; }
    bool Set(Control* control);
    bool SetAtOrAbove(Control& control, FocusReason reason);
    // Nobody has the focus until it is restored.
    void Park();
    void Restore();
    Control* GetParked() const { return parked; }
    void Forget(const Control& control);

private:
    bool CanTake(const Control& control) const;
    bool HandOver(Control* target, FocusReason reason);

    ControlManager& manager;
    Control* focus = nullptr;
    Control* parked = nullptr;
    // Who shall have it when the running change is over.
    Control* pending = nullptr;
    bool isChanging = false;
};
}
