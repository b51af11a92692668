#include "Physics/Kit/KitOverlap.h"
#include "Physics/Kit/KitCore.h"
#include <BulletCollision/CollisionDispatch/btBoxBoxDetector.h>
#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <algorithm>
#include <cmath>
#include <limits>

namespace PLOQ {
static constexpr btScalar Nothing = -std::numeric_limits<btScalar>::max();

// Axes shorter than this, squared, come from edges that lie along each other and have no direction of their own.
static constexpr btScalar Parallel = 1e-10;

// The shortest way from `other` to the spine of a sphere or capsule. The distance to a convex body is a convex function
// of the place on the spine, so halving the range leads to its minimum.
static btVector3 ShortestWay(const KitCore& round, const KitCore& other) {
    const btVector3 spine = round.GetSpine();
    const auto wayTo = [&](btScalar place) {
        const btVector3 point = round.GetSpineStart() + spine * place;
        return point - other.GetClosestPoint(point);
    };
    btScalar low = 0, high = spine.isZero() ? 0 : 1;
    for (int i = 0; i < 50 && high > low; ++i) {
        // The derivative of half the squared distance is the way itself, seen along the spine.
        const btScalar middle = (low + high) / 2;
        const btScalar slope = wayTo(middle).dot(spine);
        if (slope == 0)
            low = high = middle;
        else
            (slope > 0 ? high : low) = middle;
    }
    return wayTo((low + high) / 2);
}

namespace {
// Keeps the axis on which the cores overlap least: that is how deep they are in each other, or a proof that they are
// apart.
struct SeparatingAxes {
    const KitCore &a, &b;
    btScalar limit;
    KitOverlap best{-Nothing, btVector3(0, 1, 0)};

    // False when they don't overlap by more than the limit.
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

    bool TryFacesAndEdges() {
        btVector3 faces[4], edgesA[3], edgesB[3];
        for (const KitCore* core : {&a, &b})
            for (int i = core->GetFaces(faces); i-- > 0;)
                if (!Try(faces[i]))
                    return false;
        const int countA = a.GetEdges(edgesA), countB = b.GetEdges(edgesB);
        for (int i = 0; i < countA; ++i)
            for (int j = 0; j < countB; ++j)
                if (!Try(edgesA[i].cross(edgesB[j])))
                    return false;
        return true;
    }

    // The round side of a cylinder can meet the other body at any angle: try the ways to its corners and its middle.
    bool TrySides(const KitCore& cylinder, const KitCore& other) {
        btVector3 points[8];
        int count = other.GetCorners(points);
        if (count < 8)
            points[count++] = other.GetCenter();
        return std::all_of(points, points + count, [&](const btVector3& point) {
            const btVector3 way = point - cylinder.GetCenter();
            return Try(way - cylinder.GetUpright() * way.dot(cylinder.GetUpright()));
        });
    }
};
}

static bool Measure(const KitCore& a, const KitCore& b, btScalar limit, KitOverlap& found) {
    const btScalar rounding = a.GetRounding() + b.GetRounding();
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
    if (!axes.TryFacesAndEdges() || (a.IsCylinder() && !axes.TrySides(a, b)) ||
        (b.IsCylinder() && !axes.TrySides(b, a)))
        return false;
    if (axes.best.depth == -Nothing) {
        // Two spines that lie in each other have no axis: any way across will do.
        const btVector3 along = a.GetSpine() + b.GetSpine();
        btVector3 across(0, 1, 0), other;
        if (!along.fuzzyZero())
            btPlaneSpace1(along.normalized(), across, other);
        axes.best = {0, across};
    }
    found = {axes.best.depth + rounding, axes.best.normal};
    return found.depth > limit;
}

// The fifteen axes of two boxes, in the frame of the first one. This is what nearly all tests come down to.
static bool MeasureBoxes(const btVector3& halfA, const btTransform& placeOfA, const btVector3& halfB,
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
            // Nothing here counts on b's axes being of length 1 or at right angles. Where edges are nearly parallel,
            // the axis across them is mostly rounding; but any axis tells the truth if both boxes are measured on it.
            const int i1 = (i + 1) % 3, i2 = (i + 2) % 3, j1 = (j + 1) % 3, j2 = (j + 2) % 3;
            const btScalar length2 = r[i1][j] * r[i1][j] + r[i2][j] * r[i2][j];
            if (length2 < Parallel)
                continue;
            const auto getReachOfB = [&](int k) {
                return halfB[k] * std::fabs(r[i2][k] * r[i1][j] - r[i1][k] * r[i2][j]);
            };
            const btScalar reach =
                halfA[i1] * size[i2][j] + halfA[i2] * size[i1][j] + getReachOfB(j1) + getReachOfB(j2);
            const btScalar way = t[i2] * r[i1][j] - t[i1] * r[i2][j];
            const btScalar depth = (reach - std::fabs(way)) / std::sqrt(length2);
            if (depth <= limit)
                return false;
            if (depth < least) {
                least = depth;
                leastAxis = 6 + 3 * i + j;
            }
        }

    const auto getAcross = [&](int i, int j) {
        const int i1 = (i + 1) % 3, i2 = (i + 2) % 3;
        return (basisA.getColumn(i2) * r[i1][j] - basisA.getColumn(i1) * r[i2][j]).normalized();
    };
    const btVector3 normal = leastAxis < 3   ? basisA.getColumn(leastAxis)
                             : leastAxis < 6 ? basisB.getColumn(leastAxis - 3)
                                             : getAcross((leastAxis - 6) / 3, (leastAxis - 6) % 3);
    found = {least, normal.dot(offset) > 0 ? -normal : normal};
    return true;
}

// Calls `visit` with each triangle of the field that may touch the bounds.
template <class Visit>
static void ForEachTriangle(const KitHeightField& field, const btTransform& place, const KitBounds& bounds,
                            Visit&& visit) {
    const KitBounds local = bounds.In(place.inverse());
    if (local.high.x() < 0 || local.high.z() < 0 || local.low.x() > (field.columns - 1) * field.cellX ||
        local.low.z() > (field.rows - 1) * field.cellZ)
        return;
    const auto cell = [](btScalar along, btScalar size, int count) {
        return static_cast<int>(std::clamp<btScalar>(std::floor(along / size), 0, count - 2));
    };
    const int firstColumn = cell(local.low.x(), field.cellX, field.columns);
    const int lastColumn = cell(local.high.x(), field.cellX, field.columns);
    const int lastRow = cell(local.high.z(), field.cellZ, field.rows);
    for (int row = cell(local.low.z(), field.cellZ, field.rows); row <= lastRow; ++row)
        for (int column = firstColumn; column <= lastColumn; ++column) {
            const btVector3 corners[] = {field.GetPoint(row, column), field.GetPoint(row + 1, column),
                                         field.GetPoint(row, column + 1), field.GetPoint(row + 1, column + 1)};
            const auto [lowest, highest] =
                std::minmax({corners[0].y(), corners[1].y(), corners[2].y(), corners[3].y()});
            if (lowest > local.high.y() || highest < local.low.y())
                continue;
            // Parted as the ground is drawn.
            const btVector3 b = place(corners[1]), c = place(corners[2]);
            visit(KitCore(place(corners[0]), b, c));
            visit(KitCore(c, b, place(corners[3])));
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
    const KitCore core(a, placeOfA);
    if (b.kind != KitForm::Kind::HeightField)
        return Measure(core, KitCore(b, placeOfB), limit, found);

    bool any = false;
    ForEachTriangle(b.field, placeOfB, a.GetBounds().In(placeOfA), [&](const KitCore& triangle) {
        KitOverlap overlap;
        if (!Measure(core, triangle, any ? found.depth : limit, overlap))
            return;
        found = overlap;
        any = true;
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

static void FindTouchPointsOfBoxes(const KitForm& a, const btTransform& placeOfA, const KitForm& b,
                                   const btTransform& placeOfB, const TouchVisitor& visit) {
    const btBoxShape boxA(a.halfSize), boxB(b.halfSize);
    btBoxBoxDetector detector(&boxA, &boxB);
    btDiscreteCollisionDetectorInterface::ClosestPointInput input;
    input.m_transformA = placeOfA;
    input.m_transformB = placeOfB;
    TouchResult result(visit);
    detector.getClosestPoints(input, result, nullptr);
}

void FindTouchPoints(const KitForm& a, const btTransform& placeOfA, const KitForm& b, const btTransform& placeOfB,
                     const KitOverlap& overlap, const TouchVisitor& visit) {
    const bool aIsBox = a.kind == KitForm::Kind::Box;
    if (aIsBox && b.kind == KitForm::Kind::Box)
        return FindTouchPointsOfBoxes(a, placeOfA, b, placeOfB, visit);
    // Whoever is rounder tells where they touch.
    if (a.kind == KitForm::Kind::HeightField || (aIsBox && b.kind != KitForm::Kind::HeightField))
        return FindTouchPoints(
            b, placeOfB, a, placeOfA, {overlap.depth, -overlap.normal},
            [&](const btVector3& point, const btVector3& normal, btScalar depth) { visit(point, -normal, depth); });

    // The corners that are in the other form: an even body stands on several.
    const KitCore core(a, placeOfA);
    btScalar low, high;
    core.Project(overlap.normal, low, high);
    btVector3 corners[8];
    const int count = core.GetCorners(corners);
    for (int i = 0; i < count; ++i) {
        const btScalar depth = overlap.depth - (corners[i].dot(overlap.normal) - low);
        if (depth > 0)
            visit(corners[i] - overlap.normal * core.GetRounding(), overlap.normal, depth);
    }
    if (count == 0)
        visit(core.GetClosestPoint(core.GetCenter() - overlap.normal * a.halfSize.length()), overlap.normal,
              overlap.depth);
}

// Follows the overlap of two bodies, one of which moves. As a function of time it is concave, so its tangent is never
// below it: going to where the tangent reaches the wanted depth can't go too far.
template <class MeasureAt>
static bool Approach(const btVector3& motion, btScalar limit, MeasureAt&& measureAt, btScalar& time) {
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

// The first triangle that is met. The way is gone in steps, so that a long one leads over a line of triangles and not
// over all of them.
static bool FindImpactWithGround(const KitForm& form, const btTransform& place, const btVector3& motion,
                                 const KitForm& ground, const btTransform& placeOfGround, btScalar limit,
                                 btScalar& time) {
    const auto placeAt = [&](btScalar when) {
        return btTransform(place.getBasis(), place.getOrigin() + motion * when);
    };
    const btScalar stride = 4 * std::min(ground.field.cellX, ground.field.cellZ);
    const int steps = static_cast<int>(std::clamp(motion.length() / stride, 1.0, 10000.0));
    for (int step = 0; step < steps; ++step) {
        const btScalar end = (step + 1.0) / steps;
        KitBounds bounds = form.GetBounds().In(placeAt(step * 1.0 / steps));
        bounds.Sweep(motion / steps);
        time = 2;
        ForEachTriangle(ground.field, placeOfGround, bounds, [&](const KitCore& triangle) {
            btScalar impact;
            const auto measureAt = [&](btScalar when) {
                KitOverlap overlap;
                Measure(KitCore(form, placeAt(when)), triangle, Nothing, overlap);
                return overlap;
            };
            // What is met after this step may not be the first thing there.
            if (Approach(motion, limit, measureAt, impact) && impact <= end)
                time = std::min(time, impact);
        });
        if (time <= 1)
            return true;
    }
    return false;
}

bool FindImpact(const KitForm& a, const btTransform& placeOfA, const btVector3& motion, const KitForm& b,
                const btTransform& placeOfB, btScalar limit, btScalar& time) {
    if (b.kind == KitForm::Kind::HeightField)
        return FindImpactWithGround(a, placeOfA, motion, b, placeOfB, limit, time);
    const auto measureAt = [&](btScalar when) {
        KitOverlap overlap;
        FindOverlap(a, btTransform(placeOfA.getBasis(), placeOfA.getOrigin() + motion * when), b, placeOfB, Nothing,
                    overlap);
        return overlap;
    };
    return Approach(motion, limit, measureAt, time);
}
}
