#pragma once
#include "Editing/SceneRenderer.h"
#include "Editing/Tools/MaterialTool.h"
#include "Foundation/Command.h"
#include "Foundation/FourCharacterCode.h"
#include "UI/Skin/QMZSliderControl.h"
#include "UI/Trigger.h"

namespace PLOQ {
// "Make buyable": fades all bricks that can be bought, and offers for the others the looks that can, or to remove
// them. All that is changed while it is the present tool is one step of the history. It leaves by itself when no such
// brick is left, and says so when there was none.
class BuyabilityTool : public MaterialTool, public SliderControlObserver {
public:
    // Its key in the ObjectRegistry, for commands that need a buyable model.
    static constexpr unsigned RegistryKey = FourCharacterCode("BUYT");

    // They have no parent, and the buttons no look: that is left to a layout. They work while the tool is attached.
    struct Controls {
        // Gives each the nearest buyable look, and removes those whose design has none.
        RefPointer<ButtonControl> autoSubstituteButton;
        RefPointer<ButtonControl> removeAllButton;
        // Both end the tool: the first keeps its changes, the second takes them back.
        RefPointer<ButtonControl> stopButton, resetButton;
        // How opaque the buyable bricks are.
        RefPointer<QMZSliderControl> transparencySlider;
    };

    BuyabilityTool();

    [[nodiscard]] bool Initialise(Control& parent, BrickConnectSceneManager& resources) override;
    // After Initialise.
    const Controls& GetControls() const { return controls; }
    // Before the tool is chosen. The command is grey while it works, is done when the model has become buyable, and is
    // let go when the tool leaves.
    void SetContinueCommand(Command* command) { continueCommand = command; }

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnFinalRelease() override;

private:
    void AddCandidates(BrickMatcher& empty) const override;
    void OnBricksChanged() override;
    void OnMouseClicked(Control& sender, const Vector2& point, int button) override;
    void OnSliderControlValueChanged(SliderControl& slider, float newValue, float oldValue) override;

    // Finds the bricks that can't be bought, and lets only them be picked.
    void Refresh();
    Bricks GetNonBuyableBricks() const;
    // Of the first list, those that aren't in the second.
    void ShowAs(SceneRenderer::Look look, const Bricks& bricks, const Bricks& exceptions) const;
    void SubstituteAll();
    void Continue();
    void Leave();

    Controls controls;
    RefPointer<Command> continueCommand;
    BasicArray<BrickMatcher::Substitutions> substitutions;
    // With an open group in the history. Not when there was nothing to do.
    bool isWorking = false;
    bool revertsOnLeave = false;
    // Both wait for the next update: they must not happen in the middle of an edit or of a change of tools.
    Trigger continuation, allBuyableMessage;
};
}
