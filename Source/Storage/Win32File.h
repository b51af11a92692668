#pragma once
#include "Storage/File.h"
#include "Storage/NativeInfo.h"

namespace PLOQ {
// An open file on disk.
//
// This system has no rules between openings of one file, so they are kept here, among all that the process opens itself
// and whatever names it uses. Other processes are not held back.
class Win32File : public File {
public:
    // Null, with errno set, when there is no regular file or when it can't be opened like this.
    static Win32File* Open(Directory* parent, const String& name, const AString& path, const FileAccess& mode,
                           IfMissing ifMissing);
    static bool IsOpen(const NativeInfo& info);
    static bool IsOpenForWriting(const NativeInfo& info);

    ~Win32File() override;

    StorageAttributes GetAttributes() const override;
    bool SetAttributes(const StorageAttributes& attributes) override;
    FileTimes GetTimes() const override;
    bool SetTimes(const FileTimes& times) override;

protected:
    // Takes the handle over.
    Win32File(Directory* parent, const String& name, const FileAccess& mode, int handle, const NativeInfo& info);

    std::uint64_t DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) override;
    std::uint64_t DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) override;
    std::uint64_t DoGetSize() const override;
    bool DoSetSize(std::uint64_t size) override;
    bool DoFlush() override;

    const int handle;

private:
    bool Truncate(std::uint64_t size);

    const std::pair<std::uint64_t, std::uint64_t> identity;
};

// A new file that will take the place of another one. Until then it has no name that anybody would look for, and it
// goes away with this object.
class Win32Replacement : public Win32File {
public:
    // `path` is where it will stand. Null, with errno set, when it can't be made.
    static Win32Replacement* Create(Directory* parent, const String& name, const AString& path);
    ~Win32Replacement() override;

    // In one step: at every moment there is the whole old file or the whole new one. After a Flush that
    // holds across a power cut, too.
    bool PutInPlace();

protected:
    bool DoFlush() override;

private:
    Win32Replacement(Directory* parent, const String& name, int handle, const NativeInfo& info, const AString& path,
                     const AString& temporaryPath);
    bool TakeName();
    bool GiveName(const AString& newPath) const;

    const AString path;
    AString temporaryPath; // empty while the file has no name, or has its own
    bool isOnDisk = false;
};
}
