#pragma once
#include "Connectivity/ConnectionFieldPointHelper.h"

namespace PLOQ {
// One half of a hinge. It turns about its frame's Y axis; its angle is measured between the X axes of the two halves.
class ConnectionFieldHinge : public ConnectionFieldPointHelper {
public:
    struct AngleRange {
        float lower = 0, upper = 0; // radians
        // By how much an angle must change to lie in the range; 0 when it does.
        float GetTurnInto(float angle) const;
    };
    struct Settings {
        // Connects only with a partner whose axis points the same way. One half is enough to ask for it.
        bool oriented = false;
        // Whether the two ranges count. Only those of the even half of a pair do.
        bool hasLimits = false;
        AngleRange limits = {};        // with the axes pointing the same way
        AngleRange flippedLimits = {}; // with the axes opposite
    };

    ConnectionFieldHinge(const Matrix3D& transformation, int subtype, const Settings& newSettings);

    // Whether the axes of the present connection are opposite. Only the odd half knows.
    bool IsFlipped() const { return isFlipped; }

    RefPointer<ConnectionField> Clone() const override;
    int TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                       ConnectionIndices* indices) const override;
    void GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                       JointFrame& frame) const override;
    int GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const override;
    bool PickByRay(const Matrix3D& world, const Ray& ray, float maxDistanceSquared, float& distanceSquared, int& cell,
                   Matrix3D& offset) const override;
    LinkState GetLinkState(bool partnersOnly, std::span<const LinkRecord> records) const override;

private:
    bool IsOrientedWith(const ConnectionFieldHinge& half) const { return settings.oriented || half.settings.oriented; }
    const AngleRange& GetRange(bool flipped) const;
    int Align(const Matrix3D& world, const ConnectionFieldPointHelper& moving, Matrix3D& aligned) const override;
    void RecordConnection(ConnectionField& other, const ConnectionIndices& indices, Attributes& joint) override;
    void ForgetConnection(ConnectionField& other, const ConnectionIndices& indices) override;

    Settings settings;
    bool isFlipped = false;
};

RefPointer<ConnectionFieldHinge> CreateHingeConnectionField(const Matrix3D& transformation, int subtype,
                                                            const ConnectionFieldHinge::Settings& settings);
}
