/*
 * Checks the price of a list of bricks: known prices plus the service fee of a country, with a
 * negative sign when something is missing.
 */
#include "View/ModelPrice.h"
#include "Support/Program/TestProgram.h"
#include "Support/View/TestBricks.h"
#include <gtest/gtest.h>

namespace PLOQ {
TEST(ModelPrice, SumsWhatIsKnownAndTellsWhenSomethingIsMissing) {
    const auto makeBrick = [](BasicArray<unsigned> prices) {
        const RefPointer<BrickPalette::Brick> entry = MakePaletteBrick(1009, 21);
        entry->buyable = true;
        // The prices are exchanged with those of the entry, which is why the lambda takes its own
        // copy of the list.
        entry->SwapPrices(prices);
        const RefPointer<QMZBrick> brick(&QMZBrick::From(*MakeBrick({})));
        brick->SetPaletteBrick(entry.Get());
        return brick;
    };
    const RefPointer<QMZBrick> dear = makeBrick({4000000000u, 20, 30}), cheap = makeBrick({1}),
                               unknown(&QMZBrick::From(*MakeBrick({})));
    // The first total is 2 x 4000000000 + 1 + 100, more than 32 bits hold. In country 1 the cheap
    // brick has no price, which leaves 20 + 200 and turns the sign. A total of 0 has no sign, so
    // only isComplete tells that nothing is known.
    const struct {
        const char* name;
        BasicArray<RefPointer<QMZBrick>> bricks;
        unsigned country;
        std::int64_t signedTotal;
        bool isComplete;
    } cases[] = {
        {"all known", {dear, dear, cheap}, 0, 8000000101, true},
        {"no price there", {dear, cheap}, 1, -220, false},
        {"no fee there", {dear}, 2, -30, false},
        {"not to be bought", {cheap, unknown}, 0, -101, false},
        {"nothing known", {cheap}, 2, 0, false},
    };
    TestProgram& program = TestProgram::Get();
    BasicArray<unsigned> fees = {100, 200};
    program.GetBrickPalette().SwapServiceFees(fees);
    for (const auto& c : cases) {
        const ModelPrice price = ComputeModelPrice(c.bricks, c.country, program.GetDatabase());
        EXPECT_EQ(price.GetSignedTotal(), c.signedTotal) << c.name;
        EXPECT_EQ(price.isComplete, c.isComplete) << c.name;
    }
    // After the first exchange fees holds the earlier values, and this puts them back into the
    // program's palette.
    program.GetBrickPalette().SwapServiceFees(fees);
}
}
