/*
 * Keeps a texture's pixels in program memory, where callers change them, and sends a whole face to
 * the card on request. GetBitmap hands out the bitmap of a face, and its Commit calls back into
 * the texture's Upload, which overwrites level 0 of that face. The texture owns a reference to
 * each bitmap, while a bitmap holds only a plain pointer back.
 */
#include "Render/OpenGLRender/OpenGLTextureMutable.h"
#include "Render/OpenGLRender/OpenGLRender.h"

namespace PLOQ {
static TextureSettings DescribeBitmap(unsigned width, unsigned height, PixelFormatCode pixelFormat) {
    TextureSettings settings;
    settings.width = width;
    settings.height = height;
    settings.pixelFormat = pixelFormat;
    // A width of 5 is rounded up to rows of 8 pixels, which at 32 bits a pixel take 32 bytes.
    settings.pitch = static_cast<int>(ComputeRowByteCount((width + 3) & ~3u, BitsPerPixel(pixelFormat)));
    settings.byteSize = static_cast<unsigned>(settings.pitch) * height;
    settings.pixels = new std::uint8_t[settings.byteSize]();
    return settings;
}

OpenGLBitmapObject::OpenGLBitmapObject(unsigned width, unsigned height, PixelFormatCode pixelFormat,
                                       OpenGLTextureMutable* shownBy, int shownFace)
    : BitmapObject(DescribeBitmap(width, height, pixelFormat)), texture(shownBy), face(shownFace) {}

OpenGLBitmapObject::~OpenGLBitmapObject() {
    delete[] static_cast<std::uint8_t*>(GetSettings().pixels);
}

void OpenGLBitmapObject::Commit() {
    if (texture)
        texture->Upload(face);
}

OpenGLTextureMutable::OpenGLTextureMutable(OpenGLRender& renderer, Kind kind, AlphaMode alpha, unsigned width,
                                           unsigned height, PixelFormatCode pixelFormat, const UploadFormat& format)
    : OpenGLTexture(renderer, kind, alpha, width, height), uploadFormat(format) {
    const int faces = kind == Kind::Cube ? 6 : 1;
    for (int face = 0; face < faces; ++face)
        bitmaps.PushBack(new OpenGLBitmapObject(width, height, pixelFormat, this, face));
}

OpenGLTextureMutable::~OpenGLTextureMutable() {
    // A caller's RefPointer can outlive the texture, and a later Commit would otherwise reach a
    // destroyed object.
    for (const auto& bitmap : bitmaps)
        bitmap->ForgetTexture();
}

RefPointer<BitmapObject> OpenGLTextureMutable::GetBitmap(int face) {
    return face >= 0 && face < static_cast<int>(bitmaps.Size()) ? bitmaps[face] : nullptr;
}

void OpenGLTextureMutable::Upload(int face) {
    if (!render->MakeCurrent())
        return;
    const TextureSettings& image = bitmaps[face]->GetSettings();
    const GLenum imageTarget =
        GetKind() == Kind::Cube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<GLenum>(face) : GL_TEXTURE_2D;
    render->GetState().BindTextureForChange(GetTarget(), GetGLName());
    // OpenGL counts the row length in pixels: a pitch of 32 bytes at 4 bytes a texel gives 8, so
    // the padding is skipped.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, image.pitch / static_cast<int>(uploadFormat.texelBytes));
    glTexSubImage2D(imageTarget, 0, 0, 0, static_cast<GLsizei>(image.width), static_cast<GLsizei>(image.height),
                    uploadFormat.format, uploadFormat.type, image.pixels);
    // The row length is state of the context and would skew later uploads of tightly packed rows.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    OpenGLTexture::Upload(face);
}
}
