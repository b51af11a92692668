/*
 * Serves the transfers of File straight from the contents of a node, which all files open on that
 * node share. The constructor enters the mode into the node's open counts and the destructor takes
 * the same mode out. A replacement fills a node that is in no folder, and touches its target only
 * in PutInPlace.
 */
#include "Storage/MemoryFile.h"
#include <cerrno>
#include <cstring>
#include <tuple>

namespace PLOQ {
MemoryFile::MemoryFile(Directory* parent, const RefPointer<MemoryDirectoryNode>& node, const FileAccess& mode)
    : File(parent, node->name, mode), node(node) {
    node->openCounts.Enter(mode);
}

MemoryFile::~MemoryFile() {
    node->openCounts.Leave(GetMode());
}

bool MemoryFile::SetAttributes(const StorageAttributes& attributes) {
    return node->SetAttributes(attributes);
}

bool MemoryFile::SetTimes(const FileTimes& times) {
    node->times = times;
    return true;
}

std::uint64_t MemoryFile::DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) {
    // ReadAt has already cut the range to the size, so none is checked here.
    std::memcpy(buffer, node->contents.Data() + from, count);
    return count;
}

std::uint64_t MemoryFile::DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) {
    return node->contents.Write(to, count, bytes) ? count : 0;
}

MemoryReplacement::MemoryReplacement(Directory* parent, const String& name, const RefPointer<File>& old)
    : MemoryFile(parent, new MemoryDirectoryNode(name, false), FileAccess::Writing), target(old) {
    if (old)
        std::ignore = SetInfo(old->GetAttributes(), old->GetTimes());
}

bool MemoryReplacement::PutInPlace() {
    // Without an old file the target is created only now, so a replacement that is given up leaves
    // no entry behind.
    if (!target)
        target = parent->OpenChildFile(name, FileAccess::Writing, IfMissing::Create, {});
    // The size first: if there isn't room for all of it, it fails there.
    const bool isInPlace = target && target->SetSize(GetSize()) && CopyTo(*target) &&
                           target->SetInfo(GetAttributes(), GetTimes()) && target->Flush();
    if (target)
        errno = target->GetSystemError();
    return isInPlace;
}
}
