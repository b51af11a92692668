/*
 * Computes the size of rows and maps a pixel format to a related one by fixed tables.
 */
#include "Render/PixelFormatCode.h"

namespace PLOQ {
using namespace PixelFormats;

// Depths under a byte are rounded up to whole bytes: 9 pixels of 4 bits take (36 + 7) / 8 = 5.
unsigned ComputeRowByteCount(unsigned width, unsigned bitsPerPixel) {
    return bitsPerPixel < 8 ? (width * bitsPerPixel + 7) / 8 : width * (bitsPerPixel / 8);
}

PixelFormatCode SwapRedBlue(PixelFormatCode format) {
    // RGB16F, RGB32F, RGBA16F and RGBA32F have counterparts that only the upload table of textures knows.
    static constexpr PixelFormatCode pairs[][2] = {
        {BGR, RGB},   {BGRX, XRGB}, {0x130, RGB16F},       {0x160, RGB32F},       {XBGR, RGBX},
        {BGRA, ARGB}, {ABGR, RGBA}, {0x40000440, RGBA16F}, {0x40000480, RGBA32F},
    };
    for (const auto& [a, b] : pairs)
        if (format == a || format == b)
            return format == a ? b : a;
    return format;
}

PixelFormatCode ToAlphaFormat(PixelFormatCode format) {
    switch (format) {
    // No 16-bit format with alpha has six bits for green, so this one has to grow to 32 bits.
    case R5G6B5:
    case RGB:
    case XRGB:
    case RGBX:
    case ARGB:
    case Index1:
    case Index2:
    case Index4:
    case Index8: return RGBA;
    case BGR:
    case BGRX:
    case XBGR:
    case ABGR: return BGRA;
    case X1R5G5B5: return A1R5G5B5;
    case X4R4G4B4: return A4R4G4B4;
    default: return format;
    }
}
}
