#include "Model/Joint.h"

namespace PLOQ {
// Squared for distances.
static constexpr float LineTolerance = 0.01f;

static Joint::Side Lift(const Joint::Side& side, const Matrix3D& place) {
    return {place.TransformVector(side.axis), place.TransformVector(side.normal), place.TransformPoint(side.anchor)};
}

Joint Joint::Lift(const Matrix3D& placeOfA, const Matrix3D& placeOfB, bool swapped) const {
    Joint lifted;
    lifted.kind = kind;
    if (kind == Rigid)
        return lifted;
    lifted.a = PLOQ::Lift(a, placeOfA);
    lifted.b = PLOQ::Lift(b, placeOfB);
    if (swapped)
        std::swap(lifted.a, lifted.b);
    for (const Attributes& attribute : attributes)
        lifted.attributes.PushBack(Lift(attribute, placeOfA, placeOfB, swapped));
    return lifted;
}

Joint::Attributes Joint::Lift(const Attributes& attributes, const Matrix3D& placeOfA, const Matrix3D& placeOfB,
                              bool swapped) {
    Attributes lifted = attributes;
    lifted.a = PLOQ::Lift(attributes.a, placeOfA);
    lifted.b = PLOQ::Lift(attributes.b, placeOfB);
    if (!swapped)
        return lifted;
    std::swap(lifted.a, lifted.b);
    // Seen from the other side, everything moves the other way.
    lifted.lowerAngularBound = -attributes.upperAngularBound;
    lifted.upperAngularBound = -attributes.lowerAngularBound;
    lifted.lowerLinearBound = -attributes.upperLinearBound;
    lifted.upperLinearBound = -attributes.lowerLinearBound;
    return lifted;
}

bool Joint::HasAttributes(const Attributes& attributes) {
    return attributes.hasAngularSpring || attributes.hasAngularBounds || attributes.hasLinearSpring ||
           attributes.hasLinearBounds;
}

// The axis through two points, seen from the side that both are given for.
static Joint::Side GetSideThrough(const Vector3& from, const Vector3& to) {
    Vector3 axis = to - from;
    axis.Normalize();
    Vector3 normal = Vector3::AnyPerpendicular(axis);
    normal.Normalize();
    return {axis, normal, from};
}

// Whether the hinge turns about the point.
static bool TurnsAbout(const Joint& hinge, const Vector3& point) {
    return Vector3::IsPointNearLine(hinge.a.axis, hinge.a.anchor, point, LineTolerance);
}

bool Joint::CombineMotion(const Joint& other) {
    if (kind == Hinge && other.kind == Hinge)
        return Vector3::AreLinesCoincident(a.axis, other.a.axis, other.a.anchor, a.anchor, LineTolerance);
    if (kind == Slider && other.kind == Slider)
        return Abs(Vector3::Dot(a.axis, other.a.axis)) > 0.999f;
    if (kind == Hinge && other.kind == Ball)
        return TurnsAbout(*this, other.a.anchor);
    if (kind == Ball && other.kind == Hinge) {
        if (!TurnsAbout(other, a.anchor))
            return false;
        kind = Hinge;
        a = other.a;
        b = other.b;
        return true;
    }
    if (kind != Ball || other.kind != Ball)
        return false;
    // Two balls leave the line through them to turn about, unless they are in one place.
    if (Vector3::DistanceSquared(a.anchor, other.a.anchor) < LineTolerance)
        return true;
    kind = Hinge;
    a = GetSideThrough(a.anchor, other.a.anchor);
    b = GetSideThrough(b.anchor, other.b.anchor);
    return true;
}

// What runs on several rails, one after the other or side by side, is on its track as long as it is on one of them.
static void Extend(Joint::Attributes& track, const Joint::Attributes& other) {
    // A place of the other joint is sign * place + shift, where place is that of the track's own.
    const float sign = Vector3::Dot(track.a.axis, other.a.axis) < 0 ? -1 : 1;
    const float shift = Vector3::Dot(other.b.anchor - track.b.anchor, other.b.axis) -
                        Vector3::Dot(other.a.anchor - track.a.anchor, other.a.axis);
    for (const float bound : {other.lowerLinearBound, other.upperLinearBound}) {
        track.lowerLinearBound = Min(track.lowerLinearBound, sign * (bound - shift));
        track.upperLinearBound = Max(track.upperLinearBound, sign * (bound - shift));
    }
}

void Joint::Combine(const Joint& other) {
    if (!CombineMotion(other))
        *this = {};
    else if (kind == Slider && !attributes.IsEmpty() && !other.attributes.IsEmpty())
        Extend(attributes.Front(), other.attributes.Front());
    else
        attributes.Append(other.attributes);
}
}
