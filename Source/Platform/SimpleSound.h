#pragma once
#include "Foundation/Object.h"
#include "Storage/Path.h"
#include <memory>

namespace PLOQ {
// Plays one sound file, once or again and again.
//
//     RefPointer<SimpleSound> drop(new SimpleSound);
//     if (drop->Load(path))
//         drop->Play();
//
// Until a sound is loaded, Play, Stop and SetVolume answer false. Main thread only.
class SimpleSound : public virtual Object {
public:
    SimpleSound();
    ~SimpleSound() override;

    // Takes the place of what was loaded before. False when there is no such file, when it is no sound, or when there
    // is no device to play it on.
    [[nodiscard]] bool Load(const Path& path);
    // True also while it plays already. At its end the sound goes back to its start.
    bool Play();
    bool Stop();
    // From 0, which can still be heard, to 255.
    bool SetVolume(std::uint8_t volume);
    bool SetLoop(bool loop);

private:
    struct Player;

    std::unique_ptr<Player> player;
    bool isLooping = false;
};
}
