#pragma once
#include "Connectivity/ConnectionField.h"

namespace PLOQ {
// The fields that are one point, their frame's origin: balls, hinges and fixed fields. Each takes one partner.
class ConnectionFieldPointHelper : public ConnectionField {
public:
    // Two of them are together while they are less than this apart.
    static constexpr float Leeway = 0.04f;

    bool CanConnectCells(int cell, const ConnectionField& other, int otherCell) const override;
    bool IsFull() const override { return connectionCount > 0; }
    int SnapNearest(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld,
                    float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const override;
    int SnapAlongRay(const Matrix3D& world, const ConnectionField& moving, const Matrix3D& movingWorld, const Ray& ray,
                     float maxDistanceSquared, float& distanceSquared, Matrix3D& aligned) const override;
    void AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                         PickerAccumulator& picks) const override;
    bool PickByRay(const Matrix3D& world, const Ray& ray, float maxDistanceSquared, float& distanceSquared, int& cell,
                   Matrix3D& offset) const override;

protected:
    using ConnectionField::ConnectionField;

    static bool AreTogether(const Matrix3D& world, const Matrix3D& otherWorld);
    // How near another field must come, or seem to come, to snap on.
    virtual float GetCaptureDistanceSquared() const { return 0.4f; }
    // Turns the moving field to fit on this one and answers how they connect. `aligned` comes with its present world;
    // its place doesn't count.
    virtual int Align(const Matrix3D& world, const ConnectionFieldPointHelper& moving, Matrix3D& aligned) const = 0;
    void RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) override;
    void ForgetConnection(ConnectionField& other, const ConnectionIndices& indices) override;

private:
    int SnapHere(const Matrix3D& world, const ConnectionFieldPointHelper& moving, const Matrix3D& movingWorld,
                 Matrix3D& aligned) const;

    // Snapping makes no second one, but bricks that are put in one place by other means do.
    int connectionCount = 0;
};
}
