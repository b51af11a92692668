/*
 * Converts rows of pixels from one packed format to another. The constructor describes both
 * formats by the shift and width of their channels, picks one row function for the pair and
 * prepares either a palette table or a masked key value; ConvertRow then just calls the chosen
 * function. Where no function fits, the pointer stays null, so IsPossible has to be asked before
 * the first row. Only dithering changes the object from row to row, by its errors and its
 * direction, so such a converter serves one image.
 */
#include "Render/PixelConverter.h"
#include <algorithm>
#include <cstring>

namespace PLOQ {
using namespace PixelFormats;

enum { Red, Green, Blue, Alpha };

// Each channel is given as {shift, bits}, counted in the little-endian word that Load builds: BGR
// has blue in its first byte, so red sits at shift 16. Formats without an entry, among them
// indices and floats, get 0 bytes, which ChooseFunction takes as a sign that they are not colours
// it can unpack.
PixelConverter::Layout PixelConverter::DescribeFormat(PixelFormatCode format) {
    const bool hasAlpha = (format & AlphaFlag) != 0;
    switch (format) {
    case R5G6B5: return {format, {{11, 5}, {5, 6}, {0, 5}, {}}, 2, false};
    case X1R5G5B5:
    case A1R5G5B5: return {format, {{10, 5}, {5, 5}, {0, 5}, {15, hasAlpha ? 1u : 0u}}, 2, hasAlpha};
    case X4R4G4B4:
    case A4R4G4B4: return {format, {{8, 4}, {4, 4}, {0, 4}, {12, hasAlpha ? 4u : 0u}}, 2, hasAlpha};
    case BGR: return {format, {{16, 8}, {8, 8}, {0, 8}, {}}, 3, false};
    case RGB: return {format, {{0, 8}, {8, 8}, {16, 8}, {}}, 3, false};
    // A filler byte gets the alpha value, too.
    case BGRX:
    case BGRA: return {format, {{16, 8}, {8, 8}, {0, 8}, {24, 8}}, 4, hasAlpha};
    case XBGR:
    case ABGR: return {format, {{24, 8}, {16, 8}, {8, 8}, {0, 8}}, 4, hasAlpha};
    case XRGB:
    case ARGB: return {format, {{8, 8}, {16, 8}, {24, 8}, {0, 8}}, 4, hasAlpha};
    case RGBX:
    case RGBA: return {format, {{0, 8}, {8, 8}, {16, 8}, {24, 8}}, 4, hasAlpha};
    default: return {format, {}, 0, false};
    }
}

// Keeps the top bits of each value, which must not exceed 255 or it would spill into the next
// channel. For R5G6B5, red 255 gives 31 << 11 and green 128 gives 32 << 5, together 0xFC00.
std::uint32_t PixelConverter::Pack(const Layout& layout, const Pixel& pixel) {
    std::uint32_t packed = 0;
    for (int i = 0; i < 4; ++i) {
        const Channel& channel = layout.channels[i];
        if (channel.bits != 0)
            packed |= pixel.values[i] >> (8 - channel.bits) << channel.shift;
    }
    return packed;
}

// Clamping comes first, so that a channel outside 0 to 1 can't wrap round in a byte. The fraction
// is cut off: 0.5 gives 127.
static unsigned ToByte(float channel) {
    return static_cast<unsigned>(std::clamp(channel, 0.0f, 1.0f) * 255);
}

template <unsigned Bytes> static std::uint32_t Load(const std::uint8_t* from) {
    std::uint32_t pixel = from[0] | from[1] << 8;
    if constexpr (Bytes >= 3)
        pixel |= from[2] << 16;
    // The cast keeps a top byte of 128 or more out of the sign bit of an int.
    if constexpr (Bytes == 4)
        pixel |= static_cast<std::uint32_t>(from[3]) << 24;
    return pixel;
}

template <unsigned Bytes> static void Store(std::uint8_t* to, std::uint32_t pixel) {
    for (unsigned i = 0; i < Bytes; ++i)
        to[i] = static_cast<std::uint8_t>(pixel >> 8 * i);
}

static void StoreAny(std::uint8_t* to, std::uint32_t pixel, unsigned bytes) {
    for (unsigned i = 0; i < bytes; ++i)
        to[i] = static_cast<std::uint8_t>(pixel >> 8 * i);
}

PixelConverter::PixelConverter(PixelFormatCode sourceFormat, const Color* sourcePalette, PixelFormatCode targetFormat,
                               const Color* key)
    : source(DescribeFormat(sourceFormat)), target(DescribeFormat(targetFormat)) {
    convert = ChooseFunction();
    if (!convert)
        return;
    const bool isDithered = convert == &PixelConverter::DitherRow;
    // Dithering heeds the key even if the target has no alpha: key pixels take no error, so all of
    // them end up as the same 16-bit value.
    const bool usesKey = key && (target.hasAlpha || isDithered);
    if (source.format & PaletteFlag) {
        if (target.bytes == 0)
            return;
        // Without a palette the indices have no colours, so the pair is reported as impossible.
        if (!sourcePalette) {
            convert = nullptr;
            return;
        }
        BuildPaletteTable(sourcePalette);
        for (unsigned i = 0; usesKey && i < 1u << BitsPerPixel(source.format); ++i)
            if (sourcePalette[i].EqualsRGB(*key))
                paletteTable[i] = 0;
    } else if (usesKey) {
        // The key is cut to the depth of the source, so that it can be compared with raw pixels:
        // in R5G6B5, a red of 248 and one of 255 both become 31. Alpha is 0 in value and mask,
        // which leaves it out of the comparison.
        keyValue = Pack(source, {{ToByte(key->r), ToByte(key->g), ToByte(key->b), 0}});
        keyMask = Pack(source, {{255, 255, 255, 0}});
        if (convert == &PixelConverter::CopyRow)
            convert = &PixelConverter::CopyKeyedRow;
    }
}

PixelConverter::ConvertFunction PixelConverter::ChooseFunction() const {
    const unsigned sourceBits = BitsPerPixel(source.format), targetBits = BitsPerPixel(target.format);
    // Indices have to come first, since their layout has 0 bytes and the test for colours further
    // down would refuse them.
    if (source.format & PaletteFlag) {
        if (sourceBits == 2)
            return nullptr;
        if (target.bytes != 0)
            return &PixelConverter::LookUpColours;
        // An index can't be squeezed into fewer bits, so indices keep their depth or gain some.
        if (!(target.format & PaletteFlag) || targetBits < sourceBits)
            return nullptr;
        return sourceBits == targetBits ? &PixelConverter::CopyRow : &PixelConverter::WidenIndices;
    }
    if (source.bytes == 0 || target.bytes == 0)
        return nullptr;
    if (source.format == target.format)
        return &PixelConverter::CopyRow;
    if (target.bytes == 2)
        return source.bytes == 2 ? &PixelConverter::ConvertColours<2, 2> : &PixelConverter::DitherRow;
    if (source.bytes == 2)
        return target.bytes == 3 ? &PixelConverter::ConvertColours<2, 3> : &PixelConverter::ConvertColours<2, 4>;
    if (source.bytes == 3)
        return target.bytes == 3 ? &PixelConverter::MoveBytes<3, 3> : &PixelConverter::MoveBytes<3, 4>;
    return target.bytes == 3 ? &PixelConverter::MoveBytes<4, 3> : &PixelConverter::MoveBytes<4, 4>;
}

void PixelConverter::BuildPaletteTable(const Color* sourcePalette) {
    for (unsigned i = 0; i < 1u << BitsPerPixel(source.format); ++i) {
        const Color& color = sourcePalette[i];
        // Alpha is cut like the colours: for A1R5G5B5, 127 becomes 0 and 128 becomes 1.
        paletteTable[i] = Pack(target, {{ToByte(color.r), ToByte(color.g), ToByte(color.b), ToByte(color.a)}});
    }
}

// Needs a converter for which IsPossible is true. The two rows must not overlap, because CopyRow
// uses memcpy.
void PixelConverter::ConvertRow(const std::uint8_t* from, std::uint8_t* to, unsigned width) {
    (this->*convert)(from, to, width);
}

void PixelConverter::CopyRow(const std::uint8_t* from, std::uint8_t* to, unsigned width) {
    std::memcpy(to, from, ComputeRowByteCount(width, BitsPerPixel(source.format)));
}

// Keeps even transparent pixels their colour.
void PixelConverter::CopyKeyedRow(const std::uint8_t* from, std::uint8_t* to, unsigned width) {
    for (unsigned x = 0; x < width; ++x, from += source.bytes, to += source.bytes) {
        const std::uint32_t pixel = source.bytes == 2   ? Load<2>(from)
                                    : source.bytes == 3 ? Load<3>(from)
                                                        : Load<4>(from);
        // Only the bits outside the mask are cleared: with red as the key, the BGRA word
        // 0xFFFF0000 becomes 0x00FF0000. ConvertPixel and MoveBytes write 0 for the whole pixel
        // instead.
        StoreAny(to, (pixel & keyMask) == keyValue ? pixel & keyMask : pixel, source.bytes);
    }
}

// The first pixel has the highest bits.
static unsigned ReadIndex(const std::uint8_t* from, unsigned x, unsigned bits) {
    // With four bits, pixel 3 is in byte 1 at shift 8 - 4 - 1 * 4 = 0, the low half; pixel 2 is in
    // the high half.
    const unsigned perByte = 8 / bits;
    return from[x / perByte] >> (8 - bits - x % perByte * bits) & ((1u << bits) - 1);
}

void PixelConverter::WidenIndices(const std::uint8_t* from, std::uint8_t* to, unsigned width) {
    const unsigned sourceBits = BitsPerPixel(source.format), targetBits = BitsPerPixel(target.format);
    const unsigned perByte = 8 / targetBits;
    // The indices are added with OR, so whatever the row held before must go first.
    std::memset(to, 0, ComputeRowByteCount(width, targetBits));
    for (unsigned x = 0; x < width; ++x)
        to[x / perByte] |= ReadIndex(from, x, sourceBits) << (8 - targetBits - x % perByte * targetBits);
}

void PixelConverter::LookUpColours(const std::uint8_t* from, std::uint8_t* to, unsigned width) {
    const unsigned bits = BitsPerPixel(source.format);
    for (unsigned x = 0; x < width; ++x, to += target.bytes)
        StoreAny(to, paletteTable[ReadIndex(from, x, bits)], target.bytes);
}

std::uint32_t PixelConverter::ConvertPixel(std::uint32_t packed) const {
    // The test for a mask of 0 is needed: without a key, mask and value are both 0 and every pixel
    // would match.
    if (keyMask != 0 && (packed & keyMask) == keyValue)
        return 0;
    Pixel pixel;
    for (int i = 0; i < 4; ++i) {
        const Channel& channel = source.channels[i];
        // A channel without bits gives 0 here, and the choice below keeps it from being divided
        // by. For five bits, 16 becomes (16 * 255 + 15) / 31 = 132.
        const unsigned largest = (1u << channel.bits) - 1;
        // Widened so that the largest value stays the largest.
        pixel.values[i] = channel.bits == 0 ? 0 : ((packed >> channel.shift & largest) * 255 + largest / 2) / largest;
    }
    // If either side has no alpha, the pixel is opaque, and a filler byte in the target is set to
    // 255.
    if (!source.hasAlpha || !target.hasAlpha)
        pixel.values[Alpha] = 255;
    return Pack(target, pixel);
}

template <unsigned SourceBytes, unsigned TargetBytes>
void PixelConverter::ConvertColours(const std::uint8_t* from, std::uint8_t* to, unsigned width) {
    for (unsigned x = 0; x < width; ++x, from += SourceBytes, to += TargetBytes)
        Store<TargetBytes>(to, ConvertPixel(Load<SourceBytes>(from)));
}

// Where every channel is a byte, they only change places.
template <unsigned SourceBytes, unsigned TargetBytes>
void PixelConverter::MoveBytes(const std::uint8_t* from, std::uint8_t* to, unsigned width) {
    // Shifts turn into byte offsets: from BGR to RGBA, red moves from byte 2 to byte 0. A source
    // of three bytes has no alpha place, but keepsAlpha is false then and nothing is read from it.
    unsigned places[4], targets[4];
    for (int i = 0; i < 4; ++i) {
        places[i] = source.channels[i].shift / 8;
        targets[i] = target.channels[i].shift / 8;
    }
    const bool keepsAlpha = source.hasAlpha && target.hasAlpha;
    for (unsigned x = 0; x < width; ++x, from += SourceBytes, to += TargetBytes) {
        if (keyMask != 0 && (Load<SourceBytes>(from) & keyMask) == keyValue) {
            Store<TargetBytes>(to, 0);
            continue;
        }
        to[targets[Red]] = from[places[Red]];
        to[targets[Green]] = from[places[Green]];
        to[targets[Blue]] = from[places[Blue]];
        if constexpr (TargetBytes == 4)
            to[targets[Alpha]] = keepsAlpha ? from[places[Alpha]] : 255;
    }
}

// Spreads what 16 bits can't hold over the pixels around: 7/16 to the next one, 3, 5 and 1 to the three below. Rows run
// to and fro, so that no pattern leans to one side.
void PixelConverter::DitherRow(const std::uint8_t* from, std::uint8_t* to, unsigned width) {
    // One spare entry at either end keeps x + 1 + step inside the array: for a width of 4, it runs
    // from 0 to 5 of 6 entries. Another width starts afresh.
    if (carried.Size() != width + 2) {
        carried.Clear();
        carried.Resize(width + 2);
        isLeftwards = false;
    }
    const int step = isLeftwards ? -1 : 1;
    Errors right, behind, belowNext;
    for (unsigned count = 0; count < width; ++count) {
        const unsigned x = isLeftwards ? width - 1 - count : count;
        const std::uint8_t* const place = from + x * source.bytes;
        const std::uint32_t packed = source.bytes == 3 ? Load<3>(place) : Load<4>(place);
        const bool isKey = keyMask != 0 && (packed & keyMask) == keyValue;
        const Errors above = carried[x + 1 + step];
        Errors& below = carried[x + 1];
        Pixel pixel;
        for (int i = 0; i < 3; ++i) {
            unsigned value = packed >> source.channels[i].shift & 255;
            if (isKey) {
                below.values[i] = 0;
                right.values[i] = 0;
            } else {
                // Errors are stored in sixteenths, and 8 is added to round. They come from bits
                // cut off and are never negative, so only the upper end needs a limit.
                value += static_cast<unsigned>((above.values[i] + right.values[i] + 8) >> 4);
                value = std::min(value, 255u);
                // The error is just what Pack is going to drop. A red of 100 for five bits is
                // stored as 12, which stands for 96; the error of 4 hands 28 sixteenths to the
                // next pixel, which adds 2 if nothing else is carried.
                const int error = static_cast<int>(value & ((1u << (8 - target.channels[i].bits)) - 1));
                below.values[i] = behind.values[i] + 3 * error;
                behind.values[i] = belowNext.values[i] + 5 * error;
                belowNext.values[i] = error;
                right.values[i] = 7 * error;
            }
            pixel.values[i] = value;
        }
        // Alpha is not dithered, only cut to the target's bits by Pack.
        pixel.values[Alpha] = isKey                                ? 0
                              : source.hasAlpha && target.hasAlpha ? packed >> source.channels[Alpha].shift & 255
                                                                   : 255;
        Store<2>(to + x * 2, Pack(target, pixel));
    }
    carried[isLeftwards ? 0 : width + 1] = behind;
    isLeftwards = !isLeftwards;
}
}
