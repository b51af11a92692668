/*
 * Packs vertex data into float textures and computes for each corner the address of its texel. The
 * Build methods take the same path: FindSize picks sides that are powers of two or gives up, the
 * values are copied into an array of the full size, CreateTexture hands it to the renderer, and
 * TexelFinder turns running texel numbers into addresses. Finder and texture must have the same
 * size, or the addresses point elsewhere.
 */
#include "Render/RoundEdgeDataTextureCreator.h"
#include "Foundation/TraceHook.h"
#include "Render/Render.h"
#include <algorithm>
#include <bit>
#include <cstring>

namespace PLOQ {
// Fractions are counted in this many steps, so a texture must not have more rows than that.
static constexpr unsigned FractionSteps = 16384;
// Of the smallest round-edge texture, in texels.
static constexpr unsigned RoundEdgeRowLength = 64;

namespace {
// For a texture whose sides are powers of two: this runs for every corner, so it doesn't divide.
class TexelFinder {
public:
    TexelFinder(unsigned width, unsigned height)
        : columnBits(std::countr_zero(width)), stepsOfRow(FractionSteps / height) {}

    // With 64 columns and 4 rows, texel 130 is in column 130 & 63 = 2 and row 130 >> 6 = 2, which
    // gives y = 2 * 4096 = 8192, half the height. As neither side exceeds 16384, both numbers fit
    // into 16 bits.
    TexelAddress Find(std::uint32_t texel) const {
        return {static_cast<std::int16_t>(texel & ((1u << columnBits) - 1)),
                static_cast<std::int16_t>((texel >> columnBits) * stepsOfRow)};
    }

private:
    const int columnBits;
    const unsigned stepsOfRow;
};
}

// 64 bits keep the sum from overflowing for 32-bit counts.
static std::uint64_t DivideRoundingUp(std::uint64_t value, std::uint64_t divisor) {
    return (value + divisor - 1) / divisor;
}

// 300 values become 512, two rows of 64 texels with 4 values each; 0 stays 0.
unsigned AlignRoundEdgeDataCount(unsigned valueCount) {
    return static_cast<unsigned>(4 * RoundEdgeRowLength * DivideRoundingUp(valueCount, 4 * RoundEdgeRowLength));
}

// Picks the narrowest power of two that keeps the rows within the limit, then the height for it.
// For 100000 texels, a limit of 4096 and a minimum width of 32, 100000 / 4096 rounds up to 25, so
// there are 32 columns; 100000 / 32 = 3125 makes 4096 rows.
bool RoundEdgeDataTextureCreator::FindSize(std::uint64_t texelCount, Size minimum, Size& size) const {
    const std::uint64_t largest = std::min(static_cast<unsigned>(render.GetMaxTextureSize()), FractionSteps);
    const std::uint64_t width =
        std::max<std::uint64_t>(std::bit_ceil(DivideRoundingUp(texelCount, largest)), minimum.width);
    const std::uint64_t height =
        std::max<std::uint64_t>(std::bit_ceil(DivideRoundingUp(texelCount, width)), minimum.height);
    size = {static_cast<unsigned>(width), static_cast<unsigned>(height)};
    if (width <= largest && height <= largest)
        return true;
    if (IsTraceVerbose()) {
        String line("RoundEdgeDataTextureCreator: Tried to allocate texture of size ");
        line.AppendUInt64(width);
        line.AppendAscii(" , ");
        line.AppendUInt64(height);
        line.AppendAscii(" . Max texture size is ");
        line.AppendUInt64(largest);
        line.AppendAscii(" , ");
        line.AppendUInt64(largest);
        TraceVerbose(line);
    }
    return false;
}

RefPointer<Texture> RoundEdgeDataTextureCreator::CreateTexture(BasicArray<float>& texels, Size size,
                                                               PixelFormatCode pixelFormat) const {
    Texture::CreateArgs2D args;
    args.wrapMode = Texture::WrapMode::ClampToEdge;
    // The shader needs the stored numbers themselves; a filter that blends would mix neighbouring
    // data.
    args.filter = Texture::Filter::Nearest;
    args.bitmap.width = size.width;
    args.bitmap.height = size.height;
    args.bitmap.pixelFormat = pixelFormat;
    args.bitmap.pitch = static_cast<int>(ComputeRowByteCount(size.width, BitsPerPixel(pixelFormat)));
    args.bitmap.byteSize = static_cast<unsigned>(args.bitmap.pitch) * size.height;
    args.bitmap.pixels = texels.Data();
    return render.CreateTexture(args);
}

RoundEdgeDataTextureCreator::Data
RoundEdgeDataTextureCreator::BuildVertexTexture(const float* positions, const float* normals, unsigned vertexCount,
                                                const std::uint32_t* indices, unsigned indexCount) {
    Data data;
    Size size;
    // Drivers pad short rows, and copy row by row.
    constexpr unsigned shortestRow = 32;
    // Two texels a vertex. As the width is even, a normal is in the same row as its position.
    if (!FindSize(2 * std::uint64_t(vertexCount), {shortestRow, 2}, size))
        return data;
    BasicArray<float> texels;
    texels.Resize(std::size_t(size.width) * size.height * 3);
    for (std::size_t vertex = 0; vertex < vertexCount; ++vertex) {
        std::copy_n(positions + 3 * vertex, 3, texels.Data() + 6 * vertex);
        if (normals)
            std::copy_n(normals + 3 * vertex, 3, texels.Data() + 6 * vertex + 3);
    }
    data.texture = CreateTexture(texels, size, PixelFormats::RGB32F);
    data.addresses.Resize(indexCount);
    const TexelFinder finder(size.width, size.height);
    // Vertex 5 has its position in texel 10 and its normal in 11. FindSize lets through at most
    // 2^28 texels, so doubling the index of an existing vertex can't overflow.
    for (unsigned i = 0; i < indexCount; ++i)
        data.addresses[i] = finder.Find(2 * indices[i]);
    return data;
}

RoundEdgeDataTextureCreator::Data RoundEdgeDataTextureCreator::BuildAverageNormalTexture(const float* normals,
                                                                                         unsigned normalCount,
                                                                                         const std::uint32_t* places,
                                                                                         unsigned indexCount) {
    Data data;
    Size size;
    if (!FindSize(normalCount, {2, 2}, size))
        return data;
    BasicArray<float> texels;
    texels.Resize(std::size_t(size.width) * size.height * 3);
    std::copy_n(normals, std::size_t(normalCount) * 3, texels.Data());
    data.texture = CreateTexture(texels, size, PixelFormats::RGB32F);
    data.addresses.Resize(indexCount);
    const TexelFinder finder(size.width, size.height);
    const unsigned stepsOfColumn = FractionSteps / size.width;
    for (unsigned i = 0; places && i < indexCount; ++i) {
        const auto [column, row] = finder.Find(places[i]);
        // A width of 4 makes 4096 steps a column, so column 3 becomes 12288.
        data.addresses[i] = {static_cast<std::int16_t>(column * stepsOfColumn), row};
    }
    return data;
}

RoundEdgeDataTextureCreator::Data RoundEdgeDataTextureCreator::BuildRoundEdgeDataTexture(const std::uint32_t* values,
                                                                                         unsigned valueCount,
                                                                                         const std::uint32_t* places,
                                                                                         unsigned indexCount) {
    Data data;
    Size size;
    if (!FindSize(DivideRoundingUp(valueCount, 4), {RoundEdgeRowLength, 2}, size))
        return data;
    BasicArray<float> texels;
    texels.Resize(std::size_t(size.width) * size.height * 4);
    // The bits go over as they are, without conversion to float. memcpy must not get a null
    // pointer, even for no bytes.
    if (valueCount)
        std::memcpy(texels.Data(), values, std::size_t(valueCount) * 4);
    data.texture = CreateTexture(texels, size, PixelFormats::RGBA32F);
    data.addresses.Resize(indexCount);
    const TexelFinder finder(size.width, size.height);
    // Places count single values, four to a texel: 260 is in texel 65, which is column 1 of the
    // second row when the width is 64. The remainder is lost, so a group has to start at a
    // multiple of 4.
    for (unsigned i = 0; places && i < indexCount; ++i)
        data.addresses[i] = finder.Find(places[i] / 4);
    return data;
}
}
