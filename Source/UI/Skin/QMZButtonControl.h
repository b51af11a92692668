#pragma once
#include "UI/StretchableButtonControl.h"

namespace PLOQ {
// The button of dialogs: a text in a frame that is as large as the text needs.
class QMZButtonControl : public StretchableButtonControl {
public:
    // Longer texts break into lines.
    static constexpr int WidestText = 300;

    // A shorter text gets that much room all the same.
    explicit QMZButtonControl(ControlManager& controlManager, float narrowestText = 50)
        : StretchableButtonControl(controlManager), minimumTextWidth(narrowestText) {}

    // False without the atlas.
    [[nodiscard]] bool Create(const String& text, Control* newParent, const Vector2& corner = {});
    // Lines break at `maxWidth`; 0 is nowhere.
    bool ResizeToFitText(int maxWidth = WidestText) override;

private:
    float minimumTextWidth;
};
}
