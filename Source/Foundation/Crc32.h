#pragma once
#include <array>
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
    void Add(const void* bytes, std::size_t count) {
        const unsigned char* at = static_cast<const unsigned char*>(bytes);
        for (const unsigned char* end = at + count; at != end; ++at)
            running = Table[(running ^ *at) & 0xFF] ^ running >> 8;
    }
    // Of all bytes so far.
    std::uint32_t Get() const { return ~running; }

private:
    // For each value of the lowest byte, what eight divisions by the polynomial leave of it.
    static constexpr std::array<std::uint32_t, 256> BuildCrc32Table() {
        std::array<std::uint32_t, 256> table{};
        for (std::uint32_t i = 0; i < table.size(); ++i) {
            std::uint32_t value = i;
            for (int bit = 0; bit < 8; ++bit)
                value = value >> 1 ^ (value & 1 ? 0xEDB88320u : 0);
            table[i] = value;
        }
        return table;
    }
    static const std::array<std::uint32_t, 256> Table;

    std::uint32_t running = ~std::uint32_t(0);
};

inline constexpr std::array<std::uint32_t, 256> Crc32::Table = Crc32::BuildCrc32Table();
}
