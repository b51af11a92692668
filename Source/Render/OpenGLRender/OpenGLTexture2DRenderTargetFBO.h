#pragma once
#include "Render/OpenGLRender/OpenGLTexture.h"
#include "Render/OpenGLRender/TextureUpload.h"

namespace PLOQ {
// Depths for render targets, which shaders may read as a texture.
class OpenGLTexture2DDepthBuffer : public OpenGLTexture {
public:
    OpenGLTexture2DDepthBuffer(OpenGLRender& renderer, unsigned width, unsigned height)
        : OpenGLTexture(renderer, Kind::Flat, AlphaMode::Opaque, width, height) {}

    [[nodiscard]] bool Create(const DepthBufferCreateArgs2D& args);
};

// One to four pictures to draw into, on a frame buffer object of their own.
class OpenGLTexture2DRenderTargetFBO : public OpenGLTexture {
public:
    OpenGLTexture2DRenderTargetFBO(OpenGLRender& renderer, const RenderTargetCreateArgs2D& args, AlphaMode alpha)
        : OpenGLTexture(renderer, Kind::Flat, alpha, args.width, args.height) {}
    ~OpenGLTexture2DRenderTargetFBO() override;

    // `depth` may be null. False when the card can't draw into such pictures.
    [[nodiscard]] bool Create(const UploadFormat& format, WrapMode wrapMode, unsigned pictureCount,
                              const RefPointer<OpenGLTexture2DDepthBuffer>& depth);

    GLuint GetFrameBuffer() const { return frameBuffer; }
    OpenGLTexture2DDepthBuffer* GetDepthBuffer() const { return depthBuffer.Get(); }
    void SetDepthBuffer(OpenGLTexture2DDepthBuffer* depth);

private:
    void AttachDepthBuffer(OpenGLTexture2DDepthBuffer* depth);

    GLuint frameBuffer = 0;
    RefPointer<OpenGLTexture2DDepthBuffer> depthBuffer;
};
}
