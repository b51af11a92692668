/*
 * Puts together a slider track, its knob and two step buttons, all cut from one atlas. A click on
 * a button goes through the watcher to IncreaseSteps, and the new value comes back through
 * ValueChanged, where UpdateParts sets the buttons and the track anew. Changes of the enabled
 * state take the same way.
 */
#include "UI/Skin/QMZSliderControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
bool QMZSliderControl::Create(Track kind, const String& preference, Control* newParent, Control* after) {
    SetPreferenceName(preference);
    atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    if (!atlas || !Control::Create({.parent = newParent, .after = after, .isHitWithoutMask = true}))
        return false;

    enabledTrack = kind == Track::Odd ? Rect({99, 257}, 61, 7) : Rect({169, 257}, 60, 7);
    disabledTrack = Rect({enabledTrack.x0, 248}, 61, 7);
    const Vector2 knobSize(11, 15);
    SetLook({.texture = atlas.Get(),
             .track = enabledTrack,
             .knob = {{251, 267}, knobSize},
             .knobOver = {{264, 267}, knobSize},
             .knobDown = {{277, 267}, knobSize},
             .knobDisabled = {{251, 284}, knobSize}});

    // UpdateParts tests only the minus button, so that one is assigned last: once it is there, so
    // is the plus button.
    plus = CreateButton(175);
    plus->SetAnchor(AnchorPoint::Left, AnchorPoint::Right, {}, &GetTrack());
    minus = CreateButton(99);
    minus->SetAnchor(AnchorPoint::Right, AnchorPoint::Left, {}, &GetTrack());
    UpdateParts();
    GrowToChildren();
    // That has moved it down with the track, but it belongs at the top, as the buttons do.
    GetKnob().SetPosition({GetKnob().GetPosition().x, 0});
    return true;
}

RefPointer<ButtonControl> QMZSliderControl::CreateButton(float atlasX) {
    // The cells are 17 wide and 19 apart. The minus button's start at 99, 118, 137 and 156, and
    // the last ends at 173, just before the plus button's first at 175.
    const auto cell = [&](float state) { return Rect({atlasX + 19 * state, 266}, 17, 16); };
    const RefPointer<ButtonControl> button(new ButtonControl(GetManager()));
    button->Create({.parent = this});
    button->SetImages(atlas.Get(), {cell(0), cell(1), cell(2), cell(3)});
    buttonWatcher.AddSubject(button.Get());
    return button;
}

void QMZSliderControl::UpdateParts() {
    // The value or the enabled state can change before Create has made the buttons.
    if (!minus)
        return;
    // A button is off at its own end of the range. The tolerance is there because a value reached
    // in float steps may miss that end by a rounding error.
    minus->SetEnable(Abs(GetValue() - GetMinimum()) > Epsilon);
    plus->SetEnable(Abs(GetValue() - GetMaximum()) > Epsilon);
    GetTrack().SetImage(atlas.Get(), IsEffectivelyEnabled() ? enabledTrack : disabledTrack);
}

void QMZSliderControl::ButtonWatcher::OnMouseClicked(Control& sender, const Vector2&, int button) {
    // Only the two buttons are watched, so whatever isn't plus is minus.
    if (button == LeftButton)
        slider.IncreaseSteps(&sender == slider.plus.Get() ? 1 : -1);
}

void QMZSliderControl::ValueChanged(float newValue, float oldValue) {
    UpdateParts();
    SliderControl::ValueChanged(newValue, oldValue);
}

void QMZSliderControl::Enabled() {
    UpdateParts();
    SliderControl::Enabled();
}

void QMZSliderControl::Disabled() {
    UpdateParts();
    SliderControl::Disabled();
}
}
