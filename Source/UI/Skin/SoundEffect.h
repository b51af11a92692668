#pragma once
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"

namespace PLOQ {
class SimpleSound;

// A short sound of the folder "Sound", which is heard while the preference "PlaySound" is on. A missing one is silent.
class SoundEffect {
public:
    // Loads it, unless sounds are off: the first time must not come late.
    explicit SoundEffect(const String& fileName);
    ~SoundEffect();

    void Play();

private:
    const String name;
    RefPointer<SimpleSound> sound;
};
}
