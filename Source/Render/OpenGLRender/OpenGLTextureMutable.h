#pragma once
#include "Render/BitmapObject.h"
#include "Render/OpenGLRender/OpenGLTexture.h"
#include "Render/OpenGLRender/TextureUpload.h"

namespace PLOQ {
class OpenGLTextureMutable;

// The pixels of one face. Its rows hold a multiple of 4 pixels.
class OpenGLBitmapObject : public BitmapObject {
public:
    OpenGLBitmapObject(unsigned width, unsigned height, PixelFormatCode pixelFormat, OpenGLTextureMutable* texture,
                       int face);
    ~OpenGLBitmapObject() override;

    void Commit() override;
    // Whoever keeps the bitmap longer than its texture commits in vain.
    void ForgetTexture() { texture = nullptr; }

private:
    OpenGLTextureMutable* texture;
    const int face;
};

// A flat texture or a cube map whose pixels the program changes.
class OpenGLTextureMutable : public OpenGLTexture {
public:
    OpenGLTextureMutable(OpenGLRender& renderer, Kind kind, AlphaMode alpha, unsigned width, unsigned height,
                         PixelFormatCode pixelFormat, const UploadFormat& format);
    ~OpenGLTextureMutable() override;

    bool IsMutable() const override { return true; }
    RefPointer<BitmapObject> GetBitmap(int face) override;
    void Upload(int face) override;

private:
    const UploadFormat uploadFormat;
    // A flat texture has one.
    BasicArray<RefPointer<OpenGLBitmapObject>> bitmaps;
};
}
