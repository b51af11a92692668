/*
 * Compares the clock with a stored deadline at each update while it is attached to the updater.
 */
#include "UI/Trigger.h"
#include "Foundation/Clock.h"

namespace PLOQ {
void Trigger::Start(unsigned delayMs) {
    deadlineMs = GetMilliseconds() + delayMs;
    SetSubject(MainUpdater::Instance().Get());
}

void Trigger::Update() {
    if (GetMilliseconds() <= deadlineMs)
        return;
    // Stopped first, so that the action can start it anew.
    Stop();
    Fire();
}

void Trigger::Fire() {
    // The copy lives on if the action destroys the trigger.
    if (const std::function<void()> kept = action)
        kept();
}
}
