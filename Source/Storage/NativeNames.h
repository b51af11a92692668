#pragma once
#include "Foundation/String.h"
#include <chrono>
#include <string>
#include <unordered_map>
#include <vector>

namespace PLOQ {
// What a folder on disk holds, in no order. False when it can't be read, or not to its end.
bool ListNativeNames(const AString& folder, std::vector<AString>& names);

// Finds the entries of a folder on disk without regard to letter case. Listing it takes long when it is full, so it is
// done again only after the folder has changed.
class NativeNames {
public:
    explicit NativeNames(const AString& folder) : folder(folder) {}
    // The name as it stands on disk; empty when there is none.
    AString Find(const String& name);
    // Right after the process itself has made an entry that Find had just missed. So filling a folder doesn't mean to
    // list it once a file.
    void Add(const String& name);

private:
    using Clock = std::chrono::steady_clock;
    void List(std::uint64_t change);

    const AString folder;
    std::unordered_map<std::u16string, AString> names; // by lower case
    std::uint64_t listedChange = 0;                    // the folder's time of change when it was listed
    bool isSettled = false;                            // that time had passed, so any later change has another one
    Clock::time_point lastAdded;
};
}
