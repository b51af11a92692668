#pragma once
#include "UI/ControlManager.h"
#include "UI/Skin/DropDownControl.h"

namespace PLOQ {
class BrickConnectSceneControl;
class PostProcessingEffect;
class QMZWindowControl;

// A small window over a scene control, in which developers try every effect on it, also those that users aren't
// offered. The preference stays as it is.
class QMZPostProcessor : public DropDownControlObserver {
public:
    explicit QMZPostProcessor(BrickConnectSceneControl& owner);
    ~QMZPostProcessor() override;
    // False when a picture is missing. It is hidden at first.
    [[nodiscard]] bool Create();

    bool IsVisible() const;
    // It names the effect that the control has then.
    void SetVisible(bool isVisible);
    DropDownControl& GetDropDown() const { return *dropDown; }

private:
    void OnItemSelected(Control& item, int index) override;
    void NameEffect();

    BrickConnectSceneControl& control;
    const RefPointer<QMZWindowControl> window;
    const RefPointer<RenderControl> content;
    const RefPointer<DropDownControl> dropDown;
    // By item; the first is null.
    BasicArray<RefPointer<PostProcessingEffect>> effects;
};
}
