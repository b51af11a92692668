#pragma once
#include "Foundation/Ray.h"
#include "Foundation/Vector3.h"

// The nearest places among points, lines, rays and segments.
namespace PLOQ {
// The point of the segment from a to b that is nearest to p.
Vector3 ClosestPointOnSegment(const Vector3& a, const Vector3& b, const Vector3& p);

// Here a line or ray is given by an origin and a direction of length 1.
float DistanceSquaredToRay(const Ray& ray, const Vector3& p);
Vector3 ProjectOntoLine(const Vector3& origin, const Vector3& direction, const Vector3& p);
float DistanceToLine(const Vector3& origin, const Vector3& direction, const Vector3& p);

// Two lines, each through two points, are nearest at a0 + s * (a1 - a0) and b0 + t * (b1 - b0). False, with nothing
// written, when they are parallel.
bool LineLineParameters(const Vector3& a0, const Vector3& a1, const Vector3& b0, const Vector3& b1, float& s, float& t);
bool ClosestPointsOfLines(const Vector3& a0, const Vector3& a1, const Vector3& b0, const Vector3& b1, Vector3& pointA,
                          Vector3& pointB, float& s, float& t);

// Two segments are nearest at a0 + s * u and b0 + t * v, with s and t from 0 to 1. False, with nothing written, when
// they are parallel.
bool SegmentSegmentParameters(const Vector3& a0, const Vector3& u, const Vector3& b0, const Vector3& v, float& s,
                              float& t);
// The same for parallel segments too, where one of the nearest places is taken. Here s and t are fractions of the way
// from a0 to a1 and from b0 to b1.
void ClosestParamsOfSegmentsByEnds(const Vector3& a0, const Vector3& a1, const Vector3& b0, const Vector3& b1, float& s,
                                   float& t);
// Here the directions have length 1, and s and t are distances along them.
void ClosestParamsBetweenSegments(const Vector3& a0, const Vector3& directionA, float lengthA, const Vector3& b0,
                                  const Vector3& directionB, float lengthB, float& s, float& t);

// Between a ray and the segment from s0 to s1. Where the nearest places of their lines lie beyond an end, the end
// itself is taken, so that the answer may be a little too large.
float DistanceSquaredRaySegment(const Ray& ray, const Vector3& s0, const Vector3& s1);
}
