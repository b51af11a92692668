/*
 * Holds what all GL textures have in common: target, sizes and up to MaxPictures names. The
 * constructor leaves the names at 0; Generate makes them one by one, and the destructor deletes
 * them together.
 */
#include "Render/OpenGLRender/OpenGLTexture.h"
#include "Render/BitmapObject.h"
#include "Render/OpenGLRender/OpenGLRender.h"
#include "Render/OpenGLRender/OpenGLTextureFactory.h"
#include "Render/OpenGLRender/TextureUpload.h"

namespace PLOQ {
static GLenum TargetOf(Texture::Kind kind) {
    switch (kind) {
    case Texture::Kind::Volume: return GL_TEXTURE_3D;
    case Texture::Kind::Cube: return GL_TEXTURE_CUBE_MAP;
    default: return GL_TEXTURE_2D;
    }
}

OpenGLTexture::OpenGLTexture(OpenGLRender& renderer, Kind textureKind, AlphaMode alpha, unsigned width, unsigned height)
    : render(&renderer), kind(textureKind), target(TargetOf(textureKind)), alphaMode(alpha),
      size(static_cast<float>(width), static_cast<float>(height)), allocatedSize(GetStorageSize(width, height)) {}

OpenGLTexture::~OpenGLTexture() {
    if (render->MakeCurrent())
        render->GetState().DeleteTextures(MaxPictures, names);
}

void OpenGLTexture::Generate(int index) {
    glGenTextures(1, &names[index]);
    // The sampling and image calls that follow act on the bound texture, so they must come before
    // anything else is bound.
    render->GetState().BindTextureForChange(target, names[index]);
}

RefPointer<BitmapObject> OpenGLTexture::GetBitmap(int) {
    return nullptr;
}

void OpenGLTexture::Upload(int face) {
    Notify(&TextureObserver::OnTextureChanged, face);
}

void OpenGLTexture::OnFinalRelease() {
    // The factory holds plain pointers, so it must drop this one before the base class lets the
    // object go.
    if (factory)
        factory->Forget(*this);
    Texture::OnFinalRelease();
}
}
