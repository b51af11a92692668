#include "GeneratedModels.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"
#include "Support/Figure.h"
#include <stdexcept>

namespace PLOQ {
// With the test for collisions.
static void Load(const StorageScene2& model, BrickConnect& brickConnect) {
    const RefPointer<Scene> scene = brickConnect.NewScene();
    SceneLoadMap loaded;
    BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
    scene->LoadFromStorageScene2(model, loaded, unplaced, unbuilt, GetCatalogue(), nullptr, nullptr);
    if (loaded.bricks.Size() != model.bricks.Size())
        throw std::runtime_error("a brick of the model is missing");
}

static double TimeLoading(const RefPointer<StorageScene2>& model) {
    model->metas.PushBack({{}, "BrickSet", {}});
    const RefPointer<BrickConnect> brickConnect = MakeBrickConnect();
    return Bench::TimeMs([&] { Load(*model, *brickConnect); }, 5);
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
    const double size = static_cast<double>(whole->bricks.Size()) / half->bricks.Size();
    return TimeLoading(whole) / TimeLoading(half) * 2 / size;
}
}
