#pragma once
#include "Storage/ByteBlock.h"
#include "Storage/Directory.h"
#include "Storage/OpenCounts.h"

namespace PLOQ {
// A folder or a file that exists in memory alone. Open folders and files hold theirs, so it outlives being deleted.
struct MemoryDirectoryNode : Object {
    MemoryDirectoryNode(const String& name, bool isDirectory)
        : name(name), attributes{.directory = isDirectory, .readable = true, .writable = true, .deletable = true} {}

    // False for those that would make a folder of a file, or the other way round.
    bool SetAttributes(const StorageAttributes& changed) {
        if (changed.directory != attributes.directory)
            return false;
        attributes = changed;
        return true;
    }

    String name;
    StorageAttributes attributes;
    FileTimes times;
    BasicMap<String, RefPointer<MemoryDirectoryNode>, StringCaseInsensitiveLess<String>> childNodes;

    OpenCounts openCounts;
    ByteBlock contents;
};

class MemoryDirectory : public Directory {
public:
    MemoryDirectory(Directory* parent, const RefPointer<MemoryDirectoryNode>& node)
        : Directory(parent, node->name), node(node) {}

    StorageAttributes GetAttributes() const override { return node->attributes; }
    bool SetAttributes(const StorageAttributes& attributes) override;
    FileTimes GetTimes() const override { return node->times; }
    bool SetTimes(const FileTimes& times) override;

    bool IsEmpty() const override { return node->childNodes.IsEmpty(); }
    Directory* OpenChildDirectory(const String& child) override;
    bool CreateChildDirectory(const String& child) override;
    File* OpenChildFile(const String& child, const FileAccess& mode, IfMissing ifMissing,
                        std::optional<std::uint64_t> newSize) override;
    bool DeleteChild(const String& child, ReadOnly readOnly) override;
    bool RenameChild(const String& child, const String& newName) override;
    bool GetChildInfo(const String& child, Descriptor& info) override;
    bool SetChildInfo(const String& child, const StorageAttributes* attributes, const FileTimes* times) override;
    bool FindChildren(const String& pattern, BasicSet<Descriptor>& found) override;

protected:
    MemoryDirectoryNode* FindNode(const String& child) const;

    const RefPointer<MemoryDirectoryNode> node;
};

// "memory", below the root.
class MemoryProtocolDirectory : public MemoryDirectory {
public:
    explicit MemoryProtocolDirectory(Directory* root);

    // A file over bytes of somebody else's, who keeps them for as long as it is open. Nobody else can open it. Null
    // while there is one over these bytes already.
    File* CreateWrappedFile(const void* data, std::uint32_t size);
};
}
