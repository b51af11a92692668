/*
 * Tests the brick palette of the edit mode together with its scripts, commands, colour grid and
 * filter boxes. The tests act as a user would, by script commands and clicks on swatches, and
 * judge the outcome by the cells that are listed and the colours of their bricks. Some editions
 * treat a chosen colour as a filter, others paint the listed bricks with it, so several tests
 * switch the brand and expect different results.
 */
#include "App/Modes/EditPalette.h"
#include "App/Panels/BrickPaletteControl.h"
#include "App/Panels/FilterControl.h"
#include "Editing/Tools/MaterialItemControl.h"
#include "Foundation/Command.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Modes/BareMode.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "UI/Skin/ProgressBarDialog.h"

namespace PLOQ {
class EditPaletteTest : public testing::Test, public TestEditor {
protected:
    void SetUp() override {
        ASSERT_TRUE(palette->Create());
        scripts.AddLayouts(R"(<Pane class="Control" size="216,600" visible="yes">
                                  <Augmentations><slide class="SlidingHideAugmentation"/></Augmentations>
                              </Pane>)");
        // The pane and its commands must be in place before OnScriptsCreated. The note left by the
        // update function lets a test see that the palette has called it.
        scripts.Run(R"(pane = Control:New(controlManager:GetBackground(), "pane", "Pane")
                       function pane:UpdateBrickPaletteControl() Note("updated") end
                       QMZ.controls.editMode.palette = pane
                       commands = QMZ.commands.editMode)");
        ASSERT_TRUE(palette->OnScriptsCreated());
    }

    void ChooseColor(unsigned material) {
        const auto grid = scripts.Find<MaterialGridControl>("QMZ.controls.editMode.materialGridControl");
        // The grid has to be shown first, as the swatch is chosen by a real click on it.
        grid->ShowAt({300, 20});
        ASSERT_TRUE(grid->FindSwatch(material));
        Click(*grid->FindSwatch(material));
    }
    // Of the listed bricks.
    std::set<unsigned> GetColors() const {
        std::set<unsigned> colors;
        // Cells that show no bricks are passed over. For the rest, the first material of the first
        // brick stands for the cell.
        for (const RefPointer<Control>& cell : palette->GetControl().GetControls())
            if (const auto* thumbnail = dynamic_cast<BricksControl*>(cell.Get()))
                colors.insert(thumbnail->GetBricks().Front()->GetPartMaterials(0)[0]);
        return colors;
    }
    unsigned CountCells() const { return palette->GetControl().GetNumberOfControls(); }
    // Whether all can be opened, and whether all can be closed.
    std::string GetGroupCommands() {
        // Gives "open close" when both can be done, "open " when all is closed and "close" when
        // all is open.
        const auto isEnabled = [&](const char* path) { return scripts.Find<Command>(path)->GetEnable(); };
        return std::string(isEnabled("commands.expandMainGroups") ? "open " : "") +
               (isEnabled("commands.collapseMainGroups") ? "close" : "");
    }

    // The mode is built from the scripts and the dialog, and the palette from the mode, so this
    // order has to stay.
    TestUIScripts scripts{manager};
    const RefPointer<ProgressBarDialog> dialog{new ProgressBarDialog(manager)};
    const RefPointer<Mode> mode{new BareMode({manager, sceneManager, *control, scripts.GetManager(), *dialog})};
    const RefPointer<EditPalette> palette{new EditPalette(*mode)};
};

TEST_F(EditPaletteTest, BeginsWithBricksAndObeysItsCommands) {
    EXPECT_FALSE(GetColors().empty());
    // At the beginning some groups are open and some closed, so both commands have something to
    // do.
    EXPECT_EQ(GetGroupCommands(), "open close");
    scripts.Run("commands.collapseMainGroups:Do()");
    EXPECT_TRUE(GetColors().empty());
    EXPECT_EQ(GetGroupCommands(), "open ");
    scripts.Run("commands.expandMainGroups:Do()");
    EXPECT_EQ(GetGroupCommands(), "close");
    const unsigned all = CountCells();
    // Do acts on the state that Toggle has just changed, so both are needed.
    scripts.Run("commands.hideMaterials:Toggle() commands.hideMaterials:Do()");
    EXPECT_LT(CountCells(), all);

    const auto boxes = scripts.Find<FilterControl>("QMZ.controls.editMode.filterControlBox");
    boxes->ShowAt({10, 10});
    scripts.Run("commands.slidePalette:Do()");
    // Time for the pane to slide out completely. The filter box is a control of its own and has to
    // go with it.
    PassTime(10000);
    EXPECT_FALSE(scripts.Find<Control>("pane")->IsVisible());
    EXPECT_FALSE(boxes->IsVisible());
}

TEST_F(EditPaletteTest, AllColoursKeepsBoxAndText) {
    const auto boxes = scripts.Find<FilterControl>("QMZ.controls.editMode.filterControlBox");
    // The text is set first and its cells counted, so that taking the colour away can be seen to
    // bring back exactly this list.
    scripts.Run("QMZ.brickPaletteControl:SetBrickFilterDescription('1009')");
    const unsigned found = CountCells();
    ChooseColor(Blue);
    EXPECT_EQ(GetColors(), std::set{Blue});
    scripts.Run("commands.allColors:Do()");
    EXPECT_EQ(CountCells(), found);
    // The colour is gone, but the box that the edition sets by itself still filters. ClearFilter
    // below removes that too.
    EXPECT_TRUE(palette->GetControl().GetFilter().IsCounted()) << "the edition's own box";
    EXPECT_TRUE(boxes->GetItems().Front()->GetToggled());
    scripts.Run("QMZ.brickPaletteControl:ClearFilter()");
    EXPECT_FALSE(palette->GetControl().GetFilter().IsCounted() || boxes->GetItems().Front()->GetToggled());
}

TEST_F(EditPaletteTest, AnotherEditionBringsItsBricksAndDropsTheOldFilters) {
    ChooseColor(Yellow);
    program.SetBrand(QMZBrands::Robokin);
    EXPECT_EQ(scripts.TakeNotes(), "updated");
    scripts.Run("commands.expandMainGroups:Do()");
    // More than one colour shows that Yellow, chosen in the edition before, no longer filters.
    EXPECT_GT(GetColors().size(), 1u);

    program.SetBrand(QMZBrands::PLOQVennmoor);
    scripts.Run("commands.expandMainGroups:Do()");
    const unsigned all = CountCells();
    ChooseColor(Blue);
    // Here the choice recolours the listed bricks. All are blue, yet there are as many cells as
    // before.
    EXPECT_EQ(GetColors(), std::set{Blue});
    EXPECT_EQ(CountCells(), all) << "a colour is no filter here";
}

TEST_F(EditPaletteTest, WithFreeColoursTheSearchGoesByTheColourThatIsShown) {
    program.SetBrand(QMZBrands::PLOQVennmoor);
    scripts.Run("QMZ.brickPaletteControl:SetBrickFilterDescription('red')");
    // Red is the colour shown before any is chosen, so a search for it finds bricks.
    EXPECT_TRUE(GetColors().contains(Red));
    ChooseColor(Blue);
    // The text still says red while the bricks are now shown in blue, so nothing is left.
    EXPECT_TRUE(GetColors().empty());
    scripts.Run("QMZ.brickPaletteControl:SetBrickFilterDescription('blue')");
    EXPECT_EQ(GetColors(), std::set{Blue});
}

TEST_F(EditPaletteTest, OffersOnlyColoursThatFindBricks) {
    const auto grid = scripts.Find<MaterialGridControl>("QMZ.controls.editMode.materialGridControl");
    for (const QMZBrands brand : {QMZBrands::Crafton, QMZBrands::Robokin}) {
        program.SetBrand(brand);
        EXPECT_TRUE(palette->GetControl().GetFilter().IsCounted()) << "the edition's own box";
        unsigned offered = 0;
        // Tries the numbers from 1 to 399 and skips those without a swatch. Each choice replaces
        // the one before, so none has to be cleared in between.
        for (unsigned material = 1; material < 400; ++material) {
            if (!grid->FindSwatch(material))
                continue;
            ++offered;
            ChooseColor(material);
            EXPECT_GT(CountCells(), 0u) << material;
        }
        // Guards against an empty grid, with which the loop would pass without having tried a
        // colour.
        EXPECT_GE(offered, 4u);
    }
}
}
