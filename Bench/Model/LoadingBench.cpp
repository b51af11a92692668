#include "Model/Scene.h"
#include "Support/Figure.h"
#include "Support/Model/GeneratedModels.h"

namespace PLOQ {
// All that it takes, with the test for collisions and the end of the scene.
static double TimeLoading(const RefPointer<StorageScene2>& model) {
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    return Bench::TimeMs([&] { MakeScene(*model, *brickConnect, true); }, 5);
}

FIGURE("Loading a wall of 10,000 bricks", AtMost(1000, "ms")) {
    return TimeLoading(MakeWall(10000));
}

FIGURE("Loading a castle of 10,000 bricks", AtMost(1000, "ms")) {
    return TimeLoading(MakeCastle(10000));
}

FIGURE("Loading a machine with 500 joints", Report("ms")) {
    return TimeLoading(MakeMachine(500));
}

FIGURE("Loading 20,000 bricks, compared with 10,000", AtMost(2.3)) {
    const RefPointer<StorageScene2> half = MakeCastle(10000), whole = MakeCastle(20000);
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    const double ratio = Bench::TimeRatio([&] { MakeScene(*whole, *brickConnect, true); },
                                          [&] { MakeScene(*half, *brickConnect, true); }, 7);
    // The castles are only about as large as that.
    return ratio * 2 * half->bricks.Size() / whole->bricks.Size();
}
}
