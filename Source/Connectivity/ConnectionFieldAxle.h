#pragma once
#include "Connectivity/ConnectionFieldLineHelper.h"

namespace PLOQ {
struct AxleSettings : LineSettings {
    bool grabbing = false;
    // Only grabbing partners may connect. It counts on the odd side of a pair only.
    bool requireGrabbing = false;
};

// An axle, a pin, or a hole that receives them. It takes any number of partners; LineConnectionRules.h has which
// subtypes fit, and how.
class ConnectionFieldAxle : public ConnectionFieldLineHelper {
public:
    ConnectionFieldAxle(const Matrix3D& transformation, int subtype, const AxleSettings& settings);

    bool IsGrabbing() const { return grabbing; }
    // Snapping moves in steps of it. That of a stepped axle is its length.
    float GetStep() const { return step; }
    // Whether the two hold each other at such steps only. Others can slide.
    bool IsSteppedWith(const ConnectionFieldAxle& partner) const;

    RefPointer<ConnectionField> Clone() const override;
    bool CanConnect(const ConnectionField& other) const override;
    bool CanConnectCells(int cell, const ConnectionField& other, int otherCell) const override;
    int TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                       ConnectionIndices* indices) const override;
    void GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                       JointFrame& frame) const override;
    int GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const override;
    int GetRotationAngle(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                         const Vector3& axis, const Vector3& reference, const Vector3& axisPoint,
                         float& angle) const override;
    bool PickByRay(const Matrix3D& world, const Ray& ray, float maxDistanceSquared, float& distanceSquared, int& cell,
                   Matrix3D& offset) const override;

private:
    // The rule for two axles on one line: whether and how they hold where they are.
    int TestFit(const Matrix3D& world, const ConnectionFieldAxle& other, const Matrix3D& otherWorld,
                bool sameDirection) const;
    // Moves the offset of a moving axle to the place where it rests. False when there is none near.
    bool SnapOffset(const ConnectionFieldAxle& moving, bool sameDirection, float& offset) const;
    int Align(const Matrix3D& world, const ConnectionFieldLineHelper& moving, const Matrix3D& movingWorld,
              bool sameDirection, float offset, Matrix3D& aligned) const override;

    float step;
    bool grabbing, requireGrabbing;
};

// Null for a subtype that doesn't exist.
RefPointer<ConnectionFieldAxle> CreateAxleConnectionField(const Matrix3D& transformation, int subtype,
                                                          const AxleSettings& settings);
}
