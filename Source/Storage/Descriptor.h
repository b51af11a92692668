#pragma once
#include "Foundation/Containers.h"
#include "Foundation/String.h"
#include "Storage/StorageAttributes.h"

namespace PLOQ {
// One entry of a folder's listing. Listings are collected in a BasicSet<Descriptor>: sorted by name without regard to
// letter case, and of several equal names only the first is kept.
struct Descriptor {
    String name;
    StorageAttributes attributes;
    FileTimes times;
    std::uint64_t size = 0; // bytes; 0 for folders

    friend bool operator<(const Descriptor& a, const Descriptor& b) { return a.name.LessNoCase(b.name); }
};

// "*" stands for any run of characters, everything else for itself in either letter case.
bool MatchWildcard(const String& name, const String& pattern);
}
