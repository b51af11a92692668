#include "Model/Brick.h"
#include "Model/Scene.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"
#include <chrono>
#include <malloc.h>

using namespace PLOQ;

// Every tenth brick, all over the model.
static double TimeRemoving(const StorageScene2& model) {
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    double bestMs = 1e9;
    for (int run = 0; run < 3; ++run) {
        const RefPointer<Scene> scene = MakeScene(model, *brickConnect);
        BasicArray<RefPointer<Brick>> removed;
        for (unsigned i = 0; i < scene->GetBricks().Size(); i += 10)
            removed.PushBack(scene->GetBricks()[i]);
        const auto start = std::chrono::steady_clock::now();
        scene->RemoveBricks(removed);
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

FIGURE("Memory of a 2 x 4 brick in a scene", Report("KB")) {
    const RefPointer<StorageScene2> model = MakeWall(10000);
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    const std::size_t before = mallinfo2().uordblks;
    const RefPointer<Scene> scene = MakeScene(*model, *brickConnect);
    return static_cast<double>(mallinfo2().uordblks - before) / 1024 / scene->GetBricks().Size();
}
