#pragma once
#include "Foundation/Command.h"
#include "UI/SlidingHideAugmentation.h"
#include "UI/ToggleControl.h"

namespace PLOQ {
// On which side of its container the edge of a pane is drawn; the two have mirrored pictures.
enum class PaneEdge { Left, Right };

// The tab on the edge of a pane. A click only runs the command; the arrow turns round whenever a slide has ended.
class QMZPaneToggleControl : public ToggleControl, private SlidingHideAugmentationObserver {
public:
    QMZPaneToggleControl(ControlManager& controlManager, Command& slideCommand, SlidingHideAugmentation& slide);

    // False without the atlas.
    [[nodiscard]] bool Create(Control& newParent, PaneEdge edge);

    void MouseClicked(const Vector2&, int) override { command->Do(); }
    void OnFinalRelease() override;

private:
    void OnSlideFinished(Control&) override { SetToggled(!GetToggled()); }

    RefPointer<Command> command;
};
}
