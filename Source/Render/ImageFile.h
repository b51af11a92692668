#pragma once
#include "Render/Texture.h"

namespace PLOQ {
class BitmapCodec;
class DataStream;

// An image file in memory, ready to become a texture.
struct DecodedImage {
    TextureSettings settings;
    Texture::AlphaMode alphaMode = Texture::AlphaMode::Opaque;
    // What `settings` points to.
    BasicArray<std::uint8_t> pixels;
};

// Reads the file of the record, in a pixel format that every graphics card takes. False when there is no such file,
// when it holds no image that we know, or when the image is wider or higher than 1024 pixels, which is traced.
[[nodiscard]] bool LoadTextureImage(const Texture::LoadArgs2D& args, DecodedImage& image);

// The codec that knows the format of an image, ready to read its header. Null when there is none, and for files of more
// than 256 MB.
RefPointer<BitmapCodec> OpenImageCodec(const Path& path);
RefPointer<BitmapCodec> OpenImageCodec(const RefPointer<DataStream>& image);
}
