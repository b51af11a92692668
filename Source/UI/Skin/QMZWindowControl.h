#pragma once
#include "UI/ButtonControl.h"
#include "UI/WindowControl.h"

namespace PLOQ {
// A window in the program's frame, for dialogs and the console. It doesn't take the keyboard focus itself.
//
//     RefPointer<QMZWindowControl> window(new QMZWindowControl(manager));
//     if (!window->Create(QMZWindowControl::Buttons::None)) ...
//     window->Create({.parent = layer, .isHitWithoutMask = true});
class QMZWindowControl : public WindowControl {
public:
    // Those that minimise and restore it.
    enum class Buttons { None, Silent, WithSound };

    explicit QMZWindowControl(ControlManager& controlManager);

    // False without the atlas.
    [[nodiscard]] bool Create(Buttons buttons);
    using Control::Create;
    // It can't be made smaller than this and its frame, and grows if it is.
    void SetContentMinimumSize(const Vector2& smallest);

protected:
    void DrawFrame(ControlDrawContext& context) override;
    void Resized(const Vector2&) override { LayoutFrame(); }
    void Activated() override { LayoutFrame(); }
    void Deactivated() override { LayoutFrame(); }
    void Minimized() override { LayoutFrame(); }
    void Restored() override { LayoutFrame(); }
    void UpdateCursor(const Vector2& point) override;

private:
    class ButtonWatcher : public ControlObserver {
    public:
        explicit ButtonWatcher(QMZWindowControl& owner) : window(owner) {}
        void OnMouseClicked(Control& sender, const Vector2&, int button) override;

    private:
        QMZWindowControl& window;
    };

    RefPointer<ButtonControl> CreateButton(float atlasY, Buttons buttons);
    void LayoutFrame();

    RefPointer<Texture> atlas;
    RefPointer<ButtonControl> minimizeButton, restoreButton;
    ButtonWatcher buttonWatcher{*this};
};
}
