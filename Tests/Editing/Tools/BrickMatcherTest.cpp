/*
 * Checks how a BrickMatcher ranks palette bricks as replacements. Candidates go in through
 * AddCandidate. Match then reports an exact hit by its return value and lists the others from
 * nearest to farthest, while MatchScene does the same for a whole scene, splitting its bricks into
 * matched ones and ones with a list of substitutes. The lists are compared by pointer, so the
 * tests keep hold of the candidates that they expect.
 */
#include "Editing/Tools/BrickMatcher.h"
#include "Support/Editing/TestEditor.h"
#include <gtest/gtest.h>

namespace PLOQ {
class BrickMatcherTest : public testing::Test, public TestEditor {
public:
    static constexpr unsigned WineRed = 153, ClearRed = 41;

    static RefPointer<BrickPalette::Brick> MakeTile(unsigned material, unsigned decoration = 0) {
        const RefPointer<BrickPalette::Brick> tile = MakePaletteBrick(Tile2x2, material);
        tile->parts[0]->decorations = {0, decoration};
        return tile;
    }

    BrickMatcher matcher{program.GetDatabase()};
};

TEST_F(BrickMatcherTest, OrdersByDecorationsThenTransparencyThenColour) {
    const auto printed = MakeTile(Red, ClockPrint), clear = MakeTile(ClearRed), blue = MakeTile(Blue),
               blueTwin = MakeTile(Blue), wine = MakeTile(WineRed), otherDesign = MakePaletteBrick(Brick2x2, Red);
    blueTwin->parts[0]->materials.Resize(1); // fewer faces than the brick
    // Added in another order than the expected one, so that the result can't come from the order
    // of adding.
    for (const auto& entry : {printed, clear, blue, otherDesign, blueTwin, wine})
        matcher.AddCandidate(*entry);
    // The printed tile comes last although its colour is the right one, and otherDesign is missing
    // although it is red too. The two blue ones tie and keep the order in which they were added.
    const BrickMatcher::Entries expected{wine.Get(), blue.Get(), blueTwin.Get(), clear.Get(), printed.Get()};

    BrickMatcher::Entries nearest;
    EXPECT_FALSE(matcher.Match(*MakeTile(Red), nearest));
    EXPECT_EQ(nearest, expected);

    matcher.AddCandidate(*MakeTile(Red));
    nearest.Clear();
    EXPECT_TRUE(matcher.Match(*MakeTile(Red), nearest));
    // The exact match is told by the return value alone and isn't listed among the nearest.
    EXPECT_EQ(nearest, expected);
}

TEST_F(BrickMatcherTest, ComparesEachPartWithItsOwnPartner) {
    const auto makePair = [](unsigned first, unsigned second) {
        const RefPointer<BrickPalette::Brick> pair = MakeTile(first);
        pair->parts.PushBack(MakeTile(second)->parts[0]);
        return pair;
    };
    matcher.AddCandidate(*makePair(Red, Blue));
    EXPECT_TRUE(matcher.HasExactMatch(*makePair(Red, Blue)));
    EXPECT_FALSE(matcher.HasExactMatch(*makePair(Red, Red)));

    const RefPointer<BrickPalette::Brick> threeParts = makePair(Red, Blue);
    threeParts->parts.PushBack(MakeTile(Yellow)->parts[0]);
    EXPECT_TRUE(matcher.HasExactMatch(*threeParts)) << "a part without a partner adds nothing";
}

TEST_F(BrickMatcherTest, SortsTheBricksOfAScene) {
    const RefPointer<BrickPalette::Brick> red = MakePaletteBrick(Brick2x2, Red);
    matcher.AddCandidate(*red);
    BasicArray<BrickMatcher::Substitutions> substitutions;
    SceneEdits::Bricks matched;
    // A scene without bricks counts as matched.
    EXPECT_TRUE(matcher.MatchScene(scene, substitutions, &matched));

    Brick *blue = Place(Brick2x2, {0, 0, 0}, Blue), *same = Place(Brick2x2, {3, 0, 0}),
          *tile = Place(Tile2x2, {6, 0, 0});
    EXPECT_FALSE(matcher.MatchScene(scene, substitutions, &matched));
    EXPECT_EQ(matched, SceneEdits::Bricks{same});
    ASSERT_EQ(substitutions.Size(), 2u);
    EXPECT_EQ(substitutions[0].brick, blue);
    EXPECT_EQ(substitutions[0].candidates, BrickMatcher::Entries{red.Get()});
    EXPECT_EQ(substitutions[1].brick, tile);
    // A brick without any candidate of its design is still reported, with an empty list.
    EXPECT_TRUE(substitutions[1].candidates.IsEmpty());
}
}
