/*
 * Declares the folder view of a zip archive and the factory that opens one. A folder object looks
 * names up in its tree node and puts its path before them to get the entry paths that the volume
 * needs. Objects for the same folder share the node, so each sees what another adds or deletes.
 */
#pragma once
#include "Foundation/ObjectFactory.h"
#include "Storage/Directory.h"
#include "Storage/ZipStorageVolume.h"

namespace PLOQ {
// A zip archive, or a folder inside one.
class ZipStorageDirectory : public Directory {
public:
    // `path` leads here from the top of the archive, and ends with "/" unless it is empty.
    ZipStorageDirectory(Directory* parent, const String& name, const RefPointer<ZipStorageVolume>& volume,
                        const RefPointer<ZipTreeNode>& node, const String& path)
        : Directory(parent, name), volume(volume), node(node), path(path) {}

    // These are told from what the archive says. Changes are forgotten with it.
    StorageAttributes GetAttributes() const override;
    bool SetAttributes(const StorageAttributes& attributes) override;
    FileTimes GetTimes() const override;
    bool SetTimes(const FileTimes& times) override;
    bool SetInfo(const StorageAttributes& attributes, const FileTimes& times) override;

    // Also true for the folders inside, not just for the top.
    bool IsArchive() const override { return true; }
    bool IsEmpty() const override { return node->children.IsEmpty(); }
    Directory* OpenChildDirectory(const String& child) override;
    bool CreateChildDirectory(const String& child) override;
    File* OpenChildFile(const String& child, const FileAccess& mode, IfMissing ifMissing,
                        std::optional<std::uint64_t> newSize) override;
    bool DeleteChild(const String& child, ReadOnly readOnly) override;
    bool GetChildInfo(const String& child, Descriptor& info) override;
    bool SetChildInfo(const String& child, const StorageAttributes* attributes, const FileTimes* times) override;
    bool FindChildren(const String& pattern, BasicSet<Descriptor>& found) override;

private:
    // Null when there is none. The node belongs to the map, so the pointer must not be used after
    // the child is erased.
    ZipTreeNode* FindNode(const String& child) const;
    // `entryPath` is the whole path from the top, such as "docs/img/" for the folder "img". Null
    // when the volume refuses, and then the tree is unchanged.
    ZipTreeNode* AddNode(const String& child, const String& entryPath);
    bool DeleteNode(ZipTreeNode& deleted);

    const RefPointer<ZipStorageVolume> volume;
    const RefPointer<ZipTreeNode> node;
    const String path;
};

class ZipStorageFactory : public SpecificObjectFactory {
public:
    Object* Create(ObjectFactoryArgs& args) override;
};
}
