#pragma once
#include "Instructions/BIBrickRepository.h"
#include "Instructions/BICameraChangeFinder.h"
#include "Instructions/BIProducer.h"
#include "Instructions/BIProgram.h"
#include "Instructions/BIProgress.h"

namespace PLOQ {
// All that the generators of one model share. As long as it lives, the shapes of the physics are a little smaller than
// usual, so that bricks slide past each other; it is made and ended on the main thread.
class BIEngine {
public:
    BIEngine(Scene& newScene, BIProgress& newProgress);
    ~BIEngine();

    // The substeps of weak analyzers are a last resort: they count only where no order is found without them. A
    // figure is never among them.
    bool IsDisabled(BIBrick& unit) const;

    const RefPointer<Scene> scene;
    BIProgress& progress;
    const BIProducer producer;
    BIBrickRepository repository;
    BIProgram program = BIProgramGeneric();
    BICameraChangeFinder::Settings cameraSettings;
    bool areWeakAnalyzersDisabled = false;
    // Whether what is taken apart stands on a table. Without one, bricks may come from below.
    bool isOnGround = true;
};
}
