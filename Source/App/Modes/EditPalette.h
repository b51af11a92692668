#pragma once
#include "App/Modes/Mode.h"
#include "Catalogue/BrickPalette.h"
#include "Editing/Tools/MaterialGridControl.h"
#include "Scripting/LuaObject.h"

namespace PLOQ {
class BrickPaletteControl;
class FilterControl;
class PaletteMaterialControl;
class QMZPaneContainerControl;

// The left pane of Build: makes the palette with its pop-ups, commands and edge, publishes them, and has them follow
// the application's palette.
class EditPalette : public BrickPaletteObserver, public MaterialGridControlObserver, public ControlObserver {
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
    void ShowAllColors();
    void OpenFirstGroup();
    // The scripts' control around the palette; nil before they have made it.
    LuaObject FindPane() const;

    void OnPaletteChanged() override;
    void OnBagAdded(const BrickPalette::Bag&) override { OnPaletteChanged(); }
    void OnMaterialSelected(unsigned material) override;
    void OnHidden(Control&) override;

    Mode& mode;
    const Workspace& workspace;
    RefPointer<BrickPaletteControl> bricks;
    RefPointer<FilterControl> boxes;
    RefPointer<MaterialGridControl> colors;
    RefPointer<PaletteMaterialControl> colorsOfBrick;
    RefPointer<QMZPaneContainerControl> edge;
    RefPointer<Command> expand, collapse;
};
}
