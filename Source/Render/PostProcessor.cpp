/*
 * Fills two lists with the effects that initialize successfully; one that fails is dropped at the
 * end of Add. Initialize must run only once, since a second call would append the effects again.
 */
#include "Render/PostProcessor.h"
#include "Platform/Platform.h"
#include "Render/PostProcessingEffects.h"

namespace PLOQ {
template <class Effect>
static void Add(PostProcessor::Effects& list, Render& render, Directory& shaders, Directory* roundEdgeShaders) {
    const RefPointer<PostProcessingEffect> effect(new Effect(render, shaders, roundEdgeShaders));
    if (effect->Initialize())
        list.PushBack(effect);
}

bool PostProcessor::Initialize(bool useRoundEdges) {
    const RefPointer<Directory> assets = Platform::Get().GetStandardDirectory(StandardDirectoryKind::Assets, true);
    const RefPointer<Directory> shaders = assets ? assets->OpenDirectory("Shaders") : nullptr;
    if (!shaders)
        return false;
    const RefPointer<Directory> roundEdge = useRoundEdges ? shaders->OpenDirectory("RoundEdge") : nullptr;
    // A null folder is fine only when no round edges were asked for.
    if (useRoundEdges && !roundEdge)
        return false;
    // The order decides what the stored preference means: SSAO is 1 and SSDO 2, but if SSAO fails
    // to initialize, SSDO moves up to 1.
    Add<PostProcessingEffectSSAO>(effects, render, *shaders, roundEdge.Get());
    Add<PostProcessingEffectSSDO>(effects, render, *shaders, roundEdge.Get());
    Add<PostProcessingEffectNone>(additionalEffects, render, *shaders, roundEdge.Get());
    Add<PostProcessingEffectSceneNormals>(additionalEffects, render, *shaders, roundEdge.Get());
    Add<PostProcessingEffectBlur>(additionalEffects, render, *shaders, roundEdge.Get());
    Add<PostProcessingEffectEdgeDetection>(additionalEffects, render, *shaders, roundEdge.Get());
    return true;
}
}
