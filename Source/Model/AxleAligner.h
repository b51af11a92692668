#pragma once
#include "Model/Aligner.h"

namespace PLOQ {
class ConnectionFieldAxle;

// Brings an axle and a hole into line and pushes one into the other, or clips them together from the side.
class AxleAligner : public Aligner {
public:
    using Aligner::Aligner;

    void Start() override;
    void Abort() override;
    bool IsDone() const override { return state == Done; }
    void Step(float seconds) override;

private:
    enum State { New, Approaching, LiningUp, Locked, Done };
    // Which of the two is a clip that the other one is pressed into.
    enum Grip { TargetGrips, MovingGrips, NobodyGrips };

    struct Geometry {
        // In the frame of the pulled body: the point that it is pulled by, and its axis.
        Vector3 pullPoint, axisPoint, axis;
        // In the world: where it comes from, the axis that it comes to, and where on that it comes to rest.
        Vector3 approach, targetAxisPoint, targetAxis, rest;
        Vector3 gripDirection; // the way into the clip, in the frame of whoever has it
        Grip grip = NobodyGrips;

        bool AlmostEqual(const Geometry& other) const;
    };
    const ConnectionFieldAxle& GetTargetAxle() const;
    const ConnectionFieldAxle& GetMovingAxle() const;
    Geometry ComputeGeometry() const;
    // Whether the moving axle lies in the target's direction when it enters at the target's start or at its end.
    bool EntersInDirection(bool atStart, bool isInDirection) const;
    // How far its start then comes to rest from the target's start.
    float FindRest(bool sameDirection, float wanted) const;

    bool IsInLine() const;
    void Approach();
    void LineUp(float gripDistance);
    void Lock();

    State state = New;
    Geometry geometry;
};
}
