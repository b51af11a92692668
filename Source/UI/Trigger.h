#pragma once
#include "Foundation/Updater.h"
#include <cstdint>
#include <functional>

namespace PLOQ {
// Does something once, after a while: at the first update of the main loop after its time. It may be a member with an
// action, or a base whose Fire is overridden.
class Trigger : public UpdateObserver {
public:
    Trigger() = default;
    explicit Trigger(std::function<void()> newAction) : action(std::move(newAction)) {}

    // Counts anew when it is running already.
    void Start(unsigned delayMs);
    void Stop() { Detach(); }
    bool IsRunning() const { return GetSubject() != nullptr; }

    void Update() override;

protected:
    // May destroy the trigger.
    virtual void Fire();

private:
    std::function<void()> action;
    std::uint64_t deadlineMs = 0;
};
}
