#pragma once
#include <cstddef>
#include <cstdint>

namespace PLOQ {
// The checksum that zip files keep of their contents. Bytes may come in any number of runs:
//
//     Crc32 checksum;
//     checksum.Add(bytes, count);
//     ... checksum.Get() ...
class Crc32 {
public:
    void Add(const void* bytes, std::size_t count);
    // Of all bytes so far.
    std::uint32_t Get() const { return ~running; }

private:
    void AddOneByOne(const unsigned char* at, const unsigned char* end);

    std::uint32_t running = ~std::uint32_t(0);
};
}
