/*
 * Puts the checks that all formats share around the codec of each one: the public calls test their
 * arguments and the stream, then hand over to ReadHeader, DecodeImage or EncodeImage of the
 * derived class. The header is read on first demand and kept until the stream is replaced or an
 * encode begins, so Decode works without a GetHeader before it.
 */
#include "Render/BitmapCodec.h"
#include "Render/BMPBitmapCodec.h"
#include "Render/JPGBitmapCodec.h"
#include "Render/PCXBitmapCodec.h"
#include "Render/PNGBitmapCodec.h"
#include <new>

namespace PLOQ {
template <class Codec> static bool Register() {
    return ObjectFactory::Instance()->Register(typeid(Codec), typeid(BitmapCodec),
                                               RefPointer<SpecificObjectFactory>(new BitmapCodecFactoryHelper<Codec>));
}

bool BitmapCodec::RegisterFactories() {
    // The factory asks them by name: BMP, JPEG, PCX, PNG.
    return Register<BMPBitmapCodec>() && Register<PCXBitmapCodec>() && Register<JPGBitmapCodec>() &&
           Register<PNGBitmapCodec>();
}

void BitmapCodec::SetStream(const RefPointer<DataStream>& newStream) {
    header.reset();
    stream = newStream;
}

static bool HasData(const RefPointer<DataStream>& stream) {
    return stream && stream->GetData() && stream->GetSize() != 0;
}

const BitmapCodec::Header* BitmapCodec::GetHeader() {
    Header read;
    // Only a successful read is kept; after a failure the next call parses the stream again.
    if (!header && HasData(stream) && ReadHeader(read))
        header = read;
    return header ? &*header : nullptr;
}

static bool HasPixels(const TextureSettings& image) {
    return image.pixels && image.pitch != 0 && image.pixelFormat != 0;
}

bool BitmapCodec::Decode(const TextureSettings& target, const Color* key) {
    if (!HasPixels(target) || !GetHeader() || target.width < header->width || target.height < header->height)
        return false;
    try {
        if (!DecodeImage(target, key))
            return false;
    } catch (const std::bad_alloc&) {
        return false;
    }
    const bool wantsPalette = (target.pixelFormat & PixelFormats::PaletteFlag) != 0 && target.palette;
    // An 8-bit target takes at most 1 << 8 = 256 colours. A shorter palette leaves the rest of the
    // target's entries untouched.
    if (wantsPalette)
        std::copy_n(palette.begin(), std::min(palette.Size(), 1u << BitsPerPixel(target.pixelFormat)), target.palette);
    return true;
}

bool BitmapCodec::Encode(const TextureSettings& image, const EncodeArgs* args) {
    if (!HasPixels(image) || image.width == 0 || image.height == 0 || !HasData(stream))
        return false;
    // The old header described bytes that are about to be overwritten; the next GetHeader parses
    // the new ones.
    header.reset();
    try {
        return EncodeImage(image, args);
    } catch (const std::bad_alloc&) {
        return false;
    }
}

// The product needs 64 bits: 16384 rows of 262144 bytes would wrap to 0 in 32 and pass.
bool BitmapCodec::IsReasonable(unsigned width, unsigned height, unsigned bytesPerRow) {
    return width != 0 && height != 0 && width <= LargestSide && height <= LargestSide &&
           std::uint64_t(height) * bytesPerRow <= MostBytes;
}

void BitmapCodec::UseGreyRamp(unsigned count) {
    palette.Clear();
    // Dividing by count - 1 makes the last entry white: 4 colours give 0, 1/3, 2/3 and 1.
    for (unsigned i = 0; i < count; ++i) {
        const float grey = static_cast<float>(i) / static_cast<float>(count - 1);
        palette.PushBack({grey, grey, grey, 1});
    }
}
}
