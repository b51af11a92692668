#pragma once
#include "Foundation/BasicArray.h"
#include "Render/PostProcessingEffect.h"

namespace PLOQ {
// All effects that the graphics card and the shader folder allow. The preference "SelectedPostProcessingEffect" counts
// GetEffects from 1; the others are for the developers' window.
class PostProcessor : public Object {
public:
    using Effects = BasicArray<RefPointer<PostProcessingEffect>>;

    explicit PostProcessor(Render& renderer) : render(renderer) {}

    // Without it there are no effects. False when the folder "Shaders" of the assets, or that for round edges, is
    // missing.
    [[nodiscard]] bool Initialize(bool useRoundEdges);

    const Effects& GetEffects() const { return effects; }
    const Effects& GetAdditionalEffects() const { return additionalEffects; }

private:
    Render& render;
    Effects effects, additionalEffects;
};
}
