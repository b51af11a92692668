#pragma once
#include "Foundation/BasicArray.h"
#include "Physics/Kit/KitJoint.h"

namespace PLOQ {
class BaseBrickPhysicsConnectionHelper;

// Keep a model in shape while a solver drags it along: each hinge and ball gets a spring that draws it back to the
// angle that it had in the beginning, and gives way when it must. Joints with springs of their own need none.
class KitConnectionSpringMirrors {
public:
    // A stiff joint is to keep its angle. An even one has to turn, and shares that with the others.
    enum class Kind { Stiff, Even };
    void Add(KitWorld& world, BaseBrickPhysicsConnectionHelper& connection, Kind kind);
    // Balls have had other joints meanwhile; they get their own ones back.
    void Clear();

    // Bends the even hinges a little.
    void Bend();
    // Soft enough for a long way through obstacles.
    void Soften();
    // Strong near the old angle and weak far from it, to find back into shape in the end.
    void Retune();

private:
    struct Mirror {
        BaseBrickPhysicsConnectionHelper* connection;
        std::unique_ptr<KitJoint> joint;
        bool isBall;
        Kind kind;
    };
    std::vector<Mirror> mirrors;
};
}
