/*
 * Holds what folders and files share: name, parent, path and the one lock of the tree. The
 * functions ending in "Locked" take that lock around the virtual ones, for callers that don't hold
 * it yet.
 */
#include "Storage/DirectoryElement.h"
#include "Storage/Directory.h"

namespace PLOQ {
CriticalSection& StorageLock() {
    // Never destroyed: what the process still holds at its end is released under this lock.
    static CriticalSection& lock = *new CriticalSection;
    return lock;
}

DirectoryElement::DirectoryElement(Directory* parent, const String& name) : parent(parent), name(name) {}

DirectoryElement::~DirectoryElement() = default;

// The count must drop under the lock, since a walk could otherwise pick up a folder from its
// parent's map just as its last reference goes.
void DirectoryElement::Release() {
    CriticalSectionLock inside(StorageLock());
    Object::Release();
}

String DirectoryElement::GetPath() const {
    String path = parent ? parent->GetPath() : String();
    if (!path.IsEmpty())
        path += "/";
    path += name;
    return path;
}

RefPointer<Directory> DirectoryElement::GetParent() const {
    return parent;
}

StorageAttributes DirectoryElement::GetAttributesLocked() const {
    CriticalSectionLock inside(StorageLock());
    return GetAttributes();
}

FileTimes DirectoryElement::GetTimesLocked() const {
    CriticalSectionLock inside(StorageLock());
    return GetTimes();
}

bool DirectoryElement::SetInfoLocked(const StorageAttributes& attributes, const FileTimes& times) {
    CriticalSectionLock inside(StorageLock());
    return SetInfo(attributes, times);
}

bool DirectoryElement::SetInfo(const StorageAttributes& attributes, const FileTimes& times) {
    // Times go first, as a file that has become read-only may refuse them.
    return SetTimes(times) && SetAttributes(attributes);
}
}
