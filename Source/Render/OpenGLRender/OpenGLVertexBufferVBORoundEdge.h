#pragma once
#include "Render/OpenGLRender/OpenGLVertexBuffer.h"
#include "Render/RoundEdgeDataTextureCreator.h"

namespace PLOQ {
// Geometry for shaders that round its edges. They read positions, normals and edges from textures; what is drawn are
// corner after corner, each with the addresses of its texels:
//
//     gl_Vertex.xy          position, on unit 4; the normal is the texel behind it
//     gl_MultiTexCoord0     texture coordinates, if there are any
//     gl_MultiTexCoord2.xy  round-edge data, on unit 6
//     gl_MultiTexCoord3.xy  average normal, on unit 5, if there are several
//
// Changes reach the graphics card when the textures are bound the next time.
class OpenGLVertexBufferVBORoundEdge : public OpenGLVertexBuffer {
public:
    OpenGLVertexBufferVBORoundEdge(OpenGLRender& renderer, const CreateArgsRoundEdge& args);
    ~OpenGLVertexBufferVBORoundEdge() override;
    // False when the card has no room.
    [[nodiscard]] bool Create(bool dynamic);

    unsigned GetAverageNormalCount() const override { return averageNormals.Size() / 3; }
    unsigned GetRoundEdgeDataCount() const override { return roundEdgeData.Size(); }
    bool SetAverageNormalsRaw(const void* source, unsigned count) override;
    bool SetRoundEdgeDataRaw(const void* source, unsigned count) override;
    bool SetAverageNormalIndicesRaw(const void* source, unsigned count) override;
    bool SetRoundEdgeDataOffsetsRaw(const void* source, unsigned count) override;
    const float* GetAverageNormals(int* stride) const override;
    const std::uint32_t* GetRoundEdgeData() const override { return roundEdgeData.Data(); }
    const std::uint32_t* GetAverageNormalIndices() const override { return averageNormalIndices.Data(); }
    const std::uint32_t* GetRoundEdgeDataOffsets() const override { return roundEdgeDataOffsets.Data(); }

    bool Seal() override;

    void BindExtraTextures() override;
    void UnbindExtraTextures() override;
    void Draw() override;

protected:
    void OnDataChanged(std::size_t offset, std::size_t count) override;
    void OnIndicesChanged(unsigned first, unsigned count) override;

private:
    template <class T> bool Replace(BasicArray<T>& target, const void* source, std::size_t count);
    // False when the card has no room for the texture.
    bool Update(RoundEdgeDataTextureCreator::Data&& built, RefPointer<Texture>& texture, const VertexStream& addresses);
    void UpdateTexCoords();
    void UploadChanges();
    bool CanBeDrawn() const { return !hasFailed && !areVerticesStale && !areEdgesStale; }
    bool HasAverageNormals() const { return GetAverageNormalCount() > 1; }

    BasicArray<float> averageNormals;
    BasicArray<std::uint32_t> roundEdgeData;
    // One for each index.
    BasicArray<std::uint32_t> averageNormalIndices, roundEdgeDataOffsets;

    // What has yet to be brought to the card.
    bool areVerticesStale = true, areEdgesStale = true, areTexCoordsStale = true;
    // The data are too many for any texture of the card, which shows nothing then.
    bool hasFailed = false;
    RefPointer<Texture> vertexTexture, averageNormalTexture, roundEdgeTexture;
    GLuint buffer = 0;
};
}
