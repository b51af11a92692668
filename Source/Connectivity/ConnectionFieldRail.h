#pragma once
#include "Connectivity/ConnectionFieldLineHelper.h"

namespace PLOQ {
// A rail, or what runs on it. It goes along the negative Z axis of its frame, its Y axis stands on the track, and its
// ends are never capped. The odd side takes one partner, the even side any number. Its joint has bounds that keep
// the two on each other.
class ConnectionFieldRail : public ConnectionFieldLineHelper {
public:
    ConnectionFieldRail(const Matrix3D& transformation, int subtype, float length);

    Vector3 GetDirection(const Matrix3D& world) const override;

    RefPointer<ConnectionField> Clone() const override;
    bool CanConnectCells(int cell, const ConnectionField& other, int otherCell) const override;
    bool IsFull() const override;
    int TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                       ConnectionIndices* indices) const override;
    void GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                       JointFrame& frame) const override;
    int GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const override;
    void AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                         PickerAccumulator& picks) const override;

private:
    void RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) override;
    float GetMaxGapSquared() const override { return 3; }
    int Align(const Matrix3D& world, const ConnectionFieldLineHelper& moving, const Matrix3D& movingWorld,
              bool sameDirection, float offset, Matrix3D& aligned) const override;
};

RefPointer<ConnectionFieldRail> CreateRailConnectionField(const Matrix3D& transformation, int subtype, float length);
}
