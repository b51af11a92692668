#pragma once
#include "App/Modes/Mode.h"
#include "App/Panels/BrickPaletteControl.h"
#include "Catalogue/BrickPalette.h"
#include "Editing/Tools/MaterialGridControl.h"
#include "Scripting/LuaObject.h"

namespace PLOQ {
class FilterControl;
class PaletteMaterialControl;
class QMZPaneContainerControl;

// The left pane of Build: makes the palette with its pop-ups, commands and edge, publishes them, and has them follow
// the application's palette.
class EditPalette : public BrickPaletteObserver,
                    public MaterialGridControlObserver,
                    public ControlObserver,
                    public BrickPaletteControlObserver {
public:
    explicit EditPalette(Mode& owner);
    ~EditPalette() override;

    // As those of the mode.
    [[nodiscard]] bool Create();
    [[nodiscard]] bool OnScriptsCreated();

    // After Create.
    BrickPaletteControl& GetControl() const { return *bricks; }

    void OnFinalRelease() override;

private:
    void PublishControls();
    void PublishCommands();
    void ShowBoxes(const BrickPalette::Bags& bags);
    void OfferColors();
    void ShowAllColors();
    void MarkColor(unsigned material);
    void OpenFirstGroup();
    // The scripts' control around the palette; nil before they have made it.
    LuaObject FindPane() const;

    void OnPaletteChanged() override;
    void OnBagAdded(const BrickPalette::Bag&) override { OnPaletteChanged(); }
    void OnMaterialSelected(unsigned material) override;
    void OnFiltersChanged() override;
    // Of the pane, and of the pop-up of colours.
    void OnShown(Control& sender) override;
    void OnHidden(Control& sender) override;

    Mode& mode;
    const Workspace& workspace;
    RefPointer<BrickPaletteControl> bricks;
    RefPointer<FilterControl> boxes;
    RefPointer<MaterialGridControl> colors;
    RefPointer<PaletteMaterialControl> colorsOfBrick;
    RefPointer<QMZPaneContainerControl> edge;
    RefPointer<Command> expand, collapse;
    // 0 for none.
    unsigned chosenColor = 0;
};
}
