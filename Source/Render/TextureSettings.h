#pragma once
#include "Foundation/Color.h"
#include "Render/PixelFormatCode.h"

namespace PLOQ {
// An image in memory that belongs to somebody else: the codecs fill it and read it, textures are made from it.
struct TextureSettings {
    unsigned width = 0, height = 0;
    // Slices of a three-dimensional image, one after another.
    unsigned depth = 1;
    PixelFormatCode pixelFormat = 0;
    unsigned byteSize = 0;
    // Bytes from one row to the next; negative where the first row is the last in memory.
    int pitch = 0;
    void* pixels = nullptr;
    // The colours of an image of indices, as many as its pixels can tell apart; else null.
    Color* palette = nullptr;
};
}
