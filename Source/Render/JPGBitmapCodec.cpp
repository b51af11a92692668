/*
 * Reads and writes JPEG data in memory through libjpeg, with PixelConverter changing the pixel
 * format row by row. JDecompress and JCompress wrap the library so that its errors come out as a
 * false result. Both need their calls in order: the header when reading, then Start, one call for
 * each row, and Finish. Reading the header and decoding each open a reader of their own, so no
 * library state is kept between them.
 */
#include "Render/JPGBitmapCodec.h"
#include "Render/PixelConverter.h"
#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <jpeglib.h>

namespace PLOQ {
using namespace PixelFormats;

// libjpeg ends a failed call by calling back; we jump from there to where setjmp was called. Nothing on the way may
// need a destructor, so each function that calls setjmp only has plain values of its own.
struct JErrorManager : jpeg_error_mgr {
    JErrorManager() {
        // Fills in all handlers, so it must come before ours are set. The standard error_exit
        // would end the process.
        jpeg_std_error(this);
        error_exit = [](j_common_ptr common) { std::longjmp(static_cast<JErrorManager*>(common->err)->back, 1); };
        emit_message = [](j_common_ptr, int) {};
        output_message = [](j_common_ptr) {};
    }
    // Holds good only while the function that called setjmp is still running, which is why each
    // wrapper sets it again before its library call.
    std::jmp_buf back;
};

// The whole file in one piece. When it ends too early there is no more, and libjpeg stops.
struct MemSourceManager : jpeg_source_mgr {
    MemSourceManager(const std::uint8_t* data, std::size_t size) {
        next_input_byte = data;
        bytes_in_buffer = size;
        init_source = [](j_decompress_ptr) {};
        // FALSE tells libjpeg to suspend. The call under way then returns short, without an error
        // jump, so the wrappers check results as well.
        fill_input_buffer = [](j_decompress_ptr) -> boolean { return FALSE; };
        skip_input_data = [](j_decompress_ptr decompress, long count) {
            jpeg_source_mgr& source = *decompress->src;
            // A damaged length may ask for more than there is, or for a negative count. With 10
            // bytes left, a skip of 50 takes 10.
            const std::size_t skipped = std::min(source.bytes_in_buffer, static_cast<std::size_t>(std::max(count, 0L)));
            source.next_input_byte += skipped;
            source.bytes_in_buffer -= skipped;
        };
        resync_to_restart = jpeg_resync_to_restart;
        term_source = [](j_decompress_ptr) {};
    }
};

// Each scan goes over the whole image, however few bytes it has. Real files have a dozen.
struct JScanLimit : jpeg_progress_mgr {
    JScanLimit() : jpeg_progress_mgr() {
        progress_monitor = [](j_common_ptr common) {
            constexpr int mostScans = 100;
            // The cast holds because only JDecompress installs this monitor. Scan 101 is the first
            // to be refused, and error_exit doesn't return.
            if (reinterpret_cast<j_decompress_ptr>(common)->input_scan_number > mostScans)
                common->err->error_exit(common);
        };
    }
};

class JDecompress {
public:
    JDecompress(const std::uint8_t* data, std::size_t size) : source(data, size) {
        decompress.err = &errors;
        if (setjmp(errors.back))
            return;
        jpeg_create_decompress(&decompress);
        // Creation clears the structure except for the error manager, so `err` has to be set
        // before it, and source and progress after it.
        decompress.src = &source;
        decompress.progress = &scanLimit;
        isReady = true;
    }
    JDecompress(const JDecompress&) = delete;
    JDecompress& operator=(const JDecompress&) = delete;
    ~JDecompress() {
        if (isReady)
            jpeg_destroy_decompress(&decompress);
    }

    bool ReadHeader() {
        return isReady && !setjmp(errors.back) && jpeg_read_header(&decompress, TRUE) == JPEG_HEADER_OK;
    }
    // Doesn't look at isReady as ReadHeader does, so ReadHeader must have succeeded first.
    bool Start() { return !setjmp(errors.back) && jpeg_start_decompress(&decompress); }
    bool ReadRow(std::uint8_t* row) { return !setjmp(errors.back) && jpeg_read_scanlines(&decompress, &row, 1) == 1; }
    bool Finish() { return !setjmp(errors.back) && jpeg_finish_decompress(&decompress); }

    jpeg_decompress_struct decompress{};

private:
    JErrorManager errors;
    MemSourceManager source;
    JScanLimit scanLimit;
    bool isReady = false;
};

bool JPGBitmapCodec::ReadHeader(Header& read) {
    // Bytes 4 and 5, between the two, hold the length of the segment, which varies and isn't
    // compared.
    static constexpr std::uint8_t start[] = {0xFF, 0xD8, 0xFF, 0xE0}, name[] = {'J', 'F', 'I', 'F', 0};
    constexpr unsigned nameOffset = 6, shortest = 12;
    if (GetSize() <= shortest || std::memcmp(GetData(), start, sizeof start) != 0 ||
        std::memcmp(GetData() + nameOffset, name, sizeof name) != 0)
        return false;
    JDecompress reader(GetData(), GetSize());
    if (!reader.ReadHeader())
        return false;
    const int components = reader.decompress.num_components;
    // Grey images pass as Index8: the grey value is the index into the ramp that DecodeImage sets
    // up.
    read = {reader.decompress.image_width, reader.decompress.image_height, components == 1 ? Index8 : RGB, GetSize()};
    return (components == 1 || components == 3) && IsReasonable(read.width, read.height, read.width * 3);
}

bool JPGBitmapCodec::DecodeImage(const TextureSettings& target, const Color*) {
    JDecompress reader(GetData(), GetSize());
    if (!reader.ReadHeader() || !reader.Start())
        return false;
    const Header& header = GetKnownHeader();
    if (header.format == Index8)
        UseGreyRamp(256);
    // Takes the palette's address, so the grey ramp must be in place by now.
    PixelConverter converter(header.format, palette.Data(), target.pixelFormat);
    if (!converter.IsPossible() || reader.decompress.output_width != header.width)
        return false;
    BasicArray<std::uint8_t> row;
    row.Resize(std::size_t(header.width) * reader.decompress.output_components);
    std::uint8_t* to = static_cast<std::uint8_t*>(target.pixels);
    for (unsigned y = 0; y < header.height; ++y, to += target.pitch) {
        if (!reader.ReadRow(row.Data()))
            return false;
        converter.ConvertRow(row.Data(), to, header.width);
    }
    // Also fails when rows are left over or the end marker is missing, even though the rows above
    // were already written to the target.
    return reader.Finish();
}

unsigned JPGBitmapCodec::GetMaxEncodedSize(const TextureSettings& image) const {
    // Counted in 64 bits, so that the comparison below sees the true size. An image of 100 by 50
    // gives 20000 + 4096 = 24096 bytes; 0 stands for too large.
    const std::uint64_t most = std::uint64_t(image.width) * image.height * 4 + 4096;
    return most > MostBytes ? 0 : static_cast<unsigned>(most);
}

struct MemDestinationManager : jpeg_destination_mgr {
    MemDestinationManager(std::uint8_t* data, std::size_t capacity) {
        next_output_byte = data;
        free_in_buffer = capacity;
        init_destination = [](j_compress_ptr) {};
        // The buffer can't grow. When it is full, libjpeg gets no more room, and writing fails
        // instead of running past the end.
        empty_output_buffer = [](j_compress_ptr) -> boolean { return FALSE; };
        term_destination = [](j_compress_ptr) {};
    }
};

class JCompress {
public:
    JCompress(std::uint8_t* data, std::size_t capacity) : destination(data, capacity) {
        compress.err = &errors;
        if (setjmp(errors.back))
            return;
        jpeg_create_compress(&compress);
        compress.dest = &destination;
        isReady = true;
    }
    JCompress(const JCompress&) = delete;
    JCompress& operator=(const JCompress&) = delete;
    ~JCompress() {
        if (isReady)
            jpeg_destroy_compress(&compress);
    }

    bool Start(unsigned width, unsigned height, int quality) {
        if (!isReady || setjmp(errors.back))
            return false;
        compress.image_width = width;
        compress.image_height = height;
        compress.input_components = 3;
        compress.in_color_space = JCS_RGB;
        compress.input_gamma = 1;
        // Reads in_color_space, so that must be set by now. It also sets a default quality, so
        // ours has to follow.
        jpeg_set_defaults(&compress);
        jpeg_set_quality(&compress, quality, FALSE);
        jpeg_start_compress(&compress, TRUE);
        return true;
    }
    bool WriteRow(std::uint8_t* row) { return !setjmp(errors.back) && jpeg_write_scanlines(&compress, &row, 1) == 1; }
    bool Finish() {
        // jpeg_finish_compress returns nothing; the jump is the only sign that it failed.
        if (setjmp(errors.back))
            return false;
        jpeg_finish_compress(&compress);
        return true;
    }
    std::size_t GetFreeBytes() const { return destination.free_in_buffer; }

private:
    jpeg_compress_struct compress{};
    JErrorManager errors;
    MemDestinationManager destination;
    bool isReady = false;
};

bool JPGBitmapCodec::EncodeImage(const TextureSettings& image, const BitmapCodec::EncodeArgs* args) {
    PixelConverter converter(image.pixelFormat, nullptr, RGB);
    if (!converter.IsPossible())
        return false;
    const auto* own = dynamic_cast<const EncodeArgs*>(args);
    JCompress writer(GetStream()->GetData(), GetSize());
    // Without arguments of our own type, or without any, the quality is 100. Larger values are cut
    // to 100 before the cast to int.
    if (!writer.Start(image.width, image.height, static_cast<int>(own ? std::min(own->quality, 100u) : 100)))
        return false;
    BasicArray<std::uint8_t> row;
    row.Resize(std::size_t(image.width) * 3);
    const std::uint8_t* from = static_cast<const std::uint8_t*>(image.pixels);
    for (unsigned y = 0; y < image.height; ++y, from += image.pitch) {
        converter.ConvertRow(from, row.Data(), image.width);
        if (!writer.WriteRow(row.Data()))
            return false;
    }
    if (!writer.Finish())
        return false;
    // Only right after Finish, which still writes out buffered data. Until here the stream's size
    // was the capacity: 10000 bytes with 7500 free leave 2500.
    GetStream()->SetSize(GetSize() - static_cast<unsigned>(writer.GetFreeBytes()));
    return true;
}
}
