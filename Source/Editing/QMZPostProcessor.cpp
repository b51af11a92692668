/*
 * Offers the post-processing effects in a drop-down list and hands the chosen one to the renderer
 * of a scene control. Create fills the list and the array of effects in the same order, so that
 * the index of an item finds its effect. The text shown is read back from the renderer, not
 * remembered here. Create must have succeeded before the window is used.
 */
#include "Editing/QMZPostProcessor.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneRenderer.h"
#include "Program/QMZApplication.h"
#include "Render/PostProcessor.h"
#include "UI/Skin/QMZWindowControl.h"
#include "UI/Skin/SkinWidgets.h"

namespace PLOQ {
static String GetName(const PostProcessingEffect* effect) {
    return effect ? effect->GetName() : String("No effect");
}

QMZPostProcessor::QMZPostProcessor(BrickConnectSceneControl& owner)
    : control(owner), window(new QMZWindowControl(owner.GetManager())), content(new RenderControl(owner.GetManager())),
      dropDown(new DropDownControl(owner.GetManager(), DropDownControl::Telling::Always)) {}

QMZPostProcessor::~QMZPostProcessor() = default;

bool QMZPostProcessor::Create() {
    content->Create({.rectangle = {0, 0, 250, 42}});
    if (!window->Create(QMZWindowControl::Buttons::None) || !dropDown->Create(content.Get(), nullptr, {99, 10}))
        return false;
    window->Create({.parent = &control, .isHitWithoutMask = true, .isVisible = false});
    window->SetTitle("Post Processing Techniques");
    window->SetResizable(false);
    window->SetContent(*content);
    window->SetSize({264, 70});
    window->SetPosition({400, 20});

    // The null entry makes item 0 "No effect", and choosing it hands null to the renderer. Without
    // a post-processor it is the only item.
    effects = {nullptr};
    if (const PostProcessor* processor = QMZApplication::Get().GetPostProcessor()) {
        effects.Append(processor->GetEffects());
        effects.Append(processor->GetAdditionalEffects());
    }
    for (const RefPointer<PostProcessingEffect>& effect : effects) {
        const RefPointer<RenderControl> item =
            CreateTextLabel(*content, QMZApplication::Get().GetFont(FontUse::Label), GetName(effect.Get()));
        // Leaving out just this item would shift the indexes after it, and OnItemSelected would
        // pick the wrong effects.
        if (!item)
            return false;
        item->AddBehaviour(TakesMouseInput);
        item->SetHitWithoutMask(true);
        dropDown->AddItem(*item);
    }
    dropDown->SetListParent(control);
    SetSubject(dropDown.Get());
    return true;
}

bool QMZPostProcessor::IsVisible() const {
    return window->IsVisible();
}

void QMZPostProcessor::SetVisible(bool isVisible) {
    // The effect may have been changed elsewhere since the text was last set.
    NameEffect();
    window->SetVisible(isVisible);
}

void QMZPostProcessor::OnItemSelected(Control&, int index) {
    control.GetRenderer().SetPostProcessingEffect(effects[index].Get());
    NameEffect();
}

void QMZPostProcessor::NameEffect() {
    dropDown->SetText(GetName(control.GetRenderer().GetPostProcessingEffect()));
}
}
