#pragma once
#include "App/Modes/Mode.h"
#include "App/Panels/BricksControlItemPressedObserver.h"
#include "UI/Skin/SoundEffect.h"

namespace PLOQ {
class ClickStickTool;

// Hangs on the pointer what the user takes from the palette, from the templates or from a file. The 3D view gets the
// keyboard, so that the arrow keys turn it at once.
class PickupBricksObserver : public BricksControlItemPressedObserver {
public:
    PickupBricksObserver(const Workspace& shared, ClickStickTool& carrier);
    ~PickupBricksObserver() override;

    void OnBrickItemPressed(const PrimitiveElementBrick& brick) override;
    // Returns when the model is loaded, or the user has cancelled that.
    void OnModelItemPressed(StorageScene2& model) override;

private:
    const Workspace workspace;
    const RefPointer<ClickStickTool> clickStickTool;
    SoundEffect pickUpSound{"IA_pick-up.mp3"};
};
}
