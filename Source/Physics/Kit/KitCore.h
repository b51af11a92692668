#pragma once
#include "Physics/Kit/KitForm.h"

namespace PLOQ {
// A convex form as it lies in the common frame of a test, without its rounding: a box, a cylinder, the spine of a
// sphere or capsule, or a triangle of a height field.
class KitCore {
public:
    // Of any form but a height field.
    KitCore(const KitForm& form, const btTransform& place);
    KitCore(const btVector3& a, const btVector3& b, const btVector3& c);

    bool IsBox() const { return kind == KitForm::Kind::Box; }
    bool IsRound() const { return kind == KitForm::Kind::Round; }
    bool IsCylinder() const { return kind == KitForm::Kind::Cylinder; }
    bool IsTriangle() const { return kind == KitForm::Kind::HeightField; }

    btScalar GetRounding() const { return rounding; }
    const btVector3& GetCenter() const { return center; }
    const btVector3& GetUpright() const { return axes[1]; }
    // The ends of a spine, or the corners of a triangle or box. Answers how many there are.
    int GetCorners(btVector3 (&corners)[8]) const;

    // The stretch of an axis that the core covers.
    void Project(const btVector3& axis, btScalar& low, btScalar& high) const;
    btVector3 GetClosestPoint(const btVector3& point) const;

    // The directions of its faces and edges, up to sign and length. Both answer how many there are.
    int GetFaces(btVector3 (&normals)[4]) const;
    int GetEdges(btVector3 (&edges)[3]) const;

    // Where a spine starts, and the way to its other end: none for a sphere.
    const btVector3& GetSpineStart() const { return points[0]; }
    btVector3 GetSpine() const { return points[pointCount - 1] - points[0]; }

private:
    KitForm::Kind kind;
    btVector3 center;
    btVector3 axes[3]; // of boxes and cylinders
    btVector3 halfSize;
    btVector3 points[3]; // of spines and triangles
    int pointCount = 0;
    btScalar rounding = 0;
};
}
