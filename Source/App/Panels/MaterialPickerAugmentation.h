#pragma once
#include "UI/ControlAugmentation.h"
#include "UI/Trigger.h"

namespace PLOQ {
class BricksControl;
class MaterialControl;
class RenderControl;

// Sits on a cell of the palette that stands for several colours of its design. While enabled it marks the cell, and
// opens the pop-up with those colours when the pointer has rested there.
class MaterialPickerAugmentation : public ControlAugmentationControlObserver {
public:
    static constexpr unsigned RestMs = 500;

    // The cell keeps it, under the name "Material picker". A new one is disabled.
    static MaterialPickerAugmentation& AddTo(BricksControl& cell, MaterialControl& colors);
    // Null when the cell has none.
    static MaterialPickerAugmentation* Find(const Control& cell);
    ~MaterialPickerAugmentation() override;

    bool IsEnabled() const;
    void SetEnable(bool isEnabled);

private:
    MaterialPickerAugmentation(BricksControl& marked, MaterialControl& colors);

    void OnMouseEntered(Control&, const Vector2&) override { Wait(); }
    void OnMouseReleased(Control&, const Vector2&, int) override { Wait(); }
    void OnMousePressed(Control&, const Vector2&, int) override { rest->Stop(); }
    void OnMouseLeft(Control&, const Vector2&) override { rest->Stop(); }
    void Wait();
    void OpenPopUp();

    BricksControl& cell;
    const RefPointer<MaterialControl> popUp;
    const RefPointer<RenderControl> marker;
    const RefPointer<Trigger> rest;
};
}
