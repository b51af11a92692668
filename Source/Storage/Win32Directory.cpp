#include "Storage/Win32Directory.h"
#include "Foundation/TextConversion.h"
#include "Storage/EntryNames.h"
#include "Storage/Win32File.h"
#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace PLOQ {
Win32Directory::Win32Directory(Directory* parent, const String& name, const AString& nativePath)
    : Directory(parent, name), nativePath(nativePath), names(nativePath) {}

AString Win32Directory::MakePath(const AString& entry) const {
    AString path = nativePath + "/";
    path += entry;
    return path;
}

static bool IsName(const String& name) {
    return !name.IsEmpty() && name != "." && name != ".." && name.FindChar('/') < 0 && name.FindChar(0) < 0;
}

bool Win32Directory::FindEntry(const String& child, AString& path) {
    path.Clear();
    if (!IsName(child)) {
        errno = EINVAL;
        return false;
    }
    path = MakePath(child.ToUTF8());
    NativeInfo info;
    if (NativeInfo::OfEntry(path, info))
        return true;
    const AString other = names.Find(child);
    if (other.IsEmpty())
        return false;
    path = MakePath(other);
    return true;
}

bool Win32Directory::FindInfo(const String& child, AString& path, NativeInfo& info) {
    return FindEntry(child, path) && NativeInfo::At(path, info);
}

bool Win32Directory::HasEntryNamed(const String& child) {
    NativeInfo info;
    return IsName(child) && NativeInfo::OfEntry(MakePath(child.ToUTF8()), info);
}

String Win32Directory::GetNameAt(const AString& path) const {
    return FromUTF8(path.Substring(nativePath.Length() + 1));
}

StorageAttributes Win32Directory::GetAttributes() const {
    NativeInfo info;
    return NativeInfo::At(MakePath(""), info) ? info.GetAttributes(name) : Directory::GetAttributes();
}

FileTimes Win32Directory::GetTimes() const {
    NativeInfo info;
    NativeInfo::At(MakePath(""), info);
    return info.times;
}

bool Win32Directory::IsEmpty() const {
    std::vector<AString> entries;
    ListNativeNames(nativePath, entries);
    return entries.empty();
}

Directory* Win32Directory::OpenChildDirectory(const String& child) {
    AString path;
    NativeInfo info;
    if (!FindInfo(child, path, info) || !info.IsDirectory())
        return nullptr;
    return new Win32Directory(this, GetNameAt(path), path);
}

bool Win32Directory::CreateChildDirectory(const String& child) {
    AString path;
    if (FindEntry(child, path) || path.IsEmpty() || mkdir(path.Data(), 0777) != 0)
        return false;
    names.Add(child);
    return true;
}

File* Win32Directory::OpenChildFile(const String& child, const FileAccess& mode, IfMissing ifMissing,
                                    std::optional<std::uint64_t> newSize) {
    AString path;
    const bool exists = FindEntry(child, path);
    if (path.IsEmpty())
        return nullptr;
    File* file = Win32File::Open(this, GetNameAt(path), path, mode, ifMissing);
    if (!file)
        return nullptr;
    if (!exists)
        names.Add(child);
    return File::Resize(file, newSize);
}

// Why the file may not be replaced, as the system would say it; 0 when it may.
static int FindObjection(const AString& path, ReadOnly readOnly, bool isEnteredArchive) {
    NativeInfo info;
    if (!NativeInfo::At(path, info))
        return 0;
    if (!info.IsFile())
        return info.IsDirectory() ? EISDIR : ENOTSUP;
    if (!info.IsWritable() && readOnly == ReadOnly::Keep)
        return EACCES;
    // It may be another user's. The folder would let it be replaced all the same.
    if (readOnly == ReadOnly::Keep && faccessat(AT_FDCWD, path.Data(), W_OK, AT_EACCESS) != 0)
        return errno;
    // Somebody's changes would be lost with the old file. An archive can be entered without being changed.
    return Win32File::IsOpenForWriting(info) && !isEnteredArchive ? EBUSY : 0;
}

// What the entry leads to through symbolic links, there or not. Empty for links that go round in a circle.
static AString FollowLinks(AString path) {
    if (const std::unique_ptr<char, void (*)(void*)> target(realpath(path.Data(), nullptr), std::free); target)
        return target.get();
    constexpr int mostLinks = 40; // as the system
    char target[PATH_MAX];
    for (int i = 0; i < mostLinks; ++i) {
        const ssize_t length = readlink(path.Data(), target, sizeof target);
        if (length < 0)
            return path;
        const AString next(target, static_cast<unsigned>(length));
        path = target[0] == '/' ? next : path.Substring(0, path.ReverseFindChar('/') + 1) + next;
    }
    errno = ELOOP;
    return {};
}

File* Win32Directory::OpenReplacement(const String& child, std::uint64_t size, ReadOnly readOnly) {
    if (!IsName(child)) {
        errno = EINVAL;
        return nullptr;
    }
    // Exactly this name: "House" is another file than "house", and nobody was asked about it.
    AString path = MakePath(child.ToUTF8());
    if (const int objection = FindObjection(path, readOnly, FindHeld(child))) {
        errno = objection;
        return nullptr;
    }
    // A symbolic link stays, and the file that it leads to is replaced or made.
    path = FollowLinks(path);
    File* file = path.IsEmpty() ? nullptr : Win32Replacement::Create(this, child, path);
    return file ? File::Resize(file, size) : nullptr;
}

bool Win32Directory::PutInPlace(File& replacement, const String& child) {
    AString path;
    const bool exists = FindEntry(child, path);
    Win32Replacement* file = dynamic_cast<Win32Replacement*>(&replacement);
    if (!file || !file->PutInPlace())
        return false;
    if (!exists)
        names.Add(child);
    // Whoever has entered the old archive keeps it; all others get the new one.
    if (Directory* held = FindHeld(child))
        held->Detach();
    return true;
}

static bool DeleteFile(const AString& path, ReadOnly readOnly) {
    CriticalSectionLock inside(StorageLock());
    NativeInfo info;
    return NativeInfo::OfEntry(path, info) && !Win32File::IsOpen(info) &&
           (info.IsWritable() || readOnly == ReadOnly::Override) && unlink(path.Data()) == 0;
}

static bool IsFolder(const AString& path) {
    NativeInfo info;
    return NativeInfo::OfEntry(path, info) && info.IsDirectory();
}

// Files first, then folders with all that is in them. A symbolic link goes itself, not what it leads to.
static bool DeleteFolder(const AString& folder, ReadOnly readOnly) {
    if (readOnly == ReadOnly::Override && access(folder.Data(), W_OK) != 0)
        chmod(folder.Data(), 0700);
    std::vector<AString> paths;
    ListNativeNames(folder, paths); // what is missing there keeps the folder from going
    for (AString& path : paths)
        path = folder + "/" + path;
    std::sort(paths.begin(), paths.end());
    const auto folders =
        std::stable_partition(paths.begin(), paths.end(), [](const AString& path) { return !IsFolder(path); });
    return std::all_of(paths.begin(), folders, [&](const AString& path) { return DeleteFile(path, readOnly); }) &&
           std::all_of(folders, paths.end(), [&](const AString& path) { return DeleteFolder(path, readOnly); }) &&
           rmdir(folder.Data()) == 0;
}

bool Win32Directory::DeleteChild(const String& child, ReadOnly readOnly) {
    AString path;
    {
        CriticalSectionLock inside(StorageLock());
        if (!FindEntry(child, path) || FindHeld(child))
            return false;
    }
    return IsFolder(path) ? DeleteFolder(path, readOnly) : DeleteFile(path, readOnly);
}

// Without `replace`, fails when somebody has put something there in the meantime.
static bool Rename(const AString& from, const AString& to, bool replace) {
    if (!replace && renameat2(AT_FDCWD, from.Data(), AT_FDCWD, to.Data(), RENAME_NOREPLACE) == 0)
        return true;
    // Not every disk knows that form.
    return (replace || errno == EINVAL) && rename(from.Data(), to.Data()) == 0;
}

bool Win32Directory::MoveChild(const String& child, Directory& target, const String& targetName, IfExists ifExists,
                               ReadOnly readOnly) {
    if (Win32Directory* folder = dynamic_cast<Win32Directory*>(&target)) {
        CriticalSectionLock inside(StorageLock());
        AString from, to;
        NativeInfo moved;
        if (!FindEntry(child, from) || FindHeld(child) || !NativeInfo::OfEntry(from, moved) || Win32File::IsOpen(moved))
            return false;
        const bool exists = folder->FindEntry(targetName, to);
        if (to.IsEmpty() || (exists && !folder->MayGo(targetName, to, moved, ifExists, readOnly)))
            return false;
        if (Rename(from, to, exists)) {
            if (!exists)
                folder->names.Add(targetName);
            return true;
        }
        // What remains is to copy: to another disk, or into a folder that has something in it already.
        if (errno != EXDEV && errno != ENOTEMPTY && errno != EEXIST)
            return false;
    }
    return Directory::MoveChild(child, target, targetName, ifExists, readOnly);
}

// Whether the entry at `path` may make way for one that is moved there.
bool Win32Directory::MayGo(const String& child, AString& path, const NativeInfo& moved, IfExists ifExists,
                           ReadOnly readOnly) {
    NativeInfo info;
    if (!NativeInfo::OfEntry(path, info))
        return false;
    if (info.identity == moved.identity) {
        // It is the one that is moved, and only the letter case of its name changes.
        path = MakePath(child.ToUTF8());
        return true;
    }
    return ifExists == IfExists::Replace && !Win32File::IsOpen(info) && !FindHeld(child) &&
           (info.IsWritable() || readOnly == ReadOnly::Override);
}

static Descriptor Describe(const String& name, const NativeInfo& info) {
    return {name, info.GetAttributes(name), info.times, info.IsDirectory() ? 0 : info.size};
}

bool Win32Directory::GetChildInfo(const String& child, Descriptor& info) {
    AString path;
    NativeInfo native;
    if (!FindInfo(child, path, native))
        return false;
    info = Describe(GetNameAt(path), native);
    return true;
}

bool Win32Directory::SetChildInfo(const String& child, const StorageAttributes* attributes, const FileTimes* times) {
    AString path;
    NativeInfo info;
    if (!FindInfo(child, path, info))
        return false;
    // Only its owner may do this, so not without need.
    const unsigned mode = attributes ? info.GetModeFor(*attributes) : info.mode;
    return (mode == info.mode || chmod(path.Data(), mode & 07777) == 0) &&
           (!times || info.IsDirectory() ||
            utimensat(AT_FDCWD, path.Data(), NativeTimes(*times).accessAndWrite, 0) == 0);
}

bool Win32Directory::FindChildren(const String& pattern, BasicSet<Descriptor>& found) {
    std::vector<AString> entries;
    bool isWhole = ListNativeNames(nativePath, entries);
    // Of names that differ in letter case alone, always the same one shall stay.
    std::sort(entries.begin(), entries.end());
    for (const AString& entry : entries) {
        String child;
        if (!DecodeName(entry, child)) {
            isWhole = false; // it is there, but can't be asked for
            continue;
        }
        if (!MatchWildcard(child, pattern))
            continue;
        const AString path = MakePath(entry);
        NativeInfo info;
        if (NativeInfo::At(path, info))
            isWhole &= found.insert(Describe(child, info)).second;
        else
            // A symbolic link to nowhere is there, too. What has just been deleted isn't.
            isWhole &= !NativeInfo::OfEntry(path, info);
    }
    return isWhole;
}
}
