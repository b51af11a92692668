#pragma once
#include "Foundation/String.h"
#include "Storage/OpenCounts.h"
#include "Storage/StorageAttributes.h"
#include <memory>
#include <unordered_map>
#include <vector>

namespace PLOQ {
class Stream;

// A file or a folder in the directory tree of a QAR archive.
struct MonolithTreeEntry {
    explicit MonolithTreeEntry(const String& name = {})
        : name(name), attributes{.readable = true, .writable = true, .deletable = true} {}
    virtual ~MonolithTreeEntry() = default;

    String name;
    StorageAttributes attributes;
    FileTimes times;        // those of folders are not kept in the archive
    std::uint64_t size = 0; // bytes; 0 for folders
    OpenCounts openCounts;
};

// A folder and all that is below. The order of its entries is also that of their contents in the archive, which is why
// entries stay in it whose names can't be used; they are only never found.
//
// The tree is kept as the number 1 (2 bytes) and the record of the top folder:
//
//     4 attributes: bit 0 readable, 1 writable, 2 deletable, 4 hidden
//     2 a unit of the name in UTF-16, and a 0 unit
//     8 size of the contents + 20
//     folders: 4 number of entries; for each 2 (1 a folder, 2 a file) and its record
//     files:   8 creation, 8 last access, 8 last write
struct MonolithTreeDirectory : MonolithTreeEntry {
    explicit MonolithTreeDirectory(const String& name = {}) : MonolithTreeEntry(name) { attributes.directory = true; }

    // In bytes: enough for a million files, and not too much memory for a file that only says it were so large.
    static constexpr std::uint64_t LargestTree = 0x10000000;

    // False when the tree is damaged, or says that a file is larger than `largest`.
    [[nodiscard]] bool ReadTree(Stream& stream, std::uint64_t largest);
    void WriteTree(Stream& stream) const;
    // In bytes.
    std::uint64_t GetTreeSize() const;

    const std::vector<std::unique_ptr<MonolithTreeEntry>>& GetEntries() const { return entries; }
    MonolithTreeEntry& Add(std::unique_ptr<MonolithTreeEntry> entry);
    void Remove(std::size_t place);
    // Its place among the entries; -1 when there is none of this name, in whatever letter case.
    int Find(const String& entryName);

private:
    struct HashNoCase {
        std::size_t operator()(const String& text) const;
    };
    struct EqualNoCase {
        bool operator()(const String& a, const String& b) const { return a.EqualsNoCase(b); }
    };

    bool ReadFolder(Stream& stream, std::uint64_t largest, unsigned depth);
    void WriteFolder(Stream& stream) const;
    std::uint64_t GetFolderSize() const;

    std::vector<std::unique_ptr<MonolithTreeEntry>> entries;
    std::unordered_map<String, int, HashNoCase, EqualNoCase> places; // empty until something is looked for
};
}
