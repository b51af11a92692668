#pragma once
#include "Editing/BrickConnectSceneControlObserver.h"
#include "Editing/Tools/BrickChoiceControl.h"
#include "Settings/Preferences.h"

namespace PLOQ {
class BrickFilter;
class ButtonControl;

// A pop-up with the entries of the palette that one design has, in their colours and decorations, and how many of each
// are left in the box. What choosing one does is up to the derived class.
//
//     if (popUp->Create(parent) && popUp->ShowForBrick(entry, cell.GetViewAngles()))
//         popUp->SetPosition(...);
//
// It only reads the scene control's counts: somebody else switches counting on.
class MaterialControl : public BrickChoiceControl, public PreferencesObserver, public BrickConnectSceneControlObserver {
public:
    using Entries = BasicArray<RefPointer<const BrickPalette::Brick>>;
    // One more cell after the entries, with the sign for removing.
    enum class ExtraButton { No, Yes };

    MaterialControl(ControlManager& controlManager, BrickConnectSceneManager& resources);
    ~MaterialControl() override;

    [[nodiscard]] bool Create(Control* newParent, Control* after = nullptr) override;
    // Decides which entries are offered, and counts them. It is held, and asked anew each time. At first all pass.
    void SetBrickFilter(const BrickFilter& newFilter);
    // Those of its design in the palette's current bucket. False when none passes the filter.
    bool ShowForBrick(const BrickPalette::Brick& entry, const std::optional<Vector2>& viewAngles = {});

    void OnFinalRelease() override;

protected:
    // Without angles each is seen from its best side. False when there is nothing to show.
    bool ShowItems(const Entries& entries, const std::optional<Vector2>& viewAngles, ExtraButton extra);

    virtual void OnItemChosen(BricksControl& cell) = 0;
    virtual void OnExtraButton() {}

private:
    void OnCellClicked(Control& cell) override;
    void OnPreferenceChanged(const String& key) override;
    void OnBrickCountsChanged() override { UpdateBrickCounting(); }
    void UpdateBrickCounting();
    bool EnsureExtraButton();

    RefPointer<const BrickFilter> filter;
    RefPointer<ButtonControl> extraButton;
};
}
