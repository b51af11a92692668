/*
 * Finds entries of a disk folder without regard to letter case, through a cached map from
 * lower-case name to the name on disk. Find compares the folder's time of last change with the one
 * the map was built for, and has List rebuild it when the two differ or when that time may yet be
 * shared by a later change. Add enters a file just made and takes over the folder's new time,
 * which spares the next Find a listing.
 */
#include "Storage/NativeNames.h"
#include "Storage/EntryNames.h"
#include "Storage/NativeInfo.h"
#include <cerrno>
#include <cstring>
#include <dirent.h>

namespace PLOQ {
// Changes that follow each other more closely may get the same time from the disk.
static constexpr std::chrono::milliseconds ClockTick(50);

bool ListNativeNames(const AString& folder, std::vector<AString>& names) {
    DIR* listing = opendir(folder.IsEmpty() ? "/" : folder.Data());
    if (!listing)
        return false;
    // readdir answers null at the end and on an error alike. errno tells them apart, so it has to
    // be 0 before the loop.
    errno = 0;
    while (const dirent* entry = readdir(listing))
        if (std::strcmp(entry->d_name, ".") != 0 && std::strcmp(entry->d_name, "..") != 0)
            names.push_back(entry->d_name);
    const bool isWhole = errno == 0;
    closedir(listing);
    return isWhole;
}

static std::u16string ToKey(String name) {
    name.ToLower();
    return {name.begin(), name.end()};
}

static std::uint64_t GetChange(const AString& folder) {
    NativeInfo info;
    NativeInfo::At(folder.IsEmpty() ? "/" : folder, info);
    return info.times.lastWrite;
}

AString NativeNames::Find(const String& name) {
    const std::uint64_t change = GetChange(folder);
    // An unsettled map is still used for 50 ms after the last Add. Later it is listed again on
    // each call, until a listing comes out settled.
    if (change != listedChange || !(isSettled || Clock::now() - lastAdded < ClockTick))
        List(change);
    const std::u16string key = ToKey(name);
    auto found = names.find(key);
    // Something may have gone while something else was added.
    if (NativeInfo info; found != names.end() && !NativeInfo::OfEntry(folder + "/" + found->second, info)) {
        List(change);
        // List has cleared the map, so the old iterator is no longer valid.
        found = names.find(key);
    }
    return found == names.end() ? AString() : found->second;
}

void NativeNames::List(std::uint64_t change) {
    names.clear();
    std::vector<AString> entries;
    ListNativeNames(folder, entries);
    // Of names that differ in case alone, the first one listed stays, because emplace doesn't
    // replace.
    for (const AString& bytes : entries)
        if (String name; DecodeName(bytes, name))
            names.emplace(ToKey(name), bytes);
    // This time was read before the listing began, so a change made during the listing isn't taken
    // for one already seen.
    listedChange = change;
    // Times count in steps of 100 ns here: 50 ms are 50,000,000 ns, or 500,000 steps.
    isSettled = NativeInfo::Now() > change + std::chrono::nanoseconds(ClockTick).count() / 100;
}

void NativeNames::Add(const String& name) {
    names.emplace(ToKey(name), name.ToUTF8());
    listedChange = GetChange(folder);
    isSettled = false;
    lastAdded = Clock::now();
}
}
