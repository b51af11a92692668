#pragma once
#include "Foundation/Containers.h"
#include "Render/OpenGLRender/OpenGLFactory.h"
#include "Render/Texture.h"

namespace PLOQ {
class OpenGLTexture;
class OpenGLTexture2DDepthBuffer;
struct UploadFormat;

// Makes every kind of texture, and shares those of image files and the depth buffers of render targets while they live.
class OpenGLTextureFactory : public OpenGLFactory {
public:
    using OpenGLFactory::OpenGLFactory;

    // The texture is going.
    void Forget(const OpenGLTexture& texture);

private:
    Object* Make(ObjectFactoryArgs& args) override;
    Object* CreateFlat(const Texture::CreateArgs2D& args);
    Object* LoadFlat(const Texture::LoadArgs2D& args);
    Object* CreateMutable(const Texture::MutableCreateArgs2D& args, Texture::Kind kind);
    Object* CreateCube(const Texture::CreateArgsCube& args);
    Object* CreateVolume(const Texture::CreateArgs3D& args);
    Object* CreateRenderTarget(const Texture::RenderTargetCreateArgs2D& args, unsigned pictureCount);
    Object* CreateDepthBuffer(const Texture::DepthBufferCreateArgs2D& args);
    RefPointer<OpenGLTexture2DDepthBuffer> GetSharedDepthBuffer(const Vector2& allocatedSize);

    // Whether the card can hold an image of that size and format.
    bool GetFormat(PixelFormatCode pixelFormat, unsigned width, unsigned height, Texture::MipmapMode mipmapMode,
                   UploadFormat& format) const;

    // Neither keeps its textures alive.
    BasicMap<Path, OpenGLTexture*> loaded;
    BasicArray<OpenGLTexture2DDepthBuffer*> sharedDepthBuffers;
};
}
