#pragma once
#include "App/Modes/Mode.h"

namespace PLOQ {
class QMZSkybox;

// The model alone on a sky, without the ground. It moves nothing.
class ViewMode : public Mode {
public:
    explicit ViewMode(const Workspace& shared);
    ~ViewMode() override;

    bool Create() override;
    void Enter() override;
    void Leave() override;

private:
    static void SelectNextEffect();

    RefPointer<QMZSkybox> skybox; // loaded when it is first shown
    bool wasGridShown = true;
};
}
