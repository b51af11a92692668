/*
 * Reads and writes PNG images in memory through libpng. ReadHeader and DecodeImage each open the
 * file anew with a PngReader, whose calls have to come in the order Open, Prepare, the rows,
 * Finish; a PngWriter takes Begin, one WriteRow for each row, Finish. Prepare brings the samples
 * to the format that StoredFormat has promised, and a PixelConverter turns them into the target's.
 * An error inside libpng ends the method that called it with false, and the codec gives up the
 * image.
 */
#include "Render/PNGBitmapCodec.h"
#include "Render/PixelConverter.h"
#include <csetjmp>
#include <cstring>
#include <png.h>

namespace PLOQ {
using namespace PixelFormats;

// libpng reports errors by jumping back to where its caller has called setjmp. Nothing on the way may need a
// destructor, so each function that calls setjmp only has plain values of its own, and what it fills belongs to its
// caller.

struct PngBytes {
    std::uint8_t* data;
    std::size_t size;
    std::size_t position = 0;

    bool Take(std::size_t count, std::uint8_t*& place) {
        // `position` never exceeds `size`, so the difference can't wrap, as a sum with a huge
        // `count` could. With 4 bytes left, 5 are refused and nothing moves.
        if (count > size - position)
            return false;
        place = data + position;
        position += count;
        return true;
    }
};

static void ReadBytes(png_structp png, png_bytep to, png_size_t count) {
    std::uint8_t* place;
    if (!static_cast<PngBytes*>(png_get_io_ptr(png))->Take(count, place))
        png_error(png, "The file is cut off");
    std::memcpy(to, place, count);
}

static void WriteBytes(png_structp png, png_bytep from, png_size_t count) {
    std::uint8_t* place;
    if (!static_cast<PngBytes*>(png_get_io_ptr(png))->Take(count, place))
        png_error(png, "There is no more room");
    std::memcpy(place, from, count);
}

// libpng demands that its error handler doesn't return; this one lands in the setjmp of the method
// that is running.
static void JumpBack(png_structp png, png_const_charp) {
    png_longjmp(png, 1);
}
static void IgnoreWarning(png_structp, png_const_charp) {}

// Owns what libpng allocates.
class PngReader {
public:
    PngReader(std::uint8_t* data, unsigned size)
        : bytes{data, size}, png(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpBack, IgnoreWarning)),
          info(png ? png_create_info_struct(png) : nullptr) {}
    // libpng keeps the address of `bytes`, and a copy would free the same structures twice.
    PngReader(const PngReader&) = delete;
    PngReader& operator=(const PngReader&) = delete;
    // Also right when the constructor got nothing, as libpng passes over null.
    ~PngReader() { png_destroy_read_struct(&png, &info, nullptr); }

    // Everything in front of the pixels.
    bool Open() {
        // Each method sets the jump anew, since the place that an earlier one has set is gone with
        // its return.
        if (!info || setjmp(png_jmpbuf(png)))
            return false;
        png_set_read_fn(png, &bytes, ReadBytes);
        // Texts and the like are of no use here, and may claim gigabytes.
        png_set_keep_unknown_chunks(png, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        png_read_info(png, info);
        return true;
    }
    // Brings the samples into the form that the header tells. Answers the bytes of a row.
    bool Prepare(std::size_t& rowBytes, int& passes) {
        if (setjmp(png_jmpbuf(png)))
            return false;
        // 16 bits are cut to 8, which is what StoredFormat counts them as.
        if (png_get_bit_depth(png, info) == 16)
            png_set_strip_16(png);
        // Grey with alpha is told as RGBA, so its two samples become four.
        if (png_get_color_type(png, info) == PNG_COLOR_TYPE_GRAY_ALPHA)
            png_set_gray_to_rgb(png);
        passes = png_set_interlace_handling(png);
        // Has to follow the settings above: only then does png_get_rowbytes answer for the changed
        // samples.
        png_read_update_info(png, info);
        rowBytes = png_get_rowbytes(png, info);
        return true;
    }
    bool ReadRow(std::uint8_t* row) {
        if (setjmp(png_jmpbuf(png)))
            return false;
        png_read_row(png, row, nullptr);
        return true;
    }
    // For interlaced images libpng goes over the rows several times, so all of them have to stay
    // in place.
    bool ReadAll(std::uint8_t** rows) {
        if (setjmp(png_jmpbuf(png)))
            return false;
        png_read_image(png, rows);
        return true;
    }
    bool Finish() {
        if (setjmp(png_jmpbuf(png)))
            return false;
        png_read_end(png, nullptr);
        return true;
    }

    // In this order, as `info` is made from `png` in the constructor.
    PngBytes bytes;
    png_structp png;
    png_infop info;
};

static PixelFormatCode StoredFormat(const PngReader& reader) {
    const unsigned depth = png_get_bit_depth(reader.png, reader.info);
    switch (png_get_color_type(reader.png, reader.info)) {
    case PNG_COLOR_TYPE_GRAY:
    // The codes of index formats are taken to lie as far apart as their bits: 4 bits give Index8 -
    // 4. Grey of 16 bits counts as 8.
    case PNG_COLOR_TYPE_PALETTE: return Index8 - 8 + std::min(depth, 8u);
    case PNG_COLOR_TYPE_RGB: return RGB;
    case PNG_COLOR_TYPE_GRAY_ALPHA:
    case PNG_COLOR_TYPE_RGB_ALPHA: return RGBA;
    default: return 0;
    }
}

bool PNGBitmapCodec::ReadHeader(Header& read) {
    constexpr unsigned signatureSize = 8;
    if (GetSize() <= signatureSize || png_sig_cmp(GetData(), 0, signatureSize) != 0)
        return false;
    PngReader reader(GetStream()->GetData(), GetSize());
    if (!reader.Open())
        return false;
    read = {png_get_image_width(reader.png, reader.info), png_get_image_height(reader.png, reader.info),
            StoredFormat(reader), GetSize()};
    return read.format != 0 && IsReasonable(read.width, read.height, read.width * 4);
}

static bool ReadPalette(const PngReader& reader, unsigned colorCount, BasicArray<Color>& palette) {
    png_colorp entries;
    int count = 0;
    if (png_get_PLTE(reader.png, reader.info, &entries, &count) == 0)
        return false;
    palette.Clear();
    // As many as the pixels can name, not as the file has: an image of 4 bits with 10 colours gets
    // 16 entries, so that index 15 is still inside.
    palette.Resize(colorCount);
    for (unsigned i = 0; i < std::min(colorCount, static_cast<unsigned>(count)); ++i)
        palette[i] = Color::FromBytes(entries[i].red, entries[i].green, entries[i].blue);
    return true;
}

bool PNGBitmapCodec::DecodeImage(const TextureSettings& target, const Color* key) {
    const Header& header = GetKnownHeader();
    PngReader reader(GetStream()->GetData(), GetSize());
    if (!reader.Open())
        return false;
    if (header.format & PaletteFlag) {
        const unsigned colorCount = 1u << BitsPerPixel(header.format);
        // Grey images have indices but need no palette in the file; a ramp takes its place.
        if (png_get_color_type(reader.png, reader.info) != PNG_COLOR_TYPE_PALETTE)
            UseGreyRamp(colorCount);
        else if (!ReadPalette(reader, colorCount, palette))
            return false;
    }
    PixelConverter converter(header.format, palette.Data(), target.pixelFormat, key);
    std::size_t rowBytes;
    int passes;
    if (!converter.IsPossible() || !reader.Prepare(rowBytes, passes))
        return false;

    // Row by row, while it is still in the cache; interlaced images only come as a whole.
    const bool atOnce = passes > 1;
    BasicArray<std::uint8_t> stored;
    stored.Resize(atOnce ? rowBytes * header.height : rowBytes);
    if (atOnce) {
        BasicArray<std::uint8_t*> rows;
        // Points into `stored`, which must not be resized from here on.
        for (unsigned y = 0; y < header.height; ++y)
            rows.PushBack(stored.Data() + y * rowBytes);
        if (!reader.ReadAll(rows.Data()))
            return false;
    }
    std::uint8_t* to = static_cast<std::uint8_t*>(target.pixels);
    for (unsigned y = 0; y < header.height; ++y, to += target.pitch) {
        // When a row fails, those before it are already in the target.
        if (!atOnce && !reader.ReadRow(stored.Data()))
            return false;
        converter.ConvertRow(stored.Data() + (atOnce ? y * rowBytes : 0), to, header.width);
    }
    // Also reads what follows the pixels, so a file that is cut off there is refused although all
    // rows are converted.
    return reader.Finish();
}

unsigned PNGBitmapCodec::GetMaxEncodedSize(const TextureSettings& image) const {
    // Pixels that can't be compressed, one byte a row, and what blocks and chunks cost.
    const std::uint64_t raw = std::uint64_t(image.height) * (std::uint64_t(image.width) * 4 + 1);
    // 100 by 50 pixels are 50 * 401 = 20050 bytes raw, and get 20050 + 78 + 8192 = 28320.
    const std::uint64_t most = raw + raw / 256 + 8192;
    return raw > MostBytes ? 0 : static_cast<unsigned>(most);
}

class PngWriter {
public:
    PngWriter(std::uint8_t* data, unsigned size)
        : bytes{data, size}, png(png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpBack, IgnoreWarning)),
          info(png ? png_create_info_struct(png) : nullptr) {}
    PngWriter(const PngWriter&) = delete;
    PngWriter& operator=(const PngWriter&) = delete;
    ~PngWriter() { png_destroy_write_struct(&png, &info); }

    bool Begin(const TextureSettings& image, int depth, int colorType, const png_color* palette) {
        if (!info || setjmp(png_jmpbuf(png)))
            return false;
        // An empty flush, because for null libpng would take its own, which treats `bytes` as a
        // FILE.
        png_set_write_fn(png, &bytes, WriteBytes, [](png_structp) {});
        png_set_IHDR(png, info, image.width, image.height, depth, colorType, PNG_INTERLACE_NONE,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        // The number of colours follows from the depth, so `palette` needs 1 << depth entries: 16
        // for 4 bits.
        if (colorType == PNG_COLOR_TYPE_PALETTE)
            png_set_PLTE(png, info, palette, 1 << depth);
        png_write_info(png, info);
        return true;
    }
    bool WriteRow(const std::uint8_t* row) {
        if (setjmp(png_jmpbuf(png)))
            return false;
        png_write_row(png, row);
        return true;
    }
    bool Finish() {
        if (setjmp(png_jmpbuf(png)))
            return false;
        // Writes the last chunk too, so `bytes.position` is the length of the file only after
        // this.
        png_write_end(png, info);
        return true;
    }

    PngBytes bytes;
    png_structp png;
    png_infop info;
};

bool PNGBitmapCodec::EncodeImage(const TextureSettings& image, const EncodeArgs*) {
    const bool isPalette = (image.pixelFormat & PaletteFlag) != 0;
    const bool hasAlpha = (image.pixelFormat & AlphaFlag) != 0;
    const unsigned bits = BitsPerPixel(image.pixelFormat);
    const PixelFormatCode format = isPalette ? Index8 - 8 + bits : hasAlpha ? RGBA : RGB;
    PixelConverter converter(image.pixelFormat, image.palette, format);
    if (!converter.IsPossible() || (isPalette && !image.palette))
        return false;

    png_color palette[256] = {};
    // Passed over for images without indices, which need not have a palette.
    for (unsigned i = 0; isPalette && i < 1u << bits; ++i) {
        Color color = image.palette[i];
        // A channel of 1.2 would give 306, which no byte holds.
        color.Clamp();
        palette[i] = {static_cast<png_byte>(color.r * 255), static_cast<png_byte>(color.g * 255),
                      static_cast<png_byte>(color.b * 255)};
    }
    PngWriter writer(GetStream()->GetData(), GetSize());
    const int colorType = isPalette ? PNG_COLOR_TYPE_PALETTE : hasAlpha ? PNG_COLOR_TYPE_RGB_ALPHA : PNG_COLOR_TYPE_RGB;
    if (!writer.Begin(image, isPalette ? static_cast<int>(bits) : 8, colorType, palette))
        return false;
    BasicArray<std::uint8_t> row;
    // Sized for the format that is written, not for the image's; ConvertRow fills it anew for each
    // row.
    row.Resize(RowBytes(image.width, BitsPerPixel(format)));
    const std::uint8_t* from = static_cast<const std::uint8_t*>(image.pixels);
    for (unsigned y = 0; y < image.height; ++y, from += image.pitch) {
        converter.ConvertRow(from, row.Data(), image.width);
        if (!writer.WriteRow(row.Data()))
            return false;
    }
    if (!writer.Finish())
        return false;
    GetStream()->SetSize(static_cast<unsigned>(writer.bytes.position));
    return true;
}
}
