/*
 * Reads and writes meshes as a header of four numbers, the basic arrays, and optional sections
 * that the header's flags announce. Read checks the header and ReadBody fetches the arrays through
 * a GeometryReader, which keeps count of the bytes left. At the end all indices and offsets are
 * checked against the arrays that they point into, and GetFlexWeights relies on that. Write puts
 * the sections in the order in which ReadBody expects them, so the two have to change together.
 */
#include "Catalogue/BrickGeometry.h"
#include "Storage/File.h"
#include <atomic>
#include <bit>
#include <cstring>

namespace PLOQ {
// The files hold arrays as they lie in memory.
static_assert(std::endian::native == std::endian::little);
// Vectors are read and written as raw bytes, so padding or another component type would shift all
// that follows.
static_assert(sizeof(Vector3) == 12 && sizeof(Vector2) == 8);

static constexpr std::uint32_t Magic = 0x42473031; // "10GB"
// Bones count from 0, so a vertex can have at most 1024 weights.
static constexpr unsigned LastBone = 1023;
// One setting for all meshes, atomic because threads may read files while another changes it.
static std::atomic<bool> loadRoundEdgeData = false;

void BrickGeometry::SetLoadRoundEdgeData(bool load) {
    loadRoundEdgeData = load;
}

bool BrickGeometry::GetLoadRoundEdgeData() {
    return loadRoundEdgeData;
}

// Reads arrays, each only when the file still has that many bytes.
class GeometryReader {
public:
    // Counts from the file's current position, so a header that has been read is already left out.
    explicit GeometryReader(File& readFile) : file(readFile), left(file.GetSize() - file.GetPosition()) {}

    bool ReadNumber(std::uint32_t& number) { return ReadBytes(&number, sizeof number); }
    // The product is formed in 64 bits and compared before Resize, so a wrong count in a file
    // fails here instead of asking for memory that the file could never fill. A count of 0 empties
    // the array.
    template <class Value> bool ReadArray(BasicArray<Value>& array, std::uint64_t count) {
        if (count * sizeof(Value) > left)
            return false;
        array.Resize(count);
        return ReadBytes(array.Data(), count * sizeof(Value));
    }
    bool Skip(std::uint64_t bytes) {
        if (bytes > left)
            return false;
        left -= bytes;
        return file.Seek(file.GetPosition() + bytes);
    }

private:
    // `left` isn't restored when the read fails, because ReadBody gives up at the first failure.
    bool ReadBytes(void* target, std::uint64_t bytes) {
        if (bytes > left)
            return false;
        left -= bytes;
        // At its end a file gives nothing, not even no bytes.
        return bytes == 0 || file.Read(bytes, target);
    }

    File& file;
    std::uint64_t left;
};

// Clearing first drops the old contents. Arrays whose flag is missing end up empty, and the
// optional sections aren't touched.
void BrickGeometry::Allocate(unsigned vertexCount, unsigned indexCount, unsigned flags) {
    const auto allocate = [](auto& array, unsigned count) {
        array.Clear();
        array.Resize(count);
    };
    allocate(positions, vertexCount);
    allocate(normals, flags & HasNormals ? vertexCount : 0);
    allocate(textureCoordinates, flags & HasTextureCoordinates ? vertexCount : 0);
    allocate(indices, indexCount);
}

bool BrickGeometry::Read(File& file) {
    std::uint32_t header[4];
    // The header holds the magic number, the vertex count, the index count and the flags, in this
    // order.
    if (!file.Read(sizeof header, header) || header[0] != Magic)
        return false;
    return ReadBody(file, header[1], header[2], header[3]);
}

// After false, some arrays may be filled already and the references are unchecked, so the mesh
// must not be used.
bool BrickGeometry::ReadBody(File& file, unsigned vertexCount, unsigned indexCount, unsigned flags) {
    // Asked once, so that a change by another thread can't have one table loaded and the other
    // skipped.
    const bool roundEdges = GetLoadRoundEdgeData();
    constexpr unsigned both = HasRoundEdges | HasAverageNormals;
    // When round edges are wanted, a file without both tables is refused before anything is read
    // from it.
    if (roundEdges && (flags & both) != both)
        return false;

    GeometryReader reader(file);
    if (!reader.ReadArray(positions, vertexCount) || !reader.ReadArray(normals, flags & HasNormals ? vertexCount : 0) ||
        !reader.ReadArray(textureCoordinates, flags & HasTextureCoordinates ? vertexCount : 0) ||
        !reader.ReadArray(indices, indexCount))
        return false;
    // A table and what names its entries, or both passed over.
    const auto readTable = [&](auto& table, auto& entries) {
        // The count is needed even to skip, since the length follows from it. With 8 entries of 12
        // bytes and 36 indices, 8 * 12 + 36 * 4 = 240 bytes are passed over.
        std::uint32_t count;
        if (!reader.ReadNumber(count))
            return false;
        if (!roundEdges)
            return reader.Skip(std::uint64_t(count) * sizeof(table[0]) + std::uint64_t(indexCount) * 4);
        return reader.ReadArray(table, count) && reader.ReadArray(entries, indexCount);
    };
    if (flags & HasRoundEdges && !readTable(roundEdgeValues, roundEdgeValueIndices))
        return false;
    if (flags & HasAverageNormals && !readTable(averageNormals, averageNormalIndices))
        return false;
    std::uint32_t bytes;
    // The first array is a block of bytes with the weight lists, the second holds for each vertex
    // the offset at which its list starts.
    if (flags & HasFlexWeights && (!reader.ReadNumber(bytes) || !reader.ReadArray(flexWeightData, bytes) ||
                                   !reader.ReadArray(vertexFlexWeights, vertexCount)))
        return false;
    if (flags & HasExtraData &&
        (!reader.ReadNumber(extraValue) || !reader.ReadNumber(bytes) || !reader.ReadArray(extraData, bytes)))
        return false;
    return AreReferencesValid();
}

// With a limit of 24, entries 0 to 23 pass. No entries pass with any limit, even 0.
static bool AreAllBelow(const BasicArray<std::uint32_t>& entries, std::uint32_t limit) {
    for (const std::uint32_t entry : entries)
        if (entry >= limit)
            return false;
    return true;
}

// With 8 round-edge values, entries 0 and 4 pass, 2 isn't a multiple of four, and 8 would reach up
// to 12. The sum has 64 bits, so a large entry can't wrap round. Tables that were skipped leave no
// entries to check.
bool BrickGeometry::AreReferencesValid() const {
    // A round-edge entry names the first of four values.
    for (const std::uint32_t entry : roundEdgeValueIndices)
        if (entry % 4 != 0 || std::uint64_t(entry) + 4 > roundEdgeValues.Size())
            return false;
    return AreAllBelow(indices, positions.Size()) && AreAllBelow(averageNormalIndices, averageNormals.Size()) &&
           AreFlexWeightsValid();
}

// A list is a count of 4 bytes with that many weights behind it. At offset 8, a count of 3 puts
// the weights at 12 and the end at 12 plus three times the size of a weight.
bool BrickGeometry::AreFlexWeightsValid() const {
    for (const std::uint32_t start : vertexFlexWeights) {
        std::uint32_t count;
        // The count itself has to lie within the data before it may be read.
        if (std::uint64_t(start) + sizeof count > flexWeightData.Size())
            return false;
        // Copied, because the alignment of `start` is checked later.
        std::memcpy(&count, flexWeightData.Data() + start, sizeof count);
        const std::uint64_t end = start + sizeof count + std::uint64_t(count) * sizeof(FlexWeight);
        // All vertices may share one list, so a long one would be checked for a long time.
        if (start % alignof(FlexWeight) != 0 || end > flexWeightData.Size() || count > LastBone + 1)
            return false;
        const auto* weights = reinterpret_cast<const FlexWeight*>(flexWeightData.Data() + start + sizeof count);
        for (std::uint32_t i = 0; i < count; ++i)
            if (weights[i].bone > LastBone)
                return false;
    }
    return true;
}

// Checks neither `vertex` nor the offsets, so `vertex` must be below the vertex count and the data
// as ReadBody accepted it. Without flexible data the result is null with a count of 0. Otherwise
// it points into the mesh's own data and ends with it.
const BrickGeometry::FlexWeight* BrickGeometry::GetFlexWeights(unsigned vertex, unsigned& count) const {
    count = 0;
    if (vertexFlexWeights.IsEmpty())
        return nullptr;
    const unsigned char* list = flexWeightData.Data() + vertexFlexWeights[vertex];
    std::memcpy(&count, list, sizeof count);
    return reinterpret_cast<const FlexWeight*>(list + sizeof count);
}

// Worked out from the arrays and not stored, so what Write announces fits what it writes. A table
// needs its entries to count as present. An extra section with the value 0 and no bytes counts as
// absent.
unsigned BrickGeometry::GetFlags() const {
    unsigned flags = 0;
    const auto add = [&](Flags flag, bool isThere) { flags |= isThere ? flag : 0u; };
    add(HasTextureCoordinates, !textureCoordinates.IsEmpty());
    add(HasNormals, !normals.IsEmpty());
    add(HasFlexWeights, !vertexFlexWeights.IsEmpty());
    add(HasExtraData, extraValue != 0 || !extraData.IsEmpty());
    add(HasRoundEdges, !roundEdgeValues.IsEmpty() && !roundEdgeValueIndices.IsEmpty());
    add(HasAverageNormals, !averageNormals.IsEmpty() && !averageNormalIndices.IsEmpty());
    return flags;
}

// Stops at the first failure, which leaves an incomplete file behind. Normals and texture
// coordinates need no condition, because an empty array adds no bytes.
bool BrickGeometry::Write(File& file) const {
    const unsigned flags = GetFlags();
    const auto writeNumber = [&](std::uint32_t number) { return file.Write(sizeof number, &number); };
    const auto writeArray = [&](const auto& array) {
        return file.Write(std::uint64_t(array.Size()) * sizeof(array[0]), array.Data());
    };
    // The size of the first array, then both.
    const auto writeCounted = [&](const auto& array, const auto& entries) {
        // The second array goes without a size, because readers take it from the header: the index
        // count for both tables, the vertex count for the weights. It must have just that length.
        return writeNumber(array.Size()) && writeArray(array) && writeArray(entries);
    };
    return writeNumber(Magic) && writeNumber(positions.Size()) && writeNumber(indices.Size()) && writeNumber(flags) &&
           writeArray(positions) && writeArray(normals) && writeArray(textureCoordinates) && writeArray(indices) &&
           (!(flags & HasRoundEdges) || writeCounted(roundEdgeValues, roundEdgeValueIndices)) &&
           (!(flags & HasAverageNormals) || writeCounted(averageNormals, averageNormalIndices)) &&
           (!(flags & HasFlexWeights) || writeCounted(flexWeightData, vertexFlexWeights)) &&
           (!(flags & HasExtraData) ||
            (writeNumber(extraValue) && writeNumber(extraData.Size()) && writeArray(extraData)));
}
}
