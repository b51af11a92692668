#pragma once
#include "Connectivity/ConnectionFieldPointHelper.h"

namespace PLOQ {
// A ball or its socket. Two balls of a flexible subtype join the pieces of a hose or a cable: they bend, and spring
// back.
class ConnectionFieldBall : public ConnectionFieldPointHelper {
public:
    // Angles in radians.
    struct FlexSettings {
        float lowerLimit = -Pi, upperLimit = Pi;
        float swingLimit = Pi;
        float angularStiffness = 0, swingStiffness = 0;
    };

    ConnectionFieldBall(const Matrix3D& transformation, int subtype);

    bool IsFlexible() const { return static_cast<unsigned>(GetSubtype()) >= 999000; }
    // Of two flexible balls, the limits of one are enough. Without any they are the default ones.
    void SetFlex(const FlexSettings& settings);

    RefPointer<ConnectionField> Clone() const override;
    int TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                       ConnectionIndices* indices) const override;
    void GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                       JointFrame& frame) const override;
    int GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const override;

private:
    int Align(const Matrix3D& world, const ConnectionFieldPointHelper& moving, Matrix3D& aligned) const override;
    void RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) override;

    FlexSettings flex;
    bool hasFlex = false;
};

RefPointer<ConnectionFieldBall> CreateBallConnectionField(const Matrix3D& transformation, int subtype);
}
