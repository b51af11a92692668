/*
 * Checks how numbers become text and how text is read back. Floats are written with up to 17
 * significant digits, more than a float needs to come back unchanged. The parsers take a position
 * and move it past what they have used. A number that doesn't fit fails with a limit as its value,
 * while text without a number fails with 0 and leaves the position alone.
 */
#include "Foundation/NumberText.h"
#include "Support/IsNear.h"
#include <bit>
#include <cerrno>
#include <random>

namespace PLOQ {
TEST(NumberText, WritesNumbersInTheFormOfOurFiles) {
    // 0.00005 and 1e30 get an exponent of three digits, 0.0002 and 1e29 don't. What follows the
    // 17th digit is rounded away, and zeros fill its places in 1e29.
    const struct {
        float value;
        const char* text;
    } cases[] = {
        {0, "0"},
        {-0.0f, "0"},
        {0.000009f, "0"},
        {1, "1"},
        {-2.5f, "-2.5"},
        {0.1f, "0.10000000149011612"},         // 0.100000001490116119...
        {0.00005f, "4.9999998736893758E-005"}, // beyond four places
        {0.0002f, "0.00019999999494757503"},   // 0.000199999994947575032...
        {16777216, "16777216"},
        {1e29f, "100000001504746620000000000000"}, // 100000001504746621987668885504
        {1e30f, "1.0000000150474662E+030"},        // 1000000015047466219876688855040
    };
    for (const auto& c : cases) {
        String text;
        text.AppendFloat(c.value);
        EXPECT_EQ(text, c.text);
    }
    String text;
    // The smallest integer has no positive counterpart in 32 bits, so it can't be negated first
    // and then written.
    text.AppendInt(std::numeric_limits<std::int32_t>::min());
    text += " ";
    text.AppendUInt64(std::numeric_limits<std::uint64_t>::max());
    text += " ";
    text.AppendDouble(0.1);
    EXPECT_EQ(text, "-2147483648 18446744073709551615 0.10000000000000001");
}

TEST(NumberText, WritesSoManyDecimals) {
    // 0.25 and 7.125 are exact in binary and lie halfway, so they go to the even digit: 0.2 and
    // 7.12. A result of zero loses its decimals, but the zeros of 1000 stay.
    const struct {
        float value;
        int decimals;
        const char* text;
    } cases[] = {
        {0, 2, "0"},      {12.345f, 1, "12.3"},  {1000, 0, "1000"}, {0.25f, 1, "0.2"},
        {0.1f, 1, "0.1"}, {-7.125f, 2, "-7.12"}, {9.7f, 0, "10"},   {0.04f, 1, "0"},
    };
    for (const auto& c : cases) {
        String text;
        text.AppendFloatDecimals(c.value, c.decimals);
        EXPECT_EQ(text, c.text) << c.value;
    }
}

TEST(NumberText, ReadsBackEveryFloat) {
    std::mt19937 random;
    for (int i = 0; i < 20000; ++i) {
        const float value = std::bit_cast<float>(static_cast<std::uint32_t>(random()));
        // Infinity and NaN are not read as numbers, and values this small are written as 0, so
        // none of them could come back.
        if (!std::isfinite(value) || Abs(value) < Epsilon)
            continue;
        String text;
        text.AppendFloat(value);
        float wide = 0;
        unsigned pos = 0;
        ASSERT_TRUE(text.ParseFloat(pos, wide)) << text;
        ASSERT_EQ(wide, value) << text;
        ASSERT_EQ(pos, text.Length()) << text;
        ASSERT_EQ(StringToFloat(text.ToAscii().Data()), value) << text;
    }
}

TEST(NumberText, ReadsRealNumbersOnly) {
    // Two kinds of failure differ in value and end: 1e39 is read through and gives MaxFloat, inf
    // isn't read at all. In 2e the e stays unread, as no digits follow. In the long case the 1 is
    // in the 72nd place, so 1e-72 * 1e75 = 1000, and neither part can be judged alone.
    const struct {
        const char* text;
        bool isNumber;
        float value;
        unsigned end;
    } cases[] = {
        {"  -1.5e1x", true, -15, 8},
        {"+.5", true, 0.5f, 3},
        {"3.", true, 3, 2},
        {"2e", true, 2, 1},
        {"0x10", true, 0, 1},
        {"1e-400", true, 0, 6},
        {"1e39", false, MaxFloat, 4},
        {"-1e999", false, -MaxFloat, 6},
        {"0.000000000000000000000000000000000000000000000000000000000000000000000001e75", true, 1000, 77},
        {"inf", false, 0, 0},
        {"-nan", false, 0, 0},
        {".", false, 0, 0},
        {"--1", false, 0, 0},
        {"red", false, 0, 0},
    };
    for (const auto& c : cases) {
        // No case expects 7, so a failure that leaves the value unset is noticed.
        float value = 7;
        unsigned pos = 0;
        EXPECT_EQ(String(c.text).ParseFloat(pos, value), c.isNumber) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(pos, c.end) << c.text;
    }
}

TEST(NumberText, ReadsWholeNumbersThatFit) {
    // A minus sign is read, but -5 doesn't fit and gives the upper limit, as 4294967296 does.
    // ParseLongA gives the same values without telling whether they fitted.
    const struct {
        const char* text;
        bool fits;
        std::uint32_t value;
        unsigned end;
    } cases[] = {
        {"  42x", true, 42, 4},
        {"+4294967295", true, 4294967295, 11},
        {"4294967296", false, 4294967295, 10},
        {"99999999999999999999999", false, 4294967295, 23},
        {"-5", false, 4294967295, 2},
        {" x", false, 0, 0},
    };
    for (const auto& c : cases) {
        std::uint32_t value = 7;
        unsigned pos = 0;
        EXPECT_EQ(String(c.text).ParseInt(pos, value), c.fits) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(pos, c.end) << c.text;
        EXPECT_EQ(ParseLongA(c.text), c.value) << c.text;
    }

    std::uint16_t hexadecimal = 0;
    // Starts behind the # and stops at G, which is no hexadecimal digit.
    unsigned pos = 1;
    EXPECT_TRUE(String("#fF7G").ParseHex16(pos, hexadecimal));
    EXPECT_EQ(hexadecimal, 0xFF7);
    EXPECT_EQ(pos, 4u);
    const char* end;
    // Base 0 lets the prefix decide: 0x means 16 and a leading 0 means 8, so 017 is 8 + 7 = 15.
    EXPECT_EQ(ParseLongA("0x1F", &end, 0), 31u);
    EXPECT_EQ(ParseLongA("017", &end, 0), 15u);
    // Library functions don't set errno back to 0, so an older error could pass for this one.
    errno = 0;
    EXPECT_EQ(ParseByteA("256", &end), 255);
    EXPECT_EQ(errno, ERANGE);
}

TEST(NumberText, ReadsTruthInSixWords) {
    // A word matches in upper or lower case and needs no end behind it: none is read as no, 10 as
    // 1. Without a match the value and the position stay as they were.
    const struct {
        const char* text;
        bool isTruth, value;
        unsigned end;
    } cases[] = {
        {"Yes", true, true, 3},   {"FALSE", true, false, 5}, {"10", true, true, 1},
        {"none", true, false, 2}, {"on", false, true, 0},    {"", false, true, 0},
    };
    for (const auto& c : cases) {
        bool value = true;
        unsigned pos = 0;
        EXPECT_EQ(String(c.text).ParseBool(pos, value), c.isTruth) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(pos, c.end) << c.text;
    }
}
}
