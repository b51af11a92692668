#pragma once
#include "Foundation/Ray.h"
#include "Foundation/Vector3.h"

// Where a ray first meets a body. All directions have length 1. False, with nothing written, when it misses.
namespace PLOQ {
// From inside, the ray meets the far side.
bool IntersectRaySphere(const Ray& ray, const Vector3& center, float radius, Vector3& point);
// A solid cylinder about the axis, which may have any length, between caps at `halfHeight` on both sides of the center.
// From inside and along the axis the ray meets nothing.
bool IntersectRayCylinder(const Ray& ray, const Vector3& center, const Vector3& axis, float halfHeight, float radius,
                          Vector3& point);
// Only triangles that show their front, where a, b and c go round counter-clockwise, are met. The point is
// origin + t * direction = (1 - u - v) * a + u * b + v * c; t is negative behind the origin.
bool IntersectRayTriangle(const Ray& ray, const Vector3& a, const Vector3& b, const Vector3& c, float& t, float& u,
                          float& v);
}
