#pragma once
#include "Render/OpenGLRender/GLFunctions.h"
#include "Render/Texture.h"

// How pixels in memory become textures.
namespace PLOQ {
// How OpenGL is told of pixels.
struct UploadFormat {
    GLenum format, type, internalFormat;
    // Formats without alpha are opaque whatever is asked for.
    bool mayHaveAlpha;
    unsigned texelBytes = 0;

    bool IsFloat() const { return type != GL_UNSIGNED_BYTE; }
};

// False for pixels that can't be uploaded as they are: those of less than 8 bits, of 16 bits, and of 32 bits without
// alpha. With `compress` the card keeps RGB and RGBA compressed.
bool GetUploadFormat(PixelFormatCode pixelFormat, bool compress, UploadFormat& format);

inline bool HasMipmaps(Texture::MipmapMode mode) {
    return mode == Texture::MipmapMode::Mipmaps || mode == Texture::MipmapMode::CompressedMipmaps;
}
inline bool IsCompressed(Texture::MipmapMode mode) {
    return mode == Texture::MipmapMode::Compressed || mode == Texture::MipmapMode::CompressedMipmaps;
}

// 1 for 0.
unsigned NextPowerOfTwo(unsigned size);
// The storage that an image gets.
Vector2 GetStorageSize(unsigned width, unsigned height);

// Of the texture that is bound to the target.
void SetSampling(GLenum target, float priority, Texture::WrapMode wrapMode, Texture::Filter filter, bool mipmaps);

// Fills one level of storage; `pixels` may be null. False when the card refuses.
[[nodiscard]] bool TexImage2DChecked(GLenum imageTarget, const UploadFormat& format, unsigned width, unsigned height,
                                     const void* pixels);
// Puts an image into the first corner of storage of the next powers of two. Its last column and row fill the rest: they
// are what smoothing and smaller levels mix into its edge.
[[nodiscard]] bool UploadPowerOfTwo(GLenum imageTarget, const UploadFormat& format, const TextureSettings& image,
                                    bool mipmaps);
// The slices of a three-dimensional image as one block, widened likewise.
BasicArray<std::uint8_t> PadToPowerOfTwo(const TextureSettings& image, unsigned texelBytes);
}
