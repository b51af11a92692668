/*
 * Reads and writes the directory tree of an archive as nested records, and computes how many bytes
 * writing takes. ReadFolder, WriteFolder and GetFolderSize each walk the same layout recursively,
 * so a change to one must be made in all three. Entries stay in the order of the archive, while an
 * index from names to places is built at the first search, extended by Add and discarded by
 * Remove.
 */
#include "Storage/MonolithTree.h"
#include "Storage/Archive.h"
#include "Storage/EntryNames.h"
#include "Storage/Stream.h"

namespace PLOQ {
static constexpr std::uint16_t IsFolder = 1, IsFile = 2;
static constexpr std::uint64_t ChunkHeaderSize = 20; // counted into the sizes

static bool ReadEntry(Stream& stream, MonolithTreeEntry& entry, std::uint64_t largest) {
    std::uint32_t bits;
    stream.ReadUInt32(bits);
    // The value 21 is 1 + 4 + 16: readable, deletable and hidden, but not writable. Bit 3 is
    // ignored, and is written as 0.
    entry.attributes.readable = bits & 1;
    entry.attributes.writable = bits & 2;
    entry.attributes.deletable = bits & 4;
    entry.attributes.hidden = bits & 16;
    stream.ReadString16(entry.name);
    stream.ReadUInt64(entry.size);
    // Below 20 it becomes huge.
    entry.size -= ChunkHeaderSize;
    // A stored 0 wraps to 2^64 - 20, which is above even the 2^64 - 21 that ReadFolder allows for
    // folders.
    return entry.size <= largest;
}

static void WriteEntry(Stream& stream, const MonolithTreeEntry& entry) {
    const StorageAttributes& attributes = entry.attributes;
    stream.WriteUInt32(attributes.readable | attributes.writable << 1 | attributes.deletable << 2 |
                       attributes.hidden << 4);
    stream.WriteString16(entry.name);
    stream.WriteUInt64(entry.size + ChunkHeaderSize);
}

static std::uint64_t GetEntrySize(const MonolithTreeEntry& entry) {
    // The name abc takes 4 + 2 * (3 + 1) + 8 = 20 bytes.
    return 4 + 2 * (std::uint64_t(entry.name.Length()) + 1) + 8;
}

bool MonolithTreeDirectory::ReadTree(Stream& stream, std::uint64_t largest) {
    std::uint16_t kind;
    stream.ReadUInt16(kind);
    return kind == IsFolder && ReadFolder(stream, largest, 0);
}

bool MonolithTreeDirectory::ReadFolder(Stream& stream, std::uint64_t largest, unsigned depth) {
    std::uint32_t count;
    // Some writers give a folder the size that its files once had, so it may be larger than the archive.
    constexpr std::uint64_t anySize = ~std::uint64_t(0) - ChunkHeaderSize;
    // The limit on the depth keeps a damaged tree from using up the stack.
    if (depth > DeepestArchiveFolder || !ReadEntry(stream, *this, anySize))
        return false;
    stream.ReadUInt32(count);
    // The list grows only as records are read; the count comes from the archive and may claim
    // billions.
    for (std::uint32_t i = 0; i < count; ++i) {
        std::uint16_t kind;
        stream.ReadUInt16(kind);
        // The kind is read here and not in ReadFolder, since ReadTree has already consumed that of
        // the top folder.
        if (kind == IsFolder) {
            auto folder = std::make_unique<MonolithTreeDirectory>();
            if (!folder->ReadFolder(stream, largest, depth + 1))
                return false;
            entries.push_back(std::move(folder));
        } else if (kind == IsFile) {
            auto file = std::make_unique<MonolithTreeEntry>();
            if (!ReadEntry(stream, *file, largest))
                return false;
            stream.ReadUInt64(file->times.creation);
            stream.ReadUInt64(file->times.lastAccess);
            stream.ReadUInt64(file->times.lastWrite);
            entries.push_back(std::move(file));
        } else {
            return false;
        }
    }
    return true;
}

void MonolithTreeDirectory::WriteTree(Stream& stream) const {
    stream.WriteUInt16(IsFolder);
    WriteFolder(stream);
}

void MonolithTreeDirectory::WriteFolder(Stream& stream) const {
    WriteEntry(stream, *this);
    stream.WriteUInt32(static_cast<std::uint32_t>(entries.size()));
    for (const std::unique_ptr<MonolithTreeEntry>& entry : entries) {
        stream.WriteUInt16(entry->attributes.directory ? IsFolder : IsFile);
        if (entry->attributes.directory) {
            // The cast relies on the directory flag, which the constructor of
            // MonolithTreeDirectory sets and ReadEntry leaves alone. Whoever assigns attributes
            // must preserve it.
            static_cast<const MonolithTreeDirectory&>(*entry).WriteFolder(stream);
            continue;
        }
        WriteEntry(stream, *entry);
        stream.WriteUInt64(entry->times.creation);
        stream.WriteUInt64(entry->times.lastAccess);
        stream.WriteUInt64(entry->times.lastWrite);
    }
}

std::uint64_t MonolithTreeDirectory::GetTreeSize() const {
    return 2 + GetFolderSize();
}

std::uint64_t MonolithTreeDirectory::GetFolderSize() const {
    // A top folder without name or entries takes 14 + 4 bytes, and 20 with the kind that
    // GetTreeSize adds. A file named a adds 2 + 16 + 24 = 42.
    std::uint64_t treeSize = GetEntrySize(*this) + 4;
    for (const std::unique_ptr<MonolithTreeEntry>& entry : entries)
        treeSize += 2 + (entry->attributes.directory ? static_cast<const MonolithTreeDirectory&>(*entry).GetFolderSize()
                                                     : GetEntrySize(*entry) + 24);
    return treeSize;
}

MonolithTreeEntry& MonolithTreeDirectory::Add(std::unique_ptr<MonolithTreeEntry> entry) {
    // An empty index means that none has been built. Adding to it would make it look complete, and
    // Find would miss the older entries.
    if (!places.empty())
        places.emplace(entry->name, static_cast<int>(entries.size()));
    entries.push_back(std::move(entry));
    return *entries.back();
}

void MonolithTreeDirectory::Remove(std::size_t place) {
    entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(place));
    // The entries behind the removed one have moved up, so their places in the index are wrong.
    places.clear();
}

int MonolithTreeDirectory::Find(const String& entryName) {
    // Of several names that differ only in letter case, emplace keeps the first, so the later ones
    // aren't found.
    if (places.empty())
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (IsEntryName(entries[i]->name))
                places.emplace(entries[i]->name, static_cast<int>(i));
    const auto found = places.find(entryName);
    return found == places.end() ? -1 : found->second;
}

std::size_t MonolithTreeDirectory::HashNoCase::operator()(const String& text) const {
    std::size_t hash = 14695981039346656037u; // FNV-1a
    for (char16_t unit : text)
        hash = (hash ^ LowerCase(unit)) * 1099511628211u;
    return hash;
}
}
