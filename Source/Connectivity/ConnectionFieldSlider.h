/*
 * Declares a line field that overrides only how a pair is tested, which kind of connection it
 * makes and how it snaps, leaving the rest to the line helper.
 */
#pragma once
#include "Connectivity/ConnectionFieldLineHelper.h"

namespace PLOQ {
// A line along which bricks are pushed into place, and then sit firmly. It takes any number of partners.
class ConnectionFieldSlider : public ConnectionFieldLineHelper {
public:
    ConnectionFieldSlider(const Matrix3D& transformation, int subtype, const LineSettings& settings);

    RefPointer<ConnectionField> Clone() const override;
    // Leaves the indices untouched, even when the pair fits.
    int TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                       ConnectionIndices* indices) const override;
    int GetConnectionKind(const ConnectionField& other, const ConnectionIndices& indices) const override;

private:
    // Leaves `aligned` unwritten when the turn is too large or the caps forbid the offset.
    int Align(const Matrix3D& world, const ConnectionFieldLineHelper& moving, const Matrix3D& movingWorld,
              bool sameDirection, float offset, Matrix3D& aligned) const override;
};

RefPointer<ConnectionFieldSlider> CreateSliderConnectionField(const Matrix3D& transformation, int subtype,
                                                              const LineSettings& settings);
}
