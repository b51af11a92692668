#pragma once
#include <cstdint>

namespace PLOQ {
struct StorageAttributes {
    bool directory : 1 = false;
    bool readable : 1 = false;
    bool writable : 1 = false;
    bool deletable : 1 = false; // without ReadOnly::Override
    bool hidden : 1 = false;
    bool executable : 1 = false; // only told by zip archives

    friend bool operator==(const StorageAttributes&, const StorageAttributes&) = default;
};

// In units of 100 ns since the start of the year 1601 (UTC). 0 means unknown, and "leave it as it is" when set.
struct FileTimes {
    std::uint64_t creation = 0;
    std::uint64_t lastAccess = 0;
    std::uint64_t lastWrite = 0;

    friend bool operator==(const FileTimes&, const FileTimes&) = default;
};
}
