/*
 * Reads BMP images into a wanted pixel format and writes them uncompressed. ReadHeader parses and
 * checks the headers and leaves their values and the palette in the object; DecodeImage relies on
 * those checks and must come after it. Plain rows go straight from the file to a PixelConverter,
 * while run lengths are first expanded into a buffer of packed rows. EncodeImage fills memory that
 * the stream already has, for which GetMaxEncodedSize gives an upper bound, and then sets the
 * stream to the size it used.
 */
#include "Render/BMPBitmapCodec.h"
#include "Render/PixelConverter.h"
#include "Storage/Stream.h"
#include <cstdlib>

namespace PLOQ {
using namespace PixelFormats;

static constexpr unsigned FileHeaderSize = 14, OldInfoSize = 12, InfoSize = 40;

// Byte 0: "BM", the size of the whole file (4), four bytes without use, the offset of the pixels (4). Byte 14: the size
// of the second header (4), which tells what follows in it.
bool BMPBitmapCodec::ReadFileHeader() {
    constexpr unsigned shortest = FileHeaderSize + OldInfoSize;
    // These 26 bytes hold everything up to the size of the second header, which ends at byte 18,
    // and the whole of an old header. No read before the next check of the size goes further.
    if (GetSize() < shortest)
        return false;
    Stream header(GetStream()->GetData(), GetSize(), Stream::LittleEndian);
    std::uint16_t signature, small;
    std::uint32_t fileSize, number;
    header.ReadUInt16(signature);
    header.ReadUInt32(fileSize);
    header.ReadUInt32(number);
    // Clears what an earlier file left. An old header sets neither compression, colours nor masks,
    // and relies on their defaults.
    file = {};
    header.ReadUInt32(file.pixelOffset);
    header.ReadUInt32(file.infoSize);
    constexpr std::uint16_t magic = 0x4D42; // "BM"
    if (signature != magic || fileSize != GetSize())
        return false;

    // Width and height have 16 bits without a sign here, so such an image always has its bottom
    // row first.
    if (file.infoSize == OldInfoSize) {
        header.ReadUInt16(small);
        file.width = small;
        header.ReadUInt16(small);
        file.height = small;
        header.ReadUInt16(file.planes);
        header.ReadUInt16(file.bitCount);
        return true;
    }
    const bool isKnown = file.infoSize == 40 || file.infoSize == 52 || file.infoSize == 56 || file.infoSize == 108 ||
                         file.infoSize == 124;
    // The size of the header is known to be one of a few small numbers before it is added to, so
    // the sum cannot overflow.
    if (!isKnown || GetSize() < FileHeaderSize + file.infoSize)
        return false;
    header.ReadUInt32(number);
    file.width = static_cast<std::int32_t>(number);
    header.ReadUInt32(number);
    // The sign tells the order of the rows: 0xFFFFFF9C becomes -100, a hundred rows with the top
    // one first.
    file.height = static_cast<std::int32_t>(number);
    header.ReadUInt16(file.planes);
    header.ReadUInt16(file.bitCount);
    header.ReadUInt32(file.compression);
    constexpr unsigned sizeAndResolution = 12;
    // Goes from byte 34 to byte 46, past the size of the pixels and two resolutions. The next two
    // reads end at byte 54, where the masks begin; the second of them is there just to get that
    // far.
    header.position += sizeAndResolution;
    header.ReadUInt32(file.coloursUsed);
    header.ReadUInt32(number);
    // Behind the shortest of these headers three masks may follow, as if they belonged to it.
    const int maskCount = file.infoSize >= 56 ? 4 : file.infoSize == 52 || file.compression == BitFields ? 3 : 0;
    // With three masks the one for alpha stays 0, which FormatFromMasks matches with formats
    // without alpha.
    for (int i = 0; i < maskCount; ++i)
        header.ReadUInt32(file.masks[i]);
    return true;
}

static PixelFormatCode FormatFromMasks(unsigned bitCount, const std::uint32_t (&masks)[4]) {
    static constexpr struct {
        unsigned bitCount;
        std::uint32_t masks[4];
        PixelFormatCode format;
    } known[] = {
        {16, {0xF800, 0x07E0, 0x001F, 0}, R5G6B5},        {16, {0x7C00, 0x03E0, 0x001F, 0}, X1R5G5B5},
        {16, {0x7C00, 0x03E0, 0x001F, 0x8000}, A1R5G5B5}, {16, {0x0F00, 0x00F0, 0x000F, 0}, X4R4G4B4},
        {16, {0x0F00, 0x00F0, 0x000F, 0xF000}, A4R4G4B4}, {32, {0xFF0000, 0xFF00, 0xFF, 0}, BGRX},
        {32, {0xFF0000, 0xFF00, 0xFF, 0xFF000000}, BGRA}, {32, {0xFF000000, 0xFF0000, 0xFF00, 0}, XBGR},
        {32, {0xFF000000, 0xFF0000, 0xFF00, 0xFF}, ABGR}, {32, {0xFF, 0xFF00, 0xFF0000, 0}, RGBX},
        {32, {0xFF, 0xFF00, 0xFF0000, 0xFF000000}, RGBA}, {32, {0xFF00, 0xFF0000, 0xFF000000, 0}, XRGB},
        {32, {0xFF00, 0xFF0000, 0xFF000000, 0xFF}, ARGB},
    };
    // All four masks must match exactly, as some formats differ in alpha alone: 0x7C00, 0x03E0,
    // 0x001F is X1R5G5B5 with an alpha mask of 0 and A1R5G5B5 with 0x8000. Any other layout gives
    // 0, which ReadHeader turns down.
    for (const auto& row : known)
        if (row.bitCount == bitCount && std::equal(masks, masks + 4, row.masks))
            return row.format;
    return 0;
}

// 0 stands for a bit count and compression that do not go together, such as 8-bit run lengths in
// an image of 4 bits. Masks matter for bit fields alone; without them 16 bits mean X1R5G5B5.
PixelFormatCode BMPBitmapCodec::GetStoredFormat() const {
    const std::uint32_t compression = file.compression;
    switch (file.bitCount) {
    case 1: return compression == None ? Index1 : 0;
    case 4: return compression == None || compression == RunLength4 ? Index4 : 0;
    case 8: return compression == None || compression == RunLength8 ? Index8 : 0;
    case 16: return compression == None ? X1R5G5B5 : compression == BitFields ? FormatFromMasks(16, file.masks) : 0;
    case 24: return compression == None ? BGR : 0;
    case 32: return compression == None ? BGRA : compression == BitFields ? FormatFromMasks(32, file.masks) : 0;
    default: return 0;
    }
}

bool BMPBitmapCodec::ReadHeader(Header& read) {
    // INT32_MIN is refused because its absolute value does not fit the type. The pixels must start
    // behind the headers and before the end of the file, so the subtractions here and in
    // ReadPalette cannot wrap round.
    if (!ReadFileHeader() || file.planes != 1 || file.width <= 0 || file.height == 0 || file.height == INT32_MIN ||
        file.pixelOffset < FileHeaderSize + file.infoSize || file.pixelOffset >= GetSize())
        return false;
    const unsigned width = static_cast<unsigned>(file.width), height = static_cast<unsigned>(std::abs(file.height));
    read = {width, height, GetStoredFormat(), GetSize() - file.pixelOffset};
    if (read.format == 0 || !IsReasonable(width, height, width * 4))
        return false;
    const bool isStoredPlain = file.compression == None || file.compression == BitFields;
    // Dividing avoids a product that could overflow. Rows without padding are enough: two rows of
    // 3 pixels at 24 bits pass with 18 bytes, although padded they would take 24. Run lengths are
    // left out, as their size says nothing about the number of rows.
    if (isStoredPlain && read.encodedSize / height < RowBytes(width, file.bitCount))
        return false;
    if (read.format & PaletteFlag)
        ReadPalette();
    return true;
}

// Right behind the second header: blue, green, red and, but for old files, a byte without use.
void BMPBitmapCodec::ReadPalette() {
    const unsigned all = 1u << file.bitCount, entrySize = file.infoSize == OldInfoSize ? 3 : 4;
    const unsigned offset = FileHeaderSize + file.infoSize;
    const unsigned wanted = file.coloursUsed == 0 ? all : std::min(file.coloursUsed, all);
    // Takes the smallest of what the header claims, what the bit count can address and what the
    // file still holds. A claim of 300 colours at 8 bits is cut to 256, and a claim of 0 means all
    // of them.
    const unsigned count = std::min(wanted, (GetSize() - offset) / entrySize);
    palette.Clear();
    // The palette has its full size even if the file has fewer entries, so that every index a
    // pixel can hold is within it.
    palette.Resize(all);
    const std::uint8_t* entry = GetData() + offset;
    for (unsigned i = 0; i < count; ++i, entry += entrySize)
        palette[i] = Color::FromBytes(entry[2], entry[1], entry[0]);
}

// Writes pixels of half a byte or one byte into rows, never beyond them.
class RunWriter {
public:
    // The target must hold rowCount rows without padding: 5 pixels of 4 bits take (20 + 7) / 8 = 3
    // bytes.
    RunWriter(unsigned rowWidth, unsigned rowCount, unsigned pixelBits, std::uint8_t* target)
        : width(rowWidth), height(rowCount), bits(pixelBits), rowBytes((rowWidth * pixelBits + 7) / 8), rows(target) {}

    bool IsFull() const { return y >= height; }
    void Put(unsigned pixel) {
        // What goes beyond the right edge is dropped and does not run on into the next row;
        // EndLine or Move has to start that.
        if (x >= width || y >= height)
            return;
        std::uint8_t& byte = rows[std::size_t(y) * rowBytes + x * bits / 8];
        // Two pixels of half a byte share a byte and are joined by "or", so the rows must be 0
        // beforehand. Pixel 3 goes into the lower half of byte 3 * 4 / 8 = 1.
        if (bits == 8)
            byte = static_cast<std::uint8_t>(pixel);
        else
            byte |= static_cast<std::uint8_t>(x % 2 == 0 ? pixel << 4 : pixel);
        ++x;
    }
    void EndLine() {
        x = 0;
        ++y;
    }
    void Move(unsigned dx, unsigned dy) {
        // Stopping at the edges is enough: at the full width Put drops pixels until the next line,
        // and at the full height IsFull ends the decoding.
        x = std::min(x + dx, width);
        y = std::min(y + dy, height);
    }

private:
    const unsigned width, height, bits, rowBytes;
    std::uint8_t* const rows;
    unsigned x = 0, y = 0;
};

// Pairs of bytes: a count and what is repeated, or 0 and an escape: 0 ends the line, 1 the image, 2 moves on by the two
// bytes behind it, and more than that counts pixels that follow as they are, up to an even number of bytes.
static void DecodeRuns(const std::uint8_t* from, const std::uint8_t* end, unsigned bits, RunWriter writer) {
    // At 4 bits the upper half of a byte comes first, and a run alternates between the halves: a
    // count of 5 with 0x12 gives 1, 2, 1, 2, 1.
    const auto pixelOf = [bits](std::uint8_t byte, unsigned i) {
        return bits == 8 ? byte : i % 2 == 0 ? byte >> 4 : byte & 15;
    };
    while (end - from >= 2 && !writer.IsFull()) {
        const unsigned count = from[0];
        const std::uint8_t value = from[1];
        from += 2;
        if (count != 0) {
            for (unsigned i = 0; i < count; ++i)
                writer.Put(pixelOf(value, i));
        } else if (value == 0) {
            writer.EndLine();
        } else if (value == 1) {
            return;
        } else if (value == 2) {
            if (end - from < 2)
                return;
            writer.Move(from[0], from[1]);
            from += 2;
        } else {
            // Five pixels of 4 bits take (20 + 7) / 8 = 3 bytes, and the data goes on after 4. If
            // the bytes with pixels are not all there, decoding ends and the rest of the image
            // stays as it was.
            const unsigned bytes = (value * bits + 7) / 8;
            if (static_cast<std::size_t>(end - from) < bytes)
                return;
            for (unsigned i = 0; i < value; ++i)
                writer.Put(pixelOf(from[i * bits / 8], i));
            // The filling byte may be missing at the very end of the data, so the step never goes
            // past it.
            from += std::min<std::ptrdiff_t>(bytes + bytes % 2, end - from);
        }
    }
}

// The rows need width * height bytes.
void BMPBitmapCodec::DecodeRLE8(const std::uint8_t* from, const std::uint8_t* end, unsigned width, unsigned height,
                                std::uint8_t* rows) {
    DecodeRuns(from, end, 8, RunWriter(width, height, 8, rows));
}

// The rows need (width + 1) / 2 * height bytes, set to 0 beforehand.
void BMPBitmapCodec::DecodeRLE4(const std::uint8_t* from, const std::uint8_t* end, unsigned width, unsigned height,
                                std::uint8_t* rows) {
    DecodeRuns(from, end, 4, RunWriter(width, height, 4, rows));
}

bool BMPBitmapCodec::DecodeImage(const TextureSettings& target, const Color* key) {
    const Header& header = GetKnownHeader();
    PixelConverter converter(header.format, palette.Data(), target.pixelFormat, key);
    if (!converter.IsPossible())
        return false;
    const std::uint8_t* from = GetData() + file.pixelOffset;
    // Rows end at a multiple of four bytes. Some programs leave that out, and some add a colour profile at the end.
    const std::uint64_t padded = (RowBytes(header.width, file.bitCount) + 3) / 4 * 4;
    // The smaller value finds out whether rows are padded. Two rows of 9 bytes would be 12 each
    // with padding; 18 bytes of pixels give 18 / 2 = 9, while 60 bytes, with something added at
    // the end, still give 12.
    std::size_t pitch = std::min<std::uint64_t>(padded, header.encodedSize / header.height);
    BasicArray<std::uint8_t> expanded;
    if (file.compression == RunLength8 || file.compression == RunLength4) {
        // Expanded rows have no padding, so the pitch must be the same as the row size that
        // RunWriter works out.
        pitch = RowBytes(header.width, file.bitCount);
        expanded.Resize(pitch * header.height);
        const auto decode = file.compression == RunLength8 ? DecodeRLE8 : DecodeRLE4;
        decode(from, GetData() + GetSize(), header.width, header.height, expanded.Data());
        from = expanded.Data();
    }
    const bool isBottomUp = file.height > 0;
    for (unsigned y = 0; y < header.height; ++y, from += pitch) {
        // With four rows and the bottom one first, row 0 of the file becomes row 3 of the image.
        const unsigned row = isBottomUp ? header.height - 1 - y : y;
        converter.ConvertRow(from, static_cast<std::uint8_t*>(target.pixels) + std::ptrdiff_t(row) * target.pitch,
                             header.width);
    }
    return true;
}

unsigned BMPBitmapCodec::GetMaxEncodedSize(const TextureSettings& image) const {
    // Rows end at a multiple of four bytes.
    constexpr unsigned headersAndPalette = FileHeaderSize + InfoSize + 256 * 4;
    // Four bytes a pixel and three of padding cover every format that EncodeImage writes. An image
    // of 100 x 50 gives 403 * 50 + 1078 = 21228. A result of 0 means that the image is too large.
    const std::uint64_t most = (std::uint64_t(image.width) * 4 + 3) * image.height + headersAndPalette;
    return most > MostBytes ? 0 : static_cast<unsigned>(most);
}

bool BMPBitmapCodec::EncodeImage(const TextureSettings& image, const EncodeArgs*) {
    const bool isPalette = (image.pixelFormat & PaletteFlag) != 0;
    const unsigned bits = BitsPerPixel(image.pixelFormat);
    // Formats with a palette are kept, 32 bits become BGRA and everything else 24 bits, so the
    // file never needs masks.
    const PixelFormatCode format = isPalette ? image.pixelFormat : bits == 32 ? BGRA : BGR;
    PixelConverter converter(image.pixelFormat, image.palette, format);
    if (!converter.IsPossible() || (isPalette && !image.palette))
        return false;

    // The pixels start at byte 54, or with 256 colours at 54 + 1024 = 1078.
    const unsigned colours = isPalette ? 1u << bits : 0, offset = FileHeaderSize + InfoSize + 4 * colours;
    const unsigned bitCount = BitsPerPixel(format);
    const std::uint64_t rowBytes = (RowBytes(image.width, bitCount) + 3) / 4 * 4;
    const std::uint64_t fileSize = offset + rowBytes * image.height;
    // Checked in 64 bits and before the first byte is written, so a stream that is too small is
    // left untouched.
    if (fileSize > GetSize())
        return false;

    constexpr std::uint32_t pixelsPerMetre = 2795;
    Stream header(GetStream()->GetData(), GetSize(), Stream::LittleEndian);
    header.WriteBytes("BM", 2);
    // The height is written as a positive number, which promises the bottom row first; the loop
    // over the rows has to keep to that.
    for (const std::uint32_t number :
         {static_cast<std::uint32_t>(fileSize), 0u, offset, InfoSize, image.width, image.height})
        header.WriteUInt32(number);
    header.WriteUInt16(1).WriteUInt16(static_cast<std::uint16_t>(bitCount));
    for (const std::uint32_t number : {std::uint32_t(None), 0u, pixelsPerMetre, pixelsPerMetre, colours, 0u})
        header.WriteUInt32(number);
    for (unsigned i = 0; i < colours; ++i) {
        Color color = image.palette[i];
        // A channel outside 0 to 1 could give a number that does not fit a byte, for which the
        // conversion is undefined. The fraction is cut off: 0.5 becomes 127.
        color.Clamp();
        const auto byte = [](float channel) { return static_cast<std::uint8_t>(channel * 255); };
        const std::uint8_t entry[] = {byte(color.b), byte(color.g), byte(color.r), byte(color.a)};
        header.WriteBytes(entry, sizeof entry);
    }
    // The bottom row comes first.
    std::uint8_t* to = GetStream()->GetData() + offset;
    // Sets the padding at the ends of the rows, which ConvertRow is not asked to fill, to 0
    // instead of whatever the memory held.
    std::fill_n(to, rowBytes * image.height, std::uint8_t(0));
    for (unsigned y = image.height; y-- > 0; to += rowBytes)
        converter.ConvertRow(static_cast<const std::uint8_t*>(image.pixels) + std::ptrdiff_t(y) * image.pitch, to,
                             image.width);
    GetStream()->SetSize(static_cast<unsigned>(fileSize));
    return true;
}
}
