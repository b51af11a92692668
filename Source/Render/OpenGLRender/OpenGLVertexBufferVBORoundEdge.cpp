/*
 * Draws geometry without an index buffer: every index becomes a corner of its own, which carries
 * 2D addresses into textures that hold the vertices, the average normals and the round edge data.
 * Setters only change the copies in memory and mark them stale; UploadChanges later rebuilds the
 * textures and addresses, called from BindExtraTextures or Seal. So Create comes first, then the
 * data, then BindExtraTextures and Draw. Seal uploads what is left and gives up the copies.
 */
#include "Render/OpenGLRender/OpenGLVertexBufferVBORoundEdge.h"
#include "Render/OpenGLRender/GLErrors.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include <cstring>

namespace PLOQ {
static constexpr unsigned VertexTextureUnit = 4, AverageNormalTextureUnit = 5, RoundEdgeTextureUnit = 6;
// The addresses follow the geometry's own texture coordinates, which may therefore use only sets 0
// and 1.
static constexpr unsigned RoundEdgeAddressSet = 2, AverageNormalAddressSet = 3;

OpenGLVertexBufferVBORoundEdge::OpenGLVertexBufferVBORoundEdge(OpenGLRender& renderer, const CreateArgsRoundEdge& args)
    : OpenGLVertexBuffer(renderer, args) {
    averageNormals.Resize(std::size_t(args.averageNormalCount) * 3);
    roundEdgeData.Resize(args.roundEdgeDataCount);
    // Both address lists have one entry per index, as the corners do. Without average normals the
    // first list has no room, and setting any entries in it fails.
    averageNormalIndices.Resize(HasAverageNormals() ? indices.Size() : 0);
    roundEdgeDataOffsets.Resize(indices.Size());
}

OpenGLVertexBufferVBORoundEdge::~OpenGLVertexBufferVBORoundEdge() {
    if (render->MakeCurrent())
        render->GetState().DeleteBuffers(1, &buffer);
}

// Lays out one stream after another, each with an entry for every index. For 36 indices and one
// set of 2D coordinates, positions take bytes 0 to 143, coordinates start at 144 and round edge
// addresses at 432, for 576 bytes in all. Average normal addresses would start there and add 144.
bool OpenGLVertexBufferVBORoundEdge::Create(bool dynamic) {
    // The base constructor described its own block in program memory, which is not what gets drawn
    // here.
    arrays = {};
    std::uintptr_t size = 0;
    const auto reserve = [&](GLint components, GLenum type, std::size_t componentBytes) {
        // The running size serves as the pointer, because with a buffer bound OpenGL reads it as a
        // byte offset.
        const VertexStream stream{components, type, reinterpret_cast<const void*>(size)};
        size += static_cast<std::size_t>(components) * componentBytes * indices.Size();
        return stream;
    };
    arrays.positions = reserve(2, GL_SHORT, sizeof(GLshort));
    for (unsigned set = 0; set < texCoords.Size(); ++set)
        arrays.texCoords[set] = reserve(static_cast<GLint>(texCoords[set].components), GL_FLOAT, sizeof(GLfloat));
    arrays.texCoords[RoundEdgeAddressSet] = reserve(2, GL_SHORT, sizeof(GLshort));
    if (HasAverageNormals())
        arrays.texCoords[AverageNormalAddressSet] = reserve(2, GL_SHORT, sizeof(GLshort));

    CheckGLErrors("earlier calls");
    glGenBuffersARB(1, &buffer);
    arrays.buffer = buffer;
    glBindBufferARB(GL_ARRAY_BUFFER_ARB, buffer);
    glBufferDataARB(GL_ARRAY_BUFFER_ARB, static_cast<GLsizeiptr>(size), nullptr,
                    dynamic ? GL_DYNAMIC_DRAW_ARB : GL_STATIC_DRAW_ARB);
    return CheckGLErrors("glBufferData") == GLResult::Fine;
}

// Copies from the start of the target, whose size was fixed by the constructor, and counts in
// elements rather than bytes. A shorter count leaves the rest as it was.
template <class T>
bool OpenGLVertexBufferVBORoundEdge::Replace(BasicArray<T>& target, const void* source, std::size_t count) {
    if (count > target.Size())
        return false;
    if (count)
        std::memcpy(target.Data(), source, count * sizeof(T));
    areEdgesStale = true;
    return true;
}

bool OpenGLVertexBufferVBORoundEdge::SetAverageNormalsRaw(const void* source, unsigned count) {
    return Replace(averageNormals, source, std::size_t(count) * 3);
}
bool OpenGLVertexBufferVBORoundEdge::SetRoundEdgeDataRaw(const void* source, unsigned count) {
    return Replace(roundEdgeData, source, count);
}
bool OpenGLVertexBufferVBORoundEdge::SetAverageNormalIndicesRaw(const void* source, unsigned count) {
    return Replace(averageNormalIndices, source, count);
}
bool OpenGLVertexBufferVBORoundEdge::SetRoundEdgeDataOffsetsRaw(const void* source, unsigned count) {
    return Replace(roundEdgeDataOffsets, source, count);
}

const float* OpenGLVertexBufferVBORoundEdge::GetAverageNormals(int* stride) const {
    if (stride)
        *stride = 3 * sizeof(float);
    return averageNormals.Data();
}

void OpenGLVertexBufferVBORoundEdge::OnDataChanged(std::size_t offset, std::size_t) {
    // Texture coordinates are the last streams before drawnSize. If they start at 600 and
    // drawnSize is 800, a write at 650 marks them, while one at 300 or at 800 marks the vertices.
    const bool isTexCoord = !texCoords.IsEmpty() && offset >= texCoords.Front().offset && offset < drawnSize;
    (isTexCoord ? areTexCoordsStale : areVerticesStale) = true;
}

void OpenGLVertexBufferVBORoundEdge::OnIndicesChanged(unsigned, unsigned) {
    // Vertex addresses and texture coordinates are both laid out in index order, so both must be
    // rebuilt. The round edge data has index lists of its own and is unaffected.
    areVerticesStale = areTexCoordsStale = true;
}

static void Upload(GLuint buffer, const VertexStream& stream, const void* source, std::size_t bytes) {
    glBindBufferARB(GL_ARRAY_BUFFER_ARB, buffer);
    glBufferSubDataARB(GL_ARRAY_BUFFER_ARB, reinterpret_cast<GLintptr>(stream.data), static_cast<GLsizeiptr>(bytes),
                       source);
}

// Tells two failures apart. An empty address list sets hasFailed, which stops UploadChanges from
// building anything more; a null texture only returns false, so the caller keeps its data stale
// and tries again.
bool OpenGLVertexBufferVBORoundEdge::Update(RoundEdgeDataTextureCreator::Data&& built, RefPointer<Texture>& texture,
                                            const VertexStream& addresses) {
    hasFailed |= built.addresses.IsEmpty();
    texture = built.texture;
    Upload(buffer, addresses, built.addresses.Data(), built.addresses.Size() * sizeof(TexelAddress));
    return texture != nullptr;
}

// Copies the coordinates out once per index, since the draw has no indices to share vertices by.
// With 2 floats each, if entry 2 of the indices is 7, floats 14 and 15 go to places 4 and 5.
void OpenGLVertexBufferVBORoundEdge::UpdateTexCoords() {
    BasicArray<float> corners;
    for (unsigned set = 0; set < texCoords.Size(); ++set) {
        const unsigned dims = texCoords[set].components;
        const float* source = data.Data() + texCoords[set].offset;
        corners.Resize(std::size_t(indices.Size()) * dims);
        for (std::size_t i = 0; i < indices.Size(); ++i)
            std::copy_n(source + std::size_t(indices[i]) * dims, dims, corners.Data() + i * dims);
        Upload(buffer, arrays.texCoords[set], corners.Data(), corners.Size() * sizeof(float));
    }
}

// Brings the card up to date with whatever is marked stale, and needs a current context for it.
// When nothing has changed it builds and uploads nothing.
void OpenGLVertexBufferVBORoundEdge::UploadChanges() {
    RoundEdgeDataTextureCreator creator(*render);
    // What a full card refuses stays stale, and is tried again the next time.
    if (areVerticesStale && !hasFailed)
        areVerticesStale = !Update(creator.BuildVertexTexture(GetPositions(nullptr, 0), GetNormals(nullptr),
                                                              vertexCapacity, indices.Data(), indices.Size()),
                                   vertexTexture, arrays.positions);
    if (areEdgesStale && !hasFailed) {
        // Average normals and round edge data share one flag. If the first texture is refused, the
        // second is not attempted and both are built again next time.
        const bool hasNormals = !HasAverageNormals() ||
                                Update(creator.BuildAverageNormalTexture(averageNormals.Data(), GetAverageNormalCount(),
                                                                         averageNormalIndices.Data(), indices.Size()),
                                       averageNormalTexture, arrays.texCoords[AverageNormalAddressSet]);
        areEdgesStale =
            !hasNormals || !Update(creator.BuildRoundEdgeDataTexture(roundEdgeData.Data(), roundEdgeData.Size(),
                                                                     roundEdgeDataOffsets.Data(), indices.Size()),
                                   roundEdgeTexture, arrays.texCoords[RoundEdgeAddressSet]);
    }
    if (areTexCoordsStale && !hasFailed)
        UpdateTexCoords();
    // Cleared even after a failure, so coordinates are not read again from a block that Seal has
    // dropped.
    areTexCoordsStale = false;
}

// The upload must come before the copies are dropped, as it reads from them. Without a current
// context nothing is dropped, and the caller can try again.
bool OpenGLVertexBufferVBORoundEdge::Seal() {
    if (!render->MakeCurrent())
        return false;
    UploadChanges();
    DropCopies();
    averageNormals = BasicArray<float>();
    for (BasicArray<std::uint32_t>* copy : {&roundEdgeData, &averageNormalIndices, &roundEdgeDataOffsets})
        *copy = BasicArray<std::uint32_t>();
    return CanBeDrawn();
}

// Uploading here lets several changes between two draws cost a single rebuild.
void OpenGLVertexBufferVBORoundEdge::BindExtraTextures() {
    UploadChanges();
    if (!CanBeDrawn())
        return;
    render->SetTexture(vertexTexture.Get(), VertexTextureUnit);
    render->SetTexture(averageNormalTexture.Get(), AverageNormalTextureUnit);
    render->SetTexture(roundEdgeTexture.Get(), RoundEdgeTextureUnit);
}

void OpenGLVertexBufferVBORoundEdge::UnbindExtraTextures() {
    for (unsigned unit : {VertexTextureUnit, AverageNormalTextureUnit, RoundEdgeTextureUnit})
        render->SetTexture(nullptr, unit);
}

void OpenGLVertexBufferVBORoundEdge::Draw() {
    // Until the first BindExtraTextures there is nothing to draw.
    if (!CanBeDrawn())
        return;
    render->GetState().SetVertexArrays(arrays);
    render->PrepareDraw();
    // The corners already stand in index order, so they are drawn straight through, and strips and
    // fans keep their shape. The index count is therefore the number of corners.
    glDrawArrays(mode, 0, static_cast<GLsizei>(indexCount));
}
}
