#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/ObjectFactory.h"
#include "Foundation/RefPointer.h"
#include "Foundation/Vector2.h"
#include "Render/TextureSettings.h"
#include "Storage/Path.h"

namespace PLOQ {
class BitmapObject;
class Texture;

class TextureObserver : public Observer<Texture, TextureObserver> {
public:
    // New contents have reached the graphics card. `face` counts the sides of a cube map and is 0 for any other kind.
    virtual void OnTextureChanged(int face) = 0;
};

// An image on the graphics card. Fill in one of the records below and give it to Render::CreateTexture:
//
//     Texture::LoadArgs2D arguments(path);
//     arguments.mipmapMode = Texture::MipmapMode::Mipmaps;
//     RefPointer<Texture> texture = render.CreateTexture(arguments);
//
// Null means that the image can't be read or that the graphics card can't hold it. Main thread only.
class Texture : public Notifier<TextureObserver> {
public:
    enum class Kind { Flat = 1, Volume = 2, Cube = 3 };
    enum class AlphaMode { Opaque, ColorKey, AlphaChannel };
    enum class WrapMode { Repeat, ClampToEdge, MirroredRepeat };
    enum class Filter { Nearest, Linear };
    enum class MipmapMode { None, Mipmaps, CompressedMipmaps, Compressed };

    struct CreateArgs2D;
    struct LoadArgs2D;
    struct MutableCreateArgs2D;
    struct CreateArgsCube;
    struct MutableCreateArgsCube;
    struct CreateArgs3D;
    struct RenderTargetCreateArgs2D;
    struct MultipleRenderTargetCreateArgs2D;
    struct DepthBufferCreateArgs2D;

    virtual Kind GetKind() const = 0;
    // Whether the program may change the pixels, through GetBitmap.
    virtual bool IsMutable() const = 0;
    // Anything but Opaque means that there may be transparent pixels.
    virtual AlphaMode GetAlphaMode() const = 0;
    // The pixels of a mutable texture in memory: change them, then Commit. Null for other textures.
    virtual RefPointer<BitmapObject> GetBitmap(int face) = 0;
    // Width and height of the image.
    virtual Vector2 GetSize() const = 0;
    // Width and height of the storage: the next powers of two. The image lies in its first corner, so that texture
    // coordinates are pixels divided by this size.
    virtual Vector2 GetAllocatedSize() const = 0;
};

// A flat texture of pixels in memory, which may go as soon as it is made.
struct Texture::CreateArgs2D : ObjectFactoryArgs {
    // From 0 to 1: which textures stay on a full graphics card.
    float priority = 0;
    WrapMode wrapMode = WrapMode::Repeat;
    AlphaMode alphaMode = AlphaMode::Opaque;
    MipmapMode mipmapMode = MipmapMode::None;
    TextureSettings bitmap;
    Filter filter = Filter::Linear;
};

// A flat texture of an image file, at most 1024 pixels wide and high. Whoever loads the same path shares the texture
// while it lives. `alphaMode` and `bitmap` come from the file.
struct Texture::LoadArgs2D : CreateArgs2D {
    LoadArgs2D() = default;
    explicit LoadArgs2D(const Path& imageFile) : path(imageFile) {}

    Path path;
    // With useColorKey, pixels of this colour become transparent; its alpha says nothing.
    Color colorKey;
    bool useColorKey = false;
};

// A flat texture whose pixels the program changes.
struct Texture::MutableCreateArgs2D : ObjectFactoryArgs {
    float priority = 0;
    WrapMode wrapMode = WrapMode::Repeat;
    AlphaMode alphaMode = AlphaMode::Opaque;
    unsigned width = 0, height = 0;
    PixelFormatCode pixelFormat = PixelFormats::RGBA;
};

// The sides of a cube in the order +x, -x, +y, -y, +z, -z. All have the size and format of the first.
struct Texture::CreateArgsCube : ObjectFactoryArgs {
    float priority = 0;
    WrapMode wrapMode = WrapMode::Repeat;
    AlphaMode alphaMode = AlphaMode::Opaque;
    MipmapMode mipmapMode = MipmapMode::None;
    TextureSettings faces[6];
};

// A cube map whose pixels the program changes: six faces of that size and format.
struct Texture::MutableCreateArgsCube : MutableCreateArgs2D {};

struct Texture::CreateArgs3D : ObjectFactoryArgs {
    float priority = 0;
    WrapMode wrapMode = WrapMode::Repeat;
    AlphaMode alphaMode = AlphaMode::Opaque;
    // Compression only: there is one level.
    MipmapMode mipmapMode = MipmapMode::None;
    // Its width, height and depth are those of the texture.
    TextureSettings bitmap;
};

// A picture to draw into; see Render::SetRenderTarget. Its first row is the lowest. Null without frame buffer objects.
struct Texture::RenderTargetCreateArgs2D : ObjectFactoryArgs {
    // By its channels: ABGR gives red, green, blue and alpha of 8 bits each.
    PixelFormatCode pixelFormat = PixelFormats::ABGR;
    // Render targets of one allocated size share one depth buffer.
    bool withDepthBuffer = true;
    // Its outlines are as smooth as the window's, where the graphics card can. That takes several times the memory.
    bool isSmooth = true;
    WrapMode wrapMode = WrapMode::Repeat;
    AlphaMode alphaMode = AlphaMode::Opaque;
    unsigned width = 0, height = 0;
};

// Several pictures that one shader fills at once, at most four. Null where the graphics card can't.
struct Texture::MultipleRenderTargetCreateArgs2D : RenderTargetCreateArgs2D {
    unsigned count = 1;
};

struct Texture::DepthBufferCreateArgs2D : ObjectFactoryArgs {
    enum class DepthBits { Depth16, Depth24, Depth32 };

    WrapMode wrapMode = WrapMode::ClampToEdge;
    unsigned width = 0, height = 0;
    DepthBits depthBits = DepthBits::Depth32;
};
}
