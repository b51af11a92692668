#include "Platform/SimpleSound.h"
#include "Platform/Desktop.h"
#include "Platform/Platform.h"
#include "Platform/QtText.h"
#include <QAudioDevice>
#include <QAudioOutput>
#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFile>
#include <QMediaDevices>
#include <QMediaPlayer>
#include <cmath>

namespace PLOQ {
struct SimpleSound::Player {
    QFile file;
    QAudioOutput output;
    QMediaPlayer media;
    bool isPlaying = false;

    // In hundredths of a decibel; 0 is full volume.
    void SetVolume(int volume) { output.setVolume(std::pow(10.0f, static_cast<float>(volume) / 2000)); }
    void Play() {
        isPlaying = true;
        media.play();
    }
    void Stop() {
        isPlaying = false;
        media.stop();
    }
};

SimpleSound::SimpleSound() = default;
SimpleSound::~SimpleSound() = default;

// Some versions of Qt read the file in the background.
static bool WaitUntilLoaded(const QMediaPlayer& media) {
    const QDeadlineTimer end(500);
    while (media.error() == QMediaPlayer::NoError && !media.hasAudio() && !end.hasExpired())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
    return media.error() == QMediaPlayer::NoError && media.hasAudio();
}

bool SimpleSound::Load(const Path& path) {
    player.reset();
    if (!path.FileExists() || !Desktop::Connect() || QMediaDevices::defaultAudioOutput().isNull())
        return false;
    auto loaded = std::make_unique<Player>();
    // Not by its URL: Qt 6.4 looks for the name with the URL's escapes in it, such as those of accents.
    loaded->file.setFileName(ToQt(Platform::StorageToNativePath(path.GetFullPath())));
    if (!loaded->file.open(QIODevice::ReadOnly))
        return false;
    loaded->media.setAudioOutput(&loaded->output);
    loaded->media.setSourceDevice(&loaded->file);
    if (!WaitUntilLoaded(loaded->media))
        return false;
    // A little below full.
    loaded->SetVolume(-901);
    QObject::connect(
        &loaded->media, &QMediaPlayer::mediaStatusChanged, &loaded->media,
        [this](QMediaPlayer::MediaStatus status) {
            // The news comes a little later; meanwhile the sound may have been stopped.
            if (status != QMediaPlayer::EndOfMedia || !player->isPlaying)
                return;
            if (isLooping)
                player->Play();
            else
                player->Stop();
        },
        Qt::QueuedConnection);
    player = std::move(loaded);
    return true;
}

bool SimpleSound::Play() {
    if (player && !player->isPlaying)
        player->Play();
    return player != nullptr;
}

bool SimpleSound::Stop() {
    if (player && player->isPlaying)
        player->Stop();
    return player != nullptr;
}

bool SimpleSound::SetVolume(std::uint8_t volume) {
    if (player)
        player->SetVolume((volume * 1000 - 255000) / 255);
    return player != nullptr;
}

bool SimpleSound::SetLoop(bool loop) {
    isLooping = loop;
    return true;
}
}
