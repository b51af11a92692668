#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"
#include "Render/Texture.h"
#include <cstdint>

namespace PLOQ {
class Render;

// Where a shader finds a texel.
struct TexelAddress {
    std::int16_t x = 0, y = 0;
};

// A geometry with round edges is drawn without indices, and its shader reads all data of a vertex from textures of
// floats. This class lays them out, and says for every corner that is drawn where its data lie:
//
//     vertex texture       positions and normals in turn: the normal of a vertex is the texel behind its position
//     round-edge texture   four values a texel
//     average normals      one a texel
//
// In an address, y is the row as a fraction of the height, in 1/16384. x is the number of the column; for average
// normals it is a fraction too.
class RoundEdgeDataTextureCreator {
public:
    struct Data {
        RefPointer<Texture> texture;
        BasicArray<TexelAddress> addresses;
    };

    explicit RoundEdgeDataTextureCreator(Render& renderer) : render(renderer) {}

    // All answer no texture and no addresses when the data are too many for the graphics card; then the geometry can't
    // be drawn. They may have addresses but no texture on a card without float textures. Where `places` is null, all
    // are 0.
    Data BuildVertexTexture(const float* positions, const float* normals, unsigned vertexCount,
                            const std::uint32_t* indices, unsigned indexCount);
    Data BuildAverageNormalTexture(const float* normals, unsigned normalCount, const std::uint32_t* places,
                                   unsigned indexCount);
    Data BuildRoundEdgeDataTexture(const std::uint32_t* values, unsigned valueCount, const std::uint32_t* places,
                                   unsigned indexCount);

private:
    struct Size {
        unsigned width, height;
    };

    bool FindSize(std::uint64_t texelCount, Size minimum, Size& size) const;
    RefPointer<Texture> CreateTexture(BasicArray<float>& texels, Size size, PixelFormatCode pixelFormat) const;

    Render& render;
};

// Room for so many round-edge values where those of several parts lie in one block: each part fills whole rows of the
// smallest round-edge texture, so that no group of values is torn.
unsigned AlignRoundEdgeDataCount(unsigned valueCount);
}
