/*
 * Fills a NativeInfo with one call of statx, and converts between the modes and times of the disk
 * and those of storage. OfFile, At and OfEntry differ only in how they point Ask to the entry.
 * Times count steps of 100 ns from the start of 1601, and 0 means unknown in both directions.
 */
#include "Storage/NativeInfo.h"
#include <fcntl.h>
#include <sys/stat.h>

namespace PLOQ {
// The seconds from the start of 1601 to that of 1970.
static constexpr std::int64_t Epoch = 11644473600;

// From a timespec or its like.
template <class Time> static std::uint64_t ToFileTime(const Time& time) {
    // One second and 500 ns after the start of 1970 gives 116444736010000005; what is below 100 ns
    // is dropped.
    return static_cast<std::uint64_t>((time.tv_sec + Epoch) * 10000000 + time.tv_nsec / 100);
}

std::uint64_t NativeInfo::Now() {
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return ToFileTime(now);
}

static bool Ask(int folder, const char* path, int flags, NativeInfo& info) {
    struct statx entry;
    if (statx(folder, path, flags, STATX_BASIC_STATS | STATX_BTIME, &entry) != 0)
        return false;
    info.mode = entry.stx_mode;
    info.size = entry.stx_size;
    // Not every file system keeps a time of creation; the mask tells whether this one was filled
    // in.
    info.times.creation = entry.stx_mask & STATX_BTIME ? ToFileTime(entry.stx_btime) : 0;
    info.times.lastAccess = ToFileTime(entry.stx_atime);
    info.times.lastWrite = ToFileTime(entry.stx_mtime);
    // The halves keep device numbers apart: major 8 and minor 1 give 0x800000001.
    info.identity = {std::uint64_t(entry.stx_dev_major) << 32 | entry.stx_dev_minor, entry.stx_ino};
    return true;
}

bool NativeInfo::OfFile(int handle, NativeInfo& info) {
    // With this flag an empty path means the handle itself.
    return Ask(handle, "", AT_EMPTY_PATH, info);
}

bool NativeInfo::At(const AString& path, NativeInfo& info) {
    return Ask(AT_FDCWD, path.Data(), 0, info);
}

bool NativeInfo::OfEntry(const AString& path, NativeInfo& info) {
    return Ask(AT_FDCWD, path.Data(), AT_SYMLINK_NOFOLLOW, info);
}

bool NativeInfo::IsFile() const {
    return S_ISREG(mode);
}

bool NativeInfo::IsDirectory() const {
    return S_ISDIR(mode);
}

bool NativeInfo::IsWritable() const {
    return IsDirectory() || (mode & S_IWUSR);
}

StorageAttributes NativeInfo::GetAttributes(const String& name) const {
    return {.directory = IsDirectory(),
            .readable = true,
            .writable = IsWritable(),
            .deletable = true,
            .hidden = name.IsCharAt(0, '.')};
}

unsigned NativeInfo::GetModeFor(const StorageAttributes& attributes) const {
    constexpr unsigned everybodyWrites = S_IWUSR | S_IWGRP | S_IWOTH;
    // The mode stays as it is unless writability changes, so the bits of group and others survive.
    // Otherwise 0444 becomes 0644, and 0664 becomes 0444.
    return attributes.writable == IsWritable() || IsDirectory() ? mode
           : attributes.writable                                ? mode | S_IWUSR
                                                                : mode & ~everybodyWrites;
}

static timespec ToTimespec(std::uint64_t fileTime) {
    if (fileTime == 0)
        return {0, UTIME_OMIT};
    const std::int64_t seconds = static_cast<std::int64_t>(fileTime / 10000000) - Epoch;
    // Before 1970 the seconds are negative, but the remainder never is, as a timespec requires.
    return {seconds, static_cast<long>(fileTime % 10000000 * 100)};
}

NativeTimes::NativeTimes(const FileTimes& times)
    : accessAndWrite{ToTimespec(times.lastAccess), ToTimespec(times.lastWrite)} {}
}
