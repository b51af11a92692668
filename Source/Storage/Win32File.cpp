#include "Storage/Win32File.h"
#include "Storage/Directory.h"
#include "Storage/OpenCounts.h"
#include <cerrno>
#include <fcntl.h>
#include <map>
#include <sys/stat.h>
#include <tuple>
#include <unistd.h>

namespace PLOQ {
// Changed under the storage lock alone. Never destroyed: files may still be released at the end of the process.
static std::map<std::pair<std::uint64_t, std::uint64_t>, OpenCounts>& OpenFiles() {
    static auto& files = *new std::map<std::pair<std::uint64_t, std::uint64_t>, OpenCounts>;
    return files;
}

bool Win32File::IsOpen(const NativeInfo& info) {
    return OpenFiles().contains(info.identity);
}

bool Win32File::IsOpenForWriting(const NativeInfo& info) {
    const auto counts = OpenFiles().find(info.identity);
    return counts != OpenFiles().end() && counts->second.IsOpenForWriting();
}

// Why the file may not be opened like this, as the system would say it; 0 when it may.
static int FindObjection(const NativeInfo& info, const FileAccess& mode) {
    if (!info.IsFile())
        return EINVAL;
    // The administrator's rights reach further, but the file is marked as protected.
    if (mode.write && !info.IsWritable())
        return EACCES;
    const auto counts = OpenFiles().find(info.identity);
    return counts == OpenFiles().end() || counts->second.Allows(mode) ? 0 : EBUSY;
}

Win32File* Win32File::Open(Directory* parent, const String& name, const AString& path, const FileAccess& mode,
                           IfMissing ifMissing) {
    // Not blocking: a pipe would wait for its other end before it can be turned down.
    const int access = !mode.write ? O_RDONLY : mode.read ? O_RDWR : O_WRONLY;
    const int flags = access | O_CLOEXEC | O_NONBLOCK | O_NOCTTY | (ifMissing == IfMissing::Create ? O_CREAT : 0);
    const int handle = open(path.Data(), flags, 0666);
    if (handle < 0)
        return nullptr;
    NativeInfo info;
    NativeInfo::OfFile(handle, info);
    if (const int objection = FindObjection(info, mode)) {
        close(handle);
        errno = objection;
        return nullptr;
    }
    return new Win32File(parent, name, mode, handle, info);
}

Win32File::Win32File(Directory* parent, const String& name, const FileAccess& mode, int handle, const NativeInfo& info)
    : File(parent, name, mode), handle(handle), identity(info.identity) {
    OpenFiles()[identity].Enter(mode);
}

Win32File::~Win32File() {
    close(handle);
    const auto counts = OpenFiles().find(identity);
    counts->second.Leave(GetMode());
    if (!counts->second.IsOpen())
        OpenFiles().erase(counts);
}

StorageAttributes Win32File::GetAttributes() const {
    NativeInfo info;
    return NativeInfo::OfFile(handle, info) ? info.GetAttributes(name) : File::GetAttributes();
}

bool Win32File::SetAttributes(const StorageAttributes& attributes) {
    NativeInfo info;
    if (!NativeInfo::OfFile(handle, info))
        return false;
    // Only its owner may do this, so not without need.
    const unsigned mode = info.GetModeFor(attributes);
    return mode == info.mode || fchmod(handle, mode & 07777) == 0;
}

FileTimes Win32File::GetTimes() const {
    NativeInfo info;
    NativeInfo::OfFile(handle, info);
    return info.times;
}

bool Win32File::SetTimes(const FileTimes& times) {
    return futimens(handle, NativeTimes(times).accessAndWrite) == 0;
}

// The system may transfer less than it is asked for, and stops at 2 GB in any case.
template <class Step> static std::uint64_t TransferAll(std::uint64_t count, Step step) {
    std::uint64_t done = 0;
    while (done < count) {
        const ssize_t part = step(done);
        if (part < 0 && errno == EINTR)
            continue;
        if (part <= 0)
            break;
        done += static_cast<std::uint64_t>(part);
    }
    return done;
}

std::uint64_t Win32File::DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) {
    return TransferAll(count, [&](std::uint64_t done) {
        return pread(handle, static_cast<char*>(buffer) + done, count - done, static_cast<off_t>(from + done));
    });
}

std::uint64_t Win32File::DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) {
    return TransferAll(count, [&](std::uint64_t done) {
        return pwrite(handle, static_cast<const char*>(bytes) + done, count - done, static_cast<off_t>(to + done));
    });
}

std::uint64_t Win32File::DoGetSize() const {
    struct stat info;
    return fstat(handle, &info) == 0 ? static_cast<std::uint64_t>(info.st_size) : 0;
}

bool Win32File::Truncate(std::uint64_t size) {
    return ftruncate(handle, static_cast<off_t>(size)) == 0;
}

bool Win32File::DoSetSize(std::uint64_t size) {
    const std::uint64_t oldSize = DoGetSize();
    if (size > oldSize) {
        // Room on the disk is taken at once: a full disk shows here, before anything is moved into that room.
        int result;
        do
            result = fallocate(handle, 0, static_cast<off_t>(oldSize), static_cast<off_t>(size - oldSize));
        while (result != 0 && errno == EINTR);
        if (result == 0)
            return true;
        if (const int problem = errno; problem != EOPNOTSUPP && problem != ENOSYS) {
            // A part of the room may have been added.
            Truncate(oldSize);
            errno = problem;
            return false;
        }
    }
    return Truncate(size);
}

bool Win32File::DoFlush() {
    return fsync(handle) == 0;
}

// In the folder where the file will stand, because only there it can be renamed.
static AString NewTemporaryPath(const AString& path) {
    static unsigned counter = 0;
    AString temporaryPath;
    NativeInfo leftOver;
    do {
        String name("/.qmz-saving-");
        name.AppendUInt(static_cast<std::uint32_t>(getpid()));
        name += "-";
        name.AppendUInt(++counter);
        temporaryPath = path.Substring(0, path.ReverseFindChar('/'));
        temporaryPath += name.ToAscii();
    } while (NativeInfo::OfEntry(temporaryPath, leftOver));
    return temporaryPath;
}

static void TakeOverOwnerAndMode(const AString& from, int handle) {
    struct stat old;
    if (stat(from.Data(), &old) != 0)
        return;
    // Only the administrator can give a file away; for everybody else the new one is their own. The group must stay all
    // the same: it is how the former owner still gets at the file.
    if (fchown(handle, old.st_uid, old.st_gid) != 0)
        std::ignore = fchown(handle, static_cast<uid_t>(-1), old.st_gid);
    fchmod(handle, old.st_mode & 0777);
}

Win32Replacement* Win32Replacement::Create(Directory* parent, const String& name, const AString& path) {
    // A file without a name leaves nothing behind when the program is killed. Not every disk knows such.
    AString temporaryPath;
    int handle = open(path.Substring(0, path.ReverseFindChar('/') + 1).Data(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0666);
    if (handle < 0) {
        temporaryPath = NewTemporaryPath(path);
        handle = open(temporaryPath.Data(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, 0666);
    }
    if (handle < 0)
        return nullptr;
    TakeOverOwnerAndMode(path, handle);
    NativeInfo info;
    NativeInfo::OfFile(handle, info);
    return new Win32Replacement(parent, name, handle, info, path, temporaryPath);
}

Win32Replacement::Win32Replacement(Directory* parent, const String& name, int handle, const NativeInfo& info,
                                   const AString& path, const AString& temporaryPath)
    : Win32File(parent, name, FileAccess::Writing, handle, info), path(path), temporaryPath(temporaryPath) {}

Win32Replacement::~Win32Replacement() {
    if (!temporaryPath.IsEmpty())
        unlink(temporaryPath.Data());
}

bool Win32Replacement::DoFlush() {
    isOnDisk = Win32File::DoFlush();
    return isOnDisk;
}

// A name is on the disk when its folder is. Not every folder can be opened or flushed; the file is in place anyway.
static void FlushFolderOf(const AString& path) {
    const int folder =
        open(path.Substring(0, path.ReverseFindChar('/') + 1).Data(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0)
        return;
    fsync(folder);
    close(folder);
}

bool Win32Replacement::PutInPlace() {
    if (!TakeName())
        return false;
    if (isOnDisk)
        FlushFolderOf(path);
    return true;
}

bool Win32Replacement::TakeName() {
    if (temporaryPath.IsEmpty()) {
        if (GiveName(path))
            return true;
        // A link can't replace what is there, a renamed file can.
        if (errno != EEXIST)
            return false;
        const AString name = NewTemporaryPath(path);
        if (!GiveName(name))
            return false;
        temporaryPath = name;
    }
    if (rename(temporaryPath.Data(), path.Data()) != 0)
        return false;
    temporaryPath.Clear();
    return true;
}

bool Win32Replacement::GiveName(const AString& newPath) const {
    String self("/proc/self/fd/");
    self.AppendInt(handle);
    return linkat(AT_FDCWD, self.ToAscii().Data(), AT_FDCWD, newPath.Data(), AT_SYMLINK_FOLLOW) == 0;
}
}
