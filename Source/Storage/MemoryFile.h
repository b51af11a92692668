#pragma once
#include "Storage/File.h"
#include "Storage/MemoryDirectory.h"

namespace PLOQ {
// An open file in memory. At most 4 GB.
class MemoryFile : public File {
public:
    MemoryFile(Directory* parent, const RefPointer<MemoryDirectoryNode>& node, const FileAccess& mode);
    ~MemoryFile() override;

    StorageAttributes GetAttributes() const override { return node->attributes; }
    bool SetAttributes(const StorageAttributes& attributes) override;
    FileTimes GetTimes() const override { return node->times; }
    bool SetTimes(const FileTimes& times) override;

protected:
    std::uint64_t DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) override;
    std::uint64_t DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) override;
    std::uint64_t DoGetSize() const override { return node->contents.GetSize(); }
    bool DoSetSize(std::uint64_t size) override { return node->contents.SetSize(size); }

private:
    const RefPointer<MemoryDirectoryNode> node;
};

// A new file for a place where it can't be written beside the old one. It is written there as a whole, or goes away
// with this object.
class MemoryReplacement : public MemoryFile {
public:
    // `old` is open for writing; null when there is none.
    MemoryReplacement(Directory* parent, const String& name, const RefPointer<File>& old);
    // When there is no room, the old file stays as it is.
    bool PutInPlace();

private:
    RefPointer<File> target;
};
}
