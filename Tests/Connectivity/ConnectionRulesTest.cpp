/*
 * Checks the two tables of connection rules against a second telling of them. Each test fills a
 * Rules grid with a default, overwrites it pair by pair through Set, and lets ExpectSame compare
 * every cell. The order of the calls counts, because a later Set replaces what an earlier one
 * wrote.
 */
#include "Connectivity/LineConnectionRules.h"
#include "Connectivity/PlanarConnectionRules.h"
#include "Support/IsNear.h"
#include <initializer_list>

namespace PLOQ {
// The tables once more, told as pairs instead of rows.
template <int Size> struct Rules {
    // Pairs that are not named keep 0.
    int of[Size][Size] = {};

    void Set(int rule, int type, std::initializer_list<int> others) {
        // Written both ways round, so a table that isn't symmetric fails in one of the two cells.
        // A type may name itself among the others.
        for (const int other : others)
            of[type][other] = of[other][type] = rule;
    }
    // Takes the array by reference, so a table of another size doesn't compile.
    void ExpectSame(const unsigned char (&table)[Size][Size]) const {
        for (int a = 0; a < Size; ++a)
            for (int b = 0; b < Size; ++b)
                EXPECT_EQ(table[a][b], of[a][b]) << "of " << a << " with " << b;
    }
};

TEST(ConnectionRules, OfLinesAreThoseOfThePairs) {
    Rules<AxleSubtypeCount> rules;
    // Odd subtypes get 1 with one another. This must come first, as some of these pairs are
    // changed below: 19 with 21 gets 1 here and 0 later.
    for (int a = 1; a < AxleSubtypeCount; a += 2)
        for (int b = 1; b < AxleSubtypeCount; b += 2)
            rules.of[a][b] = 1;
    rules.Set(1, 2, {4});
    rules.Set(1, 4, {3, 13});
    rules.Set(1, 5, {6, 14});
    rules.Set(1, 14, {3, 7, 13});
    rules.Set(1, 6, {13});
    rules.Set(2, 4, {5});
    rules.Set(4, 2, {3, 5, 13, 17});
    rules.Set(4, 8, {3, 5, 13});
    rules.Set(4, 12, {5, 13});
    rules.Set(4, 7, {4, 6});
    rules.Set(4, 14, {15});
    // 19 is like 3 and 21 like 7, but for what they leave alone.
    rules.Set(4, 19, {2, 8});
    rules.Set(4, 21, {4, 6});
    rules.Set(1, 19, {4, 14});
    rules.Set(1, 21, {14});
    // Takes back the 1 that the loop over odd subtypes gave to these pairs.
    rules.Set(0, 19, {7, 15, 21});
    rules.Set(0, 21, {15});
    rules.ExpectSame(LineConnectionRules);
}

TEST(ConnectionRules, OfPlanarCellsAreThoseOfThePairs) {
    Rules<CellTypeCount> rules;
    // Unlike the lines, planar cells start from 1, so a 0 has to be told.
    for (auto& row : rules.of)
        for (int& rule : row)
            rule = 1;
    rules.Set(4, 0, {5, 6, 7, 8, 14, 15, 17});
    rules.Set(4, 1, {5, 6, 7, 8, 9, 11, 14, 15, 17});
    rules.Set(4, 2, {5, 6, 7, 8, 14, 15, 16, 17});
    rules.Set(4, 3, {5, 6, 7, 8, 9, 11, 14, 15, 16, 17});
    rules.Set(4, 5, {18, 19});
    rules.Set(4, 6, {18});
    rules.Set(4, 7, {19});
    rules.Set(4, 20, {11, 12, 21});
    rules.Set(4, 32, {30, 31});
    rules.Set(4, 33, {35});
    rules.Set(4, 36, {37});
    rules.Set(2, 4, {17});
    rules.Set(2, 18, {13, 14});
    rules.Set(2, 25, {27});
    rules.Set(2, 26, {28});
    rules.Set(2, 34, {35});
    rules.Set(0, 23, {0, 1, 2, 3, 7, 8, 9, 10, 11, 12, 15, 17, 18, 21, 22, 23, 24, 30, 31, 32, 33, 35, 36});
    rules.Set(0, 24, {1, 3, 18, 19});
    rules.Set(0, 9, {5, 6, 7, 8, 13, 14, 15, 16, 17, 18, 19});
    rules.Set(0, 11, {5, 6, 7, 8, 13, 14, 15, 16, 17, 18, 19});
    rules.Set(0, 20, {5, 6, 7, 8, 13, 14, 15, 16, 17});
    rules.Set(0, 10, {13, 14, 15, 16, 17, 18, 19});
    rules.Set(0, 12, {13, 14, 15, 16, 17, 18, 19});
    rules.Set(0, 18, {7, 8, 15, 17, 18, 21, 22});
    rules.Set(0, 21, {16, 19});
    rules.Set(0, 22, {19, 22, 35});
    rules.Set(0, 35, {32, 35, 37});
    // Must stay last: it clears the whole row and column of EmptyCell, over the 1 that all cells
    // began with.
    for (int type = 0; type < CellTypeCount; ++type)
        rules.Set(0, EmptyCell, {type});
    rules.ExpectSame(PlanarConnectionRules);
}
}
