/*
 * Passes a choice made in the pop-up on to observers of its own kind, next to the ordinary control
 * observers that it inherits. The base class reports the chosen cell through OnItemChosen, which
 * notifies each of them.
 */
#pragma once
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/Tools/MaterialControl.h"

namespace PLOQ {
class PaletteMaterialControl;

class PaletteMaterialControlObserver : public Observer<PaletteMaterialControl, PaletteMaterialControlObserver> {
public:
    virtual void OnBrickChosen(BricksControl& cell) = 0;
};

// The pop-up with the colours of a design that the palette shows only once.
class PaletteMaterialControl : public MaterialControl, public Notifier<PaletteMaterialControlObserver> {
public:
    using MaterialControl::MaterialControl;

    void OnFinalRelease() override {
        // The list of this class is released before the base class takes the control apart.
        Notifier<PaletteMaterialControlObserver>::OnFinalRelease();
        MaterialControl::OnFinalRelease();
    }

    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<PaletteMaterialControlObserver>::AddObserver;
    using Notifier<PaletteMaterialControlObserver>::RemoveObserver;

private:
    void OnItemChosen(BricksControl& cell) override {
        // The reference wrapper hands observers the cell itself through Notify's arguments, not a
        // copy.
        Notifier<PaletteMaterialControlObserver>::Notify(&PaletteMaterialControlObserver::OnBrickChosen,
                                                         std::ref(cell));
    }
};
}
