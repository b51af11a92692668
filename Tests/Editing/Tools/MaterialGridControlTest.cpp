/*
 * Tests the grid of colours that opens from a toolbox swatch. A click on the swatch shows the grid
 * at its place; a click on a colour hides it, gives the colour to the swatch and paints the
 * selection as something that can be undone. MakeGrid builds the contents, which have to be set
 * before the grid is opened.
 */
#include "Editing/Tools/ToolboxMaterialItemControl.h"
#include "Support/Editing/SceneState.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Picture.h"
#include "UI/StandardTextTooltipAugmentation.h"

namespace PLOQ {
class MaterialGridControlTest : public testing::Test, public TestEditor {
public:
    static constexpr unsigned White = 1, ClearBlue = 43, Silver = 131;

    MaterialGridControlTest() {
        EXPECT_TRUE(swatch->Create(root, &root));
        swatch->SetPosition({100, 50});
    }
    MaterialGrid MakeGrid(std::initializer_list<unsigned> materials) const {
        MaterialGrid colors;
        for (const unsigned material : materials)
            colors.AddMaterial(material, program.GetDatabase());
        colors.Layout(3);
        return colors;
    }

    const RefPointer<ToolboxMaterialItemControl> swatch{
        new ToolboxMaterialItemControl(manager, program.GetDatabase(), *control)};
    MaterialGridControl& grid = swatch->GetGrid();
};

TEST_F(MaterialGridControlTest, ShowsTitledGroups) {
    // Four colours take two rows of three cells, and ClearBlue and Silver a row each under titles
    // of their own, which makes three titles and four rows. The size comes to 162 by 306.
    swatch->SetMaterialGrid(MakeGrid({White, Red, Yellow, Blue, ClearBlue, Silver}));
    Click(*swatch);
    MoveMouse(*grid.FindSwatch(Blue));
    // Three cells across; titles, four rows and two gaps down.
    EXPECT_EQ(grid.GetRect(), Rect({100, 50}, 40 + 3 * 44 - 10, 40 + 3 * 20 + 78 + 2 * 34 + 2 * 30));
    EXPECT_TRUE(MatchesPicture(ReadPicture(grid.GetRect()), "MaterialGrid"));

    // The second argument adds to the height: 40 + 20 + 34 + 30 for one title and one row, and 60
    // on top, is 184.
    grid.SetMaterialGrid(MakeGrid({Red}), 60);
    EXPECT_EQ(grid.GetSize().y, 40 + 20 + 34 + 30 + 60);
    EXPECT_FALSE(grid.FindSwatch(Blue));
}

TEST_F(MaterialGridControlTest, TheChosenColourBecomesTheSwatchsAndPaintsTheSelection) {
    const SceneEdits::Bricks row = PlaceRow(2);
    swatch->SetMaterialGrid(MakeGrid({ClearBlue, Yellow}));
    // ClearBlue was added first, so the swatch doesn't simply take the first colour added.
    EXPECT_EQ(swatch->GetMaterial(), Yellow);

    // Yellow is the swatch's colour already, and choosing it must paint the selection all the
    // same. ClearBlue comes last, and the checks after the loop rely on it.
    for (const unsigned material : {Yellow, ClearBlue}) {
        selection.SetSelection(row[1]->GetParts());
        Click(*swatch);
        EXPECT_TRUE(CanBeUndone(*control, [&] { Click(*grid.FindSwatch(material)); }));
        EXPECT_FALSE(grid.IsVisible());
        EXPECT_EQ(swatch->GetMaterial(), material);
        EXPECT_EQ(row[1]->GetPart(0).GetMaterial(0), material);
    }
    EXPECT_EQ(row[0]->GetPart(0).GetMaterial(0), Red);
    EXPECT_TRUE(grid.FindSwatch(ClearBlue)->IsSelected());
    EXPECT_FALSE(grid.FindSwatch(Yellow)->IsSelected());
    const auto* tooltip = dynamic_cast<StandardTextTooltipAugmentation*>(swatch->GetAugmentation("tooltip"));
    EXPECT_EQ(tooltip->GetText(), String("43 - Clear Blue"));
}

TEST_F(MaterialGridControlTest, HidesWithoutAChoice) {
    swatch->SetMaterialGrid(MakeGrid({Red}));
    // The points are offsets from the grid's corner at (100, 50). With one colour, 80 across falls
    // on the empty second column and 10 lies left of the first. The margin comes last, so the grid
    // is still open when the swatch is hidden below.
    const struct {
        const char* name;
        Vector2 point;
        bool staysOpen;
    } cases[] = {
        {"beside it", {600, 600}, false},
        {"an empty cell", {100 + 80, 50 + 55}, false},
        {"its margin", {100 + 10, 50 + 55}, true},
    };
    for (const auto& c : cases) {
        Click(*swatch);
        ASSERT_TRUE(grid.IsVisible()) << c.name;
        Click(c.point);
        EXPECT_EQ(grid.IsVisible(), c.staysOpen) << c.name;
        EXPECT_EQ(swatch->GetMaterial(), Red) << c.name;
    }
    swatch->SetVisible(false);
    EXPECT_FALSE(grid.IsVisible());
}
}
