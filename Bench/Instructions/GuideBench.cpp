/*
 * Measures how long building guides takes for several kinds of model, how fast a finished guide
 * can be walked through, and how soon generating stops when cancelled. Guided holds a scene and
 * the application that works on it; its Generate starts afresh each time and hands out the
 * playback. Two figures compare a model with one of half its size, to see how the cost grows.
 */
#include "Instructions/BGAutomaticApplication.h"
#include "Model/Scene.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include <chrono>
#include <stdexcept>
#include <thread>

namespace PLOQ {
namespace {
// Runs the work just once, for steps that change the state they start from, such as a jump or a
// cancel.
template <class Work> double TimeOnceMs(Work&& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

struct Guided {
    explicit Guided(const RefPointer<StorageScene2>& model) : scene(MakeScene(*model, *brickConnect)) {}

    BGPlayback& Generate() {
        // Done before every run, so that repeated measurements each generate the guide anew from
        // the same scene.
        application->Initialize(*scene, BIStorage());
        if (application->Generate() < 0)
            throw std::runtime_error("there is no guide");
        return *application->GetPlayback();
    }

    // Must stay above scene: members are initialised in the order of their declaration, and the
    // constructor makes the scene from it.
    RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    RefPointer<Scene> scene;
    RefPointer<BGAutomaticApplication> application{new BGAutomaticApplication};
};
}

static double TimeGenerating(const RefPointer<StorageScene2>& model) {
    Guided guided(model);
    // The scene is made before the clock starts, so only Initialize and Generate are timed.
    return Bench::TimeMs([&] { guided.Generate(); }, 3);
}

FIGURE("Generating the guide of the sample house", AtMost(3000, "ms")) {
    return TimeGenerating(LoadSampleModel("House"));
}

FIGURE("Generating the guide of a castle of 1,000 bricks", AtMost(20000, "ms")) {
    return TimeGenerating(MakeCastle(1000));
}

// Twice the bricks would take 2 times as long at linear cost and 4 times at quadratic cost. The
// limit of 3 lies between them.
FIGURE("The guide of a castle of 2,000 bricks, against that", AtMost(3)) {
    Guided large(MakeCastle(2000)), small(MakeCastle(1000));
    return Bench::TimeRatio([&] { large.Generate(); }, [&] { small.Generate(); }, 3);
}

FIGURE("The guide of a wall of 2,000 bricks, against one of 1,000", AtMost(3)) {
    Guided large(MakeWall(2000)), small(MakeWall(1000));
    return Bench::TimeRatio([&] { large.Generate(); }, [&] { small.Generate(); }, 3);
}

// Two layers of plates that hold each other, and nothing below them. So nearly each plate joins pieces, or parts them.
static RefPointer<StorageScene2> MakeFloor(int side) {
    const RefPointer<StorageScene2> model(new StorageScene2);
    // A side of 120 gives 30 by 60 places with two plates each, 3,600 in all. The upper plate is
    // shifted by 1 along and 2 across, so that it lies over more than one of the lower ones.
    for (int along = 0; along < side; along += 4) {
        for (int across = 0; across < side; across += 2) {
            AddBrick(*model, 1109, along, 0, across);
            AddBrick(*model, 1109, across + 2, 1, along + 1, 3);
        }
    }
    return model;
}

FIGURE("Generating the guide of a floor of 3,600 plates", AtMost(3000, "ms")) {
    return TimeGenerating(MakeFloor(120));
}

FIGURE("Jumping from the end of it to its start", AtMost(100, "ms")) {
    Guided guided(MakeFloor(120));
    BGPlayback& playback = guided.Generate();
    // Goes to the end before the clock starts, so only the way back is measured.
    playback.SeekToStep(playback.GetTotalSteps());
    return TimeOnceMs([&] { playback.SeekToStep(0); });
}

// A floor, walls and a roof, and between them a brick that stands loose. So no house can be lifted off its place.
static RefPointer<StorageScene2> MakeFurnishedHouse() {
    const RefPointer<StorageScene2> model(new StorageScene2);
    for (const float height : {0.0f, 19.0f})
        for (const float row : {0.0f, 4.0f})
            AddBrick(*model, 1114, 0, height, row);
    // Six layers, 3 high each, start at heights 1, 4 and so on to 16 and end at 19, where the roof
    // lies. The two designs change places from layer to layer, so that the joints at the corners
    // alternate.
    for (int layer = 0; layer < 6; ++layer) {
        const float height = 3.0f * layer + 1, inset = layer % 2;
        for (const float side : {0.0f, 7.0f}) {
            AddBrick(*model, inset == 0 ? 1006 : 1005, inset, height, side);
            AddBrick(*model, inset == 0 ? 1005 : 1006, side, height, 1 - inset, 3);
        }
    }
    AddBrick(*model, 1206, 2, 1, 3);
    AddBrick(*model, 1007, 3, 2, 3);
    return model;
}

FIGURE("Generating the guide of 64 furnished houses on the bare grid", AtMost(1000, "ms")) {
    return TimeGenerating(MakeSeveral(64, MakeFurnishedHouse));
}

FIGURE("The steps at which the camera turns, in a castle of 10,000 bricks", AtMost(20, "%")) {
    Guided guided(MakeCastle(10000));
    BGPlayback& playback = guided.Generate();
    unsigned turnCount = 0;
    // A step without a camera leaves the last one in force. Cameras are compared by address, and
    // the first one counts as a turn. Four steps with A, none, A and B make 2 turns, or 50
    // percent.
    for (const StorageScene2::Camera* last = nullptr; !playback.IsAtEnd();)
        if (const StorageScene2::Camera* camera = playback.NextStep().camera)
            turnCount += std::exchange(last, camera) != camera;
    return 100.0 * turnCount / playback.GetTotalSteps();
}

static double TimeLongestCancel(const RefPointer<StorageScene2>& model) {
    Guided guided(model);
    // A full run first, to spread the cancels over its length. If it takes 2,000 ms, they come
    // after 0, 100, 200 and so on to 1,900 ms.
    const double wholeMs = TimeOnceMs([&] { guided.Generate(); });
    constexpr int cancelCount = 20;
    double longest = 0;
    for (int i = 0; i < cancelCount; ++i) {
        guided.application->Initialize(*guided.scene, BIStorage());
        std::thread worker([&] { Bench::Keep(guided.application->Generate()); });
        std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(wholeMs * i / cancelCount));
        guided.application->Cancel();
        // Counts from the return of Cancel until the worker has ended. The join is also needed
        // because destroying a thread that is still joinable ends the program.
        longest = std::max(longest, TimeOnceMs([&] { worker.join(); }));
    }
    return longest;
}

FIGURE("The longest wait for a cancel, in a castle of 2,000 bricks", AtMost(100, "ms")) {
    return TimeLongestCancel(MakeCastle(2000));
}

// Nearly each of its bricks holds a substep.
FIGURE("The same in a chain of 2,000 bricks", AtMost(100, "ms")) {
    // The argument is half the number of bricks in the chain.
    return TimeLongestCancel(MakeMachine(1000));
}

FIGURE("Generating the guide of such a chain of 1,000 bricks", AtMost(20000, "ms")) {
    return TimeGenerating(MakeMachine(500));
}

FIGURE("The slowest next or previous brick in a castle of 1,000 bricks", AtMost(10, "ms")) {
    Guided guided(MakeCastle(1000));
    BGPlayback& playback = guided.Generate();
    double slowest = 0;
    const auto time = [&](auto&& move) {
        // The returned bricks and the current step are used, so that no part of the move can be
        // left out as needless.
        slowest = std::max(slowest, TimeOnceMs([&] { Bench::Keep(move().bricks.Size() + playback.GetCurrentStep()); }));
    };
    // Walks all the way forwards and then all the way back, since a single slow brick in either
    // direction decides the result.
    while (!playback.IsAtEnd())
        time([&] { return playback.NextBrick(); });
    while (!playback.IsAtStart())
        time([&] { return playback.PreviousBrick(); });
    return slowest;
}

FIGURE("Jumping to the last of its bricks, or back to the first", AtMost(300, "ms")) {
    Guided guided(MakeCastle(1000));
    BGPlayback& playback = guided.Generate();
    // Must come first, as it leaves the playback at the end, where the jump back begins.
    const double forwards = TimeOnceMs([&] { playback.SeekToStep(playback.GetTotalSteps()); });
    return std::max(forwards, TimeOnceMs([&] { playback.SeekToStep(0); }));
}
}
