#include "Foundation/Crc32.h"
#include <array>
#include <immintrin.h>

namespace PLOQ {
// The bytes are taken as one long polynomial over the bits 0 and 1, and the checksum is what a division by a fixed
// polynomial of degree 32 leaves of it. The lowest bit of a number stands for the highest power. This multiplies a
// remainder by x.
static constexpr std::uint32_t TimesX(std::uint32_t remainder) {
    return remainder >> 1 ^ (remainder & 1 ? 0xEDB88320u : 0);
}

// For each value of the lowest byte, what eight divisions leave of it.
static constexpr std::array<std::uint32_t, 256> BuildCrc32Table() {
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t i = 0; i < table.size(); ++i) {
        table[i] = i;
        for (int bit = 0; bit < 8; ++bit)
            table[i] = TimesX(table[i]);
    }
    return table;
}
static constexpr std::array<std::uint32_t, 256> Table = BuildCrc32Table();

void Crc32::AddOneByOne(const unsigned char* at, const unsigned char* end) {
    for (; at != end; ++at)
        running = Table[(running ^ *at) & 0xFF] ^ running >> 8;
}

// What is left of a power of x, in the form that the processor multiplies with.
static constexpr long long PowerOfX(int exponent) {
    std::uint32_t remainder = 0x80000000;
    for (int i = 0; i < exponent; ++i)
        remainder = TimesX(remainder);
    return static_cast<long long>(remainder) << 1;
}

static constexpr std::size_t BlockSize = 64;

// Replaces all whole blocks by a single one that leaves the same remainder; `at` moves behind them. A block that has
// 512 more bits behind it counts x^512 times as much. So it is multiplied by what x^512 leaves and added to the next
// one: each half of a register by itself, 64 bits apart, less the 32 bits that the products are longer.
__attribute__((target("pclmul"))) static void FoldBlocks(const unsigned char*& at, const unsigned char* end,
                                                         std::uint32_t running, __m128i (&folded)[4]) {
    const __m128i powers = _mm_set_epi64x(PowerOfX(512 - 32), PowerOfX(512 + 32));
    const auto load = [&](int i) { return _mm_loadu_si128(reinterpret_cast<const __m128i*>(at) + i); };
    for (int i = 0; i < 4; ++i)
        folded[i] = load(i);
    folded[0] = _mm_xor_si128(folded[0], _mm_cvtsi32_si128(static_cast<int>(running)));
    for (at += BlockSize; static_cast<std::size_t>(end - at) >= BlockSize; at += BlockSize)
        for (int i = 0; i < 4; ++i) {
            const __m128i first = _mm_clmulepi64_si128(folded[i], powers, 0x00);
            const __m128i second = _mm_clmulepi64_si128(folded[i], powers, 0x11);
            folded[i] = _mm_xor_si128(_mm_xor_si128(first, second), load(i));
        }
}

void Crc32::Add(const void* bytes, std::size_t count) {
    const unsigned char* at = static_cast<const unsigned char*>(bytes);
    const unsigned char* const end = at + count;
    if (count >= 4 * BlockSize && __builtin_cpu_supports("pclmul")) {
        __m128i folded[4];
        FoldBlocks(at, end, running, folded);
        const unsigned char* const block = reinterpret_cast<const unsigned char*>(folded);
        running = 0;
        AddOneByOne(block, block + BlockSize);
    }
    AddOneByOne(at, end);
}
}
