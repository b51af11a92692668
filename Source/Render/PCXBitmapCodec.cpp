/*
 * Reads and writes PCX images in memory. ReadHeader checks the 128 bytes at the start, fetches the
 * palette from the end of the file and keeps the layout of the planes in members that DecodeImage
 * relies on, so a header has to be accepted first. DecodeImage expands the runs of the whole
 * image, mixes the three planes of each row into pixels and converts them. EncodeImage goes the
 * other way row by row, always with runs, and writes grey as indices into a grey ramp and the
 * other formats it accepts as RGB.
 */
#include "Render/PCXBitmapCodec.h"
#include "Render/PixelConverter.h"
#include "Storage/Stream.h"

namespace PLOQ {
using namespace PixelFormats;

static constexpr unsigned HeaderSize = 128;
// At the end of files with 256 colours: a mark and red, green and blue of each.
static constexpr unsigned PaletteSize = 1 + 256 * 3;
static constexpr std::uint8_t PaletteMark = 12;
// A byte from here on counts, in its lower six bits, how often the next one is repeated.
static constexpr std::uint8_t FirstRun = 192;

// In each row one plane lies behind the other, each with an even number of bytes.
static unsigned BytesPerPlane(unsigned width, unsigned bitsPerPlane) {
    return bitsPerPlane == 1 ? (width + 7) / 8 : (width + 1) / 2 * 2;
}

bool PCXBitmapCodec::ReadHeader(Header& read) {
    if (GetSize() <= HeaderSize)
        return false;
    const std::uint8_t* data = GetData();
    constexpr std::uint8_t manufacturer = 10, version = 5;
    constexpr unsigned limitsOffset = 4, planesOffset = 65, planeBytesOffset = 66;
    if (data[0] != manufacturer || data[1] != version || data[2] > 1)
        return false;
    hasRuns = data[2] == 1;
    bitsPerPlane = data[3];
    planes = data[planesOffset];
    std::uint16_t xMin, yMin, xMax, yMax;
    Stream limits(GetStream()->GetData() + limitsOffset, 8, Stream::LittleEndian);
    for (std::uint16_t* limit : {&xMin, &yMin, &xMax, &yMax})
        limits.ReadUInt16(*limit);
    if (xMax < xMin || yMax < yMin)
        return false;
    // Both limits belong to the image: 0 to 639 are 640 columns. Format 0 stands until one of the
    // cases below sets another, and refuses the file at the end.
    read = {xMax - xMin + 1u, yMax - yMin + 1u, 0, GetSize() - HeaderSize};
    if (!IsReasonable(read.width, read.height, read.width * 3))
        return false;

    if (bitsPerPlane == 1) {
        read.format = Index1;
        UseGreyRamp(2);
    } else if (bitsPerPlane == 8 && planes == 3) {
        read.format = RGB;
    } else if (bitsPerPlane == 8 && planes == 1) {
        if (GetSize() < HeaderSize + PaletteSize || data[GetSize() - PaletteSize] != PaletteMark)
            return false;
        read.format = Index8;
        read.encodedSize -= PaletteSize - 1;
        palette.Clear();
        // Starts behind the mark and stops exactly at the end of the file, after 256 steps of
        // three bytes.
        for (const std::uint8_t* entry = data + GetSize() - PaletteSize + 1; entry != data + GetSize(); entry += 3)
            palette.PushBack(Color::FromBytes(entry[0], entry[1], entry[2]));
    }
    // Programs differ in how they fill up the rows, and some don't tell.
    const unsigned told = data[planeBytesOffset] | data[planeBytesOffset + 1] << 8;
    // A row of 5 pixels with 8 bits needs 5 bytes: a told 6 is taken, while a told 0 is replaced
    // by the computed 6.
    planeBytes = told >= RowBytes(read.width, bitsPerPlane) ? told : BytesPerPlane(read.width, bitsPerPlane);
    // Reckoned in 64 bits, as a product of three numbers from the file may exceed 32. Rows with
    // runs are held to MostBytes because DecodeImage allocates them; plain ones have to be in the
    // file, from which they are read directly.
    const std::uint64_t plain = std::uint64_t(planeBytes) * planes * read.height;
    return read.format != 0 && plain <= (hasRuns ? MostBytes : read.encodedSize);
}

// False when the runs end too early.
static bool ExpandRuns(const std::uint8_t* from, const std::uint8_t* end, BasicArray<std::uint8_t>& rows) {
    // Runs may cross the borders of rows and planes, since all rows are filled as one block.
    std::uint8_t *to = rows.begin(), *const full = rows.end();
    while (from != end && to != full) {
        if (*from < FirstRun) {
            *to++ = *from++;
            continue;
        }
        // 195 and 7 become three bytes of 7. A run that reaches beyond the rows is cut off there.
        const std::ptrdiff_t count = *from++ - FirstRun;
        if (from == end)
            return false;
        to = std::fill_n(to, std::min(count, full - to), *from++);
    }
    return to == full;
}

bool PCXBitmapCodec::DecodeImage(const TextureSettings& target, const Color* key) {
    const Header& header = GetKnownHeader();
    PixelConverter converter(header.format, palette.Data(), target.pixelFormat, key);
    // One-bit images of several planes can get through ReadHeader and are refused only here.
    if (!converter.IsPossible() || (bitsPerPlane == 1 && planes != 1))
        return false;
    const std::uint8_t* from = GetData() + HeaderSize;
    BasicArray<std::uint8_t> expanded;
    if (hasRuns) {
        expanded.Resize(std::size_t(planeBytes) * planes * header.height);
        if (!ExpandRuns(from, from + header.encodedSize, expanded))
            return false;
        from = expanded.Data();
    }
    BasicArray<std::uint8_t> mixed;
    mixed.Resize(std::size_t(planeBytes) * planes);
    std::uint8_t* to = static_cast<std::uint8_t*>(target.pixels);
    for (unsigned y = 0; y < header.height; ++y, to += target.pitch, from += mixed.Size()) {
        const std::uint8_t* row = from;
        if (planes == 3) {
            // Takes red, green and blue in turn: with planes of 6 bytes, byte 4 is the green of
            // the second pixel and comes from 1 * 6 + 1 = 7.
            for (unsigned i = 0; i < mixed.Size(); ++i)
                mixed[i] = from[i % 3 * planeBytes + i / 3];
            row = mixed.Data();
        }
        converter.ConvertRow(row, to, header.width);
    }
    return true;
}

// Counts three planes and a palette, although no image gets both, so that it holds for either
// form. 5 by 2 pixels give 6 * 3 * 2 * 2 + 128 + 769 = 969. The answer is 0 for images that are
// too large.
unsigned PCXBitmapCodec::GetMaxEncodedSize(const TextureSettings& image) const {
    // Every byte may need a run of its own.
    const std::uint64_t most =
        std::uint64_t(BytesPerPlane(image.width, 8)) * 3 * 2 * image.height + HeaderSize + PaletteSize;
    return most > MostBytes ? 0 : static_cast<unsigned>(most);
}

// Answers false when there is no more room.
static bool WriteRuns(const std::uint8_t* from, const std::uint8_t* end, Stream& out) {
    // The most that six bits can count; a longer run is continued by the next turn of the loop.
    constexpr std::ptrdiff_t longestRun = 63;
    while (from != end) {
        const std::uint8_t value = *from;
        const std::uint8_t* runEnd = std::find_if(from, from + std::min(longestRun, end - from),
                                                  [value](std::uint8_t byte) { return byte != value; });
        const std::uint8_t run[] = {static_cast<std::uint8_t>(FirstRun + (runEnd - from)), value};
        // A single 100 is written as it is, but a single 200 would be read as a count and becomes
        // 193, 200.
        const bool isPlain = runEnd - from == 1 && value < FirstRun;
        if (out.WriteBytes(isPlain ? run + 1 : run, isPlain ? 1 : 2) == 0)
            return false;
        from = runEnd;
    }
    return true;
}

static void WriteHeader(Stream& out, const TextureSettings& image, unsigned bitsPerPlane, unsigned planes) {
    const std::uint8_t start[] = {10, 5, 1, static_cast<std::uint8_t>(bitsPerPlane)};
    out.WriteBytes(start, sizeof start);
    constexpr std::uint16_t dotsPerInch = 71;
    // The header holds the last column and row, not the size.
    const auto last = [](unsigned size) { return static_cast<std::uint16_t>(size - 1); };
    out.WriteUInt16(0).WriteUInt16(0).WriteUInt16(last(image.width)).WriteUInt16(last(image.height));
    out.WriteUInt16(dotsPerInch).WriteUInt16(dotsPerInch);
    for (int i = 15; i >= 0; --i) {
        const std::uint8_t grey = static_cast<std::uint8_t>(i);
        const std::uint8_t entry[] = {grey, grey, grey};
        out.WriteBytes(entry, sizeof entry);
    }
    const std::uint8_t planeCount[] = {0, static_cast<std::uint8_t>(planes)};
    out.WriteBytes(planeCount, sizeof planeCount);
    out.WriteUInt16(static_cast<std::uint16_t>(BytesPerPlane(image.width, bitsPerPlane))).WriteUInt16(1);
    // 70 bytes are written so far, but the pixels have to start at 128.
    while (out.position < HeaderSize)
        out.WriteUInt16(0);
}

bool PCXBitmapCodec::EncodeImage(const TextureSettings& image, const EncodeArgs*) {
    const unsigned bits = BitsPerPixel(image.pixelFormat);
    // Pictures of indices would lose their colours. Of others, only grey has a form of its own.
    if ((image.pixelFormat & PaletteFlag) || image.width > LargestSide || image.height > LargestSide)
        return false;
    const bool isGrey = image.pixelFormat == Grey8;
    const unsigned planes = isGrey ? 1 : 3, planeBytes = BytesPerPlane(image.width, 8);
    // Grey passes as indices, for which the ramp at the end has the colours: index 100 is 100,
    // 100, 100.
    PixelConverter converter(isGrey ? Index8 : image.pixelFormat, nullptr, isGrey ? Index8 : RGB);
    if (!converter.IsPossible() || (bits < 16 && !isGrey))
        return false;

    Stream out(GetStream()->GetData(), GetSize(), Stream::LittleEndian);
    WriteHeader(out, image, 8, planes);
    BasicArray<std::uint8_t> mixed, row;
    mixed.Resize(std::size_t(planeBytes) * planes);
    row.Resize(mixed.Size());
    const std::uint8_t* from = static_cast<const std::uint8_t*>(image.pixels);
    for (unsigned y = 0; y < image.height; ++y, from += image.pitch) {
        converter.ConvertRow(from, mixed.Data(), image.width);
        // The reverse of the mixing in DecodeImage; for grey, with its one plane, it moves
        // nothing.
        for (unsigned i = 0; i < row.Size(); ++i)
            row[i % planes * planeBytes + i / planes] = mixed[i];
        if (!WriteRuns(row.begin(), row.end(), out))
            return false;
    }
    if (isGrey) {
        std::uint8_t ramp[PaletteSize] = {PaletteMark};
        for (unsigned i = 0; i < PaletteSize - 1; ++i)
            ramp[1 + i] = static_cast<std::uint8_t>(i / 3);
        if (out.WriteBytes(ramp, sizeof ramp) == 0)
            return false;
    }
    GetStream()->SetSize(out.position);
    return true;
}
}
