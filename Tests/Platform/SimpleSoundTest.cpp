/*
 * Plays a short sound through a real PulseAudio server and judges by what was recorded there.
 * SetUp starts a server with a silent output and a recorder that writes its samples to the file
 * "heard"; TearDown stops both. GetHeardSounds reads that file from its start and makes one peak
 * value of each sound, and HearsMore waits until that list has grown. The last test needs a
 * process without any server and so starts its own.
 */
#include "Platform/SimpleSound.h"
#include "Platform/Platform.h"
#include "Storage/StorageFixture.h"
#include <QCoreApplication>
#include <QDeadlineTimer>
#include <algorithm>
#include <vector>

using namespace PLOQ;

// The sounds lie beside the program, one folder above its tests.
static Path FindDropSound() {
    Path sound;
    const RefPointer<Directory> tests = Platform::Get().GetStandardDirectory(StandardDirectoryKind::App, true);
    EXPECT_TRUE(sound.Append(tests->GetPath() + "/../Sound/IA_drop.mp3"));
    return sound;
}

// Has a sound device that nobody hears, but that is recorded. Its server keeps away from that of the desktop.
class SimpleSoundTest : public StorageFixture {
protected:
    void SetUp() override {
        // Where PulseAudio isn't installed, qmz.sh unpacks a copy.
        const std::filesystem::path copy = BUILD_FOLDER "/SoundServer";
        if (std::system("command -v pulseaudio >/dev/null") != 0) {
            if (!std::filesystem::exists(copy / "pulseaudio"))
                GTEST_SKIP() << "There is no PulseAudio to listen with, neither installed nor in " << copy;
            // The script below finds the copy by this link in its working folder; without the link
            // it uses the installed server.
            std::filesystem::create_symlink(copy, native / "copy");
        }
        // This is the same socket that the script tells the server to open.
        setenv("PULSE_SERVER", ("unix:" + (native / "server").string()).c_str(), 1);
        // Both programs go on in the background after the script has ended, with their process
        // numbers in "programs". The recorder can't connect before the socket exists, and a sound
        // played before the first recorded bytes would be missed, hence the two waiting loops. The
        // variables in the first line keep the settings and the session of the user out of it.
        Run(R"(
            export HOME=$PWD XDG_CONFIG_HOME=$PWD XDG_RUNTIME_DIR=$PWD DBUS_SESSION_BUS_ADDRESS=unix:path=/nowhere
            if [ -d copy ]; then export PATH=$PWD/copy:$PATH LD_LIBRARY_PATH=$PWD/copy PULSE_DLPATH=$PWD/copy; fi
            pulseaudio -n --daemonize=no --exit-idle-time=-1 --use-pid-file=no --log-level=error \
                -L "module-null-sink sink_name=quiet" \
                -L "module-native-protocol-unix auth-anonymous=1 socket=$PWD/server" & echo $! > programs
            until [ -S server ]; do sleep 0.05; done
            parec --raw --format=s16le --channels=1 --rate=8000 --latency-msec=10 -d quiet.monitor > heard & echo $! >> programs
            until [ -s heard ]; do sleep 0.05; done)");
    }
    // The order is reversed to stop the recorder before its server. A skipped test has no list of
    // programs, and the command must succeed then too.
    void TearDown() override { Run("[ ! -f programs ] || kill $(tac programs)"); }

    // The script is put between single quotes, so it must not contain any itself. One that hangs
    // is ended after 20 seconds and counts as failed.
    void Run(const std::string& script) const {
        const std::string command = "cd " + native.string() + "\n" + script;
        EXPECT_EQ(std::system(("timeout 20 bash -c '" + command + "'").c_str()), 0) << command;
    }
    // Handles Qt's events instead of sleeping, so that work which depends on the event loop goes
    // on during the wait.
    static void Wait(int milliseconds) {
        for (const QDeadlineTimer end(milliseconds); !end.hasExpired();)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 10);
    }
    // Counts from the moment of the call: a sound that has already begun to be recorded isn't
    // among the new ones. Gives up after 30 seconds.
    bool HearsMore(std::size_t count) const {
        const std::size_t wanted = GetHeardSounds().size() + count;
        for (const QDeadlineTimer end(30000); GetHeardSounds().size() < wanted; Wait(20))
            if (end.hasExpired())
                return false;
        return true;
    }
    // The greatest loudness of each sound, from 0 to 1. Between two of them there is a moment of silence.
    std::vector<float> GetHeardSounds() const {
        std::vector<float> sounds;
        // Starting with a long silence makes the first loud piece open a new entry. Without it,
        // sounds.back() would be called on an empty list.
        int silence = 100;
        std::ifstream file(native / "heard", std::ios::binary);
        // 80 samples at 8000 a second are a hundredth of a second. An incomplete piece at the end
        // is left out and read whole by a later call.
        for (std::int16_t hundredth[80]; file.read(reinterpret_cast<char*>(hundredth), sizeof hundredth);) {
            const float loudness = static_cast<float>(*std::ranges::max_element(hundredth)) / 32767;
            if (loudness < 0.005f) {
                ++silence;
                continue;
            }
            // At least four quiet pieces, 40 milliseconds, must lie between two sounds. A shorter
            // dip belongs to the sound around it.
            if (silence > 3)
                sounds.push_back(0);
            sounds.back() = std::max(sounds.back(), loudness);
            silence = 0;
        }
        return sounds;
    }
};

TEST_F(SimpleSoundTest, PlaysOnceOrAgainAndAgain) {
    const RefPointer<SimpleSound> sound(new SimpleSound);
    EXPECT_FALSE(sound->Play()) << "nothing is loaded";
    // A name that looks otherwise in a URL.
    std::filesystem::copy(BUILD_FOLDER "/Sound/IA_drop.mp3", native / "drop é #1%20.mp3");
    ASSERT_TRUE(sound->Load(Path(u"drop é #1%20.mp3", folder.Get())));
    sound->SetVolume(255);
    EXPECT_TRUE(sound->Play());
    EXPECT_TRUE(sound->Play()) << "it plays already, so this is the same one";
    ASSERT_TRUE(HearsMore(1));
    Wait(700);
    // Had the second call of Play started the sound again, there would be two by now.
    EXPECT_EQ(GetHeardSounds().size(), 1u);

    sound->SetLoop(true);
    EXPECT_TRUE(sound->Play());
    ASSERT_TRUE(HearsMore(2));
    sound->SetVolume(0);
    // With at most two loud ones among the five, the last three are surely quiet; just these are
    // compared below.
    ASSERT_TRUE(HearsMore(5)) << "two of them may have been on their way already";
    EXPECT_TRUE(sound->Stop());
    // What was sent to the server before the stop may still be heard, so the list is taken only
    // after a pause. From then on it must not grow.
    Wait(700);
    const std::vector<float> heard = GetHeardSounds();
    const float quiet = *std::max_element(heard.end() - 3, heard.end());
    // Ten decibels less is a factor of 10^(-10/20), about 0.316, in the height of the samples. The
    // lowest volume is thus quieter, not silent.
    EXPECT_NEAR(quiet / *std::ranges::max_element(heard), 0.316f, 0.1f) << "ten decibels less";
    Wait(500);
    EXPECT_EQ(GetHeardSounds().size(), heard.size());

    WriteNative("noise.mp3", Noise(3000));
    for (const char* name : {"noise.mp3", "missing.mp3"}) {
        EXPECT_FALSE(sound->Load(Path(name, folder.Get()))) << name;
        // A failed Load also lets go of the sound loaded before. The check fails as soon as one of
        // the three calls succeeds.
        EXPECT_FALSE(sound->Play() || sound->Stop() || sound->SetVolume(255));
    }
}

// In a process of its own, since Qt looks for the sound server only once.
TEST(NoSoundDeviceTest, IsNoReasonToFail) {
    // In this style the program is started anew for the child instead of being forked as it is, so
    // nothing that Qt has found out earlier is carried over.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // The child returns 0 only if the file exists and both Load and Play fail, so a missing file
    // can't pass for a missing device. It leaves by _Exit, which runs no destructors of static
    // objects.
    EXPECT_EXIT(
        {
            setenv("PULSE_SERVER", "unix:/nowhere", 1);
            const bool isReady = RegisterStorageFactories();
            const Path drop = FindDropSound();
            const RefPointer<SimpleSound> sound(new SimpleSound);
            std::_Exit(isReady && drop.FileExists() && !sound->Load(drop) && !sound->Play() ? 0 : 1);
        },
        testing::ExitedWithCode(0), "");
}
