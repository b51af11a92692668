#pragma once
#include "Foundation/Notifier.h"

namespace PLOQ {
class BricksControlItemPressedNotifier;
class PrimitiveElementBrick;
class StorageScene2;

// Hears what the user takes out of the palette and the panels of models.
//
//     observer->AddSubject(palette.Get());
class BricksControlItemPressedObserver
    : public ObserverN<BricksControlItemPressedNotifier, BricksControlItemPressedObserver> {
public:
    virtual void OnModelItemPressed(StorageScene2&) {}
    // The thumbnail's own brick: whoever keeps it makes a copy.
    virtual void OnBrickItemPressed(const PrimitiveElementBrick&) {}
};

class BricksControlItemPressedNotifier : public Notifier<BricksControlItemPressedObserver> {};
}
