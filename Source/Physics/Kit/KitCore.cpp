/*
 * Answers the questions that a separating-axis or closest-point test asks of a convex shape: its
 * stretch along an axis, its nearest point, and its face and edge directions. Spines and triangles
 * are kept as world points with a pointCount above 0; boxes and cylinders use center, axes and
 * halfSize and leave pointCount at 0. The methods pick their branch by that count or by the kind.
 * The radius of a sphere or capsule is only stored, so whoever uses the results has to add it.
 */
#include "Physics/Kit/KitCore.h"
#include <algorithm>
#include <cmath>
#include <limits>

namespace PLOQ {
// For a capsule, center is where the spine starts and not its middle, since the form runs from its
// origin along x.
KitCore::KitCore(const KitForm& form, const btTransform& place) : kind(form.kind), center(place.getOrigin()) {
    if (kind == KitForm::Kind::Round) {
        rounding = form.radius;
        points[pointCount++] = center;
        // A sphere keeps a single point, which makes its spine a zero vector and its edge count 0.
        if (form.length > 0)
            points[pointCount++] = place(btVector3(form.length, 0, 0));
        return;
    }
    halfSize = form.halfSize;
    for (int i = 0; i < 3; ++i)
        axes[i] = place.getBasis().getColumn(i);
}

KitCore::KitCore(const btVector3& a, const btVector3& b, const btVector3& c)
    : kind(KitForm::Kind::HeightField), center(a), points{a, b, c}, pointCount(3) {}

int KitCore::GetCorners(btVector3 (&corners)[8]) const {
    if (pointCount > 0)
        return std::copy_n(points, pointCount, corners) - corners;
    // A cylinder has no corners to offer, so 0 here doesn't mean an empty shape.
    if (IsCylinder())
        return 0;
    for (int corner = 0; corner < 8; ++corner) {
        corners[corner] = center;
        // Bit i of the number picks the side along axis i: corner 5, binary 101, lies at +x, -y,
        // +z.
        for (int i = 0; i < 3; ++i)
            corners[corner] += axes[i] * (corner >> i & 1 ? halfSize[i] : -halfSize[i]);
    }
    return 8;
}

void KitCore::Project(const btVector3& axis, btScalar& low, btScalar& high) const {
    if (pointCount > 0) {
        low = high = points[0].dot(axis);
        for (int i = 1; i < pointCount; ++i) {
            const btScalar place = points[i].dot(axis);
            low = std::min(low, place);
            high = std::max(high, place);
        }
        return;
    }
    const btScalar middle = center.dot(axis);
    btScalar reach;
    if (IsCylinder()) {
        // The cross product's length is the sine of the tilt, which is how much of the round end
        // shows along the axis. With radius 1, half height 2 and a unit axis 30 degrees off
        // upright, the reach is 2 * 0.866 + 1 * 0.5 = 2.23.
        reach = halfSize.y() * std::fabs(axes[1].dot(axis)) + halfSize.x() * axes[1].cross(axis).length();
    } else {
        reach = halfSize.x() * std::fabs(axes[0].dot(axis)) + halfSize.y() * std::fabs(axes[1].dot(axis)) +
                halfSize.z() * std::fabs(axes[2].dot(axis));
    }
    low = middle - reach;
    high = middle + reach;
}

static btVector3 ClosestOnSegment(const btVector3& a, const btVector3& b, const btVector3& point) {
    const btVector3 along = b - a;
    const btScalar length2 = along.length2();
    // A sphere passes the same point twice; the test for length keeps that from dividing by zero.
    return length2 > 0 ? a + along * std::clamp((point - a).dot(along) / length2, 0.0, 1.0) : a;
}

static btVector3 ClosestOnTriangle(const btVector3* corners, const btVector3& point) {
    const btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    bool inside = true;
    btVector3 nearest;
    btScalar nearest2 = std::numeric_limits<btScalar>::max();
    for (int i = 0; i < 3; ++i) {
        const btVector3 &a = corners[i], &b = corners[(i + 1) % 3];
        // Normal x edge points into the triangle, so a negative product puts the point beyond this
        // edge.
        inside = inside && normal.cross(b - a).dot(point - a) >= 0;
        const btVector3 candidate = ClosestOnSegment(a, b, point);
        if (candidate.distance2(point) < nearest2) {
            nearest = candidate;
            nearest2 = candidate.distance2(point);
        }
    }
    // The normal isn't of unit length; dividing by its squared length makes up for both uses of
    // it.
    return inside ? point - normal * ((point - corners[0]).dot(normal) / normal.length2()) : nearest;
}

btVector3 KitCore::GetClosestPoint(const btVector3& point) const {
    if (IsTriangle())
        return ClosestOnTriangle(points, point);
    if (IsRound())
        return ClosestOnSegment(points[0], points[pointCount - 1], point);
    const btVector3 way = point - center;
    btVector3 local(way.dot(axes[0]), way.dot(axes[1]), way.dot(axes[2]));
    if (IsCylinder()) {
        const btScalar away = std::hypot(local.x(), local.z());
        // Pulls the point straight toward the upright axis: radius 2 at distance 5 gives 0.4.
        // Points within the radius keep 1, also on the axis, where the distance is 0.
        const btScalar factor = away > halfSize.x() ? halfSize.x() / away : 1;
        local.setValue(local.x() * factor, std::clamp(local.y(), -halfSize.y(), halfSize.y()), local.z() * factor);
    } else {
        local.setMax(-halfSize);
        local.setMin(halfSize);
    }
    return center + axes[0] * local.x() + axes[1] * local.y() + axes[2] * local.z();
}

int KitCore::GetFaces(btVector3 (&normals)[4]) const {
    if (IsRound())
        return 0;
    if (IsCylinder()) {
        normals[0] = axes[1];
        return 1;
    }
    if (IsBox()) {
        std::copy_n(axes, 3, normals);
        return 3;
    }
    // A triangle ends at its edges too.
    normals[0] = (points[1] - points[0]).cross(points[2] - points[0]);
    for (int i = 0; i < 3; ++i)
        normals[i + 1] = normals[0].cross(points[(i + 1) % 3] - points[i]);
    return 4;
}

int KitCore::GetEdges(btVector3 (&edges)[3]) const {
    if (IsCylinder()) {
        edges[0] = axes[1];
        return 1;
    }
    if (IsBox()) {
        std::copy_n(axes, 3, edges);
        return 3;
    }
    // A triangle has three edges and wraps back to its first corner; a capsule has one, a sphere
    // none.
    const int count = IsTriangle() ? 3 : pointCount - 1;
    for (int i = 0; i < count; ++i)
        edges[i] = points[(i + 1) % pointCount] - points[i];
    return count;
}
}
