/*
 * Enters an augmentation in its manager's map under its name and takes it out again, calling the
 * hooks once the link is made or undone.
 */
#include "UI/ControlManagerAugmentation.h"
#include "UI/ControlManager.h"

namespace PLOQ {
bool ControlManagerAugmentation::Attach(ControlManager& newManager) {
    if (manager == &newManager)
        return true;
    // Keeps the object alive when the old manager lets go of it in Detach.
    const RefPointer<ControlManagerAugmentation> kept(this);
    Detach();
    if (!newManager.augmentations.try_emplace(name, this).second)
        return false;
    manager = &newManager;
    Attached(newManager);
    return true;
}

void ControlManagerAugmentation::Detach() {
    if (!manager)
        return;
    // Its controls may be the last to hold the manager.
    const RefPointer<ControlManager> left(std::exchange(manager, nullptr));
    const RefPointer<ControlManagerAugmentation> kept(this);
    left->augmentations.erase(name);
    Detached(*left);
}
}
