#include "Storage/PackQar.h"
#include "Storage/Archive.h"
#include "Storage/EntryNames.h"
#include "Storage/MonolithTree.h"
#include "Storage/QarrChunk.h"
#include "Storage/Stream.h"

namespace PLOQ {
// Collects small pieces, because most files in an archive are small.
class PackedFile {
public:
    explicit PackedFile(File& file) : file(file) { buffer.reserve(BufferSize); }

    bool Write(const void* bytes, std::size_t count) {
        const unsigned char* first = static_cast<const unsigned char*>(bytes);
        buffer.insert(buffer.end(), first, first + count);
        return buffer.size() < BufferSize || Flush();
    }
    bool WriteHeader(QarrChunk::Type type, std::uint64_t payloadSize) {
        unsigned char header[QarrChunk::HeaderSize];
        QarrChunk::WriteHeader(type, payloadSize, header);
        return Write(header, sizeof header);
    }
    bool WriteContents(File& source, std::uint64_t size) {
        while (size != 0) {
            const std::size_t start = buffer.size(), part = std::min<std::uint64_t>(size, BufferSize);
            buffer.resize(start + part);
            if (!source.Read(part, buffer.data() + start) || (buffer.size() >= BufferSize && !Flush()))
                return false;
            size -= part;
        }
        return true;
    }
    bool Flush() {
        const bool isWritten = file.Write(buffer.size(), buffer.data());
        buffer.clear();
        return isWritten;
    }

private:
    static constexpr std::size_t BufferSize = 0x100000;

    File& file;
    std::vector<unsigned char> buffer;
};

static std::uint64_t GetContentSize(const MonolithTreeEntry& entry) {
    if (!entry.attributes.directory)
        return entry.size;
    std::uint64_t size = 0;
    for (const auto& child : static_cast<const MonolithTreeDirectory&>(entry).GetEntries())
        size += QarrChunk::HeaderSize + GetContentSize(*child);
    return size;
}

static bool ReadFolder(Directory& source, MonolithTreeDirectory& folder, unsigned depth) {
    BasicSet<Descriptor> entries;
    {
        CriticalSectionLock inside(StorageLock());
        // Of names that differ in letter case alone, only one could be found again.
        if (depth > DeepestArchiveFolder || source.FindChildren("*", entries) != entries.Size())
            return false;
    }
    for (const Descriptor& found : entries) {
        if (!IsEntryName(found.name))
            return false;
        if (!found.attributes.directory) {
            folder.Add(std::make_unique<MonolithTreeEntry>(found.name)).size = found.size;
            continue;
        }
        const RefPointer<Directory> child = source.OpenDirectory(found.name);
        auto entry = std::make_unique<MonolithTreeDirectory>(found.name);
        if (!child || !ReadFolder(*child, *entry, depth + 1))
            return false;
        folder.Add(std::move(entry));
    }
    return true;
}

static bool WriteFolder(Directory& source, const MonolithTreeDirectory& folder, PackedFile& packed) {
    for (const auto& entry : folder.GetEntries()) {
        if (entry->attributes.directory) {
            const RefPointer<Directory> child = source.OpenDirectory(entry->name);
            if (!child || !packed.WriteHeader(QarrChunk::Type::DirectoryContent, GetContentSize(*entry)) ||
                !WriteFolder(*child, static_cast<const MonolithTreeDirectory&>(*entry), packed))
                return false;
            continue;
        }
        const RefPointer<File> file = source.OpenFile(entry->name, FileAccess::Reading);
        if (!file || file->GetSize() != entry->size || !packed.WriteHeader(QarrChunk::Type::FileData, entry->size) ||
            !packed.WriteContents(*file, entry->size))
            return false;
    }
    return true;
}

bool PackQar(Directory* folder, File& archive) {
    MonolithTreeDirectory top;
    top.attributes = {.directory = true};
    if (folder && !ReadFolder(*folder, top, 0))
        return false;

    unsigned char fileHeader[QarrChunk::FileHeaderSize], archiveHeader[6];
    std::vector<unsigned char> tree(top.GetTreeSize());
    const std::uint64_t content = GetContentSize(top);
    const std::uint64_t all = 3 * QarrChunk::HeaderSize + sizeof archiveHeader + content + tree.size();
    QarrChunk::WriteFileHeader(sizeof fileHeader + QarrChunk::HeaderSize + all, fileHeader);
    constexpr std::uint16_t version = 1;
    Stream(archiveHeader, sizeof archiveHeader, Stream::BigEndian).WriteUInt16(version).WriteUInt32(0);
    Stream treeStream(tree.data(), static_cast<std::uint32_t>(tree.size()), Stream::BigEndian);
    top.WriteTree(treeStream);

    PackedFile packed(archive);
    return packed.Write(fileHeader, sizeof fileHeader) && packed.WriteHeader(QarrChunk::Type::Root, all) &&
           packed.WriteHeader(QarrChunk::Type::ArchiveHeader, sizeof archiveHeader) &&
           packed.Write(archiveHeader, sizeof archiveHeader) &&
           packed.WriteHeader(QarrChunk::Type::DirectoryContent, content) &&
           (!folder || WriteFolder(*folder, top, packed)) &&
           packed.WriteHeader(QarrChunk::Type::DirectoryTree, tree.size()) && packed.Write(tree.data(), tree.size()) &&
           packed.Flush();
}
}
