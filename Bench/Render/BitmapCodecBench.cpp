/*
 * Compares the program's PNG decoder with libpng's simplified interface. A generated picture is
 * encoded once with the program's own codec, and both sides then decode those bytes into the same
 * pixel buffer. Making the codec is part of its timed pass.
 */
#include "Render/PNGBitmapCodec.h"
#include "Support/Figure.h"
#include <cmath>
#include <cstring>
#include <png.h>
#include <stdexcept>
#include <vector>

using namespace PLOQ;

static constexpr unsigned Side = 1024;

// The settings only point at the pixels, so the vector must outlive them and keep its size.
static TextureSettings Describe(std::vector<std::uint8_t>& pixels) {
    TextureSettings settings;
    settings.width = settings.height = Side;
    settings.pixelFormat = PixelFormats::RGBA;
    settings.pitch = Side * 4;
    settings.pixels = pixels.data();
    return settings;
}

// A picture like those of the program: soft shades, some edges.
static RefPointer<DataStream> MakePng() {
    std::vector<std::uint8_t> pixels(Side * Side * 4);
    for (unsigned i = 0; i < pixels.size(); ++i) {
        const float x = i / 4 % Side / 50.0f, y = i / 4 / Side / 70.0f;
        // All four bytes of a pixel are equal, alpha too. The waves span 68 to 188, and the 50
        // added in every other run of 10,000 pixels makes at most 238, so the byte doesn't
        // overflow.
        pixels[i] = static_cast<std::uint8_t>(128 + 60 * std::sin(x) * std::cos(y) + (i / 40000 % 2) * 50);
    }
    const TextureSettings image = Describe(pixels);
    PNGBitmapCodec codec;
    codec.AddRef();
    const unsigned size = codec.GetMaxEncodedSize(image);
    const RefPointer<DataStream> stream(new DataStream(new std::uint8_t[size], size, DataStream::Ownership::Owned));
    codec.SetStream(stream);
    if (!codec.Encode(image))
        throw std::runtime_error("the picture can't be encoded");
    return stream;
}

FIGURE("Decoding a 1024 x 1024 PNG, against libpng alone", AtMost(1.1)) {
    const RefPointer<DataStream> file = MakePng();
    std::vector<std::uint8_t> pixels(Side * Side * 4);
    const TextureSettings target = Describe(pixels);
    return Bench::TimeRatio(
        [&] {
            const RefPointer<PNGBitmapCodec> codec(new PNGBitmapCodec);
            codec->SetStream(file);
            if (!codec->Decode(target))
                throw std::runtime_error("the picture can't be decoded");
        },
        [&] {
            png_image image{};
            image.version = PNG_IMAGE_VERSION;
            png_image_begin_read_from_memory(&image, file->GetData(), file->GetSize());
            // Set after the header is read, because that call fills in the file's own format. The
            // stride of 0 below means tightly packed rows, as in the pitch of the other side.
            image.format = PNG_FORMAT_RGBA;
            png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
        });
}
