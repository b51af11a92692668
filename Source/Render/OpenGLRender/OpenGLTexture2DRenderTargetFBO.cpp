/*
 * Draws into textures through frame buffer objects, with several samples a pixel where wanted and
 * possible. Create builds the frame buffer that holds the textures; Bind prepares a second one
 * with sample buffers for smooth targets and picks which of the two is drawn into; Resolve copies
 * the samples into the textures. Resolve must therefore come between drawing and reading. If the
 * card refuses the samples, the target falls back to drawing straight into its textures.
 */
#include "Render/OpenGLRender/OpenGLTexture2DRenderTargetFBO.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include <algorithm>
#include <cmath>

namespace PLOQ {
bool OpenGLTexture2DDepthBuffer::Create(const DepthBufferCreateArgs2D& args) {
    static constexpr GLenum formats[] = {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT32};
    Generate();
    SetSampling(GL_TEXTURE_2D, 1, args.wrapMode, Filter::Nearest, false);
    // Shaders that read the texture get the depth in all four channels.
    glTexParameteri(GL_TEXTURE_2D, GL_DEPTH_TEXTURE_MODE, GL_INTENSITY);
    // The enumerators of `depthBits` must count from 0 in the order of this table.
    internalFormat = formats[static_cast<int>(args.depthBits)];
    const UploadFormat format = {GL_DEPTH_COMPONENT, GL_UNSIGNED_BYTE, internalFormat, false};
    return TexImage2DChecked(GL_TEXTURE_2D, format, NextPowerOfTwo(args.width), NextPowerOfTwo(args.height), nullptr);
}

std::shared_ptr<SampleBuffer> OpenGLTexture2DDepthBuffer::GetSamples(const Vector2& size) {
    std::shared_ptr<SampleBuffer> found = samples.lock();
    // Only the latest buffer is remembered, and weakly. Asking for another size replaces it here,
    // while targets that hold the former one keep it alive.
    if (!found || found->GetSize() != size)
        samples = found = std::make_shared<SampleBuffer>(*render, internalFormat, size);
    return found;
}

OpenGLTexture2DRenderTargetFBO::~OpenGLTexture2DRenderTargetFBO() {
    UseOneSample();
    if (frameBuffer && render->MakeCurrent())
        glDeleteFramebuffersEXT(1, &frameBuffer);
}

bool OpenGLTexture2DRenderTargetFBO::Create(const UploadFormat& format, WrapMode wrapMode, unsigned pictureCount,
                                            const RefPointer<OpenGLTexture2DDepthBuffer>& depth) {
    static constexpr GLenum attachments[MaxPictures] = {GL_COLOR_ATTACHMENT0_EXT, GL_COLOR_ATTACHMENT1_EXT,
                                                        GL_COLOR_ATTACHMENT2_EXT, GL_COLOR_ATTACHMENT3_EXT};
    const Vector2 storage = GetAllocatedSize();
    internalFormat = format.internalFormat;
    // Several pictures at once are never smooth, and one sample a pixel would gain nothing.
    isSmooth &= pictureCount == 1 && render->GetTargetSampleCount() > 1;
    glGenFramebuffersEXT(1, &frameBuffer);
    glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, frameBuffer);
    bool isComplete = true;
    for (unsigned i = 0; i < pictureCount && isComplete; ++i) {
        Generate(static_cast<int>(i));
        SetSampling(GL_TEXTURE_2D, 1, wrapMode, Filter::Linear, false);
        isComplete = TexImage2DChecked(GL_TEXTURE_2D, format, static_cast<unsigned>(storage.x),
                                       static_cast<unsigned>(storage.y), nullptr);
        glFramebufferTexture2DEXT(GL_FRAMEBUFFER_EXT, attachments[i], GL_TEXTURE_2D, GetGLName(static_cast<int>(i)), 0);
    }
    // OpenGL keeps this choice with the frame buffer, so once is enough.
    if (pictureCount > 1)
        glDrawBuffers(static_cast<GLsizei>(pictureCount), attachments);
    if (depth)
        AttachDepthBuffer(depth.Get());
    isComplete = isComplete && glCheckFramebufferStatusEXT(GL_FRAMEBUFFER_EXT) == GL_FRAMEBUFFER_COMPLETE_EXT;
    // Reached after a failure as well, because the new frame buffer was bound above and must not
    // stay so.
    render->BindRenderTarget();
    return isComplete;
}

void OpenGLTexture2DRenderTargetFBO::AttachDepthBuffer(OpenGLTexture2DDepthBuffer* depth) {
    depthBuffer = depth;
    isDepthBufferNew = true;
    // Changes the frame buffer that is bound, so callers bind `frameBuffer` first. Texture 0
    // detaches the depths. The flag set above makes the next PrepareSamples change the second
    // frame buffer likewise.
    glFramebufferTexture2DEXT(GL_FRAMEBUFFER_EXT, GL_DEPTH_ATTACHMENT_EXT, GL_TEXTURE_2D,
                              depth ? depth->GetGLName() : 0, 0);
}

void OpenGLTexture2DRenderTargetFBO::SetDepthBuffer(OpenGLTexture2DDepthBuffer* depth) {
    if (depth == depthBuffer.Get() || !render->MakeCurrent())
        return;
    glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, frameBuffer);
    AttachDepthBuffer(depth);
    render->BindRenderTarget();
}

// Made anew only in steps, and always with a pixel beyond what is drawn: shaders look at the neighbours.
static float FindSampledLength(float drawn, float allocated) {
    // A drawn length of 100 gives 128, and 128 gives 192 to keep a pixel beyond. With 1024
    // allocated, 1024 would give 1088 and is cut to 1024.
    constexpr float step = 64;
    return std::min((std::floor(drawn / step) + 1) * step, allocated);
}

// Where the card refuses them, the target does without.
void OpenGLTexture2DRenderTargetFBO::PrepareSamples() {
    const Vector2 storage = GetAllocatedSize();
    const Vector2 size(FindSampledLength(drawnSize.x, storage.x), FindSampledLength(drawnSize.y, storage.y));
    const bool hasColors = samples && samples->GetSize() == size;
    if (hasColors && !isDepthBufferNew)
        return;
    // Depths must have the size of the colours, or the frame buffer isn't complete. If only the
    // depth buffer is new, the colour samples stay.
    depthSamples = depthBuffer ? depthBuffer->GetSamples(size) : nullptr;
    isDepthBufferNew = false;
    if (!sampleFrameBuffer)
        glGenFramebuffersEXT(1, &sampleFrameBuffer);
    glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, sampleFrameBuffer);
    if (!hasColors)
        samples.emplace(*render, internalFormat, size).Attach(GL_COLOR_ATTACHMENT0_EXT);
    if (depthSamples)
        depthSamples->Attach(GL_DEPTH_ATTACHMENT_EXT);
    else
        glFramebufferRenderbufferEXT(GL_FRAMEBUFFER_EXT, GL_DEPTH_ATTACHMENT_EXT, GL_RENDERBUFFER_EXT, 0);
    // This sets `sampleFrameBuffer` back to 0, so Bind goes on with the plain frame buffer.
    if (glCheckFramebufferStatusEXT(GL_FRAMEBUFFER_EXT) != GL_FRAMEBUFFER_COMPLETE_EXT)
        UseOneSample();
}

void OpenGLTexture2DRenderTargetFBO::UseOneSample() {
    isSmooth = false;
    if (sampleFrameBuffer && render->MakeCurrent())
        glDeleteFramebuffersEXT(1, &sampleFrameBuffer);
    sampleFrameBuffer = 0;
    samples.reset();
    depthSamples = nullptr;
}

void OpenGLTexture2DRenderTargetFBO::Bind() {
    if (isSmooth)
        PrepareSamples();
    glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, sampleFrameBuffer ? sampleFrameBuffer : frameBuffer);
}

void OpenGLTexture2DRenderTargetFBO::Resolve() {
    // Whenever this isn't 0 outside PrepareSamples, `samples` is filled: both are set there and
    // cleared together in UseOneSample.
    if (!sampleFrameBuffer)
        return;
    const auto width = static_cast<GLint>(samples->GetSize().x), height = static_cast<GLint>(samples->GetSize().y);
    const auto top = static_cast<GLint>(GetAllocatedSize().y);
    const GLbitfield buffers = GL_COLOR_BUFFER_BIT | (depthBuffer && depthBuffer->isRead ? GL_DEPTH_BUFFER_BIT : 0);
    glBindFramebufferEXT(GL_READ_FRAMEBUFFER_EXT, sampleFrameBuffer);
    glBindFramebufferEXT(GL_DRAW_FRAMEBUFFER_EXT, frameBuffer);
    // Both rectangles have the same size, as samples can't be scaled while they are resolved. With
    // 640 x 512 samples and 1024 allocated rows, rows 0 to 512 go to 512 to 1024, where the
    // picture's first rows lie. Depths may only be copied with GL_NEAREST.
    glBlitFramebufferEXT(0, 0, width, height, 0, top - height, width, top, buffers, GL_NEAREST);
    glBindFramebufferEXT(GL_FRAMEBUFFER_EXT, frameBuffer);
}
}
