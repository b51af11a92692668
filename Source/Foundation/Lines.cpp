/*
 * Finds nearest places by projecting points onto lines, and for two lines by solving two linear
 * equations for the parameters s and t. Lines and segments without length go through
 * ParametersOfPoint first, since the general formulas would divide by zero. Parallel ones have no
 * single answer: the basic solvers then return false, while ClosestParamsOfSegmentsByEnds,
 * ClosestParamsBetweenSegments and DistanceSquaredRaySegment fall back on projecting ends.
 */
#include "Foundation/Lines.h"
#include <algorithm>

namespace PLOQ {
static float Dot(const Vector3& a, const Vector3& b) {
    return Vector3::Dot(a, b);
}

static float ClampToOne(float fraction) {
    return std::clamp(fraction, 0.0f, 1.0f);
}

Vector3 ClosestPointOnSegment(const Vector3& a, const Vector3& b, const Vector3& p) {
    const Vector3 d = a - b;
    const float length = d.Length();
    // Too short to give a direction, and dividing by a length of zero would spoil the result.
    if (length < Epsilon)
        return b;
    const Vector3 u = d / length;
    // A distance from b towards a, because u has length 1.
    const float f = Dot(u, p - b);
    if (f < 0)
        return b;
    if (f > length)
        return a;
    return b + u * f;
}

float DistanceSquaredToRay(const Ray& ray, const Vector3& p) {
    const float t = Dot(ray.direction, p - ray.origin);
    // A negative t lies behind the ray's start, where the origin itself is nearest.
    return Vector3::DistanceSquared(p, t >= 0 ? ray.origin + ray.direction * t : ray.origin);
}

Vector3 ProjectOntoLine(const Vector3& origin, const Vector3& direction, const Vector3& p) {
    return origin + direction * Dot(direction, p - origin);
}

float DistanceToLine(const Vector3& origin, const Vector3& direction, const Vector3& p) {
    return Vector3::Distance(p, ProjectOntoLine(origin, direction, p));
}

// When u or v has no length, that side is a point, and the other one's place is the foot of it.
static bool ParametersOfPoint(const Vector3& a0, const Vector3& u, const Vector3& b0, const Vector3& v, float& s,
                              float& t) {
    if (v.IsNearZero()) {
        s = u.IsNearZero() ? 0 : Dot(b0 - a0, u) / u.LengthSquared();
        t = 0;
        return true;
    }
    if (u.IsNearZero()) {
        s = 0;
        t = Dot(a0 - b0, v) / v.LengthSquared();
        return true;
    }
    return false;
}

bool LineLineParameters(const Vector3& a0, const Vector3& a1, const Vector3& b0, const Vector3& b1, float& s,
                        float& t) {
    const Vector3 u = a1 - a0, v = b1 - b0, w = a0 - b0;
    if (ParametersOfPoint(a0, u, b0, v, s, t))
        return true;
    const float uu = Dot(u, u), uv = Dot(u, v), vv = Dot(v, v), uw = Dot(u, w), vw = Dot(v, w);
    // This equals uu * vv times the squared sine of the angle between the lines. For vectors of
    // length 1, a sine below about 0.0032 therefore counts as parallel.
    const float determinant = uu * vv - uv * uv;
    if (determinant < Epsilon)
        return false;
    s = (uv * vw - vv * uw) / determinant;
    // With s known, t is the foot of that point on the other line.
    t = (vw + uv * s) / vv;
    return true;
}

bool ClosestPointsOfLines(const Vector3& a0, const Vector3& a1, const Vector3& b0, const Vector3& b1, Vector3& pointA,
                          Vector3& pointB, float& s, float& t) {
    if (!LineLineParameters(a0, a1, b0, b1, s, t))
        return false;
    pointA = a0 + (a1 - a0) * s;
    pointB = b0 + (b1 - b0) * t;
    return true;
}

bool SegmentSegmentParameters(const Vector3& a0, const Vector3& u, const Vector3& b0, const Vector3& v, float& s,
                              float& t) {
    if (ParametersOfPoint(a0, u, b0, v, s, t)) {
        s = ClampToOne(s);
        t = ClampToOne(t);
        return true;
    }
    const Vector3 w = a0 - b0;
    const float a = Dot(u, u), b = Dot(u, v), c = Dot(v, v), d = Dot(u, w), e = Dot(v, w);
    const float determinant = a * c - b * b;
    if (determinant < Epsilon)
        return false;

    // Both parameters as fractions, so that nothing is divided before it is known to be needed. Start from the lines;
    // where one parameter leaves its segment, that segment's end is taken and the other parameter follows.
    float sN = b * e - c * d, sD = determinant;
    float tN = a * e - b * d, tD = determinant;
    // Held at its start, the first segment has s = 0 and t is the foot of a0, e / c. Held at its
    // end, t is the foot of a0 + u, (e + b) / c.
    if (sN < 0) {
        sN = 0;
        tN = e;
        tD = c;
    } else if (sN > sD) {
        sN = sD;
        tN = e + b;
        tD = c;
    }
    // With an end of the second segment fixed, numerator / a is that end's foot on the first. Take
    // a0 = (0, 0, 0), u = (2, 0, 0), b0 = (5, 1, 0), v = (0, 2, 0): s is first cut to 1 and tN is
    // -2, so t becomes 0; the numerator 10 exceeds a = 4, and s stays 1.
    const auto followEndOfB = [&](float numerator) {
        if (numerator < 0) {
            sN = 0;
        } else if (numerator > a) {
            sN = sD;
        } else {
            sN = numerator;
            sD = a;
        }
    };
    if (tN < 0) {
        tN = 0;
        followEndOfB(-d);
    } else if (tN > tD) {
        tN = tD;
        followEndOfB(b - d);
    }
    s = Abs(sN) < Epsilon ? 0 : sN / sD;
    t = Abs(tN) < Epsilon ? 0 : tN / tD;
    return true;
}

void ClosestParamsOfSegmentsByEnds(const Vector3& a0, const Vector3& a1, const Vector3& b0, const Vector3& b1, float& s,
                                   float& t) {
    const Vector3 u = a1 - a0, v = b1 - b0;
    if (SegmentSegmentParameters(a0, u, b0, v, s, t))
        return;
    // Neither segment is a point here, as those were answered above. The foot of b0 is clamped to
    // the first segment, and the foot of that place to the second, which gives a nearest pair
    // whether they overlap or not.
    s = ClampToOne(Dot(b0 - a0, u) / u.LengthSquared());
    t = ClampToOne(Dot(a0 + u * s - b0, v) / v.LengthSquared());
}

void ClosestParamsBetweenSegments(const Vector3& a0, const Vector3& directionA, float lengthA, const Vector3& b0,
                                  const Vector3& directionB, float lengthB, float& s, float& t) {
    if (SegmentSegmentParameters(a0, directionA * lengthA, b0, directionB * lengthB, s, t)) {
        // From fractions to distances: 0.25 of a length of 4 is 1.
        s *= lengthA;
        t *= lengthB;
        return;
    }
    // The lengths must not be negative, as std::clamp needs its bounds in order.
    s = std::clamp(Dot(directionA, b0 - a0), 0.0f, lengthA);
    t = std::clamp(Dot(directionB, a0 + directionA * s - b0), 0.0f, lengthB);
}

float DistanceSquaredRaySegment(const Ray& ray, const Vector3& s0, const Vector3& s1) {
    Vector3 onRay, onSegment;
    float alongRay, alongSegment;
    // The second point lies one unit along the ray, so alongRay is a distance and has no upper
    // limit.
    if (ClosestPointsOfLines(ray.origin, ray.origin + ray.direction, s0, s1, onRay, onSegment, alongRay,
                             alongSegment)) {
        if (alongRay < 0)
            onRay = ray.origin;
        if (alongSegment < 0)
            onSegment = s0;
        else if (alongSegment > 1)
            onSegment = s1;
        return Vector3::DistanceSquared(onRay, onSegment);
    }
    // Parallel, so both ends are equally far from the ray's line, and the first one found ahead of
    // the origin will do. With both behind, the larger value marks the end nearer to the origin.
    const float t0 = Dot(ray.direction, s0 - ray.origin), t1 = Dot(ray.direction, s1 - ray.origin);
    if (t0 >= 0)
        return Vector3::DistanceSquared(s0, ray.origin + ray.direction * t0);
    if (t1 >= 0)
        return Vector3::DistanceSquared(s1, ray.origin + ray.direction * t1);
    return Vector3::DistanceSquared(ray.origin, t0 >= t1 ? s0 : s1);
}
}
