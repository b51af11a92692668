/*
 * Gives fields that consist of a single point their snapping, picking and count of partners. Both
 * ways of snapping check the distance and then go through SnapHere, where the derived class's
 * Align settles the turn and the rule. RecordConnection and ForgetConnection keep the counts of
 * both fields, and a field with a count above zero is full, which takes it out of snapping and
 * picking.
 */
#include "Connectivity/ConnectionFieldPointHelper.h"
#include "Foundation/Lines.h"

namespace PLOQ {
bool ConnectionFieldPointHelper::CanConnectCells(int, const ConnectionField& other, int) const {
    // The cell numbers are ignored, as there is only one point on either side.
    return CanConnect(other) && !IsFull() && !other.IsFull();
}

bool ConnectionFieldPointHelper::AreTogether(const Matrix3D& world, const Matrix3D& otherWorld) {
    // Compares squares, which saves a root: the limit is 0.04 * 0.04 = 0.0016.
    return Matrix3D::DistanceSquaredOfPositions(world, otherWorld) < Leeway * Leeway;
}

int ConnectionFieldPointHelper::SnapNearest(const Matrix3D& world, const ConnectionField& moving,
                                            const Matrix3D& movingWorld, float maxDistanceSquared,
                                            float& distanceSquared, Matrix3D& aligned) const {
    const auto* point = AsSameType<ConnectionFieldPointHelper>(moving);
    if (!point || IsFull() || point->IsFull())
        return Unrelated;
    const float distance = Matrix3D::DistanceSquaredOfPositions(world, movingWorld);
    // Both limits hold: the caller's and the field's own. With the default of 0.4 for the squared
    // capture distance, the points must be within about 0.63.
    if (!(distance < maxDistanceSquared && distance < GetCaptureDistanceSquared()))
        return Unrelated;
    distanceSquared = distance;
    return SnapHere(world, *point, movingWorld, aligned);
}

int ConnectionFieldPointHelper::SnapAlongRay(const Matrix3D& world, const ConnectionField& moving,
                                             const Matrix3D& movingWorld, const Ray& ray, float maxDistanceSquared,
                                             float& distanceSquared, Matrix3D& aligned) const {
    const auto* point = AsSameType<ConnectionFieldPointHelper>(moving);
    if (!point || IsFull() || point->IsFull())
        return Unrelated;
    const Vector3 place = world.GetPosition();
    const float distance = Vector3::DistanceSquared(ray.origin, place);
    // Runs from the eye through the moving origin. The moving point may thus be far in front of
    // this one or behind it and still snap, if the two seem close from the eye.
    Vector3 sight = movingWorld.GetPosition() - ray.origin;
    sight.Normalize();
    if (!(distance < maxDistanceSquared &&
          DistanceSquaredToRay({ray.origin, sight}, place) < GetCaptureDistanceSquared()))
        return Unrelated;
    // The distance from the eye to this field, not the gap between the two fields.
    distanceSquared = distance;
    return SnapHere(world, *point, movingWorld, aligned);
}

int ConnectionFieldPointHelper::SnapHere(const Matrix3D& world, const ConnectionFieldPointHelper& moving,
                                         const Matrix3D& movingWorld, Matrix3D& aligned) const {
    // Align needs the present turn to start from. The position is set after it, so whatever Align
    // does to the place is overwritten.
    aligned = movingWorld;
    const int rule = Align(world, moving, aligned);
    aligned.SetPosition(world.GetPosition());
    return rule;
}

void ConnectionFieldPointHelper::AccumulatePicks(const Matrix3D& world, const Vector3& point, float maxDistanceSquared,
                                                 PickerAccumulator& picks) const {
    const float distanceSquared = Vector3::DistanceSquared(point, world.GetPosition());
    // The point is cell 0 at the frame's origin, and the subtype stands where planar fields give
    // the cell's type.
    if (!IsFull() && distanceSquared <= maxDistanceSquared)
        picks.Add({this, 0, Vector3(), GetSubtype(), distanceSquared});
}

bool ConnectionFieldPointHelper::PickByRay(const Matrix3D& world, const Ray& ray, float maxDistanceSquared,
                                           float& distanceSquared, int& cell, Matrix3D& offset) const {
    if (IsFull())
        return false;
    const Vector3 place = world.GetPosition();
    distanceSquared = Vector3::DistanceSquared(ray.origin, place);
    if (!(distanceSquared < maxDistanceSquared))
        return false;
    cell = 0;
    offset.SetIdentity();
    // Within 0.4 of the ray. The outputs are already written here, so they mean something only
    // when the answer is true.
    return DistanceSquaredToRay(ray, place) < 0.16f;
}

void ConnectionFieldPointHelper::RecordConnection(ConnectionField& other, const ConnectionIndices&, Attributes&) {
    ++connectionCount;
    // The cast is unchecked, so the other field must be a point field as well.
    ++static_cast<ConnectionFieldPointHelper&>(other).connectionCount;
}

void ConnectionFieldPointHelper::ForgetConnection(ConnectionField& other, const ConnectionIndices&) {
    // Needs one earlier RecordConnection for each call. With two partners recorded the count goes
    // from 2 to 1, and the field rightly stays full until the second is forgotten.
    --connectionCount;
    --static_cast<ConnectionFieldPointHelper&>(other).connectionCount;
}
}
