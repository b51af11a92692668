#pragma once
#include "Foundation/Object.h"
#include "Storage/Path.h"
#include <memory>

namespace PLOQ {
// Plays one sound file, once or again and again.
//
//     RefPointer<SimpleSound> drop(new SimpleSound);
//     if (drop->Load(path)) drop->Play();
//
// Without a sound device Load answers false, and then so does everything else. Main thread only.
class SimpleSound : public virtual Object {
public:
    SimpleSound();
    ~SimpleSound() override;

    // Takes the place of what was loaded before. False when there is no such file, when it can't be played, or when
    // there is nothing to play it on.
    [[nodiscard]] bool Load(const Path& path);
    // True also while it plays already. At its end the sound goes back to its start.
    bool Play();
    bool Stop();
    // From 0, which is still heard, to 255.
    bool SetVolume(std::uint8_t volume);
    bool SetLoop(bool loop);

private:
    struct Player;

    std::unique_ptr<Player> player;
};
}
