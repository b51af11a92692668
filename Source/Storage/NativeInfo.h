#pragma once
#include "Foundation/String.h"
#include "Storage/StorageAttributes.h"
#include <ctime>
#include <utility>

namespace PLOQ {
// What the disk knows of an entry.
struct NativeInfo {
    // All answer false when there is no such entry.
    static bool OfFile(int handle, NativeInfo& info);
    static bool At(const AString& path, NativeInfo& info); // follows symbolic links
    static bool OfEntry(const AString& path, NativeInfo& info);

    bool IsFile() const;
    bool IsDirectory() const;
    // Folders always are: out of archives come many that say they aren't, and would lock their own contents in.
    bool IsWritable() const;
    StorageAttributes GetAttributes(const String& name) const;
    // The mode that gives the entry these attributes, as far as the disk has them.
    unsigned GetModeFor(const StorageAttributes& attributes) const;

    // The present as one of the times.
    static std::uint64_t Now();

    unsigned mode = 0;
    std::uint64_t size = 0;
    FileTimes times;
    // Device and number: the same under every name that a file has.
    std::pair<std::uint64_t, std::uint64_t> identity;
};

// The form of utimensat, which leaves alone what is unknown. The time of creation can't be set.
struct NativeTimes {
    explicit NativeTimes(const FileTimes& times);
    timespec accessAndWrite[2];
};
}
