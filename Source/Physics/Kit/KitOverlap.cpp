#include "Physics/Kit/KitOverlap.h"
#include <BulletCollision/CollisionDispatch/btBoxBoxDetector.h>
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <algorithm>
#include <cmath>
#include <limits>

namespace PLOQ {
namespace {
constexpr btScalar Nothing = -std::numeric_limits<btScalar>::max();

// Axes shorter than this, squared, come from edges that lie along each other and have no direction of their own.
constexpr btScalar Parallel = 1e-10;

// A convex body in the common frame, without its rounding.
struct Core {
    KitForm::Kind kind;
    btVector3 center;
    btVector3 axes[3]; // of boxes and cylinders
    btVector3 halfSize;
    btVector3 points[3]; // of capsules, spheres and triangles
    int pointCount = 0;
    btScalar rounding = 0;

    Core(const KitForm& form, const btTransform& place) : kind(form.kind), center(place.getOrigin()) {
        if (kind == KitForm::Kind::Round) {
            rounding = form.radius;
            points[pointCount++] = center;
            if (form.length > 0)
                points[pointCount++] = place(btVector3(form.length, 0, 0));
            return;
        }
        halfSize = form.halfSize;
        for (int i = 0; i < 3; ++i)
            axes[i] = place.getBasis().getColumn(i);
    }
    Core(const btVector3& a, const btVector3& b, const btVector3& c)
        : kind(KitForm::Kind::HeightField), center(a), points{a, b, c}, pointCount(3) {}

    bool IsBox() const { return kind == KitForm::Kind::Box; }
    bool IsRound() const { return kind == KitForm::Kind::Round; }
    bool IsCylinder() const { return kind == KitForm::Kind::Cylinder; }
    bool IsTriangle() const { return pointCount == 3; }

    void Project(const btVector3& axis, btScalar& low, btScalar& high) const {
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
            const btScalar along = axes[1].dot(axis);
            reach = halfSize.y() * std::fabs(along) + halfSize.x() * std::sqrt(std::max(0.0, 1 - along * along));
        } else {
            reach = halfSize.x() * std::fabs(axes[0].dot(axis)) + halfSize.y() * std::fabs(axes[1].dot(axis)) +
                    halfSize.z() * std::fabs(axes[2].dot(axis));
        }
        low = middle - reach;
        high = middle + reach;
    }

    btVector3 GetClosestPoint(const btVector3& point) const;

    btVector3 GetFarthestPoint(const btVector3& direction) const {
        btVector3 farthest = center;
        if (pointCount > 0) {
            for (int i = 0; i < pointCount; ++i)
                if (points[i].dot(direction) > farthest.dot(direction))
                    farthest = points[i];
            return farthest + direction * rounding;
        }
        // Ties go to the middle, so that what lies flat is held in its middle.
        for (int i = 0; i < 3; ++i) {
            const btScalar along = axes[i].dot(direction);
            if (std::fabs(along) > 1e-6)
                farthest += axes[i] * std::copysign(halfSize[i], along);
        }
        return farthest;
    }
};

btVector3 ClosestOnSegment(const btVector3& a, const btVector3& b, const btVector3& point) {
    const btVector3 along = b - a;
    const btScalar length2 = along.length2();
    return length2 > 0 ? a + along * std::clamp((point - a).dot(along) / length2, 0.0, 1.0) : a;
}

btVector3 ClosestOnTriangle(const btVector3* corners, const btVector3& point) {
    const btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    bool inside = true;
    btVector3 nearest;
    btScalar nearest2 = std::numeric_limits<btScalar>::max();
    for (int i = 0; i < 3; ++i) {
        const btVector3 &a = corners[i], &b = corners[(i + 1) % 3];
        inside = inside && normal.cross(b - a).dot(point - a) >= 0;
        const btVector3 candidate = ClosestOnSegment(a, b, point);
        if (candidate.distance2(point) < nearest2) {
            nearest = candidate;
            nearest2 = candidate.distance2(point);
        }
    }
    return inside ? point - normal * ((point - corners[0]).dot(normal) / normal.length2()) : nearest;
}

btVector3 Core::GetClosestPoint(const btVector3& point) const {
    if (IsTriangle())
        return ClosestOnTriangle(points, point);
    if (IsRound())
        return ClosestOnSegment(points[0], points[pointCount - 1], point);
    btVector3 local((point - center).dot(axes[0]), (point - center).dot(axes[1]), (point - center).dot(axes[2]));
    if (IsCylinder()) {
        const btScalar away = std::hypot(local.x(), local.z());
        const btScalar factor = away > halfSize.x() ? halfSize.x() / away : 1;
        local.setValue(local.x() * factor, std::clamp(local.y(), -halfSize.y(), halfSize.y()), local.z() * factor);
    } else {
        local.setMax(-halfSize);
        local.setMin(halfSize);
    }
    return center + axes[0] * local.x() + axes[1] * local.y() + axes[2] * local.z();
}

// The shortest way from `other` to the spine of a sphere or capsule. The distance to a convex body is a convex function
// of the place on the spine, so halving the range leads to its minimum.
btVector3 ShortestWay(const Core& round, const Core& other) {
    const btVector3 start = round.points[0], along = round.points[round.pointCount - 1] - start;
    const auto wayTo = [&](btScalar place) {
        const btVector3 point = start + along * place;
        return point - other.GetClosestPoint(point);
    };
    btScalar low = 0, high = round.pointCount > 1 ? 1 : 0;
    for (int i = 0; i < 50 && high > low; ++i) {
        // The derivative of half the squared distance is the way itself, seen along the spine.
        const btScalar middle = (low + high) / 2;
        const btScalar slope = wayTo(middle).dot(along);
        if (slope == 0)
            low = high = middle;
        else
            (slope > 0 ? high : low) = middle;
    }
    return wayTo((low + high) / 2);
}

// Keeps the axis on which the bodies overlap least: that is how deep they are in each other, or a proof that they are
// apart. False as soon as this is not more than `limit`.
struct SeparatingAxes {
    const Core &a, &b;
    btScalar limit;
    KitOverlap best{-Nothing, btVector3(0, 1, 0)};

    bool Try(btVector3 axis) {
        const btScalar length2 = axis.length2();
        if (length2 < Parallel)
            return true;
        axis /= std::sqrt(length2);
        btScalar lowA, highA, lowB, highB;
        a.Project(axis, lowA, highA);
        b.Project(axis, lowB, highB);
        const btScalar upwards = highB - lowA, downwards = highA - lowB;
        const btScalar depth = std::min(upwards, downwards);
        if (depth < best.depth)
            best = {depth, upwards < downwards ? axis : -axis};
        return depth > limit;
    }
};

int GetFaces(const Core& core, btVector3* normals) {
    if (core.IsRound())
        return 0;
    if (!core.IsTriangle()) {
        std::copy_n(core.axes, 3, normals);
        return core.IsCylinder() ? (normals[0] = core.axes[1], 1) : 3;
    }
    // A triangle ends at its edges too.
    normals[0] = (core.points[1] - core.points[0]).cross(core.points[2] - core.points[0]);
    for (int i = 0; i < 3; ++i)
        normals[i + 1] = normals[0].cross(core.points[(i + 1) % 3] - core.points[i]);
    return 4;
}

int GetEdges(const Core& core, btVector3* edges) {
    if (core.IsCylinder())
        return edges[0] = core.axes[1], 1;
    if (core.pointCount == 0)
        return std::copy_n(core.axes, 3, edges), 3;
    const int count = core.IsTriangle() ? 3 : core.pointCount - 1;
    for (int i = 0; i < count; ++i)
        edges[i] = core.points[(i + 1) % core.pointCount] - core.points[i];
    return count;
}

// The round side of a cylinder can meet the other body at any angle: try the ways to its corners and its middle.
bool TrySides(SeparatingAxes& axes, const Core& cylinder, const Core& other) {
    const auto tryPoint = [&](const btVector3& point) {
        const btVector3 way = point - cylinder.center;
        return axes.Try(way - cylinder.axes[1] * way.dot(cylinder.axes[1]));
    };
    for (int i = 0; i < other.pointCount; ++i)
        if (!tryPoint(other.points[i]))
            return false;
    if (other.IsBox())
        for (int corner = 0; corner < 8; ++corner) {
            btVector3 point = other.center;
            for (int i = 0; i < 3; ++i)
                point += other.axes[i] * (corner >> i & 1 ? other.halfSize[i] : -other.halfSize[i]);
            if (!tryPoint(point))
                return false;
        }
    return tryPoint(other.center);
}

bool Measure(const Core& a, const Core& b, btScalar limit, KitOverlap& found) {
    const btScalar rounding = a.rounding + b.rounding;
    if (a.IsRound() || b.IsRound()) {
        const btVector3 way = a.IsRound() ? ShortestWay(a, b) : -ShortestWay(b, a);
        const btScalar distance = way.length();
        if (distance > 1e-9) {
            found = {rounding - distance, way / distance};
            return found.depth > limit;
        }
    }
    // The cores themselves overlap.
    SeparatingAxes axes{a, b, limit - rounding};
    btVector3 faces[4], edgesA[3], edgesB[3];
    for (const Core* core : {&a, &b})
        for (int i = GetFaces(*core, faces); i-- > 0;)
            if (!axes.Try(faces[i]))
                return false;
    const int countA = GetEdges(a, edgesA), countB = GetEdges(b, edgesB);
    for (int i = 0; i < countA; ++i)
        for (int j = 0; j < countB; ++j)
            if (!axes.Try(edgesA[i].cross(edgesB[j])))
                return false;
    if ((a.IsCylinder() && !TrySides(axes, a, b)) || (b.IsCylinder() && !TrySides(axes, b, a)))
        return false;
    // Two spines that lie in each other have no axis: any way across will do.
    if (axes.best.depth == -Nothing) {
        const btVector3 along = a.points[a.pointCount - 1] - a.points[0] + b.points[b.pointCount - 1] - b.points[0];
        btVector3 across(0, 1, 0), other;
        if (along.length2() > 0)
            btPlaneSpace1(along.normalized(), across, other);
        axes.best = {0, across};
    }
    found = {axes.best.depth + rounding, axes.best.normal};
    return found.depth > limit;
}

// The fifteen axes of two boxes, in the frame of the first one. This is what nearly all tests come down to.
bool MeasureBoxes(const btVector3& halfA, const btTransform& placeOfA, const btVector3& halfB,
                  const btTransform& placeOfB, btScalar limit, KitOverlap& found) {
    const btVector3 offset = placeOfB.getOrigin() - placeOfA.getOrigin();
    const btMatrix3x3& basisA = placeOfA.getBasis();
    const btMatrix3x3& basisB = placeOfB.getBasis();
    btScalar r[3][3], size[3][3], t[3]; // the axes of b, their magnitudes, and the middle of b, all seen from a
    btScalar least = -Nothing;
    int leastAxis = 0;

    for (int i = 0; i < 3; ++i) {
        const btVector3 axis = basisA.getColumn(i);
        t[i] = offset.dot(axis);
        btScalar depth = halfA[i] - std::fabs(t[i]);
        for (int j = 0; j < 3; ++j) {
            r[i][j] = axis.dot(basisB.getColumn(j));
            size[i][j] = std::fabs(r[i][j]);
            depth += halfB[j] * size[i][j];
        }
        if (depth <= limit)
            return false;
        if (depth < least) {
            least = depth;
            leastAxis = i;
        }
    }
    for (int j = 0; j < 3; ++j) {
        const btScalar way = t[0] * r[0][j] + t[1] * r[1][j] + t[2] * r[2][j];
        const btScalar depth =
            halfB[j] + halfA[0] * size[0][j] + halfA[1] * size[1][j] + halfA[2] * size[2][j] - std::fabs(way);
        if (depth <= limit)
            return false;
        if (depth < least) {
            least = depth;
            leastAxis = 3 + j;
        }
    }
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j) {
            const btScalar length2 = 1 - r[i][j] * r[i][j];
            if (length2 < Parallel)
                continue;
            const int i1 = (i + 1) % 3, i2 = (i + 2) % 3, j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            const btScalar reach =
                halfA[i1] * size[i2][j] + halfA[i2] * size[i1][j] + halfB[j1] * size[i][j2] + halfB[j2] * size[i][j1];
            const btScalar way = t[i2] * r[i1][j] - t[i1] * r[i2][j];
            const btScalar depth = (reach - std::fabs(way)) / std::sqrt(length2);
            if (depth <= limit)
                return false;
            if (depth < least) {
                least = depth;
                leastAxis = 6 + 3 * i + j;
            }
        }

    btVector3 normal =
        leastAxis < 3 ? basisA.getColumn(leastAxis)
        : leastAxis < 6
            ? basisB.getColumn(leastAxis - 3)
            : basisA.getColumn((leastAxis - 6) / 3).cross(basisB.getColumn((leastAxis - 6) % 3)).normalized();
    found = {least, normal.dot(offset) > 0 ? -normal : normal};
    return true;
}

// Calls `visit` with each triangle of the field that may touch the bounds, until it answers false.
template <class Visit>
bool ForEachTriangle(const KitHeightField& field, const btTransform& place, const KitBounds& bounds, Visit&& visit) {
    const KitBounds local = bounds.In(place.inverse());
    const auto cell = [](btScalar along, btScalar size, int count) {
        return static_cast<int>(std::clamp<btScalar>(std::floor(along / size), 0, count - 2));
    };
    if (local.high.x() < 0 || local.high.z() < 0 || local.low.x() > (field.columns - 1) * field.cellX ||
        local.low.z() > (field.rows - 1) * field.cellZ)
        return true;
    const int firstColumn = cell(local.low.x(), field.cellX, field.columns);
    const int lastColumn = cell(local.high.x(), field.cellX, field.columns);
    const int lastRow = cell(local.high.z(), field.cellZ, field.rows);
    for (int row = cell(local.low.z(), field.cellZ, field.rows); row <= lastRow; ++row)
        for (int column = firstColumn; column <= lastColumn; ++column) {
            const btVector3 corners[] = {field.GetPoint(row, column), field.GetPoint(row + 1, column),
                                         field.GetPoint(row, column + 1), field.GetPoint(row + 1, column + 1)};
            btScalar lowest = corners[0].y(), highest = lowest;
            for (const btVector3& corner : corners) {
                lowest = std::min(lowest, corner.y());
                highest = std::max(highest, corner.y());
            }
            if (lowest > local.high.y() || highest < local.low.y())
                continue;
            const btVector3 a = place(corners[0]), b = place(corners[1]), c = place(corners[2]), d = place(corners[3]);
            if (!visit(Core(a, b, c)) || !visit(Core(c, b, d)))
                return false;
        }
    return true;
}

// Follows the overlap of two bodies, one of which moves. As a function of time it is concave, so its tangent is never
// below it: going to where the tangent reaches the wanted depth can't go too far.
template <class MeasureAt>
bool Approach(const btVector3& motion, btScalar limit, MeasureAt&& measureAt, btScalar& time) {
    // What goes no deeper than this only slides along.
    constexpr btScalar graze = 1e-4;
    KitOverlap overlap = measureAt(0);
    const btScalar wanted = std::max(overlap.depth, limit) + graze;
    btScalar now = 0;
    for (int i = 0; i < 100; ++i) {
        const btScalar speed = -overlap.normal.dot(motion);
        if (overlap.depth >= wanted - 1e-9) {
            // Back to where it went beyond the limit.
            time = speed > 0 ? std::max(0.0, now - graze / speed) : now;
            return true;
        }
        if (speed <= 0)
            return false;
        now += (wanted - overlap.depth) / speed;
        if (now > 1)
            return false;
        overlap = measureAt(now);
    }
    return false;
}
}

bool FindOverlap(const KitForm& a, const btTransform& placeOfA, const KitForm& b, const btTransform& placeOfB,
                 btScalar limit, KitOverlap& found) {
    if (a.kind == KitForm::Kind::Box && b.kind == KitForm::Kind::Box)
        return MeasureBoxes(a.halfSize, placeOfA, b.halfSize, placeOfB, limit, found);
    if (a.kind == KitForm::Kind::HeightField) {
        if (b.kind == KitForm::Kind::HeightField || !FindOverlap(b, placeOfB, a, placeOfA, limit, found))
            return false;
        found.normal = -found.normal;
        return true;
    }
    const Core core(a, placeOfA);
    if (b.kind != KitForm::Kind::HeightField)
        return Measure(core, Core(b, placeOfB), limit, found);

    bool any = false;
    ForEachTriangle(b.field, placeOfB, a.GetBounds().In(placeOfA), [&](const Core& triangle) {
        KitOverlap overlap;
        if (Measure(core, triangle, any ? found.depth : limit, overlap)) {
            found = overlap;
            any = true;
        }
        return true;
    });
    return any;
}

namespace {
struct TouchResult : btDiscreteCollisionDetectorInterface::Result {
    explicit TouchResult(const TouchVisitor& newVisit) : visit(newVisit) {}
    void setShapeIdentifiersA(int, int) override {}
    void setShapeIdentifiersB(int, int) override {}
    void addContactPoint(const btVector3& normal, const btVector3& point, btScalar distance) override {
        visit(point, normal, -distance);
    }
    const TouchVisitor& visit;
};
}

void FindTouchPoints(const KitForm& a, const btTransform& placeOfA, const KitForm& b, const btTransform& placeOfB,
                     const KitOverlap& overlap, const TouchVisitor& visit) {
    if (a.kind == KitForm::Kind::Box && b.kind == KitForm::Kind::Box) {
        const btBoxShape boxA(a.halfSize), boxB(b.halfSize);
        btBoxBoxDetector detector(&boxA, &boxB);
        btDiscreteCollisionDetectorInterface::ClosestPointInput input;
        input.m_transformA = placeOfA;
        input.m_transformB = placeOfB;
        TouchResult result(visit);
        detector.getClosestPoints(input, result, nullptr);
        return;
    }
    // The farthest point of the first form against the normal; a height field has none of its own.
    if (a.kind == KitForm::Kind::HeightField)
        return FindTouchPoints(
            b, placeOfB, a, placeOfA, {overlap.depth, -overlap.normal},
            [&](const btVector3& point, const btVector3& normal, btScalar depth) { visit(point, -normal, depth); });
    visit(Core(a, placeOfA).GetFarthestPoint(-overlap.normal), overlap.normal, overlap.depth);
}

bool FindImpact(const KitForm& a, const btTransform& placeOfA, const btVector3& motion, const KitForm& b,
                const btTransform& placeOfB, btScalar limit, btScalar& time) {
    const auto placeAt = [&](btScalar when) {
        return btTransform(placeOfA.getBasis(), placeOfA.getOrigin() + motion * when);
    };
    if (b.kind != KitForm::Kind::HeightField)
        return Approach(
            motion, limit,
            [&](btScalar when) {
                KitOverlap overlap;
                FindOverlap(a, placeAt(when), b, placeOfB, Nothing, overlap);
                return overlap;
            },
            time);

    // In steps of a cell, so that a long way leads over a line of triangles, not over all of them.
    const btScalar cell = std::min(b.field.cellX, b.field.cellZ);
    const int steps = std::clamp(static_cast<int>(motion.length() / (4 * cell)), 1, 10000);
    for (int step = 0; step < steps; ++step) {
        KitBounds bounds = a.GetBounds().In(placeAt(static_cast<btScalar>(step) / steps));
        const btScalar end = static_cast<btScalar>(step + 1) / steps;
        bounds.Add(a.GetBounds().In(placeAt(end)));
        bool hit = false;
        ForEachTriangle(b.field, placeOfB, bounds, [&](const Core& triangle) {
            btScalar impact;
            const bool meets = Approach(
                motion, limit,
                [&](btScalar when) {
                    KitOverlap overlap;
                    Measure(Core(a, placeAt(when)), triangle, Nothing, overlap);
                    return overlap;
                },
                impact);
            // What it meets later may not be the first thing there.
            if (meets && impact <= end && (!hit || impact < time)) {
                time = impact;
                hit = true;
            }
            return true;
        });
        if (hit)
            return true;
    }
    return false;
}
}
