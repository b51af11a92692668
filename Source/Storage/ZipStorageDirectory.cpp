/*
 * Shows the names in a zip archive as folders and files, working on a tree of nodes that the
 * objects opened from it share. The factory has the volume read the central directory into that
 * tree and wraps the root node; a deeper folder wraps a child node and carries its path from the
 * top. New and deleted entries go to the volume first, and the tree follows only when that
 * succeeded.
 */
#include "Storage/ZipStorageDirectory.h"
#include "Storage/Archive.h"
#include "Storage/EntryNames.h"
#include "Storage/ZipStorageFile.h"

namespace PLOQ {
static StorageAttributes GetNodeAttributes(const ZipTreeNode& node) {
    return node.header ? node.header->attributes : StorageAttributes{.directory = true};
}

// A folder without a header has nowhere to keep attributes, so setting them fails there, while
// reading them gives plain folder attributes.
static bool SetNodeAttributes(const ZipTreeNode& node, const StorageAttributes& attributes) {
    return node.header && node.header->SetAttributes(attributes);
}

static FileTimes GetNodeTimes(const ZipTreeNode& node) {
    return node.header ? node.header->times : FileTimes();
}

static bool SetNodeTimes(const ZipTreeNode& node, const FileTimes& times) {
    if (node.header)
        node.header->times = times;
    return node.header != nullptr;
}

StorageAttributes ZipStorageDirectory::GetAttributes() const {
    return GetNodeAttributes(*node);
}

bool ZipStorageDirectory::SetAttributes(const StorageAttributes& attributes) {
    return SetNodeAttributes(*node, attributes);
}

FileTimes ZipStorageDirectory::GetTimes() const {
    return GetNodeTimes(*node);
}

bool ZipStorageDirectory::SetTimes(const FileTimes& times) {
    return SetNodeTimes(*node, times);
}

bool ZipStorageDirectory::SetInfo(const StorageAttributes& attributes, const FileTimes& times) {
    // Copying into a folder that has no entry of its own is no failure.
    return !node->header || Directory::SetInfo(attributes, times);
}

ZipTreeNode* ZipStorageDirectory::FindNode(const String& child) const {
    const auto found = node->children.find(child);
    return found == node->children.end() ? nullptr : found->second.Get();
}

ZipTreeNode* ZipStorageDirectory::AddNode(const String& child, const String& entryPath) {
    // Deeper than that, it would never be found again.
    const bool isTooDeep = std::count(path.begin(), path.end(), '/') >= DeepestArchiveFolder;
    // The path "a/b/" counts 2, so the child would be the third name. AddToTree leaves out entries
    // with more than DeepestArchiveFolder names, hence the `>=`.
    if (!volume->IsWritable() || !IsEntryName(child) || isTooDeep)
        return nullptr;
    const RefPointer<ZipFileHeader> header = volume->AddEntry(entryPath);
    if (!header)
        return nullptr;
    // This would replace a node of the same name with all its children, so callers first make sure
    // with FindNode that there is none.
    return (node->children[child] = new ZipTreeNode(header)).Get();
}

Directory* ZipStorageDirectory::OpenChildDirectory(const String& child) {
    const auto found = node->children.find(child);
    if (found == node->children.end() || !found->second->IsDirectory())
        return nullptr;
    // The path is continued with the name as the tree has it. Asking for "DOCS" where "docs"
    // exists gives the path "docs/", so new entries below agree with the old ones in letter case.
    return new ZipStorageDirectory(this, found->first, volume, found->second, path + found->first + "/");
}

bool ZipStorageDirectory::CreateChildDirectory(const String& child) {
    // The "/" at the end is what marks an entry as a folder in a zip archive.
    return !FindNode(child) && AddNode(child, path + child + "/");
}

File* ZipStorageDirectory::OpenChildFile(const String& child, const FileAccess& mode, IfMissing ifMissing,
                                         std::optional<std::uint64_t> newSize) {
    ZipTreeNode* file = FindNode(child);
    if (!file && ifMissing == IfMissing::Create)
        file = AddNode(child, path + child);
    // The order matters: a node that is no directory is sure to have a header, which the later
    // conditions use. Writing needs both a writable archive and a writable entry.
    if (!file || file->IsDirectory() || !file->header->openCounts.Allows(mode) ||
        (mode.write && !(volume->IsWritable() && file->header->attributes.writable)))
        return nullptr;
    const String& name = node->children.find(child)->first; // in its own letter case
    ZipStorageFile* opened = new ZipStorageFile(this, name, mode, volume, file->header);
    if (opened->Prepare())
        return File::Resize(opened, newSize);
    // Takes over the file only to release it, so that its destructor takes the opening out of the
    // entry's counts again.
    const RefPointer<File> closed(opened);
    return nullptr;
}

// One entry that may not be deleted protects all folders above it. Folders without a header add
// nothing of their own, but are searched too.
static bool IsProtected(const ZipTreeNode& node) {
    if (node.header && !node.header->attributes.deletable)
        return true;
    for (const auto& [name, child] : node.children)
        if (IsProtected(*child))
            return true;
    return false;
}

// DeleteNode stands last among the conditions because it already changes the archive; whatever
// forbids the deletion has to be found before it.
bool ZipStorageDirectory::DeleteChild(const String& child, ReadOnly readOnly) {
    CriticalSectionLock inside(StorageLock());
    ZipTreeNode* deleted = FindNode(child);
    // Whoever has something open in a folder holds the folder too.
    if (!deleted || !volume->IsWritable() || FindHeld(child) ||
        (deleted->header && deleted->header->openCounts.IsOpen()) ||
        (readOnly == ReadOnly::Keep && IsProtected(*deleted)) || !DeleteNode(*deleted))
        return false;
    node->children.erase(child);
    return true;
}

// Works from the bottom up, and takes each child out of the tree as soon as its entry is gone.
// When one can't be removed, the tree still shows just that one and what wasn't reached yet.
bool ZipStorageDirectory::DeleteNode(ZipTreeNode& deleted) {
    while (!deleted.children.IsEmpty()) {
        if (!DeleteNode(*deleted.children.begin()->second))
            return false;
        deleted.children.erase(deleted.children.begin());
    }
    return !deleted.header || volume->RemoveEntry(*deleted.header);
}

static Descriptor Describe(const String& name, const ZipTreeNode& node) {
    // IsDirectory is asked first, because a folder may have no header to take a size from.
    return {name, GetNodeAttributes(node), GetNodeTimes(node), node.IsDirectory() ? 0 : node.header->GetSize()};
}

bool ZipStorageDirectory::GetChildInfo(const String& child, Descriptor& info) {
    // FindNode would not do here: the key is needed too, as it holds the name in its own letter
    // case.
    const auto found = node->children.find(child);
    if (found == node->children.end())
        return false;
    info = Describe(found->first, *found->second);
    return true;
}

bool ZipStorageDirectory::SetChildInfo(const String& child, const StorageAttributes* attributes,
                                       const FileTimes* times) {
    const ZipTreeNode* found = FindNode(child);
    // A null pointer leaves that part as it is. When the attributes can't be set, the times aren't
    // tried. Unlike SetInfo, this fails for a folder without a header.
    return found && (!attributes || SetNodeAttributes(*found, *attributes)) && (!times || SetNodeTimes(*found, *times));
}

// Adds to what `found` already holds. No match is no failure.
bool ZipStorageDirectory::FindChildren(const String& pattern, BasicSet<Descriptor>& found) {
    for (const auto& [child, entry] : node->children)
        if (MatchWildcard(child, pattern))
            found.insert(Describe(child, *entry));
    return true;
}

Object* ZipStorageFactory::Create(ObjectFactoryArgs& args) {
    ArchiveFile archive;
    if (!archive.Open(args, ".zip"))
        return nullptr;
    const RefPointer<ZipStorageVolume> volume(new ZipStorageVolume(archive.file));
    // Has to come before the folder is used, since the root has no children until then.
    if (!volume->ReadCentralDirectory())
        return nullptr;
    Directory* folder =
        new ZipStorageDirectory(archive.folder.Get(), archive.name, volume, volume->GetRoot(), String());
    if (!archive.alias.IsEmpty())
        folder->AddAlias(archive.alias);
    return folder;
}
}
