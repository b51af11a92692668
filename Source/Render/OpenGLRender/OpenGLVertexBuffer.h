#pragma once
#include "Render/OpenGLRender/GLState.h"

namespace PLOQ {
class OpenGLRender;

// Geometry in the program's memory, which travels with each draw; and what all vertex buffers have in common.
class OpenGLVertexBuffer : public VertexBuffer {
public:
    OpenGLVertexBuffer(OpenGLRender& renderer, const CreateArgs& args);

    unsigned GetVertexCount() const override { return vertexCount; }
    bool SetVertexCount(unsigned count) override;
    unsigned GetVertexCapacity() const override { return vertexCapacity; }
    unsigned GetIndexCount() const override { return indexCount; }
    bool SetIndexCount(unsigned count) override;
    unsigned GetIndexCapacity() const override { return indices.Size(); }
    unsigned GetAverageNormalCount() const override { return 0; }
    unsigned GetRoundEdgeDataCount() const override { return 0; }
    unsigned GetPositionSetCount() const override { return positionSetCount; }

    bool SetPositions(const float* source, unsigned first, unsigned count, unsigned set, ByteOrder order) override;
    bool SetPositionsRaw(const void* source, unsigned first, unsigned count, unsigned set) override;
    bool SetNormals(const float* source, ByteOrder order) override;
    bool SetNormalsRaw(const void* source, unsigned first, unsigned count) override;
    bool SetAverageNormalsRaw(const void*, unsigned) override { return false; }
    bool SetRoundEdgeDataRaw(const void*, unsigned) override { return false; }
    bool SetAverageNormalIndicesRaw(const void*, unsigned) override { return false; }
    bool SetRoundEdgeDataOffsetsRaw(const void*, unsigned) override { return false; }
    bool SetColorsRaw(const void* source, unsigned first, unsigned count, unsigned set) override;
    unsigned GetTexCoordSetCount() const override { return texCoords.Size(); }
    bool SetTexCoords(const float* source, unsigned set, ByteOrder order) override;
    bool SetTexCoordsRaw(const void* source, unsigned set) override;
    bool SetIndices(const int* source, unsigned first, unsigned count, int base) override;

    bool Seal() override { return true; }

    const float* GetPositions(int* stride, unsigned set) const override;
    const float* GetNormals(int* stride) const override;
    const float* GetAverageNormals(int*) const override { return nullptr; }
    const std::uint32_t* GetRoundEdgeData() const override { return nullptr; }
    const std::uint32_t* GetAverageNormalIndices() const override { return nullptr; }
    const std::uint32_t* GetRoundEdgeDataOffsets() const override { return nullptr; }
    const float* GetTexCoords(int* stride, unsigned set) const override;
    const float* GetColors(int* stride) const override;
    const std::uint32_t* GetIndices() const override { return indices.Data(); }

    void SetPrimitiveType(PrimitiveType type) override;

    // For the renderer.
    virtual void BindExtraTextures() {}
    virtual void UnbindExtraTextures() {}
    virtual void Draw();

protected:
    // One property of all vertices, `components` floats each, at a place in `data`.
    struct Stream {
        unsigned components = 0;
        std::size_t offset = 0;
    };

    // The streams as OpenGL finds them in a block that begins at `base`, or, when it is null, in a buffer object.
    VertexArrays DescribeArrays(const float* base) const;
    // For buffers that are drawn from the graphics card.
    void DropCopies();
    // The floats from there on, or the indices, are different now.
    virtual void OnDataChanged(std::size_t /*offset*/, std::size_t /*count*/) {}
    virtual void OnIndicesChanged(unsigned /*first*/, unsigned /*count*/) {}

    const RefPointer<OpenGLRender> render;
    unsigned vertexCount, vertexCapacity, indexCount;
    GLenum mode = GL_TRIANGLES;
    // Where OpenGL finds the streams and the indices.
    VertexArrays arrays;
    const void* indexStart;
    // All floats in one block: first what is drawn, which ends at drawnSize, then further sets of positions and
    // colours.
    BasicArray<float> data;
    std::size_t drawnSize = 0;
    Stream positions, normals, colors;
    BasicArray<Stream> texCoords;
    BasicArray<std::uint32_t> indices;

private:
    Stream Reserve(unsigned components, std::size_t& size) const;
    const float* Find(const Stream& stream, int* stride) const;
    bool Write(const Stream& stream, const void* source, unsigned first, unsigned count,
               ByteOrder order = ByteOrder::Native);
    // Of which the first is drawn.
    Stream FindSet(const Stream& drawn, const Stream& further, unsigned setCount, unsigned set) const;

    unsigned positionSetCount, colorSetCount;
    Stream furtherPositions, furtherColors;
};
}
