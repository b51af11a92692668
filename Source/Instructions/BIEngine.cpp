#include "Instructions/BIEngine.h"
#include "Model/Scene.h"

namespace PLOQ {
BIEngine::BIEngine(Scene& newScene, BIProgress& newProgress)
    : scene(&newScene), progress(newProgress), repository(newScene) {
    scene->GetPhysicsScene().SetElementTolerance(true);
}

BIEngine::~BIEngine() {
    scene->GetPhysicsScene().SetElementTolerance(false);
}

bool BIEngine::IsDisabled(const BIBrick& unit) const {
    constexpr float leastStrongWeight = 0.8f;
    return areWeakAnalyzersDisabled && unit.GetAnalyzer() && unit.GetAnalyzer()->GetWeight() < leastStrongWeight;
}
}
