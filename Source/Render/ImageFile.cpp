/*
 * Turns an image file into pixels for a texture. The file is read into memory whole, the object
 * factory finds a codec for the bytes, and the header decides the pixel format and buffer size
 * before the codec decodes. Missing codecs, missing headers and oversized images end the work
 * before pixel memory is taken.
 */
#include "Render/ImageFile.h"
#include "Foundation/TraceHook.h"
#include "Platform/Platform.h"
#include "Render/BitmapCodec.h"

namespace PLOQ {
RefPointer<BitmapCodec> OpenImageCodec(const RefPointer<DataStream>& image) {
    BitmapCodec::LoadArgs args(image);
    return ObjectCast<BitmapCodec>(ObjectFactory::Instance()->Create(typeid(BitmapCodec), args));
}

RefPointer<BitmapCodec> OpenImageCodec(const Path& path) {
    constexpr std::uint64_t largestFile = 256u << 20;
    const RefPointer<File> file = path.OpenFile(FileAccess::Reading);
    if (!file)
        return nullptr;
    const std::uint64_t size = file->GetSize();
    if (size > largestFile)
        return nullptr;
    // The limit above keeps the size within 32 bits, so the cast loses nothing. The stream owns
    // the array, so a failed read needs no cleanup here.
    const RefPointer<DataStream> bytes(
        new DataStream(new std::uint8_t[size], static_cast<unsigned>(size), DataStream::Ownership::Owned));
    return file->Read(size, bytes->GetData()) ? OpenImageCodec(bytes) : nullptr;
}

bool LoadTextureImage(const Texture::LoadArgs2D& args, DecodedImage& image) {
    constexpr unsigned largestSide = 1024;
    const RefPointer<BitmapCodec> codec = OpenImageCodec(args.path);
    const BitmapCodec::Header* header = codec ? codec->GetHeader() : nullptr;
    if (!header)
        return false;
    if (header->width > largestSide || header->height > largestSide) {
        TraceLine(String("Images should not be larger than 1024 pixels: ") +
                  Platform::StorageToNativePath(args.path.GetFullPath()));
        return false;
    }

    // Alpha in the file goes before a colour key when the mode is chosen, but the key is still
    // handed to the decoder.
    const bool hasAlpha = header->format & PixelFormats::AlphaFlag;
    image.alphaMode = hasAlpha           ? Texture::AlphaMode::AlphaChannel
                      : args.useColorKey ? Texture::AlphaMode::ColorKey
                                         : Texture::AlphaMode::Opaque;
    // Two formats serve every file. Palettes and 16-bit pixels, which cards don't take, become the second.
    const bool isPlain = !args.useColorKey && BitsPerPixel(header->format) == 24;
    TextureSettings& settings = image.settings;
    settings.width = header->width;
    settings.height = header->height;
    settings.pixelFormat = isPlain ? PixelFormats::RGB : PixelFormats::RGBA;
    settings.pitch = static_cast<int>(ComputeRowByteCount(settings.width, BitsPerPixel(settings.pixelFormat)));
    settings.byteSize = static_cast<unsigned>(settings.pitch) * settings.height;
    image.pixels.Resize(settings.byteSize);
    // Taken only after the resize, which may move the memory. Resizing `pixels` later would leave
    // this pointer dangling.
    settings.pixels = image.pixels.Data();
    return codec->Decode(settings, args.useColorKey ? &args.colorKey : nullptr);
}
}
