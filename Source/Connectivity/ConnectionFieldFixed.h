#pragma once
#include "Connectivity/ConnectionFieldPointHelper.h"

namespace PLOQ {
// One half of a joint that holds its partner as it is.
class ConnectionFieldFixed : public ConnectionFieldPointHelper {
public:
    // With one axis, only the Y axes of the two frames must agree: the partner may be put on at any angle about it.
    // Any other number stands for all of them. One half of a pair is enough to allow it.
    ConnectionFieldFixed(const Matrix3D& transformation, int subtype, int newAxes);

    bool FitsAtAnyAngle() const { return axes == 1; }

    RefPointer<ConnectionField> Clone() const override;
    int TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                       ConnectionIndices* indices) const override;
    int GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const override;

private:
    bool FitsAtAnyAngleWith(const ConnectionField& partner) const;
    // These two are caught from far away and from almost any side.
    bool IsEager() const { return GetSubtype() == 20 || GetSubtype() == 21; }
    float GetCaptureDistanceSquared() const override { return IsEager() ? 16 : 0.4f; }
    int Align(const Matrix3D& world, const ConnectionFieldPointHelper& moving, Matrix3D& aligned) const override;

    int axes;
};

RefPointer<ConnectionFieldFixed> CreateFixedConnectionField(const Matrix3D& transformation, int subtype, int axes);
}
