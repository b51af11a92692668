#pragma once
#include "Render/TextLayoutRender.h"

namespace PLOQ {
class Render;

// Draws its text with this system's letters into a mutable texture, anew only when somebody asks for the texture after
// a change. Main thread only.
class PlatformTextLayout : public TextLayoutRender {
public:
    PlatformTextLayout(const CreateArgs& args, Render& renderer);
    ~PlatformTextLayout() override;

    Rect GetTexCoords() override;
    Vector2 GetTextureSize() override;
    Texture* GetTexture() override;

protected:
    void NotifyChanged() override;

private:
    RefPointer<Texture> DrawTexture();

    RefPointer<Render> render;
    RefPointer<Texture> texture;
    bool isTextureStale = true;
};

class PlatformTextLayoutFactory : public SpecificObjectFactory {
public:
    // The renderer keeps this factory, and not the other way round.
    explicit PlatformTextLayoutFactory(Render& renderer) : render(renderer) {}
    Object* Create(ObjectFactoryArgs& args) override;

private:
    Render& render;
};
}
