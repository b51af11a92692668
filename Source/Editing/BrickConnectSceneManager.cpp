#include "Editing/BrickConnectSceneManager.h"
#include "Editing/BrickConnectSceneControlTool.h"

namespace PLOQ {
BrickConnectSceneManager::BrickConnectSceneManager() = default;

BrickConnectSceneManager::~BrickConnectSceneManager() = default;

void BrickConnectSceneManager::SetSceneControl(BrickConnectSceneControl* control) {
    if (control == sceneControl)
        return;
    BrickConnectSceneControl* previous = std::exchange(sceneControl, control);
    if (const RefPointer<BrickConnectSceneControlTool> tool = currentTool)
        tool->AttachTo(control);
    Notify(&BrickConnectSceneManagerObserver::OnSceneChanged, previous, control);
}

void BrickConnectSceneManager::SetCurrentTool(BrickConnectSceneControlTool* tool) {
    if (tool == currentTool)
        return;
    // A default tool that leaves while it is being attached would do so again and again.
    const bool hasDefaultDeclined = changesUnderWay > 0 && currentTool == defaultTool;
    const RefPointer<BrickConnectSceneControlTool> chosen(tool || hasDefaultDeclined ? tool : defaultTool.Get());
    ++changesUnderWay;
    // Once more for a tool that the one before has chosen as it left.
    while (const RefPointer<BrickConnectSceneControlTool> leaving = std::exchange(currentTool, nullptr))
        leaving->AttachTo(nullptr);
    currentTool = chosen;
    if (chosen)
        chosen->AttachTo(sceneControl);
    if (--changesUnderWay > 0)
        return;
    const RefPointer<BrickConnectSceneControlTool> previous = std::exchange(toldTool, currentTool);
    // An observer may choose again.
    Notify(
        [&](BrickConnectSceneManagerObserver& observer) { observer.OnToolChanged(previous.Get(), currentTool.Get()); });
}

void BrickConnectSceneManager::SetDefaultTool(BrickConnectSceneControlTool* tool) {
    defaultTool = tool;
    if (!currentTool && tool)
        SetCurrentTool(tool);
}
}
