/*
 * Tests the palette of bricks and the box list that filters it, through the mouse, the clock and
 * the preferences, as a user meets them. One fixture stocks two boxes and turns whatever the
 * palette shows into a short string, so most tests act and then compare that string. Presses reach
 * an observer that adds up the names of the bricks taken. A second fixture derives from the first
 * and puts the list of boxes on top, with its rows in the order in which the boxes were added.
 * Cells are numbered among those that show at the moment, so their numbers change whenever a group
 * opens or a filter is set.
 */
#include "App/Panels/BoxFilterControl.h"
#include "App/Panels/FilterControl.h"
#include "App/Panels/MaterialPickerAugmentation.h"
#include "Editing/BrickCounts.h"
#include "Support/Panels/TestPalette.h"
#include "UI/StandardTextTooltipAugmentation.h"
#include "View/BrickCountAugmentation.h"
#include <QImage>
#include <gtest/gtest.h>

namespace PLOQ {
class BrickPaletteControlTest : public testing::Test, public TestPalette {
protected:
    static constexpr unsigned Green = 29;
    struct Stock {
        unsigned design, material, quantity = 1;
    };
    // The names add up over a whole test and are never cleared, so a later expectation also holds
    // the earlier bricks, as in "Sb Ly " after two presses.
    struct Hand : BricksControlItemPressedObserver {
        void OnBrickItemPressed(const PrimitiveElementBrick& brick) override { taken += Name(brick); }
        std::string taken;
    };

    // The red 2 x 2 is in both boxes with different quantities, 1 and 7. The palette must show it
    // once, while a filter for one box must count that box's own bricks. The order matters too:
    // Box(0) is Small and Box(1) is Large.
    BrickPaletteControlTest() {
        AddBox("Small", {{Brick2x2, Red, 1}, {Brick2x2, Blue, 5}});
        AddBox("Large", {{Brick2x2, Red, 7}, {Brick2x4, Green}, {Tile2x2, Red}, {Tile2x2, Blue}});
        palette->SetBrickPalette(*stock);
        hand.AddSubject(palette.Get());
    }

    void AddBox(const char* name, std::initializer_list<Stock> content) {
        BrickPalette::Bag bag;
        bag.name = name;
        bag.brand = QMZBrands::Crafton;
        bag.countable = true;
        for (const Stock& each : content)
            bag.AddPaletteBrick(MakePaletteBrick(each.design, each.material), each.quantity, program.GetDatabase());
        stock->AddBag(bag);
    }
    // Gives a new filter at every call. The caller's pointer keeps it alive, so *Box(0) as an
    // argument lasts until the end of that statement.
    RefPointer<BrickFilter> Box(unsigned number) { return new BoxBrickFilter(stock->GetCurrentBags()[number]); }

    // A design's letter and a colour's: "Sr " is the red 2 x 2 (square), "Lg " the green 2 x 4, "Tb " the blue tile.
    static std::string Name(const PrimitiveElementBrick& brick) {
        const unsigned design = brick.GetDesignID(), material = brick.GetPartMaterials(0)[0];
        // Designs and colours share one map, so their numbers must differ. A design or colour that
        // isn't listed makes at() throw, so a test that shows a new one has to add its letter
        // here.
        const std::map<unsigned, char> letters = {{Brick2x2, 'S'}, {Brick2x4, 'L'}, {Tile2x2, 'T'}, {Red, 'r'},
                                                  {Green, 'g'},    {Blue, 'b'},     {Yellow, 'y'}};
        return {letters.at(design), letters.at(material), ' '};
    }
    // With "+" for a closed group, "-" for an open one, and "*" before a cell that stands for several colours.
    std::string List() const {
        std::string list;
        for (const RefPointer<Control>& cell : palette->GetControls()) {
            const MaterialPickerAugmentation* picker = MaterialPickerAugmentation::Find(*cell);
            // A divider is told from a brick by its type. Toggled means open, so a group that was
            // folded gives "+ " and none of its bricks.
            if (const auto* divider = dynamic_cast<ToggleControl*>(cell.Get()))
                list += divider->GetToggled() ? "- " : "+ ";
            else
                list += (picker && picker->IsEnabled() ? "*" : "") + Name(*Thumbnail(*cell).GetBricks().Front());
        }
        // A child that is folded away or filtered out may stay in the palette, but it must be
        // hidden, and what is listed must be visible. This is checked at every call, so each
        // comparison of the list tests it as well.
        for (Control* child : palette->GetChildren())
            EXPECT_EQ(child->IsVisible(), palette->GetControls().Contains(RefPointer<Control>(child))) << list;
        return list;
    }
    // Throws if the cell is a divider, which has no thumbnail.
    static BricksControl& Thumbnail(Control& cell) { return dynamic_cast<BricksControl&>(cell); }
    // Dividers count as cells. With both groups closed, Cell(1) is the second divider; with both
    // open it is the first brick, and the cells run 0 "-", 1 Sr, 2 Sb, 3 Lg, 4 "-", 5 Tr, 6 Tb.
    Control& Cell(unsigned number) const { return *palette->GetControls()[number]; }

    const RefPointer<BrickPalette> stock{new BrickPalette(QMZBrands::Crafton)};
    Hand hand;
};

TEST_F(BrickPaletteControlTest, GroupsOpenAndClose) {
    EXPECT_EQ(List(), "+ + ");
    EXPECT_TRUE(palette->AreAllMainGroupsCollapsed());
    Click(Cell(1));
    EXPECT_EQ(List(), "+ - Tr Tb ");
    // With one group open and one closed, neither question may be answered with yes.
    EXPECT_FALSE(palette->AreAllMainGroupsCollapsed() || palette->AreAllMainGroupsExpanded());
    palette->ExpandAllMainGroups();
    EXPECT_EQ(List(), "- Sr Sb Lg - Tr Tb ");
    EXPECT_EQ(palette->GetSize().y, 128);
    Click(Cell(0));
    EXPECT_EQ(List(), "+ - Tr Tb ");
    palette->CollapseAllMainGroups();
    EXPECT_EQ(List(), "+ + ");
    EXPECT_NE(palette->GetMainGroupDivider(987654), nullptr) << "with the default picture";
}

TEST_F(BrickPaletteControlTest, WithoutDividersAllBricksShow) {
    const RefPointer<BrickPaletteControl> plain(
        new BrickPaletteControl(manager, sceneManager, *colors, BrickPaletteControl::Dividers::None));
    plain->Create({64, 64});
    EXPECT_EQ(plain->GetNumberOfBags(), 0u);
    plain->SetBrickPalette(*stock);
    EXPECT_EQ(plain->GetNumberOfBags(), 2u);
    // The boxes have 2 + 4 entries, and the red 2 x 2 they share is shown once, which leaves 5
    // controls. A divider would make it more.
    EXPECT_EQ(plain->GetNumberOfControls(), 5u);
    // Without dividers there is no group to open, so all count as collapsed even though their
    // bricks show.
    EXPECT_TRUE(plain->AreAllMainGroupsCollapsed());
}

// A search opens the groups in which it finds something and drops the others together with their
// dividers. Words may be slightly misspelt, as "smoth" and "grean" are, but a number must fit:
// 1009 finds the 2 x 4 and 1008 finds nothing.
TEST_F(BrickPaletteControlTest, SearchFindsByNameNumberAndColour) {
    const struct {
        const char *typed, *found;
    } cases[] = {
        {"PLATE", "- Tr Tb "},       {"smoth", "- Tr Tb "}, {"1009", "- Lg "},     {"1008", ""}, {"2x4", "- Lg "},
        {"grean", "- Lg "},          {"propeller", ""},     {"red", "- Sr - Tr "}, // no green
        {"", "- Sr Sb Lg - Tr Tb "},
    };
    // The cases share one palette, so each text must replace the one before it. The last, empty
    // one brings all bricks back with their groups open.
    for (const auto& c : cases) {
        palette->SetBrickFilterDescription(c.typed);
        EXPECT_EQ(List(), c.found) << c.typed;
    }
    palette->CollapseAllMainGroups();
    // The text was empty already, so giving it again must not open the groups that were just
    // closed.
    palette->SetBrickFilterDescription("");
    EXPECT_EQ(List(), "+ + ");
}

TEST_F(BrickPaletteControlTest, FiltersNarrowTogetherAndGoOneByOne) {
    palette->SetBrickFilterDescription("2 x 2");
    palette->AddFilter(Box(0));
    EXPECT_EQ(List(), "- Sr Sb ");
    // A second box replaces the first instead of narrowing it further: both together would leave
    // just the red 2 x 2. The green 2 x 4 is in this box too, but the typed text keeps it out.
    palette->AddFilter(Box(1));
    EXPECT_EQ(List(), "- Sr - Tr Tb ");
    const RefPointer<BrickFilter> blue(new MaterialBrickFilter(Blue));
    palette->AddFilter(blue);
    EXPECT_EQ(List(), "- Tb ");
    // The filter given here tells the kind, not the box: the palette holds one for Box(1), and it
    // goes all the same. The blue 2 x 2, which is in the small box alone, is back.
    palette->RemoveFiltersOfKind(*Box(0));
    EXPECT_EQ(List(), "- Sb - Tb ");
    palette->AddFilter(Box(0));
    palette->RemoveFilter(blue);
    EXPECT_EQ(List(), "- Sr Sb ");
    // The typed text is kept apart from the filters and outlives this, so the 2 x 4 stays away.
    palette->ClearFilter();
    EXPECT_EQ(List(), "- Sr Sb - Tr Tb ");
}

TEST_F(BrickPaletteControlTest, TheLeftButtonTakesABrickAtThePress) {
    palette->ExpandAllMainGroups();
    Click(Cell(2), RightButton);
    EXPECT_EQ(hand.taken, "");
    // The click before has left the mouse on Cell(2). The brick must be in the hand before the
    // button is released, so that it can be dragged from there.
    Press();
    EXPECT_EQ(hand.taken, "Sb ");
    ReleaseButton();
    // Bricks that now look the same aren't merged: there are still five cells, and Cell(3) is the
    // 2 x 4 as before.
    palette->SetItemsMaterial(Yellow);
    EXPECT_EQ(List(), "- Sy Sy Ly - Ty Ty ");
    Click(Cell(3));
    EXPECT_EQ(hand.taken, "Sb Ly ");
}

TEST_F(BrickPaletteControlTest, AnotherColourShowsAtOnce) {
    palette->ExpandAllMainGroups();
    // Waits for the finished blue picture first. Otherwise the green below might come from a first
    // drawing and not from the change of colour.
    ASSERT_TRUE(program.TickUntil([&] {
        ReadPicture();
        return Thumbnail(Cell(2)).GetState() == ModelControl::State::Ready;
    }));
    palette->SetItemsMaterial(Green);
    // No time passes between the change and this reading. The margin of 20 tells green from a grey
    // or a shade.
    const QRgb middle = ReadPicture(Cell(2).GetRect()).pixel(32, 36);
    EXPECT_GT(qGreen(middle), std::max(qRed(middle), qBlue(middle)) + 20);
}

TEST_F(BrickPaletteControlTest, OnlyCellsInSightKeepTheirPictures) {
    palette->SetBrickPalette(program.GetBrickPalette());
    palette->ExpandAllMainGroups();
    // Cell(0) is a divider, so the first brick is Cell(1). The references are used until the end,
    // through the change of scale and position.
    Control &first = Cell(1), &last = *palette->GetControls().Back();
    EXPECT_TRUE(first.IsBuffered() && !last.IsBuffered());
    palette->SetScale({1.5f, 1.5f});
    EXPECT_GE(Thumbnail(first).GetBuffer()->GetSize().x, 96);
    // Moves the palette up until its last 100 units are in sight, so the first cell has to give up
    // its picture and the last one gets one.
    palette->SetPosition({0, 100 - palette->GetExtent().y});
    EXPECT_TRUE(!first.IsBuffered() && last.IsBuffered());
}

TEST_F(BrickPaletteControlTest, EachDesignOnceMarksThoseWithMoreColours) {
    palette->ExpandAllMainGroups();
    palette->SetHideMaterials(true);
    // The 2 x 4 comes in one colour, so it has no star.
    EXPECT_EQ(List(), "- *Sr Lg - *Tr ");
    palette->AddFilter(Box(1));
    // The star counts the colours that pass the filters: the large box has the 2 x 2 in red alone,
    // but both tiles.
    EXPECT_EQ(List(), "- Sr Lg - *Tr ");
    palette->AddFilter(new MaterialBrickFilter(Blue));
    // The cell shows a colour that passes, not the design's first one.
    EXPECT_EQ(List(), "- Tb ");
    palette->ClearFilter();
    palette->SetHideMaterials(false);
    EXPECT_EQ(List(), "- Sr Sb Lg - Tr Tb ");
}

TEST_F(BrickPaletteControlTest, RestingOnAFoldedBrickOffersItsColours) {
    constexpr unsigned rest = MaterialPickerAugmentation::RestMs;
    palette->SetBrickPalette(program.GetBrickPalette());
    palette->SetBrickFilterDescription("1009");
    palette->SetHideMaterials(true);
    PassTime(0);
    MoveMouse(Cell(1));
    // Leaves 100 ms too early, so the time spent on the divider mustn't count for the brick.
    PassTime(rest - 100);
    MoveMouse(Cell(0));
    PassTime(rest);
    EXPECT_FALSE(colors->IsVisible()) << "passing by";
    MoveMouse(Cell(1));
    Press(RightButton);
    // Time with a button down doesn't count, and the rest starts anew at the release: rest - 100
    // is too short, and the 200 after it makes rest + 100.
    PassTime(2 * rest);
    ReleaseButton(RightButton);
    PassTime(rest - 100);
    EXPECT_FALSE(colors->IsVisible()) << "turning it";
    PassTime(200);
    ASSERT_TRUE(colors->IsVisible());
    EXPECT_EQ(colors->GetRootPosition(), Cell(1).GetRootPosition());
    Click(*colors->GetCells()[1]);
    EXPECT_EQ(hand.taken, "Lr ");
    EXPECT_FALSE(colors->IsVisible());

    const auto zoom = Make<SliderControl>({.isVisible = false}, 50.0f, 150.0f, 5.0f, 100.0f);
    // The qualified name picks this observer's AddSubject among those the palette inherits.
    palette->SliderControlObserver::AddSubject(zoom.Get());
    zoom->SetValue(150);
    MoveMouse(Cell(0));
    // At 150 a cell of 64 is 96 wide, so the second one reaches from 96 to 192 and this point is
    // just inside its far corner. The step to Cell(0) before it starts the rest anew.
    MoveMouse(Vector2(186, 92));
    PassTime(rest + 1);
    Update();
    EXPECT_TRUE(colors->IsVisible()) << "from the far corner of a large cell";
}

TEST_F(BrickPaletteControlTest, CountsTellWhatIsLeftInTheBox) {
    palette->SetBrickPalette(program.GetBrickPalette());
    palette->SetBrickFilterDescription("1007");
    palette->AddFilter(new MaterialBrickFilter(Red));
    palette->AddFilter(Box(0));
    const FramedTextControl* label = nullptr;
    // Looks the cell up at each call, since a filter may change which control stands there. It
    // also sets label, so the font has to be asked for after a call.
    const auto read = [&] {
        label = &BrickCountAugmentation::Find(Cell(1))->GetLabel();
        return label->IsVisible() ? label->GetText() : String("none");
    };
    EXPECT_EQ(read(), "none");
    Preferences::Instance()->SetBool("SHOWBRICKCOUNTS", true);
    EXPECT_EQ(read(), "1");
    PlaceRow(2);
    Place(Brick2x2, {0, 0, 9}, Blue);
    // The small box has 1 red 2 x 2 and the row uses 2, which makes -1. The blue brick doesn't
    // count. The large box has 7, so 5 are left there.
    EXPECT_EQ(read(), "-1");
    EXPECT_EQ(label->GetFont(), program.GetFont(FontUse::NegativeCount));
    palette->AddFilter(Box(1));
    EXPECT_EQ(read(), "5");
    EXPECT_EQ(label->GetFont(), program.GetFont(FontUse::Count));
    palette->RemoveFiltersOfKind(*Box(1));
    // Without a box there is nothing to count against, so counting stops in the editor too and
    // starts again with the next box.
    EXPECT_EQ(read(), "none");
    EXPECT_FALSE(control->GetCounts().IsBrickCountingActive());
    palette->AddFilter(Box(1));
    EXPECT_EQ(read(), "5");
}

TEST_F(BrickPaletteControlTest, TooltipsFollowThePreference) {
    palette->ExpandAllMainGroups();
    const auto read = [&] {
        return dynamic_cast<StandardTextTooltipAugmentation&>(*Cell(3).GetAugmentation("tooltip")).GetText();
    };
    EXPECT_EQ(read(), "Brick 2 x 4");
    // The cell isn't made anew here, so its tooltip has to take up the changed preference by
    // itself.
    Preferences::Instance()->SetBool("ShowExtendedBrickToolTip", true);
    EXPECT_NE(std::string(read().ToUTF8().Data()).find("Part: 1009"), std::string::npos);
}

class FilterControlTest : public BrickPaletteControlTest {
protected:
    // The rows follow the order of the boxes, so rows[0] is Small and rows[1] Large. This is done
    // here and not in a constructor because ASSERT_TRUE returns from the function it is in.
    void SetUp() override {
        ASSERT_TRUE(boxes->Create(&root));
        for (const auto& bag : stock->GetCurrentBags()) {
            const RefPointer<BoxFilterControl> row(new BoxFilterControl(manager, *bag));
            ASSERT_TRUE(row->Create());
            rows.PushBack(row);
        }
        boxes->SetItems(rows, {160, 20});
        palette->ExpandAllMainGroups();
    }
    // Shows the list before each click, because a choice closes it.
    void Choose(Control& choice, int button = LeftButton) {
        boxes->ShowAt({400, 100});
        Click(choice, button);
    }
    // Names every chosen row, so two at once would show as "small large ".
    std::string GetState() {
        return (rows[0]->GetToggled() ? "small " : "") + std::string(rows[1]->GetToggled() ? "large " : "") + List();
    }

    const RefPointer<FilterControl> boxes{new FilterControl(manager, *palette)};
    FilterControl::Items rows;
};

TEST_F(FilterControlTest, OneBoxOrNoneIsChosen) {
    Choose(*rows[0]);
    EXPECT_FALSE(boxes->IsVisible());
    EXPECT_EQ(GetState(), "small - Sr Sb ");
    // Choosing a box again keeps it, and the right button chooses nothing.
    Choose(*rows[0]);
    Choose(*rows[1], RightButton);
    EXPECT_EQ(GetState(), "small - Sr Sb ");
    Choose(*rows[1]);
    EXPECT_EQ(GetState(), "large - Sr Lg - Tr Tb ");
    Choose(boxes->GetRemoveButton());
    EXPECT_FALSE(boxes->IsVisible());
    EXPECT_EQ(GetState(), "- Sr Sb Lg - Tr Tb ");

    // A width of 0 leaves the rows 160 wide. The height of 30 puts the second row at y = 30, and
    // the two rows give the 60 in the total height.
    boxes->SetItems(rows, {0, 30});
    EXPECT_EQ(rows[1]->GetRect(), Rect({0, 30}, 160, 30));
    EXPECT_EQ(boxes->GetSize(), Vector2(190, 60 + 55 + 45));
}

TEST_F(FilterControlTest, ClosesWhenLeftAndAtAPressBeside) {
    boxes->ShowAt({400, 100});
    // The mouse may wander outside as long as it hasn't been in the list yet. Once it has been on
    // a row, leaving closes the list.
    MoveMouse(Cell(0));
    MoveMouse(Cell(1));
    EXPECT_TRUE(boxes->IsVisible()) << "on the way there";
    MoveMouse(*rows[0]);
    Click(Vector2(410, 110));
    EXPECT_TRUE(boxes->IsVisible()) << "on its frame";
    MoveMouse(Cell(1));
    EXPECT_FALSE(boxes->IsVisible());

    // With the editor hidden, no control lies under the mouse at (900, 700), so the press has to
    // close the list without one to receive it.
    control->SetVisible(false);
    boxes->ShowAt({400, 100});
    MoveMouse(Vector2(900, 700));
    EXPECT_TRUE(boxes->IsVisible());
    Press();
    EXPECT_FALSE(boxes->IsVisible()) << "where there is no control";
    ReleaseButton();
}
}
