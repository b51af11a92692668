/*
 * Packs a folder into an archive by going through the source twice. ReadFolder first builds a tree
 * of names and sizes, from which all chunk sizes follow; WriteFolder then opens the same entries
 * again and copies their bytes. So each header can be written before its contents, and nothing in
 * the archive has to be patched later. Reading errors end the work at once with the entry's path,
 * while writing errors are kept in PackedFile until its last Flush.
 */
#include "Storage/PackQar.h"
#include "Storage/Archive.h"
#include "Storage/EntryNames.h"
#include "Storage/MonolithTree.h"
#include "Storage/QarrChunk.h"
#include "Storage/Stream.h"

namespace PLOQ {
// Collects small pieces, because most files in an archive are small. What can't be written shows at the end.
class PackedFile {
public:
    explicit PackedFile(File& file) : file(file) { buffer.reserve(BufferSize); }

    void Write(const void* bytes, std::size_t count) {
        const unsigned char* first = static_cast<const unsigned char*>(bytes);
        buffer.insert(buffer.end(), first, first + count);
        // Between calls the buffer holds less than BufferSize, as whatever reaches that size is
        // written at once.
        if (buffer.size() >= BufferSize)
            Flush();
    }
    void WriteHeader(QarrChunk::Type type, std::uint64_t payloadSize) {
        unsigned char header[QarrChunk::HeaderSize];
        QarrChunk::WriteHeader(type, payloadSize, header);
        Write(header, sizeof header);
    }
    // False when the source can't be read.
    bool WriteContents(File& source, std::uint64_t size) {
        while (size != 0) {
            // Reads straight into the buffer's end, at most 1 MiB a time, so it stays below 2 MiB.
            // With an empty buffer, 2,500,000 bytes come as 1,048,576 twice and then 402,848,
            // which wait for the next Flush.
            const std::size_t start = buffer.size(), part = std::min<std::uint64_t>(size, BufferSize);
            buffer.resize(start + part);
            if (!source.Read(part, buffer.data() + start))
                return false;
            if (buffer.size() >= BufferSize)
                Flush();
            size -= part;
        }
        return true;
    }
    bool Flush() {
        // Once false, isWhole stays false, whatever later writes answer. So callers need to look
        // at the last Flush only.
        isWhole &= file.Write(buffer.size(), buffer.data());
        buffer.clear();
        return isWhole;
    }

private:
    static constexpr std::size_t BufferSize = 0x100000;

    File& file;
    std::vector<unsigned char> buffer;
    bool isWhole = true;
};

// The payload size of the entry's chunk. A folder counts a header for each child besides the
// child's own payload: a file of 10 bytes and an empty folder make 30 + 20 = 50.
static std::uint64_t GetContentSize(const MonolithTreeEntry& entry) {
    if (!entry.attributes.directory)
        return entry.size;
    std::uint64_t size = 0;
    for (const auto& child : static_cast<const MonolithTreeDirectory&>(entry).GetEntries())
        size += QarrChunk::HeaderSize + GetContentSize(*child);
    return size;
}

// Always false, so that callers can return it directly. With an empty name, the problem is the
// folder itself.
static bool Blame(const Directory& folder, const String& name, String& problem) {
    problem = folder.GetPath() + "/" + name;
    return false;
}

static bool ReadFolder(Directory& source, MonolithTreeDirectory& folder, unsigned depth, String& problem) {
    BasicSet<Descriptor> entries;
    bool isWhole;
    {
        // The lock covers the listing alone and is released before the folders below are opened.
        CriticalSectionLock inside(StorageLock());
        isWhole = source.FindChildren("*", entries);
    }
    // The folder packed first has depth 0, so one at DeepestArchiveFolder is still accepted and
    // one below it isn't.
    if (depth > DeepestArchiveFolder || !isWhole)
        return Blame(source, String(), problem);
    for (const Descriptor& found : entries) {
        if (!IsEntryName(found.name))
            return Blame(source, found.name, problem);
        if (!found.attributes.directory) {
            folder.Add(std::make_unique<MonolithTreeEntry>(found.name)).size = found.size;
            continue;
        }
        const RefPointer<Directory> child = source.OpenDirectory(found.name);
        auto entry = std::make_unique<MonolithTreeDirectory>(found.name);
        if (!child)
            return Blame(source, found.name, problem);
        if (!ReadFolder(*child, *entry, depth + 1, problem))
            return false;
        folder.Add(std::move(entry));
    }
    return true;
}

// Must visit the entries in the tree's order, because a reader matches chunks to entries by their
// place alone.
static bool WriteFolder(Directory& source, const MonolithTreeDirectory& folder, PackedFile& packed, String& problem) {
    for (const auto& entry : folder.GetEntries()) {
        if (entry->attributes.directory) {
            const RefPointer<Directory> child = source.OpenDirectory(entry->name);
            if (!child)
                return Blame(source, entry->name, problem);
            packed.WriteHeader(QarrChunk::Type::DirectoryContent, GetContentSize(*entry));
            if (!WriteFolder(*child, static_cast<const MonolithTreeDirectory&>(*entry), packed, problem))
                return false;
            continue;
        }
        const RefPointer<File> file = source.OpenFile(entry->name, FileAccess::Reading);
        // This header and those of all folders around it already promise entry->size bytes. A file
        // whose size has changed since ReadFolder would shift everything behind it, so packing
        // stops there.
        packed.WriteHeader(QarrChunk::Type::FileData, entry->size);
        if (!file || file->GetSize() != entry->size || !packed.WriteContents(*file, entry->size))
            return Blame(source, entry->name, problem);
    }
    return true;
}

bool PackQar(Directory* folder, File& archive, String* problem) {
    String unwanted;
    String& blamed = problem ? *problem : unwanted;
    MonolithTreeDirectory top;
    top.attributes = {.directory = true};
    if (folder && !ReadFolder(*folder, top, 0, blamed))
        return false;
    // Checked before the tree's size is narrowed to 32 bits for its Stream.
    if (top.GetTreeSize() > MonolithTreeDirectory::LargestTree)
        return Blame(*folder, String(), blamed);

    unsigned char fileHeader[QarrChunk::FileHeaderSize], archiveHeader[6];
    std::vector<unsigned char> tree(top.GetTreeSize());
    const std::uint64_t content = GetContentSize(top);
    // The payload of Root: three chunks with their headers, holding 6 bytes, the contents and the
    // tree. With no contents and a tree of T bytes this is 66 + T, and the whole file has 18 + 20
    // + 66 + T.
    const std::uint64_t all = 3 * QarrChunk::HeaderSize + sizeof archiveHeader + content + tree.size();
    QarrChunk::WriteFileHeader(sizeof fileHeader + QarrChunk::HeaderSize + all, fileHeader);
    constexpr std::uint16_t version = 1;
    // Flags of 0 declare a big-endian tree, so the Stream for the tree below must be BigEndian
    // too.
    Stream(archiveHeader, sizeof archiveHeader, Stream::BigEndian).WriteUInt16(version).WriteUInt32(0);
    Stream treeStream(tree.data(), static_cast<std::uint32_t>(tree.size()), Stream::BigEndian);
    top.WriteTree(treeStream);

    PackedFile packed(archive);
    packed.Write(fileHeader, sizeof fileHeader);
    packed.WriteHeader(QarrChunk::Type::Root, all);
    packed.WriteHeader(QarrChunk::Type::ArchiveHeader, sizeof archiveHeader);
    packed.Write(archiveHeader, sizeof archiveHeader);
    packed.WriteHeader(QarrChunk::Type::DirectoryContent, content);
    if (folder && !WriteFolder(*folder, top, packed, blamed))
        return false;
    packed.WriteHeader(QarrChunk::Type::DirectoryTree, tree.size());
    packed.Write(tree.data(), tree.size());
    // Small archives may reach the file only here, since Write alone keeps anything below 1 MiB in
    // the buffer.
    return packed.Flush();
}
}
