/*
 * Checks how a Color is read from text, compared, ordered and kept between 0 and 1.
 */
#include "Foundation/Color.h"
#include "Support/IsNear.h"

namespace PLOQ {
TEST(Color, ReadsChannelsFromText) {
    const struct {
        const char* text;
        bool isWhole;
        Color color;
    } cases[] = {
        {"0.5,#,1,1", true, {0.5f, 0.2f, 1, 1}},     {"#,#,#,0.5", true, {0, 0.2f, 0.3f, 0.5f}},
        {"1 0.25 0.5 1", true, {1, 0.25f, 0.5f, 1}}, {"1,0.5,0", false, {1, 0.5f, 0, 0.4f}},
        {"1,red,0,1", false, {1, 0, 0.3f, 0.4f}},    {"", false, {0, 0.2f, 0.3f, 0.4f}},
    };
    for (const auto& c : cases) {
        // Four different start values show which channels were left alone. A # keeps its channel,
        // while "1,red,0,1" sets green to 0 and stops there, so blue and alpha are still 0.3 and
        // 0.4.
        Color color(0, 0.2f, 0.3f, 0.4f);
        EXPECT_EQ(Color::Parse(c.text, color), c.isWhole) << c.text;
        EXPECT_EQ(color, c.color) << c.text;
    }
}

TEST(Color, ComparesWithATolerance) {
    const Color color(0.5f, 0.5f, 0.5f, 1);
    EXPECT_EQ(color, Color(0.5009f, 0.4991f, 0.5009f, 0.9991f));
    EXPECT_NE(color, Color(0.5f, 0.5f, 0.502f, 1));
    EXPECT_NE(color, Color(0.5f, 0.5f, 0.5f, 0.5f));
    EXPECT_TRUE(color.EqualsRGB(Color(0.5f, 0.5f, 0.5f, 0.5f)));

    const Color moreBlue(0.5f, 0.1f, 0.9f, 1), moreGreen(0.5f, 0.9f, 0.1f, 1);
    EXPECT_TRUE(moreGreen.Less(moreBlue)) << "blue counts before green";
    EXPECT_FALSE(moreBlue.Less(moreGreen));
    EXPECT_TRUE(Color::Transparent().Less(Color::Black())) << "alpha counts last";
    // A difference of 0.0009 counts as equal, so Less has to be false here too, or the order would
    // disagree with ==.
    EXPECT_FALSE(color.Less(Color(0.5009f, 0.5009f, 0.5009f, 1)));
}

TEST(Color, StaysInRange) {
    // NaN lies in no range and has to become 0.
    Color color(-0.5f, 1.5f, std::nanf(""), 2);
    color.Clamp();
    EXPECT_EQ(color, Color(0, 1, 0, 1));
    EXPECT_EQ(Color::FromBytes(255, 51, 0), Color(1, 0.2f, 0, 1));
    for (int i = 0; i < 100; ++i) {
        const Color random = Color::Random();
        Color clamped = random;
        clamped.Clamp();
        EXPECT_EQ(random, clamped);
    }
}
}
