/*
 * Holds geometry as one block of floats plus 32-bit indices, and draws it straight from that
 * memory. The constructor lays out one stream after another, each sized for the full vertex
 * capacity; setters find their stream, go through Write and then report the changed range to
 * OnDataChanged or OnIndicesChanged. Derived buffers use these hooks to keep the card up to date
 * and may release the block with DropCopies, after which writes of vertex data fail and the
 * getters for it return null. Draw relies only on the described arrays, the index start, the mode
 * and the index count.
 */
#include "Render/OpenGLRender/OpenGLVertexBuffer.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include <algorithm>
#include <cstring>

namespace PLOQ {
OpenGLVertexBuffer::OpenGLVertexBuffer(OpenGLRender& renderer, const CreateArgs& args)
    : render(&renderer), vertexCount(args.vertexCount), vertexCapacity(args.vertexCount), indexCount(args.indexCount),
      positionSetCount(std::max(args.positionSetCount, 1u)), colorSetCount(args.colorSetCount) {
    // With 100 vertices, normals, no colours and one set of 2D coordinates, positions start at
    // float 0, normals at 300 and coordinates at 600, so drawnSize is 800. A second set of
    // positions then starts at 800 and the block ends at 1100.
    std::size_t size = 0;
    positions = Reserve(3, size);
    normals = Reserve(args.withNormals ? 3 : 0, size);
    colors = Reserve(colorSetCount ? 4 : 0, size);
    for (unsigned dims : args.texCoordDims)
        texCoords.PushBack(Reserve(dims, size));
    drawnSize = size;
    furtherPositions = {3, size};
    size += std::size_t(3) * vertexCapacity * (positionSetCount - 1);
    furtherColors = {4, size};
    size += std::size_t(4) * vertexCapacity * (colorSetCount ? colorSetCount - 1 : 0);
    data.Resize(size);
    indices.Resize(indexCount);
    // The addresses are taken only after both arrays have their final size, since a resize can
    // move the memory. Nothing here resizes them again except DropCopies.
    arrays = DescribeArrays(data.Data());
    indexStart = indices.Data();
}

// A stream of 0 components takes no room, and its zero count is how Write and Find recognise that
// it is absent.
OpenGLVertexBuffer::Stream OpenGLVertexBuffer::Reserve(unsigned components, std::size_t& size) const {
    const Stream stream{components, size};
    size += std::size_t(components) * vertexCapacity;
    return stream;
}

// Further sets lie back to back from the second one on. With 100 vertices and further positions at
// 800, set 2 starts at 800 + 3 * 100 * 1 = 1100. A set out of range gives an empty stream, which
// Write refuses and Find answers with null.
OpenGLVertexBuffer::Stream OpenGLVertexBuffer::FindSet(const Stream& drawn, const Stream& further, unsigned setCount,
                                                       unsigned set) const {
    if (set >= setCount)
        return {};
    return set == 0 ? drawn
                    : Stream{further.components,
                             further.offset + std::size_t(further.components) * vertexCapacity * (set - 1)};
}

// The streams are spaced by capacity, so the count can shrink and grow again without moving any
// data. SetNormals and the setters of texture coordinates copy as many vertices as this count
// says.
bool OpenGLVertexBuffer::SetVertexCount(unsigned count) {
    if (count > vertexCapacity)
        return false;
    vertexCount = count;
    return true;
}
bool OpenGLVertexBuffer::SetIndexCount(unsigned count) {
    if (count > indices.Size())
        return false;
    indexCount = count;
    return true;
}

bool OpenGLVertexBuffer::Write(const Stream& stream, const void* source, unsigned first, unsigned count,
                               ByteOrder order) {
    // The sum is taken in 64 bits, so a large first vertex cannot wrap round and pass the test.
    // The limit is the capacity, not the current count, so vertices beyond the count can be filled
    // in advance.
    if (stream.components == 0 || data.IsEmpty() || std::uint64_t(first) + count > vertexCapacity)
        return false;
    const std::size_t offset = stream.offset + std::size_t(first) * stream.components;
    const std::size_t floats = std::size_t(count) * stream.components;
    if (floats == 0)
        return true;
    std::memcpy(data.Data() + offset, source, floats * sizeof(float));
    // The copy is reversed in place, float by float, which leaves the source untouched. It must
    // happen before OnDataChanged, which may pass these bytes on to the card.
    if (order == ByteOrder::Reversed)
        for (std::size_t i = 0; i < floats; ++i) {
            char* bytes = reinterpret_cast<char*>(data.Data() + offset + i);
            std::reverse(bytes, bytes + sizeof(float));
        }
    OnDataChanged(offset, floats);
    return true;
}

bool OpenGLVertexBuffer::SetPositions(const float* source, unsigned first, unsigned count, unsigned set,
                                      ByteOrder order) {
    return Write(FindSet(positions, furtherPositions, positionSetCount, set), source, first, count, order);
}
bool OpenGLVertexBuffer::SetPositionsRaw(const void* source, unsigned first, unsigned count, unsigned set) {
    return Write(FindSet(positions, furtherPositions, positionSetCount, set), source, first, count);
}
bool OpenGLVertexBuffer::SetNormals(const float* source, ByteOrder order) {
    return Write(normals, source, 0, vertexCount, order);
}
bool OpenGLVertexBuffer::SetNormalsRaw(const void* source, unsigned first, unsigned count) {
    return Write(normals, source, first, count);
}
bool OpenGLVertexBuffer::SetColorsRaw(const void* source, unsigned first, unsigned count, unsigned set) {
    return Write(FindSet(colors, furtherColors, colorSetCount, set), source, first, count);
}
bool OpenGLVertexBuffer::SetTexCoords(const float* source, unsigned set, ByteOrder order) {
    return set < texCoords.Size() && Write(texCoords[set], source, 0, vertexCount, order);
}
bool OpenGLVertexBuffer::SetTexCoordsRaw(const void* source, unsigned set) {
    return set < texCoords.Size() && Write(texCoords[set], source, 0, vertexCount);
}

bool OpenGLVertexBuffer::SetIndices(const int* source, unsigned first, unsigned count, int base) {
    if (std::uint64_t(first) + count > indices.Size())
        return false;
    // The sum is unsigned, so a negative base wraps to the right result: base -2 and index 5 give
    // 3.
    std::transform(source, source + count, indices.Data() + first,
                   [base](int index) { return static_cast<std::uint32_t>(base) + static_cast<std::uint32_t>(index); });
    OnIndicesChanged(first, count);
    return true;
}

// Assigning new arrays gives up the contents, and the index capacity drops to 0 with them. The
// index count stays, because drawing still needs it.
void OpenGLVertexBuffer::DropCopies() {
    data = BasicArray<float>();
    indices = BasicArray<std::uint32_t>();
}

// The floats of a stream are tightly packed, so the stride is just the size of one element, 12
// bytes for positions. When null is returned the stride is left as it was.
const float* OpenGLVertexBuffer::Find(const Stream& stream, int* stride) const {
    if (stream.components == 0 || data.IsEmpty())
        return nullptr;
    if (stride)
        *stride = static_cast<int>(stream.components * sizeof(float));
    return data.Data() + stream.offset;
}

const float* OpenGLVertexBuffer::GetPositions(int* stride, unsigned set) const {
    return Find(FindSet(positions, furtherPositions, positionSetCount, set), stride);
}
const float* OpenGLVertexBuffer::GetNormals(int* stride) const {
    return Find(normals, stride);
}
const float* OpenGLVertexBuffer::GetTexCoords(int* stride, unsigned set) const {
    return set < texCoords.Size() ? Find(texCoords[set], stride) : nullptr;
}
const float* OpenGLVertexBuffer::GetColors(int* stride) const {
    return Find(colors, stride);
}

void OpenGLVertexBuffer::SetPrimitiveType(PrimitiveType type) {
    // The table is indexed by the value of PrimitiveType, so its order must follow that of the
    // enumerators.
    static constexpr GLenum modes[] = {GL_POINTS,    GL_LINES,          GL_LINE_STRIP,
                                       GL_TRIANGLES, GL_TRIANGLE_STRIP, GL_TRIANGLE_FAN};
    mode = modes[static_cast<int>(type)];
}

VertexArrays OpenGLVertexBuffer::DescribeArrays(const float* base) const {
    const auto describe = [base](const Stream& stream) {
        // The address is computed as an integer because the base may be null, and then the result
        // is a byte offset into a buffer object: a stream at float 300 gets 1200.
        const std::uintptr_t address = reinterpret_cast<std::uintptr_t>(base) + stream.offset * sizeof(float);
        return VertexStream{static_cast<GLint>(stream.components), GL_FLOAT, reinterpret_cast<const void*>(address)};
    };
    VertexArrays arrays;
    arrays.positions = describe(positions);
    if (normals.components)
        arrays.normals = describe(normals);
    if (colors.components)
        arrays.colors = describe(colors);
    for (unsigned set = 0; set < std::min(texCoords.Size(), VertexArrays::TexCoordSetCount); ++set)
        arrays.texCoords[set] = describe(texCoords[set]);
    return arrays;
}

void OpenGLVertexBuffer::Draw() {
    // The arrays are set before PrepareDraw, and both precede the draw call, which reads its
    // vertices through them.
    render->GetState().SetVertexArrays(arrays);
    render->PrepareDraw();
    glDrawElements(mode, static_cast<GLsizei>(indexCount), GL_UNSIGNED_INT, indexStart);
}
}
