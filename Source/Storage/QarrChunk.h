#pragma once
#include "Storage/File.h"
#include <memory>
#include <vector>

namespace PLOQ {
// A QAR archive is a tree of chunks behind a file header. All numbers are big-endian, no byte lies between chunks:
//
//     file header, 18 bytes     0 "QARR"              4 size of the file   12 format version 1   14 reserved
//     chunk header, 20 bytes    0 group 1, 2 type     4 size with header   12 flags              16 reserved
//
//     Root                      holds the other three, in any order
//         ArchiveHeader         archive version 1 (2 bytes), flags (4 bytes; bit 0: the tree is little-endian)
//         DirectoryContent      one chunk for each entry of the top folder, in the tree's order:
//             FileData          the bytes of a file
//             DirectoryContent  the same for a folder below
//         DirectoryTree         all names, sizes, times and attributes; see MonolithTree
//
// Chunks are read when they are first asked for. A change moves everything that lies behind it in the file. All
// functions that answer a bool are false when the file can't be read or written; the archive may then be damaged.
class QarrChunk {
public:
    enum class Type : std::uint16_t { File, Root, ArchiveHeader, DirectoryContent, FileData, DirectoryTree, Unknown };
    static constexpr unsigned HeaderSize = 20, FileHeaderSize = 18;
    static void WriteHeader(Type type, std::uint64_t payloadSize, unsigned char* header);
    static void WriteFileHeader(std::uint64_t fileSize, unsigned char* header);

    // All of an archive; null when the file is none.
    static std::unique_ptr<QarrChunk> Open(File& file);

    Type GetType() const { return type; }
    std::uint64_t GetPayloadSize() const { return payloadSize; }
    // These stay where they are in memory until they are removed.
    const std::vector<std::unique_ptr<QarrChunk>>& GetChildren();
    // The first one of its type, or null.
    QarrChunk* FindChild(Type childType);
    // At the end, filled with zeros. Null when that fails.
    QarrChunk* AddChild(Type childType, std::uint64_t childPayloadSize);
    [[nodiscard]] bool RemoveChild(std::size_t index);

    // For chunks without children. What is read must lie within the payload; writing may enlarge it.
    [[nodiscard]] bool ReadData(std::uint64_t from, std::uint64_t count, void* buffer) const;
    [[nodiscard]] bool WriteData(std::uint64_t to, std::uint64_t count, const void* bytes);
    // New bytes are 0.
    [[nodiscard]] bool SetDataSize(std::uint64_t size);

private:
    QarrChunk(File& file, QarrChunk* parent, Type type, std::uint64_t offset, std::uint64_t payloadSize)
        : file(file), parent(parent), type(type), offset(offset), payloadSize(payloadSize) {}
    std::uint64_t GetPayloadStart() const;
    void ReadChildren();
    bool Splice(std::uint64_t from, std::uint64_t removed, std::uint64_t added);
    bool Clear(std::uint64_t from, std::uint64_t count);
    bool WriteSize() const;

    File& file;
    QarrChunk* const parent; // null for the file itself
    const Type type;
    std::uint64_t offset; // of the header, in the parent's payload
    std::uint64_t payloadSize;
    std::vector<std::unique_ptr<QarrChunk>> children;
    bool isRead = false; // whether `children` are
};
}
