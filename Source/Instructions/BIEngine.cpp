#include "Instructions/BIEngine.h"
#include "Model/Scene.h"

namespace PLOQ {
// The tolerance is one for all scenes, and shapes would shrink once more each time that it is switched on.
static unsigned engineCount = 0;

BIEngine::BIEngine(Scene& newScene, BIProgress& newProgress)
    : scene(&newScene), progress(newProgress), repository(newScene) {
    ++engineCount;
    scene->GetPhysicsScene().SetElementTolerance(false);
    scene->GetPhysicsScene().SetElementTolerance(true);
}

BIEngine::~BIEngine() {
    if (--engineCount == 0)
        scene->GetPhysicsScene().SetElementTolerance(false);
}

bool BIEngine::IsDisabled(BIBrick& unit) const {
    // One that stands on a single part is found by a weak analyzer first.
    if (unit.IsSubstep() && unit.AsSubstep()->IsFigure())
        return false;
    constexpr float leastStrongWeight = 0.8f;
    return areWeakAnalyzersDisabled && unit.GetAnalyzer() && unit.GetAnalyzer()->GetWeight() < leastStrongWeight;
}
}
