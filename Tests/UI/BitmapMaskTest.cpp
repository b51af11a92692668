/*
 * Checks how run-length coded bitmap files become masks, how the factory shares them and how a
 * mask decides what is hit. Write puts a small file together and can spoil numbers in its header.
 * Describe turns a mask into text, the top row first, with six samples a row: the sixth lies
 * outside the five pixels of width and reads 0.
 */
#include "Storage/StandardDirectories.h"
#include "Support/Program/TestProgram.h"
#include "Support/TemporaryFolder.h"
#include "UI/BitmapSelectionMask.h"
#include <fstream>
#include <gtest/gtest.h>

namespace PLOQ {
namespace {
using Bytes = std::vector<std::uint8_t>;

// 5 x 4, from the bottom: five 7s; 1, 2, 3 and two 9s; a jump over one row and two pixels; two 4s.
const Bytes Runs = {5, 7, 0, 0, 0, 3, 1, 2, 3, 0, 2, 9, 0, 0, 0, 2, 2, 1, 2, 4, 0, 1};

struct Masks : testing::Test {
    Masks() { TestProgram::Get(); }

    // `changes` are places in the header, and the numbers that stand there instead.
    Path Write(const Bytes& data, const std::map<unsigned, int>& changes = {}) {
        Bytes file(58);
        file.insert(file.end(), data.begin(), data.end());
        std::map<unsigned, int> numbers = changes;
        // `insert` leaves keys alone that are there already, so the numbers from `changes` win
        // over these.
        numbers.insert({{0, 'B' | 'M' << 8},
                        {2, static_cast<int>(file.size())},
                        {10, 58},
                        {14, 40},
                        {18, 5},
                        {22, 4},
                        {26, 1 | 8 << 16},
                        {30, 1}});
        // The map goes through the offsets upwards, and that matters: the four bytes written at 0
        // reach into the size at 2, which is then written over them.
        for (const auto& [offset, number] : numbers)
            std::memcpy(&file[offset], &number, 4);
        // The name is the same each time, so a second Write in a test replaces the first file.
        const std::string name = folder.GetPath() / "mask.bmp";
        std::ofstream(name).write(reinterpret_cast<const char*>(file.data()), std::ssize(file));
        return OpenNativePath(name.c_str());
    }
    static std::string Describe(const BitmapMask& mask) {
        std::string text;
        for (float y = 0; y < 4; ++y, text += '|')
            for (float x = 0; x <= 5; ++x)
                text += static_cast<char>('0' + mask.SampleRLE8({x, y}));
        return text;
    }

    TemporaryFolder folder;
};
}

TEST_F(Masks, AreReadFromTheBottomUpAsFarAsTheFileGoes) {
    EXPECT_EQ(Describe(*BitmapMask::Load(Write(Runs))), "004400|000000|123990|777770|");
    // A negative height is read like a positive one, still from the bottom.
    EXPECT_EQ(Describe(*BitmapMask::Load(Write(Runs, {{22, -4}}))), "004400|000000|123990|777770|");
    // The run promises 200 bytes and the file holds one. What was read until then stays, and the
    // rest is 0.
    EXPECT_EQ(Describe(*BitmapMask::Load(Write({5, 7, 0, 0, 0, 200, 1}))), "000000|000000|100000|777770|");
    EXPECT_EQ(Describe(*BitmapMask::Load(Write({0, 2, 1}))), "000000|000000|000000|000000|");
}

TEST_F(Masks, OtherFilesAreRefused) {
    // The file has 58 + 22 = 80 bytes, so 81 points past its end, as a size and as the start of
    // the data.
    const std::pair<const unsigned, int> faults[] = {{0, 'B'}, {2, 81}, {10, 81}, {14, 12}, {18, 0}, {26, 1}, {30, 0}};
    for (const auto& fault : faults)
        EXPECT_FALSE(BitmapMask::Load(Write(Runs, {fault}))) << "at " << fault.first;
}

TEST_F(Masks, AreSharedWhileSomebodyHoldsThem) {
    const RefPointer<BitmapMaskFactory> factory = BitmapMaskFactory::Instance();
    RefPointer<BitmapMask> mask = factory->Get(Write(Runs));
    // The same path, now with a width of 9. The factory doesn't read it again while `mask` holds
    // the old one.
    const Path changed = Write(Runs, {{18, 9}});
    EXPECT_EQ(factory->Get(changed), mask);
    mask = nullptr;
    EXPECT_EQ(factory->Get(changed)->GetSize().x, 9);
}

TEST_F(Masks, GiveAControlItsShape) {
    using enum BitmapSelectionMask::Hit;
    const RefPointer<BitmapMask> bitmap = BitmapMask::Load(Write(Runs));
    BitmapSelectionMask shape;
    EXPECT_FALSE(shape.SetMask(*bitmap, Rect(0, 0, 6, 4)) || shape.HitTest({0, 0}));
    // The two lower rows, mirrored.
    ASSERT_TRUE(shape.SetMask(*bitmap, Rect(5, 2, 0, 4)));
    // Mirrored, x = 0 falls on column 5, just outside the bitmap, so there is nothing to sample.
    EXPECT_FALSE(shape.SetSampleFromPoint({0, 0}, WhereEqual));
    for (const auto hit : {WhereEqual, WhereDifferent}) {
        // This is column 4 of the row 12399, a 9. Points 2 and 3 fall on 9 and 3, and {1, 2} lies
        // below the bitmap, which counts as different.
        ASSERT_TRUE(shape.SetSampleFromPoint({1, 0}, hit));
        EXPECT_EQ(shape.HitTest({2, 0}), hit == WhereEqual);
        EXPECT_EQ(shape.HitTest({3, 0}), hit == WhereDifferent);
        EXPECT_EQ(shape.HitTest({1, 2}), hit == WhereDifferent);
    }
}
}
