#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/ObjectFactory.h"
#include <cstdint>

namespace PLOQ {
enum class PrimitiveType { Points, Lines, LineStrip, Triangles, TriangleStrip, TriangleFan };
// Whether numbers lie in memory as this machine has them, or with their bytes reversed.
enum class ByteOrder { Native, Reversed };

// The geometry of one mesh: vertices, what belongs to each of them, and the indices that are drawn.
//
//     VertexBuffer::CreateArgs arguments(4, 6);
//     arguments.withNormals = true;
//     RefPointer<VertexBuffer> buffer = render.CreateVertexBuffer(arguments);
//     buffer->SetPositionsRaw(positions, 0, 4, 0);
//     buffer->SetNormalsRaw(normals, 0, 4);
//     buffer->SetIndices(indices, 0, 6, 0);
//     render.SetVertexBuffer(buffer.Get());
//     render.DrawVertexBuffer();
//
// A setter answers false, and changes nothing, when the buffer has no such array or when the range lies outside it.
// Indices are not checked: each must name a vertex. Contents may change at any time between two draws. Main thread
// only.
class VertexBuffer : public virtual Object {
public:
    struct CreateArgs;
    struct CreateArgsRoundEdge;

    // How many vertices and indices are in use; there is room for as many as were asked for at the start.
    virtual unsigned GetVertexCount() const = 0;
    virtual bool SetVertexCount(unsigned count) = 0;
    virtual unsigned GetVertexCapacity() const = 0;
    virtual unsigned GetIndexCount() const = 0;
    virtual bool SetIndexCount(unsigned count) = 0;
    virtual unsigned GetIndexCapacity() const = 0;
    // 0 for any buffer without round edges.
    virtual unsigned GetAverageNormalCount() const = 0;
    virtual unsigned GetRoundEdgeDataCount() const = 0;
    virtual unsigned GetPositionSetCount() const = 0;

    // Three floats a vertex, from vertex `first` on. Set 0 is drawn.
    virtual bool SetPositions(const float* source, unsigned first, unsigned count, unsigned set, ByteOrder order) = 0;
    virtual bool SetPositionsRaw(const void* source, unsigned first, unsigned count, unsigned set) = 0;
    // Three floats for every vertex in use.
    virtual bool SetNormals(const float* source, ByteOrder order) = 0;
    virtual bool SetNormalsRaw(const void* source, unsigned first, unsigned count) = 0;

    // For round edges only. Every index has a normal that is the average of the faces that meet there, and a place in
    // the round-edge data, counted in 32-bit values. A table of one average normal doesn't reach the shaders.
    virtual bool SetAverageNormalsRaw(const void* source, unsigned count) = 0;
    virtual bool SetRoundEdgeDataRaw(const void* source, unsigned count) = 0;
    virtual bool SetAverageNormalIndicesRaw(const void* source, unsigned count) = 0;
    virtual bool SetRoundEdgeDataOffsetsRaw(const void* source, unsigned count) = 0;

    // Red, green, blue and alpha as floats. Set 0 is drawn.
    virtual bool SetColorsRaw(const void* source, unsigned first, unsigned count, unsigned set) = 0;
    virtual unsigned GetTexCoordSetCount() const = 0;
    // As many floats a vertex as the set has dimensions, for every vertex in use.
    virtual bool SetTexCoords(const float* source, unsigned set, ByteOrder order) = 0;
    virtual bool SetTexCoordsRaw(const void* source, unsigned set) = 0;
    // `base` is added to every index.
    virtual bool SetIndices(const int* source, unsigned first, unsigned count, int base) = 0;

    // Nothing will be set or read any more: what lies on the graphics card is kept there alone, which halves its
    // memory. Setters may then answer false, and the arrays be null. False when the card has no room for all: such a
    // buffer draws nothing.
    [[nodiscard]] virtual bool Seal() = 0;

    // The arrays as they were set, or null. `stride` becomes the bytes from one vertex to the next; it may be null.
    virtual const float* GetPositions(int* stride, unsigned set) const = 0;
    virtual const float* GetNormals(int* stride) const = 0;
    virtual const float* GetAverageNormals(int* stride) const = 0;
    virtual const std::uint32_t* GetRoundEdgeData() const = 0;
    virtual const std::uint32_t* GetAverageNormalIndices() const = 0;
    virtual const std::uint32_t* GetRoundEdgeDataOffsets() const = 0;
    virtual const float* GetTexCoords(int* stride, unsigned set) const = 0;
    virtual const float* GetColors(int* stride) const = 0;
    virtual const std::uint32_t* GetIndices() const = 0;

    // Triangles until set.
    virtual void SetPrimitiveType(PrimitiveType type) = 0;
};

struct VertexBuffer::CreateArgs : ObjectFactoryArgs {
    CreateArgs(unsigned vertices, unsigned indices) : vertexCount(vertices), indexCount(indices) {}

    // Neither may be 0.
    unsigned vertexCount, indexCount;
    unsigned positionSetCount = 1;
    // For contents that change nearly every frame: they stay in the program's memory and travel with each draw.
    bool dynamic = false;
    bool withNormals = false;
    unsigned colorSetCount = 0;
    // One entry a set of texture coordinates: how many floats a vertex has. More than one set needs multitexturing.
    BasicArray<unsigned> texCoordDims;
};

// A buffer whose edges are drawn round by a shader. Null without shaders.
struct VertexBuffer::CreateArgsRoundEdge : CreateArgs {
    CreateArgsRoundEdge(unsigned vertices, unsigned indices, unsigned roundEdgeData, unsigned averageNormals)
        : CreateArgs(vertices, indices), roundEdgeDataCount(roundEdgeData), averageNormalCount(averageNormals) {}

    unsigned roundEdgeDataCount, averageNormalCount;
};
}
