/*
 * Keeps a list of looks and a state, with `stateMap` leading from the state to the look that
 * shows. The event methods turn mouse, visibility and enabling into SetState, which calls
 * ApplyLook only when the state really changes. ApplyLook hands the parts of the look to the
 * button itself or to its image and text targets. Setters that touch the shown look or a target
 * call it too.
 */
#include "UI/ButtonControl.h"
#include "Render/ImageLoader.h"
#include "UI/SelectionMask.h"

namespace PLOQ {
// A derived class has to ask for at least StateCount looks, since `stateMap` starts with the
// indices 0 to 3 and SetLook writes to these.
ButtonControl::ButtonControl(ControlManager& controlManager, unsigned lookCount) : RenderControl(controlManager) {
    constexpr CursorId cursors[] = {CursorId::Pointer, CursorId::Clickable, CursorId::Clicked, CursorId::Pointer};
    looks.Resize(lookCount);
    // The cursors repeat every four looks: look 5 gets that of look 1, Clickable.
    for (unsigned i = 0; i < lookCount; ++i)
        looks[i].cursor = cursors[i % StateCount];
    SetSelectionMask(new NonTransparentSelectionMask);
    AddBehaviour(TakesMouseInput);
    SetTransparent(true);
}

bool ButtonControl::CreateWithLook(const String& name, const ControlSettings& settings) {
    const HeldControl held(this);
    if (!Create(settings))
        return false;
    SetLook(name);
    return true;
}

void ButtonControl::SetLook(const String& name) {
    const char* const endings[] = {".up", ".over", ".down", ".disabled"};
    const RefPointer<ImageLoader> loader = ImageLoader::GetInstance();
    for (unsigned i = 0; i < StateCount; ++i)
        looks[i].image = loader->LoadTexture(name + String(endings[i]), looks[i].imageRect);
    ApplyLook();
}

void ButtonControl::SetImages(Texture* sheet, const std::array<Rect, StateCount>& parts, unsigned firstIndex) {
    // Grows and never shrinks: four looks and a `firstIndex` of 4 make eight. The added ones show
    // only after SetStateMapping leads to them.
    looks.Resize(std::max(looks.Size(), firstIndex + StateCount));
    for (unsigned i = 0; i < StateCount; ++i) {
        looks[firstIndex + i].image = sheet;
        looks[firstIndex + i].imageRect = parts[i];
    }
    ApplyLook();
}

void ButtonControl::SetStateDescription(unsigned index, const StateDescription& look) {
    // It may be one of those that are about to move.
    StateDescription copy = look;
    looks.Resize(std::max(looks.Size(), index + 1));
    looks[index] = std::move(copy);
    if (index == GetShownIndex())
        ApplyLook();
}

void ButtonControl::SetStateMapping(ButtonState mapped, unsigned index) {
    // Growing first keeps every index in `stateMap` inside the list, which ApplyLook relies on.
    looks.Resize(std::max(looks.Size(), index + 1));
    stateMap[static_cast<unsigned>(mapped)] = index;
    if (mapped == state)
        ApplyLook();
}

bool ButtonControl::SetText(const String& text) {
    // Looks that are added later start without this text.
    for (StateDescription& look : looks)
        look.text = text;
    ApplyLook();
    return true;
}

bool ButtonControl::SetFont(Font* font) {
    for (StateDescription& look : looks)
        look.font = font;
    ApplyLook();
    return true;
}

void ButtonControl::SetImageTarget(RenderControl* target) {
    // The button is stored as null, because a held reference to itself would keep it alive for
    // good.
    imageTarget = target == this ? nullptr : target;
    ApplyLook();
}

void ButtonControl::SetTextTarget(RenderControl* target) {
    textTarget = target == this ? nullptr : target;
    ApplyLook();
}

void ButtonControl::SetState(ButtonState newState) {
    if (std::exchange(state, newState) != newState)
        ApplyLook();
}

void ButtonControl::ApplyLook() {
    // Own references, so that both targets outlive this call and stay the same even if an event
    // sets others meanwhile.
    const RefPointer<RenderControl> otherForImage = imageTarget, otherForText = textTarget;
    const HeldControl held(this);
    RenderControl& forImage = otherForImage ? *otherForImage : *this;
    forImage.SetImage(looks[GetShownIndex()].image.Get(), looks[GetShownIndex()].imageRect);

    // Looked up afresh: another size is an event, which may have changed the state.
    const StateDescription look = looks[GetShownIndex()];
    forImage.SetBlendColor(look.blendColor);
    forImage.SetTransparent(look.isTransparent);
    // Goes on without a font in the look if the target still has one, so that the font and text of
    // the former look are replaced.
    if (!look.font && !(otherForText ? *otherForText : *this).GetFont())
        return;
    if (otherForText) {
        otherForText->SetFont(look.font.Get());
        otherForText->SetText(look.text);
    } else {
        // The base versions by name: the button's own SetFont and SetText write to every look and
        // call ApplyLook, which would never end.
        RenderControl::SetFont(look.font.Get());
        RenderControl::SetText(look.text);
    }
    SetCursor(look.cursor);
}

void ButtonControl::Hidden() {
    // A disabled button keeps its Disabled look while hidden. Any other comes back as Up, not as
    // it was under the mouse.
    if (IsEffectivelyEnabled())
        SetState(ButtonState::Up);
    RenderControl::Hidden();
}

void ButtonControl::Enabled() {
    SetState(IsMouseInside() ? ButtonState::Over : ButtonState::Up);
    RenderControl::Enabled();
}

void ButtonControl::Disabled() {
    SetState(ButtonState::Disabled);
    RenderControl::Disabled();
}

void ButtonControl::MouseEntered(const Vector2& point) {
    // MouseLeft shows Up even during a press, so coming back with the left button held has to
    // restore Down.
    if (IsButtonPressed(LeftButton))
        SetState(ButtonState::Down);
    else if (IsEffectivelyEnabled())
        SetState(ButtonState::Over);
    RenderControl::MouseEntered(point);
}

void ButtonControl::MouseLeft(const Vector2& point) {
    // Without this, leaving a disabled button would change its look to Up.
    if (!IsEffectivelyEnabled())
        return;
    SetState(ButtonState::Up);
    RenderControl::MouseLeft(point);
}

void ButtonControl::MousePressed(const Vector2& point, int button) {
    if (button == LeftButton)
        SetState(ButtonState::Down);
    RenderControl::MousePressed(point, button);
}

void ButtonControl::MouseReleased(const Vector2& point, int button) {
    // After a release outside, the look stays the one that MouseLeft has set.
    if (button == LeftButton && IsMouseInside())
        SetState(ButtonState::Over);
    RenderControl::MouseReleased(point, button);
}
}
