/*
 * Checks that a vertex buffer keeps positions, normals, colours, texture coordinates and indices
 * within the sizes it was created with, refuses what goes beyond them, and draws just the indices
 * in use. The buffers come from the fixture's render; data goes in through the setters and is read
 * back through the getters or, for drawing, as pixels. Storing and drawing are tried with dynamic
 * off and on, since both kinds must behave alike.
 */
#include "Support/DrawingTest.h"

namespace PLOQ {
class VertexBufferTest : public DrawingTest {
protected:
    static std::vector<float> Copy(const float* values, std::size_t count) { return {values, values + count}; }
};

TEST_F(VertexBufferTest, KeepsWhatFitsAndRefusesTheRest) {
    for (bool dynamic : {false, true}) {
        VertexBuffer::CreateArgs args(4, 6);
        args.dynamic = dynamic;
        args.withNormals = true;
        args.positionSetCount = 2;
        args.colorSetCount = 2;
        args.texCoordDims = {2, 3};
        const RefPointer<VertexBuffer> buffer = render->CreateVertexBuffer(args);
        ASSERT_TRUE(buffer);
        const float values[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16};
        const int indices[] = {0, 1, 2, 3};

        // Writes 3 vertices from vertex 1 on into set 1, which exactly fills the 4. Vertex 0 of
        // both sets must still read as zero, so a new buffer has to start zeroed.
        EXPECT_TRUE(buffer->SetPositionsRaw(values, 1, 3, 1));
        EXPECT_EQ(Copy(buffer->GetPositions(nullptr, 1), 12), (std::vector<float>{0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9}));
        EXPECT_EQ(Copy(buffer->GetPositions(nullptr, 0), 3), (std::vector<float>{0, 0, 0}));
        EXPECT_TRUE(buffer->SetNormals(values, ByteOrder::Native));
        EXPECT_TRUE(buffer->SetColorsRaw(values, 0, 4, 0));
        EXPECT_TRUE(buffer->SetTexCoordsRaw(values, 1));
        int stride = 0;
        EXPECT_EQ(Copy(buffer->GetTexCoords(&stride, 1), 12), Copy(values, 12));
        EXPECT_EQ(stride, 12);
        EXPECT_EQ(Copy(buffer->GetNormals(nullptr), 12), Copy(values, 12));
        EXPECT_EQ(Copy(buffer->GetColors(&stride), 16), Copy(values, 16));
        // Fills slots 2 to 5 and adds 100 to each index, so slot 5 holds 3 + 100 = 103. That is
        // far above the 4 vertices and still accepted: the range of slots is checked here, not the
        // vertices they name.
        EXPECT_TRUE(buffer->SetIndices(indices, 2, 4, 100));
        EXPECT_EQ(buffer->GetIndices()[5], 103u);

        EXPECT_FALSE(buffer->SetPositionsRaw(values, 2, 3, 0));
        // Start and count add up to 1 in 32 bits, so a range check that simply adds them would let
        // this through.
        EXPECT_FALSE(buffer->SetPositionsRaw(values, 0xFFFFFFFF, 2, 0));
        EXPECT_FALSE(buffer->SetPositionsRaw(values, 0, 1, 2));
        EXPECT_FALSE(buffer->SetColorsRaw(values, 0, 1, 2));
        EXPECT_FALSE(buffer->SetTexCoordsRaw(values, 2));
        EXPECT_FALSE(buffer->SetIndices(indices, 3, 4, 0));
        EXPECT_FALSE(buffer->SetVertexCount(5));
        EXPECT_FALSE(buffer->SetIndexCount(7));
        EXPECT_FALSE(buffer->SetRoundEdgeDataRaw(values, 1));
    }
}

TEST_F(VertexBufferTest, TurnsTheBytesOfOtherMachines) {
    VertexBuffer::CreateArgs args(1, 1);
    const RefPointer<VertexBuffer> buffer = render->CreateVertexBuffer(args);
    // The floats 1, 2 and -3 with their high bytes first, such as 0x3F800000 for 1.
    const unsigned char one[12] = {0x3F, 0x80, 0, 0, 0x40, 0, 0, 0, 0xC0, 0x40, 0, 0};
    EXPECT_TRUE(buffer->SetPositions(reinterpret_cast<const float*>(one), 0, 1, 0, ByteOrder::Reversed));
    EXPECT_EQ(Copy(buffer->GetPositions(nullptr, 0), 3), (std::vector<float>{1, 2, -3}));
}

TEST_F(VertexBufferTest, DrawsTheIndicesInUse) {
    for (bool dynamic : {false, true}) {
        VertexBuffer::CreateArgs args(8, 12);
        args.dynamic = dynamic;
        const RefPointer<VertexBuffer> buffer = render->CreateVertexBuffer(args);
        const float squares[] = {0, 0, 0, 10, 0, 0, 0, 10, 0, 10, 10, 0, 20, 0, 0, 30, 0, 0, 20, 10, 0, 30, 10, 0};
        const int indices[] = {0, 1, 2, 2, 1, 3};
        buffer->SetPositionsRaw(squares, 0, 8, 0);
        buffer->SetIndices(indices, 0, 6, 0);
        // The second square reuses the six indices with 4 added, which gives 4, 5, 6, 6, 5, 7.
        buffer->SetIndices(indices, 6, 6, 4);
        for (unsigned count : {12u, 6u}) {
            BeginPicture();
            // With 6 in use the second square is left out and (25, 5) stays black, though its
            // indices are still stored.
            buffer->SetIndexCount(count);
            render->SetVertexBuffer(buffer.Get());
            render->DrawVertexBuffer();
            const QImage picture = ReadPicture();
            EXPECT_EQ(picture.pixel(5, 5), 0xFFFFFFFFu);
            EXPECT_EQ(picture.pixel(25, 5), count == 12 ? 0xFFFFFFFFu : 0xFF000000u);
            render->EndFrame();
        }
    }
}

TEST_F(VertexBufferTest, CannotAlwaysBeMade) {
    VertexBuffer::CreateArgs noVertices(0, 3), noIndices(3, 0), twoSets(3, 3);
    twoSets.texCoordDims = {2, 2};
    VertexBuffer::CreateArgsRoundEdge roundEdge(3, 3, 16, 1);
    EXPECT_FALSE(render->CreateVertexBuffer(noVertices));
    EXPECT_FALSE(render->CreateVertexBuffer(noIndices));
    EXPECT_TRUE(render->CreateVertexBuffer(roundEdge));
    // Later calls go through the new render. The buffers made in these checks are temporaries,
    // gone before render is assigned again.
    render = MakeRender(20);
    EXPECT_FALSE(render->CreateVertexBuffer(roundEdge));
    EXPECT_TRUE(render->CreateVertexBuffer(twoSets));
    render = MakeRender(80);
    EXPECT_FALSE(render->CreateVertexBuffer(twoSets));
}
}
