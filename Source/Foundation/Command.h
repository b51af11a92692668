#pragma once
#include "Foundation/Notifier.h"

namespace PLOQ {
class Command;

class CommandObserver : public Observer<Command, CommandObserver> {
public:
    virtual void OnEnableChanged(bool /*enabled*/) {}
    virtual void OnToggledChanged(bool /*toggled*/) {}
};

enum class Toggleable : bool { No, Yes };

// Something that the user can do, from a menu, a button, a key or a script. They show whether it can be done now
// (enabled) and, for a toggleable one, whether it is on (toggled).
class Command : public Notifier<CommandObserver> {
public:
    explicit Command(bool initiallyEnabled = true, Toggleable isToggleable = Toggleable::No)
        : enabled(initiallyEnabled), toggleable(isToggleable) {}

    virtual void Do() {}
    virtual void SetEnable(bool enable);
    virtual bool GetEnable() const { return enabled; }
    // Looks afresh whether it can be done: override it to call SetEnable with the answer.
    virtual void UpdateEnable() { SetEnable(true); }

    bool GetToggled() const { return toggled; }
    void SetToggled(bool toggle);
    bool GetToggleable() const { return toggleable == Toggleable::Yes; }

private:
    bool enabled;
    bool toggled = false;
    Toggleable toggleable;
};
}
