#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class Updater;

// Regular work on the main thread: an observer of the MainUpdater is updated every 10 ms, so it must be quick.
class UpdateObserver : public Observer<Updater, UpdateObserver> {
public:
    virtual void Update() = 0;
};

class Updater : public Notifier<UpdateObserver> {
public:
    virtual void Update();
};

// Stands still while a modal window is open.
class MainUpdater : public Updater {
public:
    static RefPointer<MainUpdater> Instance();
    // Afterwards lets go of what DeferRelease has kept.
    void Update() override;
};

// Is updated in place of the MainUpdater while it has a modal loop to itself.
class ModalUpdateReciever {
public:
    virtual ~ModalUpdateReciever() = default;
    virtual void ModalUpdate() = 0;
};
}
