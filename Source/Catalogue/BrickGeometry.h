#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Object.h"
#include "Foundation/Vector2.h"
#include "Foundation/Vector3.h"
#include <cstdint>

namespace PLOQ {
class File;

// The mesh of one face of a design, in triangles that go round counter-clockwise as seen from outside. Everything that
// indexes something has been checked when it was read.
class BrickGeometry : public Object {
public:
    enum Flags : unsigned {
        HasTextureCoordinates = 0x1,
        HasNormals = 0x2,
        HasFlexWeights = 0x4,
        HasExtraData = 0x8,
        HasRoundEdges = 0x10,
        HasAverageNormals = 0x20,
    };
    // How strongly a bone moves a vertex.
    struct FlexWeight {
        std::uint32_t bone;
        float weight;
    };

    // Whether meshes are to bring what rounded edges need; then those without it are refused. Set once, when the
    // renderer knows what the graphics card can do.
    static void SetLoadRoundEdgeData(bool load);
    static bool GetLoadRoundEdgeData();

    // Zeros for so many vertices and indices, with the arrays that the flags name.
    virtual void Allocate(unsigned vertexCount, unsigned indexCount, unsigned flags);
    [[nodiscard]] virtual bool Read(File& file);
    [[nodiscard]] virtual bool Write(File& file) const;

    unsigned GetVertexCount() const { return positions.Size(); }
    unsigned GetIndexCount() const { return indices.Size(); }
    unsigned GetAverageNormalCount() const { return averageNormals.Size(); }
    unsigned GetRoundEdgeValueCount() const { return roundEdgeValues.Size(); }
    // The bones that move a vertex of a flexible design; null when the mesh has none. `count` receives how many.
    const FlexWeight* GetFlexWeights(unsigned vertex, unsigned& count) const;

    // By vertex; empty when the mesh lacks them.
    BasicArray<Vector3> positions;
    BasicArray<Vector3> normals;
    BasicArray<Vector2> textureCoordinates;
    BasicArray<std::uint32_t> indices;

    // For rounded edges. The first two of each pair are tables, the others name an entry of them for each index.
    // Round-edge values stand in groups of four and are named by the place of the first.
    BasicArray<Vector3> averageNormals;
    BasicArray<std::uint32_t> roundEdgeValues;
    BasicArray<std::uint32_t> averageNormalIndices;
    BasicArray<std::uint32_t> roundEdgeValueIndices;

    // Lists of weights, one behind another: a count, then the weights. By vertex: the byte at which its list begins.
    BasicArray<unsigned char> flexWeightData;
    BasicArray<std::uint32_t> vertexFlexWeights;

    // Kept as it is in the file.
    std::uint32_t extraValue = 0;
    BasicArray<unsigned char> extraData;

private:
    unsigned GetFlags() const;
    bool ReadBody(File& file, unsigned vertexCount, unsigned indexCount, unsigned flags);
    bool AreReferencesValid() const;
    bool AreFlexWeightsValid() const;
};
}
