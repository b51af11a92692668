/*
 * Checks Base64 in both directions, with whole and broken texts, and the CRC-32 checksum against a
 * known value and against itself.
 */
#include "Foundation/Base64.h"
#include "Foundation/Crc32.h"
#include "Support/IsNear.h"

namespace PLOQ {
using Bytes = BasicArray<unsigned char>;

TEST(Base64, TurnsBytesIntoTextAndBack) {
    const struct {
        Bytes bytes;
        const char* text;
    } cases[] = {
        {{}, ""},
        {{'f'}, "Zg=="},
        {{'f', 'o'}, "Zm8="},
        {{'f', 'o', 'o'}, "Zm9v"},
        {{'f', 'o', 'o', 'b'}, "Zm9vYg=="},
        {{0xFB, 0xFF, 0xFE, 0, 0}, "+//+AAA="},
    };
    for (const auto& c : cases) {
        // The text starts with something in it because encoding has to append and not overwrite.
        AString text = "> ";
        EXPECT_TRUE(Base64EncodeArray(c.bytes, text));
        EXPECT_EQ(text, AString("> ") + c.text);
        Bytes bytes;
        EXPECT_TRUE(Base64DecodeToArray(c.text, bytes)) << c.text;
        EXPECT_EQ(bytes, c.bytes) << c.text;
    }
}

TEST(Base64, RefusesBrokenTextsWithoutWritingBeyondTheArray) {
    // Among these, "Zm9vY" ends in a lone letter, whose 6 bits are too few for a byte.
    for (const char* text : {"AAAA==", "Zm9v\r\nZm9v\r\nZm9v", "Zm9vY", "="}) {
        Bytes bytes;
        EXPECT_FALSE(Base64DecodeToArray(text, bytes)) << text;
    }
    unsigned char two[2];
    EXPECT_EQ(Base64Decode("Z\nm 8=", two), 2u) << "foreign characters are skipped";
    EXPECT_EQ(two[1], 'o');
}

// 0xCBF43926 is the well-known CRC-32 of "123456789", here given in two pieces.
TEST(Crc32, GivesTheStandardChecksum) {
    Crc32 checksum;
    EXPECT_EQ(checksum.Get(), 0u);
    checksum.Add("1234", 4);
    checksum.Add("56789", 5);
    EXPECT_EQ(checksum.Get(), 0xCBF43926u);
}

TEST(Crc32, GivesTheSameForOneRunAndForMany) {
    unsigned char bytes[1000];
    for (unsigned i = 0; i < sizeof bytes; ++i)
        bytes[i] = static_cast<unsigned char>(i * i * 37 >> 3);
    // Starts from 0 to 15 and lengths 7 apart vary both the alignment and the remainder of a run.
    // Adding the same bytes one at a time gives the value to compare with.
    for (unsigned start = 0; start < 16; ++start)
        for (unsigned count = 200; start + count <= sizeof bytes; count += 7) {
            Crc32 one, many;
            one.Add("begin", 5);
            many.Add("begin", 5);
            one.Add(bytes + start, count);
            for (unsigned i = 0; i < count; ++i)
                many.Add(bytes + start + i, 1);
            ASSERT_EQ(one.Get(), many.Get()) << count << " bytes from " << start;
        }
}
}
