#pragma once
#include "App/Modes/Mode.h"

namespace PLOQ {
// Stands for Build, without anything in it.
class BareMode : public Mode {
public:
    explicit BareMode(const Workspace& shared) : Mode(shared, "editMode", "") {}

    bool Create() override { return true; }
    void Enter() override {}
    void Leave() override {}
};
}
