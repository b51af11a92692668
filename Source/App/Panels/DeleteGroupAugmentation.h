#pragma once
#include "UI/ControlAugmentation.h"

namespace PLOQ {
class BrickPalette;
class ButtonControl;
class StorageSceneControl;

// Gives the thumbnail of a template its frame, which lights up under the pointer, and the button that deletes the
// template after a question.
class DeleteGroupAugmentation : public ControlAugmentationControlObserver {
public:
    // The thumbnail keeps it alive. The palette holds the template, and outlives both.
    static void Decorate(StorageSceneControl& thumbnail, BrickPalette& palette);
    ~DeleteGroupAugmentation() override;

private:
    DeleteGroupAugmentation(StorageSceneControl& decorated, BrickPalette& holder);

    void OnMouseEntered(Control&, const Vector2&) override;
    void OnMouseLeft(Control&, const Vector2&) override;
    void OnMouseClicked(Control& sender, const Vector2&, int button) override;

    StorageSceneControl& thumbnail;
    BrickPalette& palette;
    const RefPointer<ButtonControl> deleteButton;
};
}
