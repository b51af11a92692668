/*
 * Tests the tree of brick groups: what its rows show, what their buttons do and when their
 * pictures are drawn. The fixture places five bricks, and tests group them either through the
 * buttons or directly in the scene's groups, which the tree has to follow. The tree is then read
 * back as a string of indents and part counts, or from the drawn pixels. Rows that are folded away
 * keep their place in the numbering, though they take up no room.
 */
#include "App/Panels/GroupTreeViewControl.h"
#include "App/Panels/GroupCommands.h"
#include "Support/Tools/TestTools.h"
#include "Support/View/DrawnTriangles.h"
#include "UI/ButtonControl.h"
#include "View/BrickGroupControl.h"
#include <QImage>
#include <gtest/gtest.h>

namespace PLOQ {
class GroupTreeViewControlTest : public testing::Test, public TestTools {
protected:
    // Where they lie in a row's box.
    static inline const Vector2 DeleteButton{162, 14}, SubGroupButton{27, 100}, AddButton{27, 23}, RemoveButton{27, 64};

    GroupTreeViewControlTest() { tree->SetParent(&root); }

    // Counts folded rows too, so after folding row 1 of the nested groups the separate group is
    // still Row(3).
    GroupTreeBranch& Row(unsigned index) const { return *tree->GetBranches()[index]; }
    // Places are given within a row's box, so the same numbers fit at any indent.
    void ClickIn(unsigned row, const Vector2& place) { Click(Row(row).GetBox().ToRootPoint(place)); }
    void Select(unsigned brick) { selection.SetSelection(bricks[brick]->GetParts()); }
    // Null for a brick in no group. The first part stands for the whole brick.
    BrickGroup* GroupOf(unsigned brick) const { return bricks[brick]->GetPart(0).GetGroup(); }
    // Each of its rows that shows, as "indent:number of own parts".
    std::string Outline() const {
        std::string outline;
        float y = 0;
        for (const RefPointer<GroupTreeBranch>& row : tree->GetBranches()) {
            if (!row->IsShown())
                continue;
            // Shown rows must follow each other 124 apart with no gap for those folded away:
            // exchange gives the expected y and moves it on to the next row.
            EXPECT_EQ(row->GetBox().GetPosition().y, std::exchange(y, y + 124));
            // A row at the top level starts at x = 16 and each level adds 40, so a box at x = 56
            // gives "40:".
            outline += std::to_string(int(row->GetBox().GetPosition().x) - 16) + ":" +
                       std::to_string(row->GetGroup().GetParts().Size()) + " ";
        }
        // The gap of 2 below the last row isn't part of the tree: three rows make 3 * 124 - 2 =
        // 370. Without rows the height is 0, not -2.
        EXPECT_EQ(tree->GetSize().y, Max(y - 2, 0));
        return outline;
    }
    // The first three bricks each in a group within the one before, the fourth in a group of its own.
    void Nest() {
        // Starts as null, so the first group has none above it.
        RefPointer<BrickGroup> above;
        for (unsigned i = 0; i < 3; ++i)
            above = groups.AddGroup(above.Get(), bricks[i]->GetParts());
        groups.AddGroup(nullptr, bricks[3]->GetParts());
    }
    // Draws at each tick, since the pictures get ready over several of them. Rows that are folded
    // away count too, so one of them would keep this waiting.
    bool DrawAllThumbnails() {
        return program.TickUntil([&] {
            manager.Draw();
            return std::ranges::all_of(tree->GetBranches(), [](const auto& row) {
                return row->GetThumbnail().GetState() == ModelControl::State::Ready;
            });
        });
    }

    const SceneEdits::Bricks bricks = PlaceRow(5);
    const RefPointer<GroupTreeViewControl> tree{new GroupTreeViewControl(manager, *control)};
};

TEST_F(GroupTreeViewControlTest, ButtonsNestGroupsAndMoveBricksWithAWayBack) {
    const RefPointer<Command> groupBricks(new GroupToBrickGroupCommand(*control));
    selection.ClearSelection();
    groupBricks->Do();
    EXPECT_EQ(Outline(), "");
    Select(0);
    groupBricks->Do();
    Select(1);
    ClickIn(0, SubGroupButton);
    Select(2);
    ClickIn(1, AddButton);
    EXPECT_EQ(Outline(), "0:1 40:2 ");
    // Bricks that leave a group go to the one above it, which is why row 0 now has 2. From a group
    // at the top they end up in none.
    ClickIn(1, RemoveButton);
    EXPECT_EQ(Outline(), "0:2 40:1 ");
    ClickIn(0, RemoveButton);
    EXPECT_EQ(GroupOf(2), nullptr);

    selection.ClearSelection();
    ClickIn(0, SubGroupButton);
    EXPECT_EQ(Outline(), "0:1 40:1 ") << "grey without a selection";
    // Of the five steps so far (group, subgroup, add and two removals) four are undone, which
    // leaves the first group. The click on the grey button mustn't have made a step, or the count
    // would be one short.
    for (int step = 0; step < 4; ++step)
        history->Undo();
    EXPECT_EQ(Outline(), "0:1 ");
    history->Redo();
    EXPECT_EQ(Outline(), "0:1 40:1 ");
}

TEST_F(GroupTreeViewControlTest, DeletingAsksAndKeepsBricksAndFoldedRows) {
    Nest();
    EXPECT_EQ(Outline(), "0:1 40:1 80:1 0:1 ");
    Click(Row(1).GetDisclosureButton());
    EXPECT_EQ(Outline(), "0:1 40:1 0:1 ");
    // Folding row 0 hides row 2 as well, which is already hidden by row 1.
    Click(Row(0).GetDisclosureButton());
    EXPECT_EQ(Outline(), "0:1 0:1 ");

    // Answer 1 keeps the group and 0 deletes it. Both clicks ask, hence two messages.
    program.answer = 1;
    ClickIn(0, DeleteButton);
    EXPECT_EQ(tree->GetBranches().Size(), 4u);
    program.answer = 0;
    ClickIn(0, DeleteButton);
    EXPECT_EQ(program.messages.Size(), 2u);
    EXPECT_EQ(scene.GetBricks().Size(), 5u);
    EXPECT_EQ(GroupOf(0), nullptr);
    EXPECT_EQ(tree->GetBranches().Size(), 3u);
    // The deleted group's child moves up to the top level. It is still folded, so of the three
    // rows left its own child doesn't show.
    EXPECT_EQ(Outline(), "0:1 0:1 ") << "the inner group is still folded";
}

TEST_F(GroupTreeViewControlTest, APictureObeysThePresentTool) {
    Nest();
    selection.ClearSelection();
    Click(Row(1).GetThumbnail(), RightButton);
    EXPECT_TRUE(selection.IsEmpty());
    Click(Row(1).GetThumbnail());
    // A click on a picture selects the group with those inside it: brick 1 is its own and brick 2
    // belongs to the group below.
    EXPECT_EQ(selection.GetParts(), (SceneEdits::Parts{bricks[1]->GetParts()[0], bricks[2]->GetParts()[0]}));

    control->SetCursor(CursorId::Busy, true);
    // This row is made while the cursor is already busy, so it must take the cursor over at its
    // start and not just follow changes.
    groups.AddGroup(nullptr, bricks[4]->GetParts());
    EXPECT_EQ(Row(0).GetThumbnail().GetCursor(), CursorId::Busy);
    EXPECT_EQ(Row(4).GetThumbnail().GetCursor(), CursorId::Busy);
    control->SetCursor(CursorId::Busy, false);
    EXPECT_EQ(Row(0).GetThumbnail().GetCursor(), CursorId::Pointer);
}

TEST_F(GroupTreeViewControlTest, OnlyChangedGroupsAndThoseAboveAreDrawnAnew) {
    Nest();
    ASSERT_TRUE(DrawAllThumbnails());
    groups.AddPartsToGroup(Row(1).GetGroup(), bricks[4]->GetParts());
    std::string drawnAnew;
    for (const RefPointer<GroupTreeBranch>& row : tree->GetBranches())
        drawnAnew += row->GetThumbnail().GetState() == ModelControl::State::Ready ? '-' : 'x';
    // Row 1 has changed and row 0 contains it. Row 2 inside it and the separate row 3 keep their
    // pictures.
    EXPECT_EQ(drawnAnew, "xx--");
}

TEST_F(GroupTreeViewControlTest, ALargeGroupKeepsItsPictureUntilTheEditsPause) {
    ASSERT_TRUE(Load(*MakeWall(400)));
    // Hides the editor, so that the triangles counted below are those of the thumbnail.
    control->SetVisible(false);
    SceneEdits::Parts parts;
    scene.GetParts(parts);
    groups.AddGroup(nullptr, parts);
    const BrickGroupControl& thumbnail = Row(0).GetThumbnail();
    const auto readPicture = [&] { return ReadPicture(Rect(thumbnail.ToRootPoint({}), thumbnail.GetSize())); };
    const auto awaitPicture = [&] {
        return program.TickUntil([&] { return manager.Draw() && thumbnail.IsPictureUpToDate(); });
    };
    ASSERT_TRUE(awaitPicture());
    const QImage red = readPicture();

    PassTime(0);
    // Each edit comes 300 ms after the last one and puts the new picture off again, so none is
    // drawn in 1200 ms. Once 600 ms have passed without an edit the painting starts, and the old
    // picture stays until it is done.
    for (const unsigned colour : {Yellow, Blue, Yellow, Blue}) {
        edits.SetPartsMaterial(colour, parts);
        EXPECT_LT(CountDrawnTriangles([&] { PassTime(300), manager.Draw(); }), 500u) << "less than one brick";
    }
    EXPECT_EQ(readPicture(), red);
    PassTime(300);
    EXPECT_EQ(readPicture(), red) << "while the next is painted";
    ASSERT_TRUE(awaitPicture());
    const QColor middle = readPicture().pixelColor(50, 49);
    EXPECT_GT(middle.blue(), middle.red() + 50);

    // No picture of bricks that have gone.
    edits.RemoveParts(parts);
    PassTime(600);
    // Blue bricks would give a strong colour here, while the bare background is nearly grey.
    EXPECT_LT(readPicture().pixelColor(50, 49).hsvSaturation(), 30);
}

TEST_F(GroupTreeViewControlTest, LinesLeadToTheRowsThatShow) {
    Nest();
    // Half way down to the second row, at its button, and just before the third row's box.
    const auto readLines = [&] {
        const QImage picture = ReadPicture();
        std::string lines;
        // The third row's box starts at x = 16 + 80 = 96, so 94 is just left of it, and y = 309
        // lies between its top at 248 and its end. With that row folded away its line must go too.
        for (const QPoint place : {QPoint(8, 120), QPoint(30, 185), QPoint(94, 309)})
            lines += picture.pixelColor(place) == Qt::black ? 'x' : '-';
        return lines;
    };
    EXPECT_EQ(readLines(), "xxx");
    Click(Row(1).GetDisclosureButton());
    EXPECT_EQ(readLines(), "xx-");
}

TEST_F(GroupTreeViewControlTest, ShowsHundredsOfLoadedGroupsAndKeepsOnlyThePicturesInSight) {
    ASSERT_TRUE(Load(*MakeWall(300)));
    for (const RefPointer<Brick>& brick : scene.GetBricks())
        groups.AddGroup(nullptr, brick->GetParts());
    const RefPointer<StorageScene2> saved = Save();
    control->GetDocument().ClearScene();
    EXPECT_EQ(Outline(), "");
    ASSERT_TRUE(Load(*saved));
    EXPECT_EQ(tree->GetSize().y, 300 * 124 - 2);
    // Moves the last of the 300 rows to the top of the window, so the first has to give up its
    // picture.
    tree->SetPosition({0, -299 * 124});
    EXPECT_FALSE(Row(0).GetThumbnail().GetBuffer());
    EXPECT_TRUE(Row(299).GetThumbnail().GetBuffer());
    // The tree must cope with having no scene at all, as well as with an empty one.
    control->GetDocument().SetScene(nullptr);
    EXPECT_EQ(Outline(), "");
}
}
