/*
 * Decides when two rails sit on each other, describes the sliding joint between them, and lays a
 * moving rail along a fixed one. TestConnection compares the two placements and notes in the
 * indices whether the rails run opposite ways. GetJointFrame and RecordConnection read that flag,
 * so they need indices filled by a test. Align builds a placement and puts it through the same
 * overlap test.
 */
#include "Connectivity/ConnectionFieldRail.h"
#include "Connectivity/Turns.h"

namespace PLOQ {
ConnectionFieldRail::ConnectionFieldRail(const Matrix3D& transformation, int subtype, float length)
    : ConnectionFieldLineHelper(transformation, Rail, subtype, {.length = length}) {}

Vector3 ConnectionFieldRail::GetDirection(const Matrix3D& world) const {
    return -world.GetAxisZ();
}

RefPointer<ConnectionField> ConnectionFieldRail::Clone() const {
    return new ConnectionFieldRail(*this);
}

bool ConnectionFieldRail::CanConnectCells(int, const ConnectionField& other, int) const {
    return other.GetFieldType() == Rail && other.IsOddSide() != IsOddSide();
}

bool ConnectionFieldRail::IsFull() const {
    return IsOddSide() && GetConnectionCount() > 0;
}

int ConnectionFieldRail::TestConnection(const Matrix3D& world, const ConnectionField& other, const Matrix3D& otherWorld,
                                        ConnectionIndices* indices) const {
    // Y must agree in sign too: a rail upside down is unrelated, while one turned half about Y can
    // still pass.
    if (!CanConnect(other) || !world.GetAxisY().AlmostEqual(otherWorld.GetAxisY(), 0.01f))
        return Unrelated;
    const Vector3 direction = GetDirection(world), otherDirection = GetDirection(otherWorld);
    const bool sameDirection = direction.AlmostEqual(otherDirection, 0.01f);
    if (!sameDirection && !direction.AlmostEqual(-otherDirection, 0.01f))
        return Unrelated;
    // Parallel is not enough: without this, two tracks side by side would count as one line.
    if (!Vector3::IsPointNearLine(direction, world.GetPosition(), otherWorld.GetPosition(), 0.01f))
        return Unrelated;
    if (indices)
        indices->flipped = !sameDirection;
    return TestOverlap(world, static_cast<const ConnectionFieldRail&>(other), otherWorld, sameDirection);
}

void ConnectionFieldRail::GetJointFrame(bool ofThis, const ConnectionField& other, const ConnectionIndices& indices,
                                        JointFrame& frame) const {
    const Matrix3D& place = ofThis ? GetTransformation() : other.GetTransformation();
    // Both sides look the same way along the track.
    frame = {place.GetAxisY(), indices.flipped && !ofThis ? place.GetAxisZ() : -place.GetAxisZ(), place.GetPosition()};
}

void ConnectionFieldRail::RecordConnection(ConnectionField& other, const ConnectionIndices& indices,
                                           Attributes& joint) {
    // The base goes first, so that the frames and bounds set below are what stays in the joint.
    ConnectionFieldLineHelper::RecordConnection(other, indices, joint);
    GetJointFrame(true, other, indices, joint.a);
    GetJointFrame(false, other, indices, joint.b);
    // Linear bounds are told along the axis.
    for (JointFrame* frame : {&joint.a, &joint.b})
        std::swap(frame->axis, frame->normal);
    // They say how far along this field the other one starts. At both of them the two still overlap by this much.
    constexpr float overlap = 0.2f;
    const float otherLength = static_cast<const ConnectionFieldRail&>(other).GetLength();
    // A flipped rail has its start at the far end, hence the shift by its length. With length 4
    // here and 2 there, the bounds are -1.8 and 3.8, or 0.2 and 5.8 when flipped.
    const float shift = indices.flipped ? otherLength : 0;
    joint.lowerLinearBound = shift - otherLength + overlap;
    joint.upperLinearBound = shift + GetLength() - overlap;
    joint.hasLinearBounds = true;
}

int ConnectionFieldRail::GetConnectionKind(const ConnectionField&, const ConnectionIndices&) const {
    return Movable;
}

void ConnectionFieldRail::AccumulatePicks(const Matrix3D&, const Vector3&, float, PickerAccumulator&) const {}

int ConnectionFieldRail::Align(const Matrix3D& world, const ConnectionFieldLineHelper& moving, const Matrix3D&,
                               bool sameDirection, float offset, Matrix3D& aligned) const {
    // Starting from the fixed placement gets Y and the line right at once, and the half turn keeps
    // Y. The offset is used as it comes, without rounding.
    aligned = world;
    if (!sameDirection)
        TurnHalfAboutY(aligned);
    aligned.Translate(GetDirection(world) * offset);
    return TestOverlap(world, moving, aligned, sameDirection);
}

RefPointer<ConnectionFieldRail> CreateRailConnectionField(const Matrix3D& transformation, int subtype, float length) {
    return new ConnectionFieldRail(transformation, subtype, length);
}
}
