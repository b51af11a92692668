#pragma once
#include "Render/OpenGLRender/OpenGLTexture.h"
#include "Render/OpenGLRender/SampleBuffer.h"
#include "Render/OpenGLRender/TextureUpload.h"
#include <memory>
#include <optional>

namespace PLOQ {
// Depths for render targets, which shaders may read as a texture.
class OpenGLTexture2DDepthBuffer : public OpenGLTexture {
public:
    OpenGLTexture2DDepthBuffer(OpenGLRender& renderer, unsigned width, unsigned height)
        : OpenGLTexture(renderer, Kind::Flat, AlphaMode::Opaque, width, height) {}

    [[nodiscard]] bool Create(const DepthBufferCreateArgs2D& args);
    // What smooth targets of that size draw into in its place, for as long as any of them keeps it.
    std::shared_ptr<SampleBuffer> GetSamples(const Vector2& size);

    // Whether the texture must get what is drawn into the samples. Nobody reads the depths that all targets share.
    bool isRead = true;

private:
    GLenum internalFormat = 0;
    std::weak_ptr<SampleBuffer> samples;
};

// One to four pictures to draw into, on a frame buffer object of their own. A smooth one is drawn into through a
// second frame buffer with several samples a pixel, which has room for little more than what is drawn: its first row is
// the picture's, but OpenGL counts from the last.
class OpenGLTexture2DRenderTargetFBO : public OpenGLTexture {
public:
    OpenGLTexture2DRenderTargetFBO(OpenGLRender& renderer, const RenderTargetCreateArgs2D& args, AlphaMode alpha)
        : OpenGLTexture(renderer, Kind::Flat, alpha, args.width, args.height), isSmooth(args.isSmooth),
          drawnSize(GetAllocatedSize()) {}
    ~OpenGLTexture2DRenderTargetFBO() override;

    // `depth` may be null. False when the card can't draw into such pictures.
    [[nodiscard]] bool Create(const UploadFormat& format, WrapMode wrapMode, unsigned pictureCount,
                              const RefPointer<OpenGLTexture2DDepthBuffer>& depth);

    // From the first corner on; counts from the next Bind on.
    void SetDrawnSize(const Vector2& size) { drawnSize = size; }
    // Makes it what OpenGL draws into.
    void Bind();
    // Of what OpenGL draws into.
    float GetDrawnHeight() const { return samples ? samples->GetSize().y : GetAllocatedSize().y; }
    // Brings what has been drawn into the textures, and leaves these bound for reading. No scissor must be in force.
    void Resolve();
    // From now on. Bind it anew.
    void UseOneSample();
    OpenGLTexture2DDepthBuffer* GetDepthBuffer() const { return depthBuffer.Get(); }
    // Null for none.
    void SetDepthBuffer(OpenGLTexture2DDepthBuffer* depth);

private:
    void AttachDepthBuffer(OpenGLTexture2DDepthBuffer* depth);
    void PrepareSamples();

    bool isSmooth;
    Vector2 drawnSize;
    GLenum internalFormat = 0;
    // The second is 0 until a smooth target is first drawn into.
    GLuint frameBuffer = 0, sampleFrameBuffer = 0;
    std::optional<SampleBuffer> samples;
    std::shared_ptr<SampleBuffer> depthSamples;
    bool isDepthBufferNew = false;
    RefPointer<OpenGLTexture2DDepthBuffer> depthBuffer;
};
}
