/*
 * Keeps folders and files as a tree of nodes, in which each folder maps the names of its children,
 * whatever their letter case, to their nodes. Directory and file objects only hold a reference to
 * a node, so all that are open on it share its contents, attributes and open counts. Opening,
 * deleting and renaming consult these counts first. The protocol directory also makes files for
 * reading over a caller's bytes, whose entries go when they are closed.
 */
#include "Storage/MemoryDirectory.h"
#include "Foundation/Base64.h"
#include "Storage/MemoryFile.h"

namespace PLOQ {
MemoryDirectoryNode* MemoryDirectory::FindNode(const String& child) const {
    const auto found = node->childNodes.find(child);
    return found == node->childNodes.end() ? nullptr : found->second.Get();
}

bool MemoryDirectory::SetAttributes(const StorageAttributes& attributes) {
    return node->SetAttributes(attributes);
}

bool MemoryDirectory::SetTimes(const FileTimes& times) {
    node->times = times;
    return true;
}

Directory* MemoryDirectory::OpenChildDirectory(const String& child) {
    MemoryDirectoryNode* found = FindNode(child);
    return found && found->attributes.directory ? new MemoryDirectory(this, found) : nullptr;
}

bool MemoryDirectory::CreateChildDirectory(const String& child) {
    if (FindNode(child))
        return false;
    node->childNodes[child] = new MemoryDirectoryNode(child, true);
    return true;
}

File* MemoryDirectory::OpenChildFile(const String& child, const FileAccess& mode, IfMissing ifMissing,
                                     std::optional<std::uint64_t> newSize) {
    RefPointer<MemoryDirectoryNode> file = FindNode(child);
    if (!file && ifMissing == IfMissing::Create)
        file = node->childNodes[child] = new MemoryDirectoryNode(child, false);
    // These checks must come before the MemoryFile is made, as its constructor enters the mode
    // into the same counts.
    if (!file || file->attributes.directory || !file->openCounts.Allows(mode) ||
        (mode.write && !file->attributes.writable))
        return nullptr;
    return File::Resize(new MemoryFile(this, file, mode), newSize);
}

// All that is below goes first; what went before a failure stays away.
static bool DeleteNode(MemoryDirectoryNode& folder, const String& name, ReadOnly readOnly) {
    const auto found = folder.childNodes.find(name);
    if (found == folder.childNodes.end())
        return false;
    MemoryDirectoryNode& node = *found->second;
    if (node.openCounts.IsOpen() || (!node.attributes.deletable && readOnly == ReadOnly::Keep))
        return false;
    // The first child is looked up afresh each time, since the call before erased it along with
    // its iterator. With children a, b and c, of which b is open, a goes, and b, c and the folder
    // stay.
    while (!node.childNodes.IsEmpty())
        if (!DeleteNode(node, String(node.childNodes.begin()->first), readOnly))
            return false;
    // This may drop the last reference, so node must not be used afterwards.
    folder.childNodes.erase(found);
    return true;
}

bool MemoryDirectory::DeleteChild(const String& child, ReadOnly readOnly) {
    CriticalSectionLock inside(StorageLock());
    return DeleteNode(*node, child, readOnly);
}

bool MemoryDirectory::RenameChild(const String& child, const String& newName) {
    // This reference keeps the node alive between leaving the map under the old name and entering
    // it under the new one.
    const RefPointer<MemoryDirectoryNode> renamed = FindNode(child);
    if (!renamed || FindNode(newName) || renamed->openCounts.IsOpen() || FindHeld(child))
        return false;
    node->childNodes.erase(child);
    node->childNodes[newName] = renamed;
    // The name is held twice, as the key and in the node. Describe and newly opened files take it
    // from the node, so both must change together.
    renamed->name = newName;
    return true;
}

static Descriptor Describe(const MemoryDirectoryNode& node) {
    return {node.name, node.attributes, node.times, node.contents.GetSize()};
}

bool MemoryDirectory::GetChildInfo(const String& child, Descriptor& info) {
    const MemoryDirectoryNode* found = FindNode(child);
    if (found)
        info = Describe(*found);
    return found;
}

bool MemoryDirectory::SetChildInfo(const String& child, const StorageAttributes* attributes, const FileTimes* times) {
    MemoryDirectoryNode* found = FindNode(child);
    // Attributes go first: if they are refused, the times are still untouched.
    if (!found || (attributes && !found->SetAttributes(*attributes)))
        return false;
    if (times)
        found->times = *times;
    return true;
}

bool MemoryDirectory::FindChildren(const String& pattern, BasicSet<Descriptor>& found) {
    for (const auto& [child, entry] : node->childNodes)
        if (MatchWildcard(child, pattern))
            found.insert(Describe(*entry));
    return true;
}

MemoryProtocolDirectory::MemoryProtocolDirectory(Directory* root)
    : MemoryDirectory(root, new MemoryDirectoryNode("memory", true)) {
    node->attributes.deletable = false;
}

// Its entry goes with it, so that the next block at the same address finds the name free.
class WrappedMemoryFile : public MemoryFile {
public:
    // The mode shares neither reading nor writing, which is what keeps others from opening the
    // entry.
    WrappedMemoryFile(Directory* parent, MemoryDirectoryNode& folder, const RefPointer<MemoryDirectoryNode>& node)
        : MemoryFile(parent, node, {.read = true}), folder(&folder) {}
    // Only the entry goes here. The node lives on through the reference in MemoryFile, whose
    // destructor runs next and still needs the open counts.
    ~WrappedMemoryFile() override { folder->childNodes.erase(name); }

private:
    // Keeps the map in existence until the destructor has erased the entry from it.
    const RefPointer<MemoryDirectoryNode> folder;
};

File* MemoryProtocolDirectory::CreateWrappedFile(const void* data, std::uint32_t size) {
    // Held from the search for the name to the making of the file, so that two callers can't both
    // find it free.
    CriticalSectionLock inside(StorageLock());
    AString address;
    // Encodes the pointer itself, not the bytes that it points to, so the name depends on the
    // address alone.
    Base64EncodeToAString(sizeof data, reinterpret_cast<const unsigned char*>(&data), address);
    String child(address);
    // Base64 text may contain slashes, which separate folders in a path.
    child.ReplaceAll("/", "-");
    if (FindNode(child))
        return nullptr;
    const RefPointer<MemoryDirectoryNode> wrapped = node->childNodes[child] = new MemoryDirectoryNode(child, false);
    wrapped->contents = ByteBlock(data, size);
    return new WrappedMemoryFile(this, *node, wrapped);
}
}
