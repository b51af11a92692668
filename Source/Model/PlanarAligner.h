#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Plane.h"
#include "Model/Aligner.h"
#include "Physics/PhysicsCallbacks.h"

namespace PLOQ {
// Brings a knob into a place that is made for it, or the other way round: in front of the face, along its normal, and
// in.
class PlanarAligner : public Aligner {
public:
    using Aligner::Aligner;
    ~PlanarAligner() override;

    void Start() override;
    void Abort() override;
    bool IsDone() const override { return state == Done; }
    void Step(float seconds) override;

private:
    enum State { New, Lifting, Approaching, SlidingIn, Settling, Connected, BackingOut, Done };

    void ComputeGeometry();
    Vector3 GetMovingPoint() const; // in the world
    // Above the face, on the side that the moving cell comes from.
    float GetHeight() const { return surface.SignedDistance(GetMovingPoint()); }
    bool IsOnNormal(float maxDistance) const;

    // What the states begin with.
    void Lift();
    void Approach();
    void SlideOnNormal();
    void Connect();
    void BackOut();
    void FinishWithoutAligning();

    void StepSlidingIn();
    void StepSettling();
    void EnableKnob();

    State state = New;
    int stepCount = 0; // since the state began
    // Of the two cells: in the frame of the pulled body, and in the world.
    Vector3 movingPoint, movingNormal, movingRow, targetPoint, targetNormal, targetRow;
    Vector3 nearPoint, farPoint; // in front of the target
    Plane surface;
    BasicArray<PhysicsGeometryIdentifier> disabledKnob;
};
}
