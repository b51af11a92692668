#pragma once
#include "Render/OpenGLRender/GLFunctions.h"
#include "Render/Render.h"

namespace PLOQ {
class OpenGLRender;
class OpenGLTextureFactory;

// A texture that never changes, and the base of those that do. OpenGLTextureFactory makes it.
class OpenGLTexture : public Texture {
public:
    // Without storage yet.
    OpenGLTexture(OpenGLRender& renderer, Kind textureKind, AlphaMode alpha, unsigned width, unsigned height);
    ~OpenGLTexture() override;

    Kind GetKind() const override { return kind; }
    bool IsMutable() const override { return false; }
    AlphaMode GetAlphaMode() const override { return alphaMode; }
    RefPointer<BitmapObject> GetBitmap(int face) override;
    Vector2 GetSize() const override { return size; }
    Vector2 GetAllocatedSize() const override { return allocatedSize; }

    GLenum GetTarget() const { return target; }
    // Of one of the pictures of a multiple render target; others have one only.
    GLuint GetGLName(int index = 0) const { return names[index]; }
    // Brings what was changed to the graphics card, and tells the observers.
    virtual void Upload(int face);

    // The factory finds textures again that are shared: it hears when this one goes.
    void SetFactory(OpenGLTextureFactory* sharingFactory) { factory = sharingFactory; }
    void OnFinalRelease() override;

protected:
    friend class OpenGLTextureFactory;
    static constexpr int MaxPictures = 4;

    // A new name, bound so that it can be filled.
    void Generate(int index = 0);

    const RefPointer<OpenGLRender> render;

private:
    const Kind kind;
    const GLenum target;
    const AlphaMode alphaMode;
    const Vector2 size, allocatedSize;
    GLuint names[MaxPictures] = {};
    OpenGLTextureFactory* factory = nullptr;
};
}
