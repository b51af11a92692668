#pragma once
#include <cstdint>

namespace PLOQ {
// How one pixel lies in memory. Bits 0 to 7 count its bits, bits 8 to 11 tell apart the layouts of that depth; bit 30
// marks an alpha channel and bit 31 an index into a palette. Stored files and codecs speak in these numbers.
using PixelFormatCode = std::uint32_t;

namespace PixelFormats {
inline constexpr PixelFormatCode AlphaFlag = 0x40000000, PaletteFlag = 0x80000000;

// Packed from the most significant bit of a byte down.
inline constexpr PixelFormatCode Index1 = 0x80000101, Index2 = 0x80000102, Index4 = 0x80000104, Index8 = 0x80000108;
inline constexpr PixelFormatCode Grey8 = 8;
// Little-endian words, named from their highest bit.
inline constexpr PixelFormatCode R5G6B5 = 0x110, X1R5G5B5 = 0x210, A1R5G5B5 = 0x40000310;
inline constexpr PixelFormatCode X4R4G4B4 = 0x410, A4R4G4B4 = 0x40000510;
// Bytes in the order in which they lie in memory; X is a filler.
inline constexpr PixelFormatCode BGR = 0x118, RGB = 0x218;
inline constexpr PixelFormatCode BGRX = 0x120, XBGR = 0x320, XRGB = 0x520, RGBX = 0x720;
inline constexpr PixelFormatCode BGRA = 0x40000220, ABGR = 0x40000420, ARGB = 0x40000620, RGBA = 0x40000820;
// Floats. The 16-bit kinds exist on the graphics card only; the last one names a render target, whose channels are told
// from the other end.
inline constexpr PixelFormatCode RGB16F = 0x230, RGB32F = 0x260, RGBA16F = 0x40000840, RGBA32F = 0x40000880;
inline constexpr PixelFormatCode ABGR16F = 0x40000440;
}

inline constexpr unsigned BitsPerPixel(PixelFormatCode format) {
    return format & 0xFF;
}
// Bytes of one row without padding.
unsigned ComputeRowByteCount(unsigned width, unsigned bitsPerPixel);
// The format with red and blue exchanged; formats without a counterpart stay as they are.
PixelFormatCode SwapRedBlue(PixelFormatCode format);
// The format with an alpha channel that holds the image without loss, for images that get transparent pixels.
PixelFormatCode ToAlphaFormat(PixelFormatCode format);
}
