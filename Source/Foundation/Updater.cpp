/*
 * Passes an update on to the observers before dropping deferred releases, so what they defer goes
 * in the same pass.
 */
#include "Foundation/Updater.h"
#include "Foundation/ObjectRegistry.h"
#include "Foundation/Thread.h"

namespace PLOQ {
void Updater::Update() {
    Notify(&UpdateObserver::Update);
}

RefPointer<MainUpdater> MainUpdater::Instance() {
    return GetRegistered<MainUpdater>(FourCharacterCode("UPDR"));
}

void MainUpdater::Update() {
    Updater::Update();
    ReleaseDeferred();
}
}
