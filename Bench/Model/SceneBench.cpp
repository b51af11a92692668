/*
 * Times edits to a brick scene made from generated walls and castles: deletions in bulk, single
 * bricks taken out and put back, and a lid turned on its hinge. The scene is built before the
 * clock starts, so loading stays out of the times. The single-brick edits come in pairs, the
 * second of which brings back what the first took, so that one scene serves for the whole series.
 * The last figure reads the allocator's counter around the making of a scene instead of a clock.
 */
#include "Model/Brick.h"
#include "Model/ConnectionManipulator.h"
#include "Model/Scene.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include <chrono>
#include <malloc.h>
#include <stdexcept>

using namespace PLOQ;

// Every tenth brick, all over the model.
static double TimeRemoving(const StorageScene2& model) {
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    double bestMs = 1e9;
    for (int run = 0; run < 3; ++run) {
        // Deleting uses the scene up, so every run needs a new one, made outside the timed part.
        const RefPointer<Scene> scene = MakeScene(model, *brickConnect);
        BasicArray<RefPointer<Brick>> removed;
        // Indices 0, 10, 20 and so on: 10,000 bricks give 1,000 to delete. The array keeps
        // references to them, so the bricks themselves outlive the timed call.
        for (unsigned i = 0; i < scene->GetBricks().Size(); i += 10)
            removed.PushBack(scene->GetBricks()[i]);
        const auto start = std::chrono::steady_clock::now();
        scene->DeleteBricks(removed);
        const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
        bestMs = std::min(bestMs, time.count());
    }
    return bestMs;
}

FIGURE("Deleting 1,000 bricks out of a wall of 10,000", AtMost(100, "ms")) {
    return TimeRemoving(*MakeWall(10000));
}

FIGURE("Deleting 1,000 bricks out of a castle of 10,000", AtMost(100, "ms")) {
    return TimeRemoving(*MakeCastle(10000));
}

// The slowest of removing, bringing back, lifting and putting down, each on average over bricks all over the wall.
static double TimeOneBrick(unsigned brickCount) {
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    const RefPointer<Scene> scene = MakeScene(*MakeWall(brickCount), *brickConnect), hand = brickConnect->NewScene();
    constexpr unsigned editCount = 200;
    double sumsMs[4] = {};
    const auto measure = [&](int kind, auto&& edit) {
        const auto start = std::chrono::steady_clock::now();
        edit();
        sumsMs[kind] += std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    };
    for (unsigned i = 0; i < editCount; ++i) {
        // 7919 is prime and divides neither 10,000 nor 30,000, so the 200 indices differ and jump
        // about: with 10,000 bricks they begin 0, 7919, 5838. The reference held here keeps the
        // brick alive between its deletion and its insertion.
        const BasicArray<RefPointer<Brick>> brick{scene->GetBricks()[i * 7919 % brickCount]};
        // The search for the former placement is an argument of the merge, so its time counts as
        // part of putting down.
        const auto putDown = [&] { scene->MergeScene(*hand, scene->FindFormerPlacement(*hand)); };
        if (i % 2 == 0) {
            measure(0, [&] { scene->DeleteBricks(brick); });
            measure(1, [&] { scene->InsertBricks(brick); });
        } else {
            measure(2, [&] { scene->MovePartsTo(brick[0]->GetParts(), *hand); });
            measure(3, putDown);
        }
    }
    // Even and odd passes share the 200 edits, so each sum covers 100 of them.
    return *std::max_element(std::begin(sumsMs), std::end(sumsMs)) / (editCount / 2);
}

FIGURE("Removing, lifting or putting back one brick of a wall of 10,000", AtMost(0.5, "ms")) {
    return TimeOneBrick(10000);
}

FIGURE("The same in a wall of 30,000", AtMost(0.75, "ms")) {
    return TimeOneBrick(30000);
}

FIGURE("The wall of 30,000 against that of 10,000", AtMost(1.5)) {
    double largeMs = 1e9, smallMs = 1e9;
    // Both sizes are measured in turn within a run, so a slow spell of the machine is likely to
    // touch both, and the minimum drops it.
    for (int run = 0; run < 3; ++run) {
        largeMs = std::min(largeMs, TimeOneBrick(30000));
        smallMs = std::min(smallMs, TimeOneBrick(10000));
    }
    return largeMs / smallMs;
}

FIGURE("One step of turning a lid on a wall of 10,000, with the search for new connections", AtMost(1, "ms")) {
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    const RefPointer<Scene> scene = MakeScene(*MakeWallWithLid(10000), *brickConnect);
    PrimitiveElement& lid = *scene->GetBricks().Back()->GetPart(1).GetElements().Front();
    const RefPointer<ConnectionManipulator> joint = lid.CreateConnectionManipulator();
    if (!joint || scene->GetHingedElements().Size() != 1)
        throw std::runtime_error("the lid isn't on the wall");
    // Whichever way it opens, one of the first two turns leaves it half open.
    const PhysicsSide side = joint->GetSide(*lid.GetRigidElement());
    joint->TurnHinge(side, 0.8f);
    if (joint->GetMovedBodies().IsEmpty())
        joint->TurnHinge(side, -0.8f);
    float angle = 0.2f;
    return Bench::TimeMs([&] {
        // The sign flips before the turn, so the steps are -0.2, 0.2, -0.2: the lid swings to and
        // fro instead of running on to a stop.
        angle = -angle;
        Placement found;
        if (!joint->TurnHinge(side, angle) || joint->GetMovedBodies().IsEmpty())
            throw std::runtime_error("the lid doesn't turn");
        Bench::Keep(scene->CanConnectRigidElements(joint->GetMovedBodies(), found));
    });
}

FIGURE("Memory of a 2 x 4 brick in a scene", Report("KB")) {
    const RefPointer<StorageScene2> model = MakeWall(10000);
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    // Taken after the model and the connector exist, so that only what the scene adds is counted.
    // The scene must still be alive at the second reading.
    const std::size_t before = mallinfo2().uordblks;
    const RefPointer<Scene> scene = MakeScene(*model, *brickConnect);
    return static_cast<double>(mallinfo2().uordblks - before) / 1024 / scene->GetBricks().Size();
}
