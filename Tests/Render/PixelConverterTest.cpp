/*
 * Checks the conversion of pixel rows between true colour, 16-bit and indexed formats, down to the
 * exact bytes. A converter is made for one pair of formats, asked whether that pair is possible,
 * and then fed row by row. A palette gives indices their colours, and a key colour marks the
 * pixels that become transparent.
 */
#include "Render/PixelConverter.h"
#include <gtest/gtest.h>
#include <vector>

using namespace PLOQ;
using namespace PLOQ::PixelFormats;
using Bytes = std::vector<std::uint8_t>;

// The result has just the bytes that width pixels need, such as one for two Index4 pixels, so
// comparing it whole also checks the row size.
static Bytes Convert(PixelFormatCode from, const Bytes& bytes, PixelFormatCode to, unsigned width,
                     const Color* key = nullptr, const Color* palette = nullptr) {
    PixelConverter converter(from, palette, to, key);
    EXPECT_TRUE(converter.IsPossible());
    Bytes result(ComputeRowByteCount(width, BitsPerPixel(to)));
    converter.ConvertRow(bytes.data(), result.data(), width);
    return result;
}

TEST(PixelConverter, ConvertsEveryKind) {
    const Color palette[4] = {Color::Black(), Color::White(), Color::Red(), {0, 0, 1, 0.5f}};
    // Pixels of 16 bits have their low byte first: {0x8F, 0x07} is 0x078F, with red 7, green 8 and
    // blue 15. Widened to 119, 136 and 255, then cut to 14, 34 and 31, they make 0x745F.
    const struct {
        const char* name;
        PixelFormatCode from;
        Bytes bytes;
        PixelFormatCode to;
        unsigned width;
        Bytes result;
    } cases[] = {
        {"red and blue change places", RGB, {1, 2, 3}, BGR, 1, {3, 2, 1}},
        {"the same", RGB, {1, 2, 3}, RGB, 1, {1, 2, 3}},
        {"without alpha is opaque", BGR, {1, 2, 3}, ARGB, 1, {255, 3, 2, 1}},
        {"alpha moves along", RGBA, {1, 2, 3, 4}, ABGR, 1, {4, 3, 2, 1}},
        {"a filler is no alpha", RGBX, {1, 2, 3, 4}, RGBA, 1, {1, 2, 3, 255}},
        {"alpha is dropped", RGBA, {1, 2, 3, 4}, BGR, 1, {3, 2, 1}},
        {"16 bits are widened", R5G6B5, {0xFF, 0xFF}, RGB, 1, {255, 255, 255}},
        {"one bit of alpha", A1R5G5B5, {0x1F, 0x80}, RGBA, 1, {0, 0, 255, 255}},
        {"16 to 16 bits", X4R4G4B4, {0x8F, 0x07}, R5G6B5, 1, {0x5F, 0x74}},
        {"the first pixel has the highest bit", Index1, {0x40}, RGB, 2, {0, 0, 0, 255, 255, 255}},
        {"indices grow", Index1, {0x40}, Index4, 2, {0x01}},
        {"half transparent colours", Index4, {0x30}, RGBA, 1, {0, 0, 255, 127}},
    };
    // Index4 can name 16 colours and the converter gets a pointer without a length, so the four
    // colours are padded to a full table.
    Color many[16];
    std::copy(palette, palette + 4, many);
    for (const auto& c : cases)
        EXPECT_EQ(Convert(c.from, c.bytes, c.to, c.width, nullptr, many), c.result) << c.name;
    // Colours cannot become indices, Index2 is refused even with a palette, and Index8 needs a
    // palette to become colours.
    EXPECT_FALSE(PixelConverter(RGB, nullptr, Index8).IsPossible());
    EXPECT_FALSE(PixelConverter(Index2, palette, RGB).IsPossible());
    EXPECT_FALSE(PixelConverter(Index8, nullptr, RGB).IsPossible());
}

TEST(PixelConverter, MakesTheKeyColourTransparent) {
    const Color key = Color::Magenta();
    EXPECT_EQ(Convert(RGB, {255, 0, 255, 1, 2, 3}, RGBA, 2, &key), (Bytes{0, 0, 0, 0, 1, 2, 3, 255}));
    // BGR has no alpha to clear, so the key colour stays as it is.
    EXPECT_EQ(Convert(RGB, {255, 0, 255}, BGR, 1, &key), (Bytes{255, 0, 255}));
    // The key is matched by colour, whatever the alpha (9 here). Between equal formats the colour
    // bytes stay and the alpha becomes 0.
    EXPECT_EQ(Convert(RGBA, {255, 0, 255, 9}, RGBA, 1, &key), (Bytes{255, 0, 255, 0}));
}

TEST(PixelConverter, SpreadsWhatSixteenBitsCannotHold) {
    PixelConverter converter(RGB, nullptr, R5G6B5);
    const Bytes grey(3 * 64, 100), white(3 * 64, 255);
    std::vector<std::uint16_t> row(64);
    const auto convert = [&](const Bytes& bytes) {
        converter.ConvertRow(bytes.data(), reinterpret_cast<std::uint8_t*>(row.data()), 64);
    };
    convert(grey);
    for (const std::uint16_t pixel : row)
        EXPECT_EQ(pixel >> 5 & 63, 25);
    // Red falls between 12 and 13. Plain cutting would give 12 everywhere and miss the mean by
    // 0.5, so the loss has to be spread.
    double sum = 0;
    for (int y = 0; y < 31; ++y) {
        convert(grey);
        for (const std::uint16_t pixel : row)
            sum += pixel >> 11;
    }
    EXPECT_NEAR(sum / (31 * 64), 12.5, 0.1); // 100 / 8
    // A new converter, free of anything the grey rows may have left behind. White is already the
    // highest value, and spreading must not push it over.
    PixelConverter fresh(RGB, nullptr, R5G6B5);
    fresh.ConvertRow(white.data(), reinterpret_cast<std::uint8_t*>(row.data()), 64);
    EXPECT_EQ(row[63], 0xFFFF);
}
