/*
 * Checks which cells a new planar face gets for its subtype, how much room they start with, which
 * requests are turned down, and how custom cells are set. Expected layouts are written as strings:
 * one Draw turns a cell into a character, and the other joins the characters of a field row by
 * row, so a wrong cell shows at its place in the failure message.
 */
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Placing.h"
#include <string>

namespace PLOQ {
static char Draw(const ConnectionPoint& cell) {
    switch (cell.type) {
    case KnobCell: return 'K';
    case AxlonKnobCell: return 'A';
    case SingleTubeCell:
    case TubeCell: return 'O';
    case SecondaryPinCell: return 'i';
    case ReceptacleCell: return 'u';
    case JunctionCell: return '+';
    case RibCell: return '#';
    case EdgeCell: return '-';
    case EmptyCell: return '.';
    }
    return '?';
}

// Both loops include their upper bound, because a face has one more cell each way than its width
// and height. A 4 by 2 face gives 3 rows of 5 characters. The space after a row follows the last
// one too, so expected strings must end with it.
static std::string Draw(const ConnectionFieldPlanar& field) {
    std::string picture;
    for (int row = 0; row <= field.GetHeight(); ++row) {
        for (int column = 0; column <= field.GetWidth(); ++column)
            picture += Draw(field.GetCells()[field.GetCellIndex(column, row)]);
        picture += ' ';
    }
    return picture;
}

TEST(PlanarFieldKinds, LayOutTheirCells) {
    const struct {
        const char* name;
        int subtype, width, height;
        const char* picture;
    } cases[] = {
        {"knobs", 3, 4, 2, "+-+-+ -K-K- +-+-+ "},
        {"Axlon knobs", 5, 2, 2, "+-+ -A- +-+ "},
        {"tubes and ribs", 10, 6, 6, "####### #u-u#u# #-O-#-# #u-u#u# ####O## #u-u#u# ####### "},
        {"tubes", 12, 4, 4, "##### #u-u# #-O-# #u-u# ##### "},
        {"secondary pins", 14, 4, 4, "##### #uiu# #iui# #uiu# ##### "},
        {"one secondary pin", 16, 2, 2, "... .i. ... "},
        {"one tube", 18, 2, 2, "... .O. ... "},
        {"no tubes", 20, 6, 4, "####### #u.u.u# #-u.u-# #u.u.u# ####### "},
        {"custom", 22, 2, 1, "... ... "},
    };
    for (const auto& c : cases) {
        const auto field = CreatePlanarConnectionField(Matrix3D(), c.subtype, c.width, c.height);
        ASSERT_TRUE(field) << c.name;
        EXPECT_EQ(Draw(*field), c.picture) << c.name;
        EXPECT_EQ(field->GetSubtype(), c.subtype) << c.name;
        for (const ConnectionPoint& cell : field->GetCells())
            EXPECT_EQ(cell.remaining, cell.capacity) << c.name;
    }
}

TEST(PlanarFieldKinds, MakeRoomBetweenKnobs) {
    const auto knobs = CreatePlanarConnectionField(Matrix3D(), 3, 4, 4);
    const auto capacity = [&](int column, int row) {
        return knobs->GetCells()[knobs->GetCellIndex(column, row)].capacity;
    };
    // Junctions have room for 1 at a corner of the face, 2 along its border and 4 inside. The knob
    // at (1, 1) also has room for 4.
    EXPECT_EQ(capacity(0, 4), 1);
    EXPECT_EQ(capacity(2, 4), 2);
    EXPECT_EQ(capacity(4, 2), 2);
    EXPECT_EQ(capacity(2, 2), 4);
    EXPECT_EQ(capacity(1, 1), 4);
}

TEST(PlanarFieldKinds, RefuseWhatTheyAreNot) {
    const struct {
        int subtype, width, height;
    } cases[] = {
        {4, 2, 2},  {21, 2, 2}, {24, 2, 2}, {-1, 2, 2}, {16, 1, 1}, // no room for the one cell
        {18, 3, 0}, {3, 2, -1},
    };
    for (const auto& c : cases)
        EXPECT_FALSE(CreatePlanarConnectionField(Matrix3D(), c.subtype, c.width, c.height)) << c.subtype;
}

TEST(PlanarFieldKinds, TakeCustomCells) {
    const auto field = CreatePlanarConnectionField(Matrix3D(), 23, 2, 1);
    // A custom face starts with empty cells, and having nothing free to offer counts as full.
    EXPECT_TRUE(field->IsFull());
    EXPECT_TRUE(field->SetCustomCell(2, 1, 31, 3, 0x24, 7));
    // Column 2 of row 1, in rows of 3 cells, is index 1 * 3 + 2 = 5. The reference stays on that
    // cell and sees what later calls do to it.
    const ConnectionPoint& cell = field->GetCells()[5];
    EXPECT_EQ(cell.type, 31);
    EXPECT_EQ(cell.remaining, 3);
    EXPECT_EQ(cell.group, 7);
    EXPECT_EQ(cell.flags, ConnectionPoint::HasKnob | 0x24u);
    EXPECT_FALSE(field->IsFull());
    // A rib is never a free cell, even with room for 4, so the face is full again.
    EXPECT_TRUE(field->SetCustomCell(2, 1, RibCell, 4, 0, 0));
    EXPECT_TRUE(field->IsFull());

    // Refused are a type out of range, a column beyond 0 to 2 and a negative row. The last check
    // shows that the cell kept its rib.
    EXPECT_FALSE(field->SetCustomCell(2, 1, 38, 1, 0, 0));
    EXPECT_FALSE(field->SetCustomCell(3, 0, 0, 1, 0, 0));
    EXPECT_FALSE(field->SetCustomCell(0, -1, 0, 1, 0, 0));
    EXPECT_EQ(cell.type, RibCell);
}
}
