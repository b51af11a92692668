#include "Foundation/Cone.h"

namespace PLOQ {
Cone::Cone(const Vector3& newVertex, const Vector3& newAxis, float newHalfAngle)
    : vertex(newVertex), axis(newAxis), halfAngle(newHalfAngle), cosine(Cos(newHalfAngle)), sine(Sin(newHalfAngle)),
      cosineSquared(cosine * cosine), sineSquared(sine * sine), inverseSine(1 / sine) {}

bool ConeIntersectsSphere(const Cone& cone, const Sphere& sphere) {
    // The sphere meets the cone when its center lies in the cone grown by the radius. That is the same cone moved back
    // along its axis, but with a round tip: near the vertex the distance to the vertex itself decides.
    const Vector3 grownVertex = cone.vertex - cone.axis * (sphere.radius * cone.inverseSine);
    const Vector3 fromGrown = sphere.center - grownVertex;
    const float along = Vector3::Dot(cone.axis, fromGrown);
    if (!(along > 0 && along * along >= fromGrown.LengthSquared() * cone.cosineSquared))
        return false;
    const Vector3 fromVertex = sphere.center - cone.vertex;
    const float behind = -Vector3::Dot(cone.axis, fromVertex);
    if (behind > 0 && behind * behind >= fromVertex.LengthSquared() * cone.sineSquared)
        return fromVertex.LengthSquared() <= sphere.radius * sphere.radius;
    return true;
}
}
