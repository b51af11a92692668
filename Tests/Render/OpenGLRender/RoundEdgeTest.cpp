/*
 * Tests how the data of rounded edges are packed into textures and found again by a shader. The
 * first tests call RoundEdgeDataTextureCreator directly and compare texture sizes and texel
 * addresses with numbers worked out by hand. The last one fills a round-edge vertex buffer, draws
 * it with a shader that follows those addresses, and checks the colours. Rows are addressed in
 * units of 1/16384 of the height, so tests and shader must agree on that scale.
 */
#include "Render/RoundEdgeDataTextureCreator.h"
#include "Support/DrawingTest.h"

namespace PLOQ {
using RoundEdgeTest = DrawingTest;

// A graphics card that holds only small textures.
class SmallCard : public OpenGLRender {
public:
    SmallCard(OpenGLWindow& window, int size) : OpenGLRender(window, 0), textureSize(size) {}
    // Replaces the limit of the real card, so that the results don't depend on the machine.
    int GetMaxTextureSize() const override { return textureSize; }

private:
    const int textureSize;
};

static void ExpectAddress(const TexelAddress& address, int x, int y) {
    EXPECT_EQ(address.x, x);
    EXPECT_EQ(address.y, y);
}

TEST_F(RoundEdgeTest, DataFitTheirTextures) {
    const RefPointer<SmallCard> card(new SmallCard(*window, 4096));
    ASSERT_TRUE(card->Initialise());
    RoundEdgeDataTextureCreator creator(*card);
    std::vector<float> numbers(3 * 3000);
    const std::uint32_t places[] = {0, 3, 5};

    // A vertex takes two texels, position and normal, so a row of 32 holds 16 vertices. 100
    // vertices need 7 rows, which become 8, the next power of two.
    auto data = creator.BuildVertexTexture(numbers.data(), numbers.data(), 100, places, 3);
    EXPECT_EQ(data.texture->GetSize(), Vector2(32, 8));
    data = creator.BuildVertexTexture(numbers.data(), numbers.data(), 8, places, 3);
    // 16 texels would fit in one row, but the texture is still 2 high. Vertex 5 starts at texel
    // 10.
    EXPECT_EQ(data.texture->GetSize(), Vector2(32, 2));
    ExpectAddress(data.addresses[2], 10, 0);
    data = creator.BuildVertexTexture(numbers.data(), numbers.data(), 3000, std::array{2999u}.data(), 1);
    EXPECT_EQ(data.texture->GetSize(), Vector2(32, 256));
    // Vertex 2999 starts at texel 5998, which is 187 * 32 + 14: column 14 of row 187. With 256
    // rows, a row is 16384 / 256 = 64 units high.
    ExpectAddress(data.addresses[0], 14, 187 * 16384 / 256);

    data = creator.BuildAverageNormalTexture(numbers.data(), 4, places, 3);
    EXPECT_EQ(data.texture->GetSize(), Vector2(2, 2));
    // Normal 3 lies in column 1 of row 1. Here both coordinates are scaled: 1 * 16384 / 2 = 8192.
    ExpectAddress(data.addresses[1], 8192, 8192);
    // Without normals and indices there is still an address for each of the 3 corners.
    data = creator.BuildAverageNormalTexture(numbers.data(), 0, nullptr, 3);
    EXPECT_EQ(data.addresses.Size(), 3u);

    const std::uint32_t values[300] = {}, offsets[] = {0, 16, 256};
    // A texel holds four values, so offset 16 is texel 4. A row of 64 texels holds 256 values, so
    // offset 256 begins row 1, at 16384 / 2.
    data = creator.BuildRoundEdgeDataTexture(values, 10, offsets, 3);
    EXPECT_EQ(data.texture->GetSize(), Vector2(64, 2));
    ExpectAddress(data.addresses[1], 4, 0);
    ExpectAddress(data.addresses[2], 0, 8192);

    const RefPointer<SmallCard> smaller(new SmallCard(*window, 32));
    ASSERT_TRUE(smaller->Initialise());
    // 3000 vertices need 256 rows, more than the 32 allowed. The result then has neither a texture
    // nor addresses.
    data = RoundEdgeDataTextureCreator(*smaller).BuildVertexTexture(numbers.data(), numbers.data(), 3000, places, 3);
    EXPECT_FALSE(data.texture);
    EXPECT_TRUE(data.addresses.IsEmpty());
}

TEST_F(RoundEdgeTest, BlocksOfSeveralPartsDontOverlap) {
    // Counts are rounded up to whole rows of 256 values, so the next part begins on a new row: 257
    // values take 512. Nothing takes no room.
    const struct {
        unsigned count, room;
    } cases[] = {{0, 0}, {1, 256}, {4, 256}, {256, 256}, {257, 512}, {260, 512}};
    for (const auto& c : cases)
        EXPECT_EQ(AlignRoundEdgeDataCount(c.count), c.room);
}

// Each corner finds its position, texture coordinates, average normal and round-edge values.
TEST_F(RoundEdgeTest, ShadersFindTheDataOfEachCorner) {
    // The vertex carries an address instead of a position. Adding 0.5 moves the column to the
    // middle of its texel and keeps the row from falling on a border. The normal is one texel to
    // the right of the position, and the edge value is the fourth number of its texel.
    folder.Write("corner.vert", R"(
        uniform sampler2D VertexTexture, PackedAverageNormalTexture, PackedRoundEdgeDataTexture;
        uniform float vertexNormalTexelOffset, packedRedTexelOffset;
        varying vec3 color;
        void main() {
            vec2 place = vec2((gl_Vertex.x + 0.5) * vertexNormalTexelOffset, (gl_Vertex.y + 0.5) / 16384.0);
            vec4 position = vec4(texture2D(VertexTexture, place).xyz, 1.0);
            vec3 normal = texture2D(VertexTexture, place + vec2(vertexNormalTexelOffset, 0.0)).xyz;
            float average = texture2D(PackedAverageNormalTexture, (gl_MultiTexCoord3.xy + 0.5) / 16384.0).x;
            float edge = texture2D(PackedRoundEdgeDataTexture, vec2((gl_MultiTexCoord2.x + 0.5) * packedRedTexelOffset,
                                                                    (gl_MultiTexCoord2.y + 0.5) / 16384.0)).w;
            color = vec3(average, edge, gl_MultiTexCoord0.y * normal.z);
            gl_Position = gl_ModelViewProjectionMatrix * position;
        })");
    folder.Write("corner.frag", "varying vec3 color; void main() { gl_FragColor = vec4(color, 1.0); }");
    folder.Write("corner.sh", "<Shader VertexShader='corner.vert' PixelShader='corner.frag'/>");
    Shader::LoadArgs shaderArgs(folder.GetPath("corner.sh"));
    const RefPointer<Shader> shader = render->CreateShader(shaderArgs);
    ASSERT_TRUE(shader);
    // These are the units that BindExtraTextures fills; draw reads the textures' widths back from
    // 4 and 6.
    shader->SetUniformInt1("VertexTexture", 4);
    shader->SetUniformInt1("PackedAverageNormalTexture", 5);
    shader->SetUniformInt1("PackedRoundEdgeDataTexture", 6);

    // Two triangles that share no values.
    VertexBuffer::CreateArgsRoundEdge args(4, 6, 32, 2);
    args.withNormals = true;
    args.texCoordDims = {2};
    const RefPointer<VertexBuffer> buffer = render->CreateVertexBuffer(args);
    ASSERT_TRUE(buffer);
    const float positions[] = {0, 0, 0, 100, 0, 0, 0, 100, 0, 100, 100, 0};
    const float normals[] = {0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1}, coordinates[] = {0, 1, 0, 1, 0, 1, 0, 1};
    const float averageNormals[] = {0, 0, 0, 1, 0, 0};
    float edges[32] = {};
    // Fourth value of the first texel of each block; the blocks start at offsets 0 and 16.
    edges[3] = 1;
    edges[16 + 3] = 0.5f;
    const int indices[] = {0, 1, 2, 2, 1, 3};
    // One entry for each corner, not for each vertex: vertices 1 and 2 belong to both triangles
    // but use other values in each.
    const std::uint32_t averageIndices[] = {0, 0, 0, 1, 1, 1}, offsets[] = {0, 0, 0, 16, 16, 16};
    buffer->SetPositionsRaw(positions, 0, 4, 0);
    buffer->SetNormalsRaw(normals, 0, 4);
    buffer->SetTexCoordsRaw(coordinates, 0);
    buffer->SetIndices(indices, 0, 6, 0);
    EXPECT_TRUE(buffer->SetAverageNormalsRaw(averageNormals, 2));
    EXPECT_TRUE(buffer->SetRoundEdgeDataRaw(edges, 32));
    EXPECT_TRUE(buffer->SetAverageNormalIndicesRaw(averageIndices, 6));
    EXPECT_TRUE(buffer->SetRoundEdgeDataOffsetsRaw(offsets, 6));
    // One more than the buffer was made for.
    EXPECT_FALSE(buffer->SetAverageNormalsRaw(averageNormals, 3));

    const auto draw = [&] {
        BeginPicture();
        // Must come first, as the next lines ask the bound textures for their widths.
        render->BindExtraTextures(buffer.Get());
        shader->SetUniformFloat1("vertexNormalTexelOffset", 1 / render->GetTexture(4)->GetAllocatedSize().x);
        shader->SetUniformFloat1("packedRedTexelOffset", 1 / render->GetTexture(6)->GetAllocatedSize().x);
        render->SetShader(shader.Get());
        render->SetVertexBuffer(buffer.Get());
        render->DrawVertexBuffer();
        render->UnbindExtraTextures(buffer.Get());
        const QImage picture = ReadPicture();
        render->EndFrame();
        return picture;
    };
    QImage picture = draw();
    // The first triangle has average 0, edge 1 and normal 1, thus cyan. The second has 1, 0.5 and
    // 1, thus 0xFF80FF. The third pixel lies outside both.
    EXPECT_EQ(picture.pixel(20, 20), 0xFF00FFFFu);
    EXPECT_EQ(picture.pixel(80, 80), 0xFFFF80FFu);
    EXPECT_EQ(picture.pixel(120, 20), 0xFF000000u);

    // What is set later is drawn too.
    const float wider[] = {200, 0, 0};
    // Moves vertex 1 from x 100 to 200, which brings (120, 20) into the first triangle.
    buffer->SetPositionsRaw(wider, 1, 1, 0);
    picture = draw();
    EXPECT_EQ(picture.pixel(120, 20), 0xFF00FFFFu);

    // After sealing, the buffer takes no positions and gives no normals, but draws the same
    // picture.
    EXPECT_TRUE(buffer->Seal());
    EXPECT_FALSE(buffer->SetPositionsRaw(positions, 0, 4, 0));
    EXPECT_FALSE(buffer->GetNormals(nullptr));
    EXPECT_EQ(draw(), picture);
}
}
