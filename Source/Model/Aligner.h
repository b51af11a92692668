#pragma once
#include "Foundation/Matrix3D.h"
#include "Foundation/Object.h"

namespace PLOQ {
class AnchorPhysicsSolverAnchor;
class ConnectionField;
class PrimitiveElement;

// Takes over a brick that hangs on an anchor of the physics, once a free field of it has found a partner: it steers the
// anchor until the two are connected, and backs the brick out again when that fails.
//
//     aligner->Start();                  // and again whenever the pointer has moved and the fields are the same
//     while (!aligner->IsDone())         // after each step of the solver
//         aligner->Step(seconds);
//
// The anchor outlives it. Bricks are only moved; whoever ends the solver connects them.
class Aligner : public Object {
public:
    // One side of a connection.
    struct Field {
        const PrimitiveElement* element = nullptr;
        const ConnectionField* field = nullptr;
        int cell = 0; // of planar fields

        friend bool operator==(const Field&, const Field&) = default;
    };

    Aligner(const Field& newTarget, const Field& newMoving, AnchorPhysicsSolverAnchor& newAnchor)
        : anchor(newAnchor), moving(newMoving), target(newTarget) {}

    bool IsFor(const Field& otherTarget, const Field& otherMoving) const {
        return target == otherTarget && moving == otherMoving;
    }

    virtual void Start() = 0;
    virtual void Abort() = 0;
    virtual bool IsDone() const = 0;
    virtual void Step(float seconds) = 0;

protected:
    // Where the pulled body is in the world. All that is on it is told in its own frame.
    Matrix3D GetBodyTransform() const;
    Matrix3D GetMovingFrame() const; // of the field, in the body
    Matrix3D GetTargetFrame() const; // in the world

    AnchorPhysicsSolverAnchor& anchor;
    const Field moving, target;
};
}
