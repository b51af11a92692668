/*
 * Makes every kind of texture from the record that describes it. Make picks the method by the
 * record's type; that method checks the card's extensions and limits, creates the object, binds a
 * new name, sets the sampling and uploads or reserves storage. Until all of this has succeeded a
 * unique_ptr owns the texture, so a failure frees it and gives null. Loaded files and the depth
 * buffers of render targets are shared through plain pointers, which Forget removes when a texture
 * goes.
 */
#include "Render/OpenGLRender/OpenGLTextureFactory.h"
#include "Render/ImageFile.h"
#include "Render/OpenGLRender/GLErrors.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Render/OpenGLRender/OpenGLTexture2DRenderTargetFBO.h"
#include "Render/OpenGLRender/OpenGLTextureMutable.h"
#include <memory>

namespace PLOQ {
Object* OpenGLTextureFactory::Make(ObjectFactoryArgs& args) {
    // Records that derive from others come before them.
    if (const auto* file = dynamic_cast<Texture::LoadArgs2D*>(&args))
        return LoadFlat(*file);
    if (const auto* flat = dynamic_cast<Texture::CreateArgs2D*>(&args))
        return CreateFlat(*flat);
    if (const auto* cube = dynamic_cast<Texture::MutableCreateArgsCube*>(&args))
        return CreateMutable(*cube, Texture::Kind::Cube);
    if (const auto* flat = dynamic_cast<Texture::MutableCreateArgs2D*>(&args))
        return CreateMutable(*flat, Texture::Kind::Flat);
    // Asked before the plain render target, which would also match this record and make one
    // picture instead of `count`.
    if (const auto* targets = dynamic_cast<Texture::MultipleRenderTargetCreateArgs2D*>(&args))
        return CreateRenderTarget(*targets, targets->count);
    if (const auto* target = dynamic_cast<Texture::RenderTargetCreateArgs2D*>(&args))
        return CreateRenderTarget(*target, 1);
    if (const auto* depth = dynamic_cast<Texture::DepthBufferCreateArgs2D*>(&args))
        return CreateDepthBuffer(*depth);
    if (const auto* cube = dynamic_cast<Texture::CreateArgsCube*>(&args))
        return CreateCube(*cube);
    if (const auto* volume = dynamic_cast<Texture::CreateArgs3D*>(&args))
        return CreateVolume(*volume);
    // Not a record for textures.
    return nullptr;
}

bool OpenGLTextureFactory::GetFormat(PixelFormatCode pixelFormat, unsigned width, unsigned height,
                                     Texture::MipmapMode mipmapMode, UploadFormat& format) const {
    const GLExtensions& extensions = render.GetExtensions();
    const unsigned largest = static_cast<unsigned>(render.GetMaxTextureSize());
    // Compressed formats are asked for only if the card has them and the mipmap mode wants them.
    if (width > largest || height > largest ||
        !GetUploadFormat(pixelFormat, extensions.textureCompression && IsCompressed(mipmapMode), format))
        return false;
    // The bytes of an image are counted in 32 bits.
    const std::uint64_t bytes = std::uint64_t(NextPowerOfTwo(width)) * NextPowerOfTwo(height) * format.texelBytes;
    // Counted in 64 bits because the product may not fit: 16384 x 16384 texels of 16 bytes make
    // 4294967296, one more than UINT32_MAX, and are refused. In 32 bits that would wrap to 0 and
    // pass.
    return bytes <= UINT32_MAX && (extensions.floatTextures || !format.IsFloat());
}

static Texture::AlphaMode AlphaModeOf(const UploadFormat& format, Texture::AlphaMode wanted) {
    // A format that can't hold alpha is opaque, whatever the record asks for.
    return format.mayHaveAlpha ? wanted : Texture::AlphaMode::Opaque;
}

Object* OpenGLTextureFactory::CreateFlat(const Texture::CreateArgs2D& args) {
    const TextureSettings& image = args.bitmap;
    UploadFormat format;
    if (!GetFormat(image.pixelFormat, image.width, image.height, args.mipmapMode, format))
        return nullptr;
    auto texture = std::make_unique<OpenGLTexture>(render, Texture::Kind::Flat, AlphaModeOf(format, args.alphaMode),
                                                   image.width, image.height);
    const bool mipmaps = HasMipmaps(args.mipmapMode);
    // Binds the new name, which SetSampling and the upload then work on.
    texture->Generate();
    SetSampling(GL_TEXTURE_2D, args.priority, args.wrapMode, args.filter, mipmaps);
    return UploadPowerOfTwo(GL_TEXTURE_2D, format, image, mipmaps) ? texture.release() : nullptr;
}

Object* OpenGLTextureFactory::LoadFlat(const Texture::LoadArgs2D& args) {
    // The path alone is the key: a second request with another filter or wrap mode gets the
    // texture as it was first made.
    if (const auto found = loaded.find(args.path); found != loaded.end())
        return found->second;
    DecodedImage image;
    if (!LoadTextureImage(args, image))
        return nullptr;
    // Keeps the sampling settings of the request, while the pixels and the alpha mode come from
    // the decoded file.
    Texture::CreateArgs2D decoded = args;
    decoded.bitmap = image.settings;
    decoded.alphaMode = image.alphaMode;
    Object* created = CreateFlat(decoded);
    if (OpenGLTexture* texture = ObjectCast<OpenGLTexture>(created)) {
        // Doesn't keep the texture alive. SetFactory makes it report its end, so that the entry
        // never outlives it. A failed load leaves no entry.
        loaded[args.path] = texture;
        texture->SetFactory(this);
    }
    return created;
}

Object* OpenGLTextureFactory::CreateMutable(const Texture::MutableCreateArgs2D& args, Texture::Kind kind) {
    const bool isCube = kind == Texture::Kind::Cube;
    UploadFormat format;
    // Without mipmaps, as only one level is filled below.
    if ((isCube && !render.GetExtensions().cubeMap) ||
        !GetFormat(args.pixelFormat, args.width, args.height, Texture::MipmapMode::None, format))
        return nullptr;
    auto texture = std::make_unique<OpenGLTextureMutable>(render, kind, AlphaModeOf(format, args.alphaMode), args.width,
                                                          args.height, args.pixelFormat, format);
    texture->Generate();
    SetSampling(texture->GetTarget(), args.priority, args.wrapMode, Texture::Filter::Linear, false);
    const unsigned width = NextPowerOfTwo(args.width), height = NextPowerOfTwo(args.height);
    BasicArray<std::uint8_t> empty;
    // As large as one whole picture in storage: 100 x 50 texels of 4 bytes take 128 x 64 x 4 =
    // 32768 bytes. All faces of a cube are filled from the same array.
    empty.Resize(std::size_t(width) * height * format.texelBytes);
    // The targets of the six faces are consecutive numbers from GL_TEXTURE_CUBE_MAP_POSITIVE_X on;
    // face 3, for example, is the negative Y side.
    for (GLenum face = 0; face < (isCube ? 6u : 1u); ++face)
        if (!TexImage2DChecked(isCube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + face : GL_TEXTURE_2D, format, width, height,
                               empty.Data()))
            return nullptr;
    return texture.release();
}

Object* OpenGLTextureFactory::CreateCube(const Texture::CreateArgsCube& args) {
    // The first face decides size and format for the whole cube, and GetFormat checks only this
    // one.
    const TextureSettings& first = args.faces[0];
    UploadFormat format;
    if (!render.GetExtensions().cubeMap ||
        !GetFormat(first.pixelFormat, first.width, first.height, args.mipmapMode, format))
        return nullptr;
    auto texture = std::make_unique<OpenGLTexture>(render, Texture::Kind::Cube, AlphaModeOf(format, args.alphaMode),
                                                   first.width, first.height);
    const bool mipmaps = HasMipmaps(args.mipmapMode);
    texture->Generate();
    SetSampling(GL_TEXTURE_CUBE_MAP, args.priority, args.wrapMode, Texture::Filter::Linear, mipmaps);
    for (GLenum i = 0; i < 6; ++i) {
        const TextureSettings& face = args.faces[i];
        // Each face must match the first, since OpenGL needs faces of one size and `format` was
        // chosen for the first one's pixels. A mismatch in a later face gives up the whole
        // texture, even if others are already uploaded.
        if (face.width != first.width || face.height != first.height || face.pixelFormat != first.pixelFormat ||
            !UploadPowerOfTwo(GL_TEXTURE_CUBE_MAP_POSITIVE_X + i, format, face, mipmaps))
            return nullptr;
    }
    return texture.release();
}

Object* OpenGLTextureFactory::CreateVolume(const Texture::CreateArgs3D& args) {
    const TextureSettings& image = args.bitmap;
    UploadFormat format;
    if (!render.GetExtensions().texture3D ||
        !GetFormat(image.pixelFormat, image.width, image.height, args.mipmapMode, format) ||
        image.depth > static_cast<unsigned>(render.GetMaxTextureSize()))
        return nullptr;
    auto texture = std::make_unique<OpenGLTexture>(render, Texture::Kind::Volume, AlphaModeOf(format, args.alphaMode),
                                                   image.width, image.height);
    texture->Generate();
    // No mipmaps, because only level 0 is uploaded; a filter that wants more levels would leave
    // the texture incomplete.
    SetSampling(GL_TEXTURE_3D, args.priority, args.wrapMode, Texture::Filter::Linear, false);
    const BasicArray<std::uint8_t> storage = PadToPowerOfTwo(image, format.texelBytes);
    // Takes errors that are still pending out of the way, so that the check after glTexImage3D
    // judges this call alone.
    CheckGLErrors("earlier calls");
    glTexImage3D(GL_TEXTURE_3D, 0, static_cast<GLint>(format.internalFormat),
                 static_cast<GLsizei>(NextPowerOfTwo(image.width)), static_cast<GLsizei>(NextPowerOfTwo(image.height)),
                 static_cast<GLsizei>(NextPowerOfTwo(image.depth)), 0, format.format, format.type, storage.Data());
    return CheckGLErrors("glTexImage3D") == GLResult::Fine ? texture.release() : nullptr;
}

Object* OpenGLTextureFactory::CreateRenderTarget(const Texture::RenderTargetCreateArgs2D& args, unsigned pictureCount) {
    const GLExtensions& extensions = render.GetExtensions();
    UploadFormat format;
    // A single picture needs only frame buffer objects. Several also need glDrawBuffers, and must
    // fit both the card's attachments and the texture's own array of names.
    if (!extensions.frameBufferObjects || pictureCount == 0 ||
        pictureCount > static_cast<unsigned>(render.GetMaxColorAttachments()) ||
        (pictureCount > 1 && (!extensions.drawBuffers || pictureCount > OpenGLTexture::MaxPictures)) ||
        // These records name the channels from the other end.
        !GetFormat(SwapRedBlue(args.pixelFormat), args.width, args.height, Texture::MipmapMode::None, format))
        return nullptr;
    auto target = std::make_unique<OpenGLTexture2DRenderTargetFBO>(render, args, AlphaModeOf(format, args.alphaMode));
    const auto depth = args.withDepthBuffer ? GetSharedDepthBuffer(target->GetAllocatedSize()) : nullptr;
    // A target that asked for depths isn't made without them.
    if (args.withDepthBuffer && !depth)
        return nullptr;
    return target->Create(format, args.wrapMode, pictureCount, depth) ? target.release() : nullptr;
}

Object* OpenGLTextureFactory::CreateDepthBuffer(const Texture::DepthBufferCreateArgs2D& args) {
    const unsigned largest = static_cast<unsigned>(render.GetMaxTextureSize());
    // These don't pass through GetFormat, so the largest side is checked here.
    if (!render.GetExtensions().frameBufferObjects || args.width > largest || args.height > largest)
        return nullptr;
    auto depth = std::make_unique<OpenGLTexture2DDepthBuffer>(render, args.width, args.height);
    return depth->Create(args) ? depth.release() : nullptr;
}

RefPointer<OpenGLTexture2DDepthBuffer> OpenGLTextureFactory::GetSharedDepthBuffer(const Vector2& allocatedSize) {
    // Compares storage and not the sizes asked for, so targets of different sizes can share one.
    // They overwrite each other's depths, so none can count on finding its own again after another
    // was drawn.
    for (OpenGLTexture2DDepthBuffer* shared : sharedDepthBuffers)
        if (shared->GetAllocatedSize() == allocatedSize)
            return shared;
    // Only the size is set; precision and wrapping keep the record's defaults.
    Texture::DepthBufferCreateArgs2D args;
    args.width = static_cast<unsigned>(allocatedSize.x);
    args.height = static_cast<unsigned>(allocatedSize.y);
    RefPointer<OpenGLTexture2DDepthBuffer> depth = ObjectCast<OpenGLTexture2DDepthBuffer>(CreateDepthBuffer(args));
    if (depth) {
        // The list doesn't keep the buffer alive; the targets that use it do. When the last of
        // them lets go, Forget takes it out.
        sharedDepthBuffers.PushBack(depth.Get());
        depth->SetFactory(this);
        // Lets Resolve leave the depths out of its copy.
        depth->isRead = false;
    }
    return depth;
}

void OpenGLTextureFactory::Forget(const OpenGLTexture& texture) {
    // Compares addresses, so it doesn't matter under which path the texture was loaded.
    std::erase_if(loaded, [&](const auto& entry) { return entry.second == &texture; });
    for (OpenGLTexture2DDepthBuffer*& shared : sharedDepthBuffers)
        if (shared == &texture) {
            sharedDepthBuffers.Erase(&shared);
            // Leaves at once, because erasing moves the elements that the loop is running over.
            // Each shared buffer is in the list just once.
            return;
        }
}
}
