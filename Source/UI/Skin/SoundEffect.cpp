/*
 * Plays a sound by name, looking at the preference anew each time.
 */
#include "UI/Skin/SoundEffect.h"
#include "Platform/SimpleSound.h"
#include "Settings/Preferences.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
SoundEffect::SoundEffect(const String& fileName) : name(fileName), sound(LoadSound(fileName)) {}

SoundEffect::~SoundEffect() = default;

void SoundEffect::Play() {
    if (!Preferences::Instance()->GetBoolOr("PlaySound", false))
        return;
    // Sounds were off at construction, or loading failed; each Play tries again.
    if (!sound)
        sound = LoadSound(name);
    if (sound)
        sound->Play();
}
}
