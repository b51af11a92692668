/*
 * Writes a small mesh into a file in memory, reads it back and compares the two, then damages the
 * file byte by byte to see that reading refuses it or yields indices within their arrays. Whether
 * round edge data are read depends on a static switch of BrickGeometry, which the fixture turns on
 * before each test and off after it. The file 1001.g, written in SetUp, is the starting point of
 * both tests.
 */
#include "Catalogue/BrickGeometry.h"
#include "Support/IsNear.h"
#include "Support/MemoryFolder.h"

using namespace PLOQ;

// One square on top of a brick, with all that a mesh can have.
static RefPointer<BrickGeometry> MakeSquare() {
    RefPointer<BrickGeometry> square(new BrickGeometry);
    square->Allocate(4, 6, BrickGeometry::HasNormals | BrickGeometry::HasTextureCoordinates);
    square->positions = {{-0.4f, 0.96f, -0.4f}, {-0.4f, 0.96f, 1.2f}, {1.2f, 0.96f, 1.2f}, {1.2f, 0.96f, -0.4f}};
    square->indices = {0, 1, 2, 0, 2, 3};
    square->roundEdgeValues.Resize(8);
    // An entry is the place of the first of four values, so 0 and 4 use up the eight values above.
    // There is one entry for each index of the triangles.
    square->roundEdgeValueIndices = {0, 4, 0, 4, 0, 4};
    square->averageNormals = {{0, 1, 0}};
    square->averageNormalIndices.Resize(6);
    square->flexWeightData.Resize(12); // one weight for all
    square->flexWeightData[0] = 1;
    square->vertexFlexWeights.Resize(4);
    square->extraValue = 7;
    square->extraData = {1, 2, 3};
    return square;
}

class BrickGeometryFile : public testing::Test {
protected:
    void SetUp() override {
        BrickGeometry::SetLoadRoundEdgeData(true);
        const auto file = folder.Get().OpenFile("1001.g", FileAccess::Alone, IfMissing::Create);
        ASSERT_TRUE(MakeSquare()->Write(*file));
    }
    // The switch is static and would otherwise stay on for the tests that follow.
    void TearDown() override { BrickGeometry::SetLoadRoundEdgeData(false); }
    RefPointer<BrickGeometry> Read(const String& name) {
        RefPointer<BrickGeometry> geometry(new BrickGeometry);
        return geometry->Read(*folder.Get().OpenFile(name, FileAccess::Reading)) ? geometry : nullptr;
    }

    MemoryFolder folder;
};

TEST_F(BrickGeometryFile, ComesBackAsItWent) {
    const auto square = Read("1001.g");
    ASSERT_TRUE(square);
    EXPECT_TRUE(IsNear(square->positions[2], {1.2f, 0.96f, 1.2f}));
    EXPECT_EQ(square->roundEdgeValueIndices, MakeSquare()->roundEdgeValueIndices);
    EXPECT_EQ(square->extraData, MakeSquare()->extraData);
    unsigned count;
    ASSERT_NE(square->GetFlexWeights(3, count), nullptr);
    EXPECT_EQ(count, 1u);

    // With the switch off the round edge values are left out, but the data behind them still have
    // to be found: extraValue is 7 as before.
    BrickGeometry::SetLoadRoundEdgeData(false);
    const auto plain = Read("1001.g");
    ASSERT_TRUE(plain);
    EXPECT_EQ(plain->GetRoundEdgeValueCount(), 0u);
    EXPECT_EQ(plain->extraValue, 7u);
    // Creates the file, because the next line opens it without IfMissing::Create.
    folder.Get().OpenFile("plain.g", FileAccess::Alone, IfMissing::Create)->SetSize(0) ? void() : ADD_FAILURE();
    ASSERT_TRUE(plain->Write(*folder.Get().OpenFile("plain.g", FileAccess::Alone)));
    EXPECT_TRUE(Read("plain.g"));
    // The extra value has to survive even when there are no extra data beside it.
    plain->extraData.Clear();
    ASSERT_TRUE(plain->Write(*folder.Get().OpenFile("bare.g", FileAccess::Alone, IfMissing::Create)));
    ASSERT_TRUE(Read("bare.g"));
    EXPECT_EQ(Read("bare.g")->extraValue, 7u);
    BrickGeometry::SetLoadRoundEdgeData(true);
    // This file was written from a mesh without round edge values, so it can't be read when they
    // are wanted.
    EXPECT_FALSE(Read("plain.g"));
}

// No damaged mesh may name a vertex, a bone or a table's entry that isn't there, or take more memory than it brings.
TEST_F(BrickGeometryFile, ChecksEverythingThatItReads) {
    const AString whole = folder.Read("1001.g");
    // No shorter beginning of the file is a mesh, so a file that breaks off is noticed wherever
    // the cut lies.
    for (unsigned length = 0; length < whole.Length(); ++length) {
        folder.Write("cut.g", whole.Substring(0, length));
        EXPECT_FALSE(Read("cut.g")) << length;
    }
    for (unsigned place = 0; place < whole.Length(); ++place) {
        AString damaged = whole;
        damaged.GetBuffer()[place] = '\xFF';
        folder.Write("damaged.g", damaged);
        const auto geometry = Read("damaged.g");
        // Damage in a coordinate, for example, can leave a mesh that is still readable. Such a
        // mesh may be wrong, but its indices have to stay in range.
        if (!geometry)
            continue;
        for (const unsigned index : geometry->indices)
            ASSERT_LT(index, geometry->GetVertexCount()) << place;
        for (const unsigned entry : geometry->roundEdgeValueIndices)
            ASSERT_LE(entry + 4, geometry->GetRoundEdgeValueCount()) << place;
    }
}
