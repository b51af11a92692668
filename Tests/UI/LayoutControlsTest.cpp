/*
 * Checks where array and matrix layouts put their items, how they size themselves and what happens
 * to items that are taken out. The array test is one chain in which each step builds on the one
 * before, while the matrix test starts afresh for each case. Positions are read right after each
 * change, so the layouts must have arranged their items by then. The last test covers the keywords
 * for the sizing modes.
 */
#include "Support/IsNear.h"
#include "Support/UI/ControlTest.h"
#include "UI/ArrayLayoutControl.h"
#include "UI/MatrixLayoutControl.h"

namespace PLOQ {
using Layouts = ControlTest;

TEST_F(Layouts, AnArrayLinesUpWhatIsVisible) {
    const auto array = Make<ArrayLayoutControl>();
    const auto narrow = Make({.rectangle = {0, 9, 10, 14}}), wide = Make({.rectangle = {0, 0, 20, 8}});
    array->SetSpacing(4);
    array->SetStartMargin(2);
    array->SetEndMargin(3);
    array->AddControl(*wide);
    // Narrow is added later but comes first. The length is 2 + 10 + 4 + 20 + 3 = 39, and wide
    // begins at 2 + 10 + 4 = 16.
    array->InsertControl(*narrow, 0);
    // Reversing also swaps the ends of the margins: narrow lies at 39 - 2 - 10 = 27 and wide at
    // the end margin, 3. A hidden item gives up its room and its gap but keeps its old position.
    // Scales count, so narrow takes up 20 x 10 once it is doubled.
    const struct {
        const char* name;
        std::function<void()> step;
        Vector2 size, first, second;
    } steps[] = {
        {"at first", [] {}, {39, 0}, {2, 0}, {16, 0}},
        {"reversed", [&] { array->SetReverseMode(true); }, {39, 0}, {27, 0}, {3, 0}},
        {"forwards", [&] { array->SetReverseMode(false); }, {39, 0}, {2, 0}, {16, 0}},
        {"one hidden", [&] { narrow->SetVisible(false); }, {25, 0}, {2, 0}, {2, 0}},
        {"shown", [&] { narrow->SetVisible(true); }, {39, 0}, {2, 0}, {16, 0}},
        {"scaled", [&] { narrow->SetScale({2, 2}); }, {49, 0}, {2, 0}, {26, 0}},
        {"both", [&] { array->SetAutoSizeMode(ArrayLayoutControl::AutoSizeMode::Both); }, {49, 10}, {2, 0}, {26, 0}},
        {"stacked", [&] { array->SetColumnMode(false); }, {20, 27}, {0, 2}, {0, 16}},
        {"one removed", [&] { array->RemoveControl(*narrow); }, {20, 13}, {0, 2}, {0, 2}},
    };
    for (const auto& s : steps) {
        s.step();
        EXPECT_EQ(array->GetSize(), s.size) << s.name;
        EXPECT_EQ(narrow->GetPosition(), s.first) << s.name;
        EXPECT_EQ(wide->GetPosition(), s.second) << s.name;
    }
    EXPECT_EQ(narrow->GetParent(), nullptr);
}

TEST_F(Layouts, AMatrixFillsItsRows) {
    using enum MatrixLayoutControl::AutoSizeMode;
    // Three columns fit, as 3 * 50 + 2 * 10 = 170, so seven cells need three rows and a height of
    // 3 * 40 + 2 * 10 = 140. Backwards, the first cell is in the lower right corner and the
    // seventh ends up at (120, 0). With None the height stays 5 and the cells reach beyond it.
    // Cells without width or gap get one row each, where a plain division would be by zero.
    const struct {
        const char* name;
        MatrixLayoutControl::AutoSizeMode mode;
        Vector2 cell;
        float spacing;
        bool isForwards;
        Vector2 size, second, seventh;
    } cases[] = {
        {"height", Height, {50, 40}, 10, true, {170, 140}, {60, 0}, {0, 100}},
        {"backwards", Height, {50, 40}, 10, false, {170, 140}, {60, 100}, {120, 0}},
        {"one row", OneRow, {50, 40}, 10, true, {410, 40}, {60, 0}, {360, 0}},
        {"one row backwards", OneRow, {50, 40}, 10, false, {410, 40}, {300, 0}, {0, 0}},
        {"narrow", Narrow, {50, 40}, 0, true, {50, 280}, {0, 40}, {0, 240}},
        {"narrow, until the gaps hold a column", Narrow, {50, 40}, 10, true, {110, 190}, {60, 0}, {0, 150}},
        {"none", None, {50, 40}, 10, true, {170, 5}, {60, 0}, {0, 100}},
        {"cells without width", Height, {0, 20}, 0, true, {170, 140}, {0, 20}, {0, 120}},
    };
    for (const auto& c : cases) {
        const auto matrix = Make<MatrixLayoutControl>({.rectangle = {0, 0, 170, 0}});
        matrix->SetAutoSizeMode(c.mode);
        matrix->SetMatrixSize(c.cell);
        matrix->SetSpacing(c.spacing);
        matrix->SetLeftToRight(c.isForwards);
        matrix->SetTopToBottom(c.isForwards);
        // Of this size the width counts in the Height mode; the height of 5 survives with None
        // alone.
        matrix->SetSize({170, 5});
        for (int i = 0; i < 7; ++i)
            matrix->AddControl(*Make());
        EXPECT_EQ(matrix->GetSize(), c.size) << c.name;
        EXPECT_EQ(matrix->GetControls()[1]->GetRect(), Rect(c.second, c.cell)) << c.name;
        EXPECT_EQ(matrix->GetControls()[6]->GetPosition(), c.seventh) << c.name;
    }
}

TEST_F(Layouts, AMatrixFollowsItsWidthAndItsList) {
    const auto matrix = Make<MatrixLayoutControl>({.rectangle = {0, 0, 30, 0}});
    const auto a = Make(), b = Make(), c = Make();
    matrix->SetMatrixSize({10, 10});
    matrix->SetControls({a, b, c});
    matrix->SetSize({25, 0});
    // A width of 25 holds two cells of 10, so the third wraps. Once a is out, c moves up into the
    // first row.
    EXPECT_EQ(c->GetPosition(), Vector2(0, 10));
    matrix->RemoveControl(*a);
    EXPECT_EQ(c->GetPosition(), Vector2(10, 0));
    // The new list drops b but leaves it a child of the matrix. RemoveControl and RemoveControls
    // end the parenthood as well, so b is the one child left.
    matrix->SetControls({c});
    matrix->RemoveControls();
    EXPECT_EQ(matrix->GetChildren(), BasicArray<Control*>{b.Get()});
}

TEST(LayoutKeywords, NameTheModes) {
    unsigned pos = 0;
    MatrixLayoutControl::AutoSizeMode matrix;
    EXPECT_TRUE(ParseMatrixAutoSizeMode("column, x", pos, matrix) &&
                matrix == MatrixLayoutControl::AutoSizeMode::OneRow);
    // Parsing starts at `pos`, so it is set back to 0 within each further call.
    EXPECT_TRUE(ParseMatrixAutoSizeMode("3", pos = 0, matrix) && matrix == MatrixLayoutControl::AutoSizeMode::None);
    ArrayLayoutControl::AutoSizeMode array;
    // A word that merely resembles a keyword is refused, yet the mode is still written, as Single.
    EXPECT_TRUE(!ParseArrayAutoSizeMode("offer", pos = 0, array) && array == ArrayLayoutControl::AutoSizeMode::Single);
}
}
