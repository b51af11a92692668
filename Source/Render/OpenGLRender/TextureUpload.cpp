/*
 * Translates pixel formats into OpenGL's terms, and brings images to sides that are powers of two
 * before they are uploaded. GetUploadFormat comes first, as the size of a texel that it finds is
 * needed for the padding and for the comparison of pitches. UploadPowerOfTwo hands over the
 * caller's pixels where they already fit and a padded copy otherwise, either as one level or with
 * the smaller ones too. Sampling is set apart from that, on the texture that is bound.
 */
#include "Render/OpenGLRender/TextureUpload.h"
#include "Render/OpenGLRender/GLErrors.h"
#include <GL/glu.h>
#include <bit>
#include <cstring>

namespace PLOQ {
bool GetUploadFormat(PixelFormatCode pixelFormat, bool compress, UploadFormat& format) {
    using namespace PixelFormats;
    const GLenum rgb = compress ? GL_COMPRESSED_RGB : GL_RGB8, rgba = compress ? GL_COMPRESSED_RGBA : GL_RGBA8;
    switch (pixelFormat) {
    case Grey8: format = {GL_LUMINANCE, GL_UNSIGNED_BYTE, GL_LUMINANCE8, true}; break;
    // The indices of a grey ramp are its colours.
    case Index8: format = {GL_LUMINANCE, GL_UNSIGNED_BYTE, GL_RGBA8, true}; break;
    case RGB: format = {GL_RGB, GL_UNSIGNED_BYTE, rgb, false}; break;
    case BGR: format = {GL_BGR, GL_UNSIGNED_BYTE, GL_RGB8, false}; break;
    case RGBA: format = {GL_RGBA, GL_UNSIGNED_BYTE, rgba, true}; break;
    case BGRA: format = {GL_BGRA, GL_UNSIGNED_BYTE, GL_RGBA8, true}; break;
    case RGB16F: format = {GL_RGB, GL_HALF_FLOAT, GL_RGB16F, true}; break;
    case RGB32F: format = {GL_RGB, GL_FLOAT, GL_RGB32F, true}; break;
    case RGBA16F: format = {GL_RGBA, GL_HALF_FLOAT, GL_RGBA16F, true}; break;
    case RGBA32F: format = {GL_RGBA, GL_FLOAT, GL_RGBA32F, true}; break;
    default: return false;
    }
    // The assignments above leave the size of a texel at 0. For an unknown format the function has
    // returned before, with `format` untouched.
    format.texelBytes = BitsPerPixel(pixelFormat) / 8;
    return true;
}

unsigned NextPowerOfTwo(unsigned size) {
    // 5 becomes 8 and 8 stays 8. Sizes above 2^31 must not get here, as bit_ceil has no defined
    // result for them.
    return std::bit_ceil(std::max(size, 1u));
}

Vector2 GetStorageSize(unsigned width, unsigned height) {
    return {static_cast<float>(NextPowerOfTwo(width)), static_cast<float>(NextPowerOfTwo(height))};
}

void SetSampling(GLenum target, float priority, Texture::WrapMode wrapMode, Texture::Filter filter, bool mipmaps) {
    // Indexed by the enumerator, so the order has to be that of Texture::WrapMode.
    static constexpr GLint wraps[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
    const GLint wrap = wraps[static_cast<int>(wrapMode)];
    const bool isSmooth = filter == Texture::Filter::Linear;
    const GLint near = isSmooth ? GL_LINEAR : GL_NEAREST;
    // A filter that reads mipmaps would make a texture without them incomplete, so it is only
    // chosen where they are announced.
    const GLint far = !mipmaps ? near : isSmooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST;
    glTexParameterf(target, GL_TEXTURE_PRIORITY, priority);
    glTexParameteri(target, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(target, GL_TEXTURE_WRAP_T, wrap);
    if (target == GL_TEXTURE_3D)
        glTexParameteri(target, GL_TEXTURE_WRAP_R, wrap);
    glTexParameteri(target, GL_TEXTURE_MAG_FILTER, near);
    glTexParameteri(target, GL_TEXTURE_MIN_FILTER, far);
}

bool TexImage2DChecked(GLenum imageTarget, const UploadFormat& format, unsigned width, unsigned height,
                       const void* pixels) {
    // Takes up errors left by others, so that the check below judges this upload alone.
    CheckGLErrors("earlier calls");
    glTexImage2D(imageTarget, 0, static_cast<GLint>(format.internalFormat), static_cast<GLsizei>(width),
                 static_cast<GLsizei>(height), 0, format.format, format.type, pixels);
    return CheckGLErrors("glTexImage2D") == GLResult::Fine;
}

BasicArray<std::uint8_t> PadToPowerOfTwo(const TextureSettings& image, unsigned texelBytes) {
    const std::size_t imageBytes = std::size_t(image.width) * texelBytes;
    const std::size_t rowBytes = std::size_t(NextPowerOfTwo(image.width)) * texelBytes;
    const std::size_t sliceRows = NextPowerOfTwo(image.height), slices = NextPowerOfTwo(image.depth);
    BasicArray<std::uint8_t> storage;
    storage.Resize(rowBytes * sliceRows * slices);
    // Without a last column, row or slice there is nothing to repeat, and the copies below would
    // start from bytes that aren't the image's.
    if (image.width == 0 || image.height == 0 || image.depth == 0)
        return storage;
    const std::uint8_t* source = static_cast<const std::uint8_t*>(image.pixels);
    for (std::size_t slice = 0; slice < image.depth; ++slice) {
        std::uint8_t* row = storage.Data() + slice * sliceRows * rowBytes;
        for (std::size_t y = 0; y < image.height; ++y, source += image.pitch, row += rowBytes) {
            std::memcpy(row, source, imageBytes);
            // With 3 pixels of 4 bytes, the row has 16 bytes, and its last 4 are copied from bytes
            // 8 to 11.
            for (std::size_t x = imageBytes; x < rowBytes; x += texelBytes)
                std::memcpy(row + x, row + imageBytes - texelBytes, texelBytes);
        }
        // `row` stands behind the image's last row here, and each copy is the source of the next.
        for (std::size_t y = image.height; y < sliceRows; ++y, row += rowBytes)
            std::memcpy(row, row - rowBytes, rowBytes);
    }
    const std::size_t sliceBytes = rowBytes * sliceRows;
    for (std::size_t slice = image.depth; slice < slices; ++slice)
        std::memcpy(storage.Data() + slice * sliceBytes, storage.Data() + (slice - 1) * sliceBytes, sliceBytes);
    return storage;
}

bool UploadPowerOfTwo(GLenum imageTarget, const UploadFormat& format, const TextureSettings& image, bool mipmaps) {
    const unsigned width = NextPowerOfTwo(image.width), height = NextPowerOfTwo(image.height);
    // Even an image with the right sides is copied if there are gaps between its rows.
    const bool fits =
        width == image.width && height == image.height && image.pitch == static_cast<int>(width * format.texelBytes);
    // Declared outside the condition below, as `pixels` may point into it until the upload is
    // done.
    BasicArray<std::uint8_t> storage;
    if (!fits)
        storage = PadToPowerOfTwo(image, format.texelBytes);
    const void* pixels = fits ? image.pixels : storage.Data();
    if (!mipmaps)
        return TexImage2DChecked(imageTarget, format, width, height, pixels);
    return gluBuild2DMipmaps(imageTarget, static_cast<GLint>(format.internalFormat), static_cast<GLsizei>(width),
                             static_cast<GLsizei>(height), format.format, format.type, pixels) == 0;
}
}
