/*
 * Clicks audibly when its control is pressed. The constructor observes the preferences and reads
 * the switch once; OnPreferenceChanged refreshes it, so a press tests only the cached isEnabled.
 */
#include "UI/ButtonSoundAugmentation.h"
#include "Platform/SimpleSound.h"

namespace PLOQ {
static constexpr std::uint8_t ClickVolume = 25;

ButtonSoundAugmentation::ButtonSoundAugmentation(SimpleSound* click) : sound(click) {
    const RefPointer<Preferences> preferences = Preferences::Instance();
    SetSubject(preferences.Get());
    preferences->GetBool("PlaySound", isEnabled);
}

ButtonSoundAugmentation::~ButtonSoundAugmentation() = default;

void ButtonSoundAugmentation::OnMousePressed(Control& sender, const Vector2&, int) {
    if (isEnabled && &sender == GetControl())
        Play();
}

void ButtonSoundAugmentation::Play() {
    // Without a sound, or when the volume is refused, nothing is played.
    if (sound && sound->SetVolume(ClickVolume))
        sound->Play();
}

void ButtonSoundAugmentation::OnPreferenceChanged(const String& key) {
    // As the preferences dialog spells it.
    if (key == "PLAYSOUND")
        GetSubject()->GetBool(key, isEnabled);
}

void ButtonSoundAugmentation::OnFinalRelease() {
    // Both bases have this method, so each is called by name.
    PreferencesObserver::OnFinalRelease();
    ControlAugmentationControlObserver::OnFinalRelease();
}
}
