#pragma once
#include "Model/Scene.h"

namespace PLOQ {
// Brings elements of a scene to other places, and makes the connections that they have there. Callers outside of this
// room reach it through Scene::ApplyPoses and Scene::Insert.
class ScenePoses {
public:
    using Poses = Scene::Poses;

    explicit ScenePoses(Scene& newScene) : scene(newScene) {}

    [[nodiscard]] bool Insert(const Poses& poses);
    // Like Insert, for places where the elements have been before. Never refuses.
    void PutBack(const Poses& poses);
    // After a solver has moved elements from these poses: connects them where they are. False when they don't fit; then
    // they are back.
    [[nodiscard]] bool ReconnectMoved(const Poses& before);

private:
    Scene& scene;
};
}
