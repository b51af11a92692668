/*
 * Checks planes, cones, frustums, segments and ray hits, partly with places worked out by hand and
 * partly against slow searches that need no formula. The searches go in small steps over figures
 * made from a fixed sequence of numbers, and their tolerances allow for the step width. Results
 * come back through output arguments.
 */
#include "Foundation/Cone.h"
#include "Foundation/Frustum.h"
#include "Foundation/Lines.h"
#include "Foundation/RayHits.h"
#include "Support/IsNear.h"
#include <random>

namespace PLOQ {
// Places around the origin, the same in every run.
class SomePlaces {
public:
    // Braces fix the order of the three draws from left to right; between the parentheses of a
    // call the compiler could choose it.
    Vector3 Next() { return {coordinate(generator), coordinate(generator), coordinate(generator)}; }

private:
    std::mt19937 generator;
    std::uniform_real_distribution<float> coordinate{-3, 3};
};

TEST(Plane, FacesTheSideFromWhichItsPointsGoRoundClockwise) {
    // Seen from below, low body height 0.32.
    const Plane plane({0, 0.32f, 0}, {0, 0.32f, 2}, {3, 0.32f, 0});
    // The cross product of the edges (0, 0, 2) and (3, 0, 0) is (0, 6, 0) and points up; the
    // normal is the opposite one. A point 1 above the plane is therefore at distance -1.
    EXPECT_TRUE(IsNear(plane.normal, Vector3(0, -1, 0)));
    EXPECT_NEAR(plane.SignedDistance({5, 1.32f, 5}), -1, 1e-5f);
    EXPECT_TRUE(IsNear(plane.ProjectPoint({5, 1.32f, 5}), Vector3(5, 0.32f, 5)));
}

TEST(Plane, IsMetByRaysInFrontAndByLinesAnywhere) {
    // The default plane is y = 0. From height 2 the falling ray lands after 2 steps, at z = 3 + 2
    // = 5. The rising line meets the plane 2 steps back, at z = 3 - 2 = 1.
    const Plane floor;
    Vector3 point;
    EXPECT_TRUE(IntersectRayPlane({{1, 2, 3}, {0, -1, 1}}, floor, point));
    EXPECT_TRUE(IsNear(point, Vector3(1, 0, 5)));
    EXPECT_FALSE(IntersectRayPlane({{1, 2, 3}, {0, 1, 1}}, floor, point));
    EXPECT_TRUE(IntersectLinePlane({1, 2, 3}, {0, 1, 1}, floor, point));
    EXPECT_TRUE(IsNear(point, Vector3(1, 0, 1)));
    // The two points just give the line, which meets the plane at x = 4, far past the second
    // point.
    EXPECT_TRUE(IntersectSegmentLinePlane({0, 4, 0}, {1, 3, 0}, floor, point));
    EXPECT_TRUE(IsNear(point, Vector3(4, 0, 0)));
    EXPECT_FALSE(IntersectLinePlane({1, 2, 3}, {1, 0, 0}, floor, point));
}

TEST(Plane, MeetsOtherPlanesInALine) {
    // Each case has the line along another axis mostly.
    const Vector3 normals[][2] = {{{0, 1, 0.1f}, {0.1f, 0, 1}},
                                  {{1, 0, 0.1f}, {0, 0.1f, 1}},
                                  {{1, 0.1f, 0}, {0, 1, 0.1f}},
                                  {{1, 0, 0}, {1, 1, 0}}};
    for (const auto& [n1, n2] : normals) {
        const Plane first(n1, {0.8f, 0.32f, 1.6f}), second(n2, {-2.4f, 0.96f, 0.8f});
        Vector3 point, direction;
        ASSERT_TRUE(IntersectPlanes(first, second, point, direction)) << n1;
        EXPECT_NEAR(direction.Length(), 1, 1e-5f);
        // The second place, 2 further on, shows that the direction lies in both planes too.
        for (const Vector3& onLine : {point, point + direction * 2}) {
            EXPECT_NEAR(first.SignedDistance(onLine), 0, 1e-4f) << n1;
            EXPECT_NEAR(second.SignedDistance(onLine), 0, 1e-4f) << n1;
        }
        EXPECT_FALSE(IntersectPlanes(first, Plane(-n1, {}), point, direction)) << n1;
    }
}

TEST(Cone, MeetsSpheresAsFarAsTheyReachIntoIt) {
    // Opens upwards with 45 degrees on both sides.
    const Cone cone({0, 1, 0}, {0, 1, 0}, Pi / 4);
    // At (3, 3, 0) a sphere is 3 beside the axis and 2 above the vertex, where the cone is 2 wide.
    // Behind the vertex, the distance to the vertex itself counts: the last sphere reaches up to
    // its height, 1 away, but passes beside it.
    const struct {
        const char* name;
        Sphere sphere;
        bool meets;
    } cases[] = {
        {"inside", {{0, 5, 0}, 0.1f}, true},
        {"outside, reaching in", {{3, 3, 0}, 0.8f}, true}, // 1 / sqrt(2) away from the side
        {"outside, not reaching in", {{3, 3, 0}, 0.6f}, false},
        {"behind, reaching the vertex", {{0, 0, 0}, 1.1f}, true},
        {"behind, not quite", {{0, 0, 0}, 0.9f}, false},
        {"behind and beside the vertex", {{0.5f, 0, 0}, 1.05f}, false}, // the vertex is 1.118 away
    };
    for (const auto& c : cases)
        EXPECT_EQ(ConeIntersectsSphere(cone, c.sphere), c.meets) << c.name;
}

TEST(Frustum, TellsWhatTheCameraSees) {
    Frustum view;
    // Looks along -z, 45 degrees to every side.
    view.Set({0, 0, 0}, {-1, 1, -1}, {1, 1, -1}, {1, -1, -1}, {-1, -1, -1});
    // Moving straight up by sqrt(2) from a side that slopes by 45 degrees leads 1 away from it.
    const float outsideBy1 = std::sqrt(2.0f);
    // The centre is 5 / sqrt(2) = 3.54 away from the sides, so radius 1 stays clear of them and
    // radius 4 crosses them.
    EXPECT_EQ(view.Classify({{0, 0, -5}, 1}), Frustum::Place::Inside);
    EXPECT_EQ(view.Classify({{0, 0, -5}, 4}), Frustum::Place::Intersecting);
    EXPECT_EQ(view.Classify({{0, 5 + outsideBy1, -5}, 1.1f}), Frustum::Place::Intersecting);
    EXPECT_EQ(view.Classify({{0, 5 + outsideBy1, -5}, 0.9f}), Frustum::Place::Outside);
    EXPECT_EQ(view.Classify({{0, 0, 5}, 1}), Frustum::Place::Outside);
}

TEST(Lines, FindTheNearestPlacesOfSegments) {
    SomePlaces places;
    for (int i = 0; i < 200; ++i) {
        const Vector3 a0 = places.Next(), a1 = places.Next(), b0 = places.Next();
        // Every tenth pair is parallel.
        const Vector3 b1 = i % 10 == 0 ? b0 + (a1 - a0) * 0.5f : places.Next();
        float s, t;
        ClosestParamsOfSegmentsByEnds(a0, a1, b0, b1, s, t);
        // Distances are compared instead of s and t, because parallel segments can have many
        // nearest pairs.
        const float distance = Vector3::Distance(a0 + (a1 - a0) * s, b0 + (b1 - b0) * t);
        float nearest = MaxFloat;
        // The best place on the first segment is at most half a step from a sampled one. The
        // segment is at most 6 * sqrt(3) = 10.4 long, so half a step is 0.0052, which the
        // tolerance of 0.01 covers.
        for (int step = 0; step <= 1000; ++step) {
            const Vector3 onA = a0 + (a1 - a0) * (step / 1000.0f);
            nearest = Min(nearest, Vector3::Distance(onA, ClosestPointOnSegment(b0, b1, onA)));
        }
        ASSERT_NEAR(distance, nearest, 0.01f) << i;

        const float lengthA = Vector3::Distance(a0, a1), lengthB = Vector3::Distance(b0, b1);
        const Vector3 directionA = (a1 - a0) / lengthA, directionB = (b1 - b0) / lengthB;
        // Here s and t are lengths along unit directions, not shares from 0 to 1.
        ClosestParamsBetweenSegments(a0, directionA, lengthA, b0, directionB, lengthB, s, t);
        ASSERT_NEAR(Vector3::Distance(a0 + directionA * s, b0 + directionB * t), nearest, 0.01f) << i;
    }
}

TEST(Lines, TreatSegmentsWithoutLengthAsPoints) {
    const Vector3 point(1, 2, 0), start(0, 0, 0), end(4, 0, 0);
    float s = -1, t = -1;
    ClosestParamsOfSegmentsByEnds(point, point, start, end, s, t);
    EXPECT_EQ(s, 0);
    // The point is beside x = 1 of a segment 4 long, hence 1 / 4. The segment without length gets
    // parameter 0, where dividing by its squared length would give no number.
    EXPECT_NEAR(t, 0.25f, 1e-6f);
    ClosestParamsOfSegmentsByEnds(start, end, point, point, s, t);
    EXPECT_NEAR(s, 0.25f, 1e-6f);
    EXPECT_EQ(t, 0);
    EXPECT_TRUE(IsNear(ClosestPointOnSegment(point, point, end), point));
}

TEST(Lines, MeasureFromRays) {
    const Vector3 origin(0, 0, 0), alongX(1, 0, 0);
    EXPECT_NEAR(DistanceSquaredToRay({origin, alongX}, {5, 3, 0}), 9, 1e-5f);
    // Behind the origin, the ray's nearest place is the origin itself: 4 * 4 + 3 * 3 = 25. The
    // line goes on backwards, so its distance is 3.
    EXPECT_NEAR(DistanceSquaredToRay({origin, alongX}, {-4, 3, 0}), 25, 1e-5f);
    EXPECT_NEAR(DistanceToLine(origin, alongX, {-4, 3, 0}), 3, 1e-5f);

    // Parallel segments have no single crossing to solve for. Behind the origin the end nearer to
    // it counts, whichever end comes first.
    const struct {
        const char* name;
        Vector3 s0, s1;
        float distanceSquared;
    } segments[] = {
        {"crossing above", {2, 2, -1}, {2, 2, 1}, 4},
        {"behind the origin", {-3, 4, -1}, {-3, 4, 1}, 25},
        {"ending short of the ray", {2, 0, 3}, {2, 0, 7}, 9},
        {"parallel, in front", {2, 5, 0}, {6, 5, 0}, 25},
        {"parallel, half in front", {-2, 5, 0}, {6, 5, 0}, 25},
        {"parallel, behind", {-9, 4, 0}, {-3, 4, 0}, 25},
        {"parallel, behind, reversed", {-3, 4, 0}, {-9, 4, 0}, 25},
    };
    for (const auto& segment : segments)
        EXPECT_NEAR(DistanceSquaredRaySegment({origin, alongX}, segment.s0, segment.s1), segment.distanceSquared, 1e-4f)
            << segment.name;
}

TEST(RayHits, MeetSpheresFromOutsideAndInside) {
    Vector3 point;
    EXPECT_TRUE(IntersectRaySphere({{-5, 0, 0}, {1, 0, 0}}, {0, 0, 0}, 2, point));
    EXPECT_TRUE(IsNear(point, Vector3(-2, 0, 0)));
    EXPECT_TRUE(IntersectRaySphere({{-1, 0, 0}, {1, 0, 0}}, {0, 0, 0}, 2, point));
    EXPECT_TRUE(IsNear(point, Vector3(2, 0, 0)));
    EXPECT_FALSE(IntersectRaySphere({{5, 0, 0}, {1, 0, 0}}, {0, 0, 0}, 2, point));
    EXPECT_FALSE(IntersectRaySphere({{-5, 2.1f, 0}, {1, 0, 0}}, {0, 0, 0}, 2, point));
}

TEST(RayHits, MeetCylindersWhereAWalkAlongTheRayEntersThem) {
    // The axis has length 3 while the half height stays 1, so the length of the axis must not
    // stretch the cylinder.
    const Vector3 center(0.5f, 0, 0), axis(0, 3, 0);
    const float halfHeight = 1, radius = 1.5f;
    const auto isInside = [&](const Vector3& p) {
        return Abs(p.y) <= halfHeight && (p.x - 0.5f) * (p.x - 0.5f) + p.z * p.z <= radius * radius;
    };
    SomePlaces places;
    int hits = 0;
    for (int i = 0; i < 500; ++i) {
        const Vector3 origin = places.Next() * 1.5f;
        // Some run along the axis or straight across it.
        const Vector3 special[] = {{0, -1, 0}, {0, 1, 0}, {0.6f, 0, 0.8f}};
        Vector3 direction = i % 5 == 0 ? special[i / 5 % 3] : places.Next() * 0.6f - origin;
        direction.Normalize();
        // From inside the function gives the exit, which the walk doesn't look for; the end of the
        // test checks that.
        if (isInside(origin))
            continue;
        float entry = 0;
        // An origin is at most 4.5 * sqrt(3) = 7.8 from zero and the cylinder stays within 2.4 of
        // it, so a walk of 12 without entering means a miss.
        while (entry < 12 && !isInside(origin + direction * entry))
            entry += 0.002f;
        Vector3 point;
        const bool isHit = IntersectRayCylinder({origin, direction}, center, axis, halfHeight, radius, point);
        if (isHit)
            ASSERT_NEAR(Vector3::Distance(origin, point), entry, 0.05f) << i << origin << direction;
        else
            ASSERT_GE(entry, 12) << i << origin << direction;
        hits += isHit;
    }
    // With too few hits the loop would have compared little but misses.
    EXPECT_GT(hits, 100);

    Vector3 point;
    EXPECT_TRUE(IntersectRayCylinder({center, {1, 0, 0}}, center, axis, halfHeight, radius, point)) << "from inside";
    EXPECT_TRUE(IsNear(point, Vector3(2, 0, 0)));
    // This ray would leave through the end of the cylinder, which isn't reported from inside.
    EXPECT_FALSE(IntersectRayCylinder({center, {0, 1, 0}}, center, axis, halfHeight, radius, point))
        << "along the axis";
}

TEST(RayHits, MeetTrianglesFromTheFrontOnly) {
    const Vector3 a(0, 0, 0), b(4, 0, 0), c(0, 4, 0);
    float t, u, v;
    // u and v are the shares of b and c: 1 / 4 and 2 / 4 at (1, 2). At (3, 2) they add up to 1.25,
    // and more than 1 is outside.
    EXPECT_TRUE(IntersectRayTriangle({{1, 2, 5}, {0, 0, -1}}, a, b, c, t, u, v));
    EXPECT_NEAR(t, 5, 1e-5f);
    EXPECT_NEAR(u, 0.25f, 1e-5f);
    EXPECT_NEAR(v, 0.5f, 1e-5f);
    EXPECT_FALSE(IntersectRayTriangle({{1, 2, 5}, {0, 0, -1}}, a, c, b, t, u, v)) << "from the back";
    EXPECT_FALSE(IntersectRayTriangle({{3, 2, 5}, {0, 0, -1}}, a, b, c, t, u, v)) << "beyond the long side";
    // Hits behind the origin are reported too, with a negative t, so a caller who wants the ray
    // alone has to check t.
    EXPECT_TRUE(IntersectRayTriangle({{1, 2, -5}, {0, 0, -1}}, a, b, c, t, u, v)) << "behind the origin";
    EXPECT_NEAR(t, -5, 1e-5f);
}
}
