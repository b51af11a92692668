#pragma once
#include "UI/RenderControl.h"

namespace PLOQ {
enum class ButtonState : unsigned { Up, Over, Down, Disabled };

// A control that changes its look as the mouse comes, presses and leaves, and as it is enabled or disabled. What a
// click does is up to MouseClicked, or to an observer.
//
//     RefPointer<ButtonControl> button(new ButtonControl(manager));
//     button->CreateWithLook("Buttons.Close", {.parent = panel});
//
// It is complete when constructed: it has four empty looks, takes the mouse and is hit all over.
class ButtonControl : public RenderControl {
public:
    static constexpr unsigned StateCount = 4;

    // One look.
    struct StateDescription {
        RefPointer<Texture> image = {};
        Rect imageRect = {};
        Color blendColor = {};
        bool isTransparent = true;
        // Text and cursor count only once the button has had a font.
        RefPointer<Font> font = {};
        String text = {};
        CursorId cursor = CursorId::Pointer;
    };

    explicit ButtonControl(ControlManager& controlManager) : ButtonControl(controlManager, StateCount) {}

    bool CreateWithLook(const String& name, const ControlSettings& settings);
    // Takes the images that the ImageLoader knows as `name` with ".up", ".over", ".down" and ".disabled".
    void SetLook(const String& name);
    // Gives the four looks from `firstIndex` on these parts of one sheet, in the order of the states.
    void SetImages(Texture* sheet, const std::array<Rect, StateCount>& parts, unsigned firstIndex = 0);

    // The first four looks are those of the four states, unless these are mapped to others.
    unsigned GetStateDescriptionCount() const { return looks.Size(); }
    const StateDescription& GetStateDescription(unsigned index) const { return looks[index]; }
    const StateDescription& GetStateDescription(ButtonState of) const { return looks[static_cast<unsigned>(of)]; }
    // Adds looks where the index lies beyond them.
    void SetStateDescription(unsigned index, const StateDescription& look);
    void SetStateDescription(ButtonState of, const StateDescription& look) {
        SetStateDescription(static_cast<unsigned>(of), look);
    }
    void SetStateMapping(ButtonState mapped, unsigned index);
    // Of the look that shows.
    unsigned GetShownIndex() const { return stateMap[static_cast<unsigned>(state)]; }
    // Both for every look.
    bool SetText(const String& text) override;
    bool SetFont(Font* font) override;

    // Who shows image, colour and transparency, and who font and text. Held; null is the button itself.
    void SetImageTarget(RenderControl* target);
    RenderControl* GetTextTarget() const { return textTarget.Get(); }
    void SetTextTarget(RenderControl* target);

    ButtonState GetState() const { return state; }
    void SetState(ButtonState newState);
    // Shows the look of the present state.
    virtual void ApplyLook();

    void Hidden() override;
    void Enabled() override;
    void Disabled() override;
    void MouseEntered(const Vector2& point) override;
    void MouseLeft(const Vector2& point) override;
    void MousePressed(const Vector2& point, int button) override;
    void MouseReleased(const Vector2& point, int button) override;

protected:
    ButtonControl(ControlManager& controlManager, unsigned lookCount);

private:
    BasicArray<StateDescription> looks;
    unsigned stateMap[StateCount] = {0, 1, 2, 3};
    ButtonState state = ButtonState::Disabled;
    RefPointer<RenderControl> imageTarget, textTarget;
};
}
