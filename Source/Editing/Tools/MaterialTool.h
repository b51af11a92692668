#pragma once
#include "Editing/Tools/BrickMatcher.h"
#include "Editing/Tools/MaterialToolControl.h"
#include "Editing/Tools/PickTool.h"
#include "Program/QMZApplication.h"

namespace PLOQ {
// "Change the look": a click on a brick opens a pop-up with the other looks that the palette has for its design, the
// nearest first.
//
//     RefPointer<MaterialTool> tool(new MaterialTool);
//     if (tool->Initialise(sceneControl, sceneManager))
//         tool->GetPanel().SetBrickFilter(paletteFilter);
class MaterialTool : public PickTool, public QMZApplicationObserver {
public:
    using ExtraButton = MaterialControl::ExtraButton;

    // With the extra button the pop-up also offers to remove the brick.
    explicit MaterialTool(ExtraButton extra = ExtraButton::No);

    // The pop-up becomes a child of `parent`. False when a picture is missing.
    [[nodiscard]] virtual bool Initialise(Control& parent, BrickConnectSceneManager& resources);
    // After Initialise.
    MaterialToolControl& GetPanel() const { return *materialPanel; }

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnFinalRelease() override;

protected:
    // What is offered: all of the palette's current bucket. It is asked once for each edition.
    virtual void AddCandidates(BrickMatcher& empty) const;
    // While the tool has a scene control.
    const BrickMatcher& GetMatcher();

private:
    void OnPickClicked() override;
    void OnSceneContentChanged() override;
    void OnBrandChanged(QMZBrands) override { matcher.reset(); }

    const ExtraButton extraButton;
    RefPointer<MaterialToolControl> materialPanel;
    std::optional<BrickMatcher> matcher;
};
}
