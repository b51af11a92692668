#pragma once
#include "Storage/Directory.h"
#include "Storage/NativeNames.h"

namespace PLOQ {
struct NativeInfo;

// A folder on disk.
class Win32Directory : public Directory {
public:
    Win32Directory(Directory* parent, const String& name, const AString& nativePath);

    StorageAttributes GetAttributes() const override;
    bool SetAttributes(const StorageAttributes&) override { return true; }
    FileTimes GetTimes() const override;
    bool SetTimes(const FileTimes&) override { return true; }

    bool IsEmpty() const override;
    Directory* OpenChildDirectory(const String& child) override;
    bool CreateChildDirectory(const String& child) override;
    File* OpenChildFile(const String& child, const FileAccess& mode, IfMissing ifMissing,
                        std::optional<std::uint64_t> newSize) override;
    File* OpenReplacement(const String& child, std::uint64_t size, ReadOnly readOnly) override;
    bool PutInPlace(File& replacement, const String& child) override;
    bool DeleteChild(const String& child, ReadOnly readOnly) override;
    bool MoveChild(const String& child, Directory& target, const String& targetName, IfExists ifExists,
                   ReadOnly readOnly) override;
    bool GetChildInfo(const String& child, Descriptor& info) override;
    bool SetChildInfo(const String& child, const StorageAttributes* attributes, const FileTimes* times) override;
    bool FindChildren(const String& pattern, BasicSet<Descriptor>& found) override;

protected:
    bool HasEntryNamed(const String& child) override;

private:
    AString MakePath(const AString& entry) const;
    // Whether the folder has an entry of this name. `path` becomes its native path, or that of a new one; it is empty
    // for what can't be a name.
    bool FindEntry(const String& child, AString& path);
    // The same for what an existing entry leads to.
    bool FindInfo(const String& child, AString& path, NativeInfo& info);
    bool MayGo(const String& child, AString& path, const NativeInfo& moved, IfExists ifExists, ReadOnly readOnly);
    // The name of the entry at `path` as it stands on disk.
    String GetNameAt(const AString& path) const;

    const AString nativePath; // without a "/" at its end, so empty for the top of the disk
    NativeNames names;
};
}
