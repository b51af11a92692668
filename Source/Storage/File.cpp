/*
 * Checks each transfer against the mode and the size before handing it to the Do methods that a
 * protocol implements. Read and Write pass the position on to ReadAt and WriteAt, which move it,
 * so a transfer at a given place moves it too. Public methods call one another with the storage
 * lock held, so the lock must let the same thread in again. Changes go through Note, whose first
 * failure makes later calls of Flush fail.
 */
#include "Storage/File.h"
#include "Storage/Directory.h"
#include <cerrno>
#include <vector>

namespace PLOQ {
File::File(Directory* parent, const String& name, const FileAccess& mode)
    : DirectoryElement(parent, name), mode(mode) {}

bool File::Read(std::uint64_t count, void* buffer, std::uint64_t* done) {
    CriticalSectionLock inside(StorageLock());
    // The lock is held from here to the end of the transfer, so nobody can move the position in
    // between.
    return ReadAt(position, count, buffer, done);
}

bool File::ReadAt(std::uint64_t from, std::uint64_t count, void* buffer, std::uint64_t* done) {
    CriticalSectionLock inside(StorageLock());
    const std::uint64_t size = DoGetSize();
    // With 10 bytes in the file, 5 from place 8 transfer 2, move the position to 10 and answer
    // false. A start beyond the end transfers nothing and leaves the position alone.
    const bool allowed = mode.read && from <= size;
    std::uint64_t transferred = 0;
    if (allowed) {
        const std::uint64_t available = std::min(count, size - from);
        if (available != 0)
            transferred = DoReadAt(from, available, buffer);
        position = from + transferred;
    }
    if (done)
        *done = transferred;
    return allowed && transferred == count;
}

bool File::Write(std::uint64_t count, const void* bytes, std::uint64_t* done) {
    CriticalSectionLock inside(StorageLock());
    return WriteAt(position, count, bytes, done);
}

bool File::WriteAt(std::uint64_t to, std::uint64_t count, const void* bytes, std::uint64_t* done) {
    CriticalSectionLock inside(StorageLock());
    // Cleared because a refusal by the checks below sets no errno, and Note would keep one left by
    // an earlier call.
    errno = 0;
    // The last condition keeps to + count from wrapping round.
    const bool allowed = mode.write && to <= DoGetSize() && count <= std::numeric_limits<std::uint64_t>::max() - to;
    std::uint64_t transferred = 0;
    if (allowed) {
        if (count != 0)
            transferred = DoWriteAt(to, count, bytes);
        position = to + transferred;
    }
    if (done)
        *done = transferred;
    return Note(allowed && transferred == count);
}

std::uint64_t File::GetSize() const {
    CriticalSectionLock inside(StorageLock());
    return DoGetSize();
}

bool File::SetSize(std::uint64_t size) {
    CriticalSectionLock inside(StorageLock());
    errno = 0;
    // Asking for the size that the file has already succeeds even when it is open only for
    // reading.
    if (size != DoGetSize() && !Note(mode.write && DoSetSize(size)))
        return false;
    position = std::min(position, size);
    return true;
}

std::uint64_t File::GetPosition() const {
    CriticalSectionLock inside(StorageLock());
    return position;
}

bool File::Seek(std::uint64_t to) {
    CriticalSectionLock inside(StorageLock());
    if (to > DoGetSize())
        return false;
    position = to;
    return true;
}

bool File::MoveRange(std::uint64_t source, std::uint64_t target, std::uint64_t count) {
    CriticalSectionLock inside(StorageLock());
    if (count > std::numeric_limits<std::uint64_t>::max() - target)
        return false;
    // Grown beforehand, because a move towards the end writes its last chunk first, and WriteAt
    // refuses to begin beyond the end.
    if (target + count > DoGetSize() && !SetSize(target + count))
        return false;
    std::vector<unsigned char> chunk(std::min<std::uint64_t>(count, 0x20000));
    for (std::uint64_t moved = 0; moved < count;) {
        // Moving 0x50000 bytes towards the end takes the offsets 0x30000 and 0x10000 with full
        // chunks, then 0 with the remaining 0x10000.
        const std::uint64_t size = std::min<std::uint64_t>(chunk.size(), count - moved);
        // Begun at the end that is not overwritten before it is read.
        const std::uint64_t offset = source < target ? count - moved - size : moved;
        if (!ReadAt(source + offset, size, chunk.data()) || !WriteAt(target + offset, size, chunk.data()))
            return false;
        moved += size;
    }
    return true;
}

bool File::CopyTo(File& target) {
    const std::uint64_t size = GetSize();
    std::vector<unsigned char> chunk(std::min<std::uint64_t>(size, 0x100000));
    for (std::uint64_t copied = 0; copied < size; copied += chunk.size()) {
        // Only the last chunk shrinks: 0x180000 bytes go as 0x100000 and 0x80000.
        chunk.resize(std::min<std::uint64_t>(chunk.size(), size - copied));
        if (!ReadAt(copied, chunk.size(), chunk.data()) || !target.WriteAt(copied, chunk.size(), chunk.data()))
            return false;
    }
    return true;
}

bool File::Flush() {
    CriticalSectionLock inside(StorageLock());
    errno = 0;
    return Note(!hasFailed && DoFlush());
}

File* File::Resize(File* file, std::optional<std::uint64_t> newSize) {
    if (!newSize || file->SetSize(*newSize))
        return file;
    // Takes the reference and drops it on return, which closes the file.
    RefPointer<File> closed(file);
    return nullptr;
}

bool File::Note(bool success) {
    // Only the first failure keeps its errno; later ones are often mere consequences.
    if (!success && !hasFailed) {
        hasFailed = true;
        systemError = errno;
    }
    return success;
}
}
