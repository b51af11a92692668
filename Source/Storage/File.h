#pragma once
#include "Storage/DirectoryElement.h"
#include "Storage/FileAccess.h"
#include <optional>

namespace PLOQ {
// An open file, wherever it lies: on disk, in memory or in an archive. It closes when the last reference goes.
//
// Reading and writing begin at the position and move it behind the bytes that were transferred. They answer true only
// when that were all; `done` receives how many. The position is never beyond the end, so writing leaves no holes.
class File : public DirectoryElement {
public:
    // What the object factory needs to make a File of bytes in memory; see WrapArgs.h.
    struct WrapArgs;

    [[nodiscard]] bool Read(std::uint64_t count, void* buffer, std::uint64_t* done = nullptr);
    [[nodiscard]] bool ReadAt(std::uint64_t from, std::uint64_t count, void* buffer, std::uint64_t* done = nullptr);
    [[nodiscard]] bool Write(std::uint64_t count, const void* bytes, std::uint64_t* done = nullptr);
    [[nodiscard]] bool WriteAt(std::uint64_t to, std::uint64_t count, const void* bytes, std::uint64_t* done = nullptr);
    std::uint64_t GetSize() const;
    // Cuts the file or adds zeros.
    [[nodiscard]] bool SetSize(std::uint64_t size);
    std::uint64_t GetPosition() const;
    [[nodiscard]] bool Seek(std::uint64_t to);
    // Copies a stretch of the file onto another. They may overlap, and the target may reach beyond the end.
    [[nodiscard]] bool MoveRange(std::uint64_t source, std::uint64_t target, std::uint64_t count);
    // Writes all of the file over the beginning of the other one.
    [[nodiscard]] bool CopyTo(File& target);
    // Brings what was written to where it stays: onto the disk, into the archive. Closing does so too, but can tell
    // nobody when it fails. False also when any write or change of the size has failed since the file was opened.
    [[nodiscard]] bool Flush();
    // What the system said when a change first failed; 0 when none has, or when the system has nothing to say.
    int GetSystemError() const { return systemError; }

    const FileAccess& GetMode() const { return mode; }
    StorageAttributes GetAttributes() const override { return {.readable = true}; }

    // For a protocol that has just opened `file`: sets the size that was asked for. Null, and closed, when that fails.
    static File* Resize(File* file, std::optional<std::uint64_t> newSize);

protected:
    File(Directory* parent, const String& name, const FileAccess& mode);

    // What a protocol implements. Called with the lock held, and only for what the mode allows. A count is above 0;
    // what is read lies within the size, and writing begins within it. The answer is how many bytes were transferred.
    virtual std::uint64_t DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) = 0;
    virtual std::uint64_t DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) = 0;
    virtual std::uint64_t DoGetSize() const = 0;
    virtual bool DoSetSize(std::uint64_t size) = 0;
    virtual bool DoFlush() { return true; }

private:
    // Remembers a failure for Flush.
    bool Note(bool success);

    const FileAccess mode;
    std::uint64_t position = 0;
    bool hasFailed = false;
    int systemError = 0;
};
}
