/*
 * Finds the way along paths through folders and archives, and builds listing, copying and moving
 * on the few functions that a protocol implements. A path is split into names, and Walk enters one
 * after the other; OpenParent stops before the last, which then goes to a function for direct
 * children. Folders that are held stand in their parent's map, so that a second caller gets the
 * same object. StorageLock guards the map and the walk, and nested calls take it again. Deleting
 * and the descent through copied folders run outside of it, so that others get their turn.
 */
#include "Storage/Directory.h"
#include "Storage/MemoryFile.h"
#include "Storage/RootDirectory.h"

namespace PLOQ {
static bool IsUp(const String& name) {
    return name.Length() == 2 && name[0] == '.' && name[1] == '.';
}

// The names along a path. "." is left out, and ".." takes the name before it away; only at the front it stays.
static BasicArray<String> SplitPath(const String& path) {
    BasicArray<String> names;
    for (unsigned start = 0, length = path.Length(); start < length;) {
        const int slash = path.FindChar('/', start);
        const unsigned end = slash < 0 ? length : slash;
        String name = path.Substring(start, end - start);
        // So "a/b/../c" becomes "a" and "c", while "../../a" keeps both "..", as no name stands
        // before them. The empty name in "a//b" is kept as well; Enter and OpenParent deal with
        // it.
        if (IsUp(name) && !names.IsEmpty() && !IsUp(names.Back()))
            names.PopBack();
        else if (name.Length() != 1 || name[0] != '.')
            names.PushBack(std::move(name));
        // One "/" at the end adds nothing: "a/" gives just "a", but "a//" gives "a" and an empty
        // name.
        start = end + 1;
    }
    return names;
}

Directory::Directory(Directory* parent, const String& name) : DirectoryElement(parent, name) {
    if (parent)
        parent->children.emplace(name, this);
}

// May run twice, first when called by hand and again at the final release. By then a new folder
// may have the name, and the comparison with `this` leaves that one in the map.
void Directory::Detach() {
    if (!parent)
        return;
    const auto leave = [this](const String& known) {
        // Where the name was taken already, somebody else stands.
        const auto entry = parent->children.find(known);
        if (entry != parent->children.end() && entry->second == this)
            parent->children.erase(entry);
    };
    leave(name);
    for (const String& alias : aliases)
        leave(alias);
    aliases.Clear();
}

bool Directory::AddAlias(const String& alias) {
    CriticalSectionLock inside(StorageLock());
    if (!parent || parent->FindHeld(alias))
        return false;
    parent->children.emplace(alias, this);
    aliases.PushBack(alias);
    return true;
}

Directory* Directory::FindHeld(const String& child) {
    // The exact name goes first, because two folders that differ in letter case alone can both be
    // held.
    if (const auto entry = children.find(child); entry != children.end())
        return entry->second;
    for (const auto& [other, held] : children)
        // On disk, "house" may be held and "House" be meant, which is another one.
        if (other.EqualsNoCase(child))
            return HasEntryNamed(child) ? nullptr : held;
    return nullptr;
}

// One name further: to a folder that is held already, to one of the protocol, or into an archive.
RefPointer<Directory> Directory::Enter(const String& child) {
    // As the system has it, "a//b" is "a/b".
    if (child.IsEmpty())
        return this;
    // What is held must come first, or there would be two objects for one folder. Archives come
    // last, after the protocol has found no folder of that name.
    if (Directory* held = FindHeld(child))
        return held;
    if (RefPointer<Directory> folder = OpenChildDirectory(child))
        return folder;
    return RootDirectory::OpenArchive(*this, child);
}

RefPointer<Directory> Directory::Walk(const BasicArray<String>& names, IfMissing ifMissing) {
    // Holds each folder until the next one is reached, which then keeps it alive as its parent.
    RefPointer<Directory> at = this;
    for (const String& name : names) {
        // Above the root there is no parent, so ".." ends the walk with null there, even with
        // IfMissing::Create.
        RefPointer<Directory> next = IsUp(name) ? at->parent : at->Enter(name);
        if (!next && ifMissing == IfMissing::Create && !IsUp(name) && at->CreateChildDirectory(name))
            next = at->OpenChildDirectory(name);
        if (!next)
            return nullptr;
        at = std::move(next);
    }
    return at;
}

RefPointer<Directory> Directory::OpenParent(const String& path, String& child, IfMissing ifMissing) {
    CriticalSectionLock inside(StorageLock());
    BasicArray<String> names = SplitPath(path);
    // For "db.qar/Materials.xml" the walk goes to "db.qar" and `child` is "Materials.xml". A path
    // without any name left, such as "" or "a/..", has no last name to give and fails.
    if (names.IsEmpty() || names.Back().IsEmpty() || IsUp(names.Back()))
        return nullptr;
    child = names.Back();
    names.PopBack();
    return Walk(names, ifMissing);
}

RefPointer<Directory> Directory::OpenDirectory(const String& path, IfMissing ifMissing) {
    CriticalSectionLock inside(StorageLock());
    return Walk(SplitPath(path), ifMissing);
}

bool Directory::OpenExistingDirectory(const String& path, RefPointer<Directory>* found) {
    RefPointer<Directory> folder = OpenDirectory(path);
    const bool exists = folder != nullptr;
    if (found)
        *found = std::move(folder);
    return exists;
}

RefPointer<File> Directory::OpenFile(const String& path, const FileAccess& mode, IfMissing ifMissing,
                                     std::optional<std::uint64_t> newSize) {
    // Refused before the walk, which might create folders on its way.
    if (newSize && !mode.write)
        return nullptr;
    CriticalSectionLock inside(StorageLock());
    String child;
    const RefPointer<Directory> folder = OpenParent(path, child, ifMissing);
    return folder ? folder->OpenChildFile(child, mode, ifMissing, newSize) : nullptr;
}

bool Directory::Exists(const String& path) {
    CriticalSectionLock inside(StorageLock());
    String child;
    const RefPointer<Directory> folder = OpenParent(path, child);
    // The file is looked for first, so an archive counts as existing without being entered.
    return folder && (folder->ChildFileExists(child) || folder->Enter(child));
}

bool Directory::FileExists(const String& path) {
    CriticalSectionLock inside(StorageLock());
    String child;
    const RefPointer<Directory> folder = OpenParent(path, child);
    return folder && folder->ChildFileExists(child);
}

bool Directory::ChildFileExists(const String& child) {
    Descriptor info;
    return GetChildInfo(child, info) && !info.attributes.directory;
}

bool Directory::GetChildAttributes(const String& child, StorageAttributes& attributes) {
    Descriptor info;
    if (!GetChildInfo(child, info))
        return false;
    attributes = info.attributes;
    return true;
}

bool Directory::SetChildAttributes(const String& child, const StorageAttributes& attributes) {
    return SetChildInfo(child, &attributes, nullptr);
}

bool Directory::GetChildTimes(const String& child, FileTimes& times) {
    Descriptor info;
    if (!GetChildInfo(child, info))
        return false;
    times = info.times;
    return true;
}

bool Directory::SetChildTimes(const String& child, const FileTimes& times) {
    return SetChildInfo(child, nullptr, &times);
}

bool Directory::GetAttributesAt(const String& path, StorageAttributes& attributes) {
    CriticalSectionLock inside(StorageLock());
    String child;
    const RefPointer<Directory> folder = OpenParent(path, child);
    return folder && folder->GetChildAttributes(child, attributes);
}

bool Directory::SetAttributesAt(const String& path, const StorageAttributes& attributes) {
    CriticalSectionLock inside(StorageLock());
    String child;
    const RefPointer<Directory> folder = OpenParent(path, child);
    return folder && folder->SetChildAttributes(child, attributes);
}

void Directory::Find(const String& patternPath, BasicSet<Descriptor>& found) {
    CriticalSectionLock inside(StorageLock());
    String pattern;
    const RefPointer<Directory> folder = OpenParent(patternPath, pattern);
    if (!folder)
        return;
    // Held folders go in first, because the set keeps the first of equal names: an archive that is
    // entered as "db.qar" is listed as a folder, and the protocol's entry for the file is dropped.
    for (const auto& [child, held] : folder->children)
        if (MatchWildcard(child, pattern))
            found.insert({child, held->GetAttributes(), held->GetTimes(), 0});
    folder->FindChildren(pattern, found);
}

bool Directory::Delete(const String& path, ReadOnly readOnly) {
    RefPointer<Directory> folder;
    String child;
    {
        // Covers only the search. DeleteChild takes the lock by itself, and `folder` stays alive
        // through its reference.
        CriticalSectionLock inside(StorageLock());
        folder = OpenParent(path, child);
        if (!folder || folder->FindHeld(child))
            return false;
    }
    return folder->DeleteChild(child, readOnly);
}

bool Directory::Copy(const String& path, const RefPointer<Directory>& target, const String& targetPath,
                     IfExists ifExists, ReadOnly readOnly) {
    if (!target)
        return false;
    // With an empty path this folder is itself the child to be copied, seen from its parent. The
    // root has no parent and can't be copied that way.
    RefPointer<Directory> folder = parent, targetFolder = target;
    String child = name;
    if (!path.IsEmpty())
        folder = OpenParent(path, child);
    String targetChild = child;
    if (folder && !targetPath.IsEmpty())
        targetFolder = target->OpenParent(targetPath, targetChild, IfMissing::Create);
    if (!folder || !targetFolder)
        return false;
    if (folder == targetFolder && child == targetChild)
        return true;
    // Otherwise the copy would become part of what is being copied. For "a" to "a/b", LiesIn
    // starts in "a" with "b", goes up to the parent with "a", finds the folder and the name there,
    // and the copy is refused.
    if (targetFolder->LiesIn(*folder, child, targetChild))
        return false;
    if (child != "*")
        return folder->CopyChild(child, *targetFolder, targetChild, ifExists, readOnly);
    if (targetChild != "*")
        targetFolder = targetFolder->OpenDirectory(targetChild, IfMissing::Create);
    return targetFolder && folder->CopyChildren(*targetFolder, ifExists, readOnly);
}

// Whether `child` of this folder is `folderChild` of that one or lies inside it. "*" is all that the folder has.
bool Directory::LiesIn(const Directory& folder, const String& folderChild, String child) const {
    for (const Directory* above = this; above; child = above->name, above = above->parent.Get())
        if (above == &folder)
            return folderChild == "*" || child.EqualsNoCase(folderChild);
    return false;
}

bool Directory::CopyChildren(Directory& target, IfExists ifExists, ReadOnly readOnly) {
    BasicSet<Descriptor> entries;
    {
        // The protocol's own entries: an archive that is entered stands among them as the file that it is.
        CriticalSectionLock inside(StorageLock());
        // An incomplete listing stops the copy before the first entry, so that MoveChild doesn't
        // delete what was never copied.
        if (!FindChildren("*", entries))
            return false;
    }
    for (const Descriptor& entry : entries)
        if (!CopyChild(entry.name, target, entry.name, ifExists, readOnly))
            return false;
    return true;
}

bool Directory::CopyChild(const String& child, Directory& target, const String& targetName, IfExists ifExists,
                          ReadOnly readOnly) {
    RefPointer<Directory> folder, copy;
    {
        CriticalSectionLock inside(StorageLock());
        // Asked before Enter, so that an archive is copied as one file instead of being unpacked
        // into a folder. A single file is copied wholly under the lock; for a folder it is let go
        // before the descent.
        if (ChildFileExists(child))
            return CopyFile(child, target, targetName, ifExists, readOnly);
        folder = Enter(child);
        copy = folder ? target.OpenDirectory(targetName, IfMissing::Create) : nullptr;
    }
    // The folder's own times and attributes come last, since adding files can change its times,
    // and a read-only folder might take no more files.
    return copy && folder->CopyChildren(*copy, ifExists, readOnly) &&
           copy->SetInfoLocked(folder->GetAttributesLocked(), folder->GetTimesLocked());
}

bool Directory::CopyFile(const String& child, Directory& target, const String& targetName, IfExists ifExists,
                         ReadOnly readOnly) {
    FileAccess mode = FileAccess::Reading;
    // An archive that somebody has entered is open for writing, but whole outside of the lock.
    mode.shareWrite = FindHeld(child) != nullptr;
    const RefPointer<File> source = OpenChildFile(child, mode, IfMissing::Fail, {});
    // Must be known before the copy is put in place, because afterwards there is a file of that
    // name in any case.
    const bool replaces = target.ChildFileExists(targetName);
    if (!source || (ifExists == IfExists::Fail && replaces))
        return false;
    const RefPointer<File> copy = target.OpenReplacement(targetName, source->GetSize(), readOnly);
    StorageAttributes attributes = source->GetAttributes();
    // All of a read-only archive is read-only; what is taken out of it shall not stay so.
    if (IsArchive() && !target.IsArchive())
        attributes.writable = true;
    // Flushing is slow, and a power cut can only take a file that was there.
    return copy && source->CopyTo(*copy) && copy->SetInfo(attributes, source->GetTimes()) &&
           (!replaces || copy->Flush()) && target.PutInPlace(*copy, targetName);
}

// For protocols that can't write beside the old file. An existing file is opened for writing right
// here, so that one that can't be replaced is found out before anything is copied. With
// ReadOnly::Override a read-only file is made writable for a second try, and made read-only again
// if that fails too.
File* Directory::OpenReplacement(const String& child, std::uint64_t size, ReadOnly readOnly) {
    StorageAttributes attributes;
    if (!GetChildAttributes(child, attributes))
        return File::Resize(new MemoryReplacement(this, child, nullptr), size);
    RefPointer<File> old = OpenChildFile(child, FileAccess::Writing, IfMissing::Fail, {});
    if (!old && readOnly == ReadOnly::Override && !attributes.writable) {
        attributes.writable = true;
        if (SetChildAttributes(child, attributes))
            old = OpenChildFile(child, FileAccess::Writing, IfMissing::Fail, {});
        attributes.writable = false;
        if (!old)
            SetChildAttributes(child, attributes);
    }
    return old ? File::Resize(new MemoryReplacement(this, child, old), size) : nullptr;
}

// Belongs to the OpenReplacement above: any other kind of file gives false, so a protocol that
// overrides one must override both.
bool Directory::PutInPlace(File& replacement, const String&) {
    MemoryReplacement* file = dynamic_cast<MemoryReplacement*>(&replacement);
    return file && file->PutInPlace();
}

bool Directory::MoveChild(const String& child, Directory& target, const String& targetName, IfExists ifExists,
                          ReadOnly readOnly) {
    {
        // It couldn't be deleted afterwards, and the target may lie in it.
        CriticalSectionLock inside(StorageLock());
        if (FindHeld(child))
            return false;
    }
    // The source is deleted only after all of it was copied, so a failure on the way leaves it
    // whole. `readOnly` is about files in the target; the source goes even when it is read-only.
    return CopyChild(child, target, targetName, ifExists, readOnly) && DeleteChild(child, ReadOnly::Override);
}

bool Directory::RenameChild(const String& child, const String& newName) {
    return MoveChild(child, *this, newName, IfExists::Fail, ReadOnly::Keep);
}

// Takes the lock without a guard, so every way out of the loop must reach EndFiles. The names are
// gathered beforehand, and files that are deleted or added during the visit don't disturb the
// order.
void Directory::BeginFiles() {
    StorageLock().lock();
    BasicSet<Descriptor> entries;
    FindChildren("*", entries);
    visitedFiles.Clear();
    visited = 0;
    for (const Descriptor& entry : entries)
        if (!entry.attributes.directory)
            visitedFiles.PushBack(entry.name);
}

void Directory::EndFiles() {
    // Cleared before the lock is let go, as the next thread may begin its own visit of the same
    // folder at once.
    visitedFiles.Clear();
    visited = 0;
    StorageLock().unlock();
}

RefPointer<File> Directory::OpenCurrentFile(const FileAccess& mode, std::optional<std::uint64_t> newSize) {
    // Only valid before AtEndOfFiles. A file that was deleted since BeginFiles gives null and is
    // not created anew.
    return OpenChildFile(GetCurrentFileName(), mode, IfMissing::Fail, newSize);
}
}
