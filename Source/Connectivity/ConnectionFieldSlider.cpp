/*
 * Tests whether two sliders fit and snaps a moving one onto a fixed one. Both ways end in
 * TestOverlap, but they treat a twist about the line differently: TestConnection blocks a pair
 * whose X axes differ, while Align accepts a rough match and makes X exact. The kind of connection
 * is Rigid for every pair, although a fitting pair tests as Movable.
 */
#include "Connectivity/ConnectionFieldSlider.h"
#include "Connectivity/RoundToMultiple.h"
#include "Connectivity/Turns.h"

namespace PLOQ {
ConnectionFieldSlider::ConnectionFieldSlider(const Matrix3D& transformation, int subtype, const LineSettings& settings)
    : ConnectionFieldLineHelper(transformation, Slider, subtype, settings) {}

RefPointer<ConnectionField> ConnectionFieldSlider::Clone() const {
    return new ConnectionFieldSlider(*this);
}

int ConnectionFieldSlider::TestConnection(const Matrix3D& world, const ConnectionField& other,
                                          const Matrix3D& otherWorld, ConnectionIndices*) const {
    bool sameDirection;
    if (!CanConnect(other) || !AreInLine(world, otherWorld, sameDirection))
        return Unrelated;
    const int rule = TestOverlap(world, static_cast<const ConnectionFieldSlider&>(other), otherWorld, sameDirection);
    if (!Connects(rule))
        return rule;
    // The tolerance is on the cosine, so X may be off by about 8 degrees before the pair blocks.
    const float cosine = Vector3::Dot(world.GetAxisX(), otherWorld.GetAxisX());
    return AlmostEqual(cosine, 1, 0.01f) ? Movable : Blocked;
}

int ConnectionFieldSlider::GetConnectionKind(const ConnectionField&, const ConnectionIndices&) const {
    return Rigid;
}

int ConnectionFieldSlider::Align(const Matrix3D& world, const ConnectionFieldLineHelper& moving,
                                 const Matrix3D& movingWorld, bool sameDirection, float offset,
                                 Matrix3D& aligned) const {
    // X stays, whichever way the moving slider goes: at most 45 degrees off.
    if (Vector3::Dot(world.GetAxisX(), movingWorld.GetAxisX()) < CosineOfLargestTurn)
        return Unrelated;
    // Steps of 0.08 count from the fixed slider's position: 0.1 becomes 0.08 and 0.13 becomes
    // 0.16. Rounding comes first, so that the caps are checked against the rounded offset.
    offset = RoundToMultiple(offset, 0.08f);
    if (!MoveBetweenCaps(*this, moving, sameDirection, offset))
        return Unrelated;
    // The half turn about X reverses Y and Z only, so X still matches as TestConnection demands.
    aligned = world;
    if (!sameDirection)
        TurnHalfAboutX(aligned);
    aligned.Translate(GetDirection(world) * offset);
    return TestOverlap(world, moving, aligned, sameDirection);
}

RefPointer<ConnectionFieldSlider> CreateSliderConnectionField(const Matrix3D& transformation, int subtype,
                                                              const LineSettings& settings) {
    return new ConnectionFieldSlider(transformation, subtype, settings);
}
}
