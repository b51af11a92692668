/*
 * Stores the new flag before telling the observers, and tells them only of a real change.
 */
#include "Foundation/Command.h"

namespace PLOQ {
void Command::SetEnable(bool enable) {
    if (std::exchange(enabled, enable) != enable)
        Notify(&CommandObserver::OnEnableChanged, enable);
}

void Command::SetToggled(bool toggle) {
    if (std::exchange(toggled, toggle) != toggle)
        Notify(&CommandObserver::OnToggledChanged, toggle);
}
}
